/*
 * Exchanges network addresses with the other members of a room. metadata takes each new
 * description of the room, stores it and then drives the rest: it drops peers that have left,
 * reads the addresses that came along, asks for a relay and announces its own. Signals from others
 * are checked by takeSignal against the stored room, and those that came too early wait in
 * state.signals. Each peer has its own serial, retry time and isTold mark, so a failed
 * announcement is repeated for that peer alone.
 */
#include "online/rooms/exchange.h"

#include "online/rooms/admission.h"
#include "online/rooms/relay_step.h"
#include "peer/voice.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace online {

namespace {

bool isMember(u32 peer)
{
    return std::ranges::any_of(list(state.room, "members"),
                               [peer](const json &member) { return number(member, "peer") == peer; });
}

// Between players, the address that a relay gave stands in brackets.
std::string plainAddress(const std::string &address)
{
    // "[a.b.c.d]:5000" has its bracket at 8 and its first colon at 9, and becomes
    // "relay=a.b.c.d:5000". A bracketed IPv6 address has a colon before that and stays as it is.
    const std::size_t end = address.find("]:");
    const bool isRelay = address.starts_with('[') && end != std::string::npos && address.find(':') == end + 1 &&
                         address.find('.') != std::string::npos;
    return isRelay ? "relay=" + address.substr(1, end - 1) + address.substr(end + 1) : address;
}

void takeRocks()
{
    constexpr u32 kHighest = 1 << 23;
    // After battleOver the seed must stay as it is. A seed of 0 or above 8'388'608 is ignored, and
    // the earlier one is kept.
    if (state.rocks.battleOver || (!state.isRanked && !state.isQuick))
        return;
    const u32 seed = number(state.room, state.isRanked ? "ranked_rock_seed" : "quick_rock_seed");
    if (seed >= 1 && seed <= kHighest)
        rankedRockSeed = seed;
}

// What the service has kept for those who come later.
void takeKnownAddresses()
{
    for (const json &known : list(state.room, "udp")) {
        if (number(known, "peer") != number(state.room, "self"))
            takeSignal({{"generation", text(state.room, "generation")},
                        {"from", number(known, "peer")},
                        {"body", {{"addresses", list(known, "addresses")}}}});
    }
}

void takePendingSignals()
{
    const std::string generation = text(state.room, "generation");
    // Signals of another room are dropped and accepted ones removed. One that is refused, perhaps
    // because its sender isn't a member yet, stays for the next time.
    std::erase_if(state.signals, [&generation](const json &signal) {
        return text(signal, "generation") != generation || takeSignal(signal);
    });
}

// 0 when nobody is there for certain. A router may let him out through another port than the one that he has told.
u32 memberAt(const std::string &address)
{
    // Includes the colon, so that a host ending in 1 doesn't match one ending in 10. An address
    // without a colon gives an empty host, as npos + 1 is 0.
    const std::string host = address.substr(0, address.find(':') + 1);
    std::set<u32> neighbours;
    for (const auto &[id, peer] : state.peers) {
        for (const std::string known : peer.addresses) {
            if (known == address || known == "relay=" + address)
                return id;
            if (!host.empty() && known.starts_with(host))
                neighbours.insert(id);
        }
    }
    // Two players behind the same router share a host, and then a wrong guess is worse than none.
    return neighbours.size() == 1 ? *neighbours.begin() : 0;
}

void tell(u32 id, Peer &peer)
{
    constexpr u64 kRetry = 2'000;
    const std::string generation = text(state.room, "generation");
    std::string nonce = generation;
    std::erase(nonce, '-');
    // A copy, so the relay's address doesn't stay in state.own. It is left out if the list is full
    // already.
    json addresses = state.own;
    if (!state.relay.address.empty() && addresses.size() < DiscoveryStatus::kMostAddresses)
        addresses.push_back(state.relay.address);
    const json signal = {{"generation", generation},
                         {"to", id},
                         {"channel", "duel"},
                         {"kind", "udp"},
                         {"body", {{"addresses", addresses}, {"nonce", nonce}}}};
    peer.serial = ++serial;
    if (!rpc("signal", signal, peer.serial))
        peer.serial = 0;
    // Set whether or not the request went out. The serial holds back a second one while a reply is
    // awaited.
    peer.retry = Clock_Ms() + kRetry;
}

} // namespace

bool hasMembers()
{
    const auto members = state.room.find("members");
    return members != state.room.end() && members->is_array();
}

bool takeSignal(const json &signal)
{
    const u32 from = number(signal, "from");
    if (text(signal, "generation") != text(state.room, "generation") || !from || !isMember(from))
        return false;
    const auto isAddress = [](const json &address) {
        return address.is_string() && address.get_ref<const std::string &>().size() < DiscoveryStatus::kAddressSize;
    };
    const auto body = signal.find("body");
    const json &addresses = body == signal.end() ? json() : list(*body, "addresses");
    // One bad address refuses the whole list, and what is known of this peer stays.
    if (addresses.empty() || addresses.size() > DiscoveryStatus::kMostAddresses ||
        !std::ranges::all_of(addresses, isAddress))
        return false;
    json &known = state.peers[from].addresses = json::array();
    for (const json &address : addresses)
        known.push_back(plainAddress(address));
    return true;
}

void announce()
{
    // Waits for the relay step to finish, so that the relay's address can go out with the others.
    if (state.relay.state != RelayStep::kFinished || state.status.state == DiscoveryStatus::kFailed)
        return;
    for (const json &member : list(state.room, "members")) {
        const u32 id = number(member, "peer");
        if (!id || id == number(state.room, "self"))
            continue;
        Peer &peer = state.peers[id];
        if (!peer.isTold && !peer.serial && Clock_Ms() >= peer.retry)
            tell(id, peer);
    }
}

void forgetAnnouncements()
{
    // Keeps what the peers have told us, but makes them due to be told again. Replies still on
    // their way no longer find their serial.
    for (auto &[id, peer] : state.peers)
        peer = {.addresses = std::move(peer.addresses)};
}

bool takeAnnouncementReply(u32 serial, const json &body)
{
    constexpr u64 kAfterLimit = 15'000;
    const auto told =
        std::ranges::find_if(state.peers, [serial](const auto &one) { return one.second.serial == serial; });
    // Lets the caller look for another owner of this reply.
    if (told == state.peers.end())
        return false;
    Peer &peer = told->second;
    peer.serial = 0;
    // Any other reply leaves the peer untold, and announce tries again after its retry time.
    peer.isTold = text(body, "state") == "sent";
    const std::string problem = text(body, "error");
    if (problem == "RATE_LIMITED")
        peer.retry = Clock_Ms() + kAfterLimit;
    if (!problem.empty())
        std::fprintf(stderr, "klx: discovery: endpoint announcement failed (%s)\n", problem.c_str());
    return true;
}

void metadata(const json &room)
{
    if (std::max(list(room, "members").size(), list(room, "udp").size()) > kMostInLobby)
        return; // no room of ours, and working it off would stop a fight
    const std::string generation = text(room, "generation"), known = text(state.room, "generation");
    // A description of another room is ignored while one is known. searchOn must see the old
    // member list, so it runs before the new room is stored.
    if (generation.empty() || (!known.empty() && known != generation) || searchOn(room))
        return;
    // Later descriptions don't restart the clock, or the patience with a silent rival would not
    // run out.
    if (state.room.is_null())
        state.sinceRoom.restart();
    state.room = room;
    state.isWaiting = false;
    if (!hasMembers())
        return;
    takeRocks();
    // From here on the steps check membership against the room just stored. Peers that have left
    // go first, so that they are neither announced to nor matched by address.
    std::erase_if(state.peers, [](const auto &peer) { return !isMember(peer.first); });
    takeKnownAddresses();
    PortVoice_P2PSession(kDuelVoice, compact(room).c_str(), nullptr, 0);
    askForRelay();
    announce();
    takePendingSignals();
    refreshStatus();
}

} // namespace online

using namespace online;

void KlxDiscovery_Rival(const char *address)
{
    const std::lock_guard guard(lock);
    // Passes 0 on when the address fits nobody for certain.
    PortVoice_Rival(memberAt(address));
}
