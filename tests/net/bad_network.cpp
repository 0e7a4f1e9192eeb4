/*
 * Stands between games on one machine and spoils their traffic. Each game's port gets a door, a
 * socket whose datagrams are meant for that game. A thread empties the doors, decides what is
 * lost, doubled or delayed, and later sends the rest on from the sender's own door, so that
 * answers take the same way back. The doors and the held packets are shared with callers under
 * lock_.
 */
#include "tests/net/bad_network.h"

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr u32 kHere = 0x7F000001;

} // namespace

// Not one that the system gives away by itself: it could be somebody else's before the caller uses it.
u16 freePort()
{
    constexpr u32 kFirst = 10'000, kCount = 20'000;
    // Processes with neighbouring ids begin 16 ports apart: id 1000 starts at 10'000 + 16'000 =
    // 26'000, id 1001 at 26'016.
    static std::atomic<u32> next = static_cast<u32>(getpid()) * 16;
    for (;;) {
        UdpSocket socket;
        const u16 port = static_cast<u16>(kFirst + next++ % kCount);
        if (socket.open(port))
            return port;
    }
}

BadNetwork::BadNetwork(const BadNetworkLine &line, u32 seed) : line_(line), random_(seed)
{
    if (!stranger_.open(0))
        throw std::runtime_error("no socket for the bad network");
    // Started last, so that a throw above leaves no running thread behind.
    thread_ = std::thread([this] { run(); });
}

BadNetwork::~BadNetwork()
{
    isOver_ = true;
    thread_.join();
}

// Call it with lock_ held. Held packets and lost_ keep pointers to doors, so these must stay in
// place when more are added.
BadNetwork::Door &BadNetwork::doorOf(u16 game)
{
    const auto door = std::ranges::find(doors_, game, &Door::game);
    if (door != doors_.end())
        return *door;
    doors_.push_back({game, {}});
    if (!doors_.back().socket.open(0))
        throw std::runtime_error("no socket for the bad network");
    return doors_.back();
}

u16 BadNetwork::doorTo(u16 port)
{
    std::lock_guard lock(lock_);
    return doorOf(port).socket.port();
}

bool BadNetwork::hearsNothing(const Door &door) const
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    const auto second = static_cast<u64>(now / 1s);
    const auto turn = std::next(doors_.begin(), static_cast<std::ptrdiff_t>(second % doors_.size()));
    // The doors take turns by the second. With two doors and a silence of 300 ms, one is deaf at
    // the start of even seconds, the other of odd ones.
    return now % 1s < line_.silence && &*turn == &door;
}

bool BadNetwork::isLost(const Door &from, const Door &to, const Datagram &datagram)
{
    constexpr i32 kMostInARow = 2;
    const std::string bytes(reinterpret_cast<const char *>(datagram.bytes), datagram.length);
    Lost &last = lost_[{&from, &to}];
    // Only the same bytes sent again on the same way count on, so after two losses in a row the
    // third try gets through.
    const i32 before = last.bytes == bytes ? last.inARow : 0;
    const bool isLost = happens(line_.loss) && before < kMostInARow;
    last = {bytes, isLost ? before + 1 : 0};
    return isLost;
}

// What comes behind the header is random, and so is its length.
void BadNetwork::disturb(Datagram datagram, u16 game)
{
    constexpr u32 kHeader = 8;
    datagram.length = kHeader + random_() % 200;
    std::generate(datagram.bytes + kHeader, datagram.bytes + datagram.length, std::ref(random_));
    stranger_.send(datagram.bytes, datagram.length, {kHere, game});
}

void BadNetwork::take(Door &to, const Datagram &datagram)
{
    // Comes before the cut, the silence and the loss, so the stranger is heard even when the real
    // packet isn't.
    if (line_.hasStranger)
        disturb(datagram, to.game);
    packets_++;
    bytes_ += datagram.length;
    Door &from = doorOf(datagram.from.port);
    if (isCut_ || hearsNothing(to) || isLost(from, to, datagram))
        return;
    for (i32 copies = happens(line_.doubled) ? 2 : 1; copies > 0; copies--) {
        // Each copy draws its own delay, both ends included, so packets can overtake one another.
        const auto spread = static_cast<u32>((line_.slowest - line_.fastest).count());
        const auto delay = more_.load() + line_.fastest + std::chrono::milliseconds(random_() % (spread + 1));
        held_.insert({std::chrono::steady_clock::now() + delay, {datagram, &from, &to}});
    }
}

void BadNetwork::run()
{
    Datagram datagram;
    for (; !isOver_; std::this_thread::sleep_for(100us)) {
        std::lock_guard lock(lock_);
        for (Door &door : doors_)
            while (door.socket.receive(&datagram) == UdpSocket::Arrival::kTaken)
                take(door, datagram);
        const auto now = std::chrono::steady_clock::now();
        // Packets are ordered by the time they are due, so the first that isn't due yet ends the
        // round.
        for (auto first = held_.begin(); first != held_.end() && first->first <= now; first = held_.erase(first)) {
            const Held &held = first->second;
            held.from->socket.send(held.datagram.bytes, held.datagram.length, {kHere, held.to->game});
        }
    }
}
