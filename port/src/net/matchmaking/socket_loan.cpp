/*
 * Shares one UDP socket between the game and a search that asks servers over it. The lender holds
 * the socket and the current loan's number under one lock, and a SocketLoan works only while its
 * own number matches. What answerTo reads but doesn't want is queued, and Match_TakeDatagram hands
 * it to the game.
 */
#include "net/matchmaking/socket_loan.h"

#include "core/timing.h"
#include "net/matchmaking.h"

#include <deque>
#include <mutex>

namespace {

// Who plays sends again what got lost, so old packets would only confuse.
constexpr std::size_t kMostKept = 256;
constexpr u64 kLongestKept = 1000; // milliseconds

struct Kept {
    Datagram datagram;
    Stopwatch age;
};

struct Lender {
    std::mutex lock;
    const UdpSocket *socket = nullptr; // null once the loan has ended
    u32 number = 0;
    std::deque<Kept> kept;
};

// Never destroyed, since a search may outlive main.
Lender &lender()
{
    static Lender &one = *new Lender;
    return one;
}

bool answers(const Datagram &datagram, const StunId &question)
{
    const std::optional<StunAnswer> answer = StunAnswer::read({datagram.bytes, datagram.length});
    return answer && answer->id() == question;
}

// What isn't the answer is the game's.
std::optional<Datagram> readAnswer(Lender &from, const StunId &question, NetAddress server)
{
    Datagram datagram;
    // The limit keeps a flood of packets from holding the lock without end. Dropped arrivals
    // count, too.
    for (std::size_t i = 0; i < kMostKept; i++) {
        const UdpSocket::Arrival arrival = from.socket->receive(&datagram);
        if (arrival == UdpSocket::Arrival::kNothing)
            break;
        if (arrival == UdpSocket::Arrival::kDropped)
            continue;
        // Both the sender and the question's id must match.
        if (datagram.from == server && answers(datagram, question))
            return datagram;
        // When the queue is full, the newcomer is lost and the older ones stay.
        if (from.kept.size() < kMostKept)
            from.kept.push_back({datagram, {}});
    }
    return std::nullopt;
}

} // namespace

SocketLoan::SocketLoan(const UdpSocket &socket)
{
    const std::lock_guard guard(lender().lock);
    lender().socket = &socket;
    lender().kept.clear();
    // Ends the loan before: once this is 4, number 3 is no longer open.
    number_ = ++lender().number;
}

void SocketLoan::end()
{
    const std::lock_guard guard(lender().lock);
    lender().socket = nullptr;
}

bool SocketLoan::hasEnded() const
{
    const std::lock_guard guard(lender().lock);
    return !isOpen();
}

bool SocketLoan::isOpen() const
{
    return lender().socket && lender().number == number_;
}

bool SocketLoan::send(std::span<const u8> bytes, NetAddress to) const
{
    const std::lock_guard guard(lender().lock);
    return isOpen() && lender().socket->send(bytes.data(), static_cast<u32>(bytes.size()), to);
}

std::optional<Datagram> SocketLoan::answerTo(const StunId &question, NetAddress server, u64 milliseconds) const
{
    const Stopwatch waited;
    while (true) {
        {
            // Held for one reading only and free during the sleep, so the game can end the loan in
            // between.
            const std::lock_guard guard(lender().lock);
            if (!isOpen())
                return std::nullopt;
            if (const std::optional<Datagram> answer = readAnswer(lender(), question, server))
                return answer;
        }
        // Checked after reading, so even a wait of 0 ms looks once.
        if (waited.reached(milliseconds))
            return std::nullopt;
        Clock_Sleep(5);
    }
}

void Match_MoveSocket(UdpSocket *from, UdpSocket *to)
{
    // Move and redirection share one lock, or a search could use the emptied socket in between.
    const std::lock_guard guard(lender().lock);
    *to = std::move(*from);
    if (lender().socket == from)
        lender().socket = to;
}

bool Match_TakeDatagram(Datagram *datagram)
{
    const std::lock_guard guard(lender().lock);
    std::deque<Kept> &kept = lender().kept;
    // The queue is in order of arrival, so the first one young enough ends the clearing.
    while (!kept.empty() && kept.front().age.reached(kLongestKept))
        kept.pop_front();
    if (kept.empty())
        return false;
    *datagram = kept.front().datagram;
    kept.pop_front();
    return true;
}
