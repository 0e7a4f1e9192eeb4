/*
 * Compares those whom the matchmaking service lists for this lobby with those who become members.
 * Expected_Tick takes in the list, waits for the addresses of newcomers, and asks for a relay when
 * one of them is still missing after eight seconds. Once the relay address is there, members and
 * listed addresses are permitted on it. Expected_HasCome takes an arrival off the waiting list.
 * All of this lives in sArrivals, which Expected_Begin has to clear for a new lobby.
 */
#include "net/lobby/expected.h"

#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/matchmaking.h"
#include "net/matchmaking/found_address.h"
#include "net/relay.h"
#include "net/spectators.h"

#include <algorithm>
#include <string_view>

namespace {

struct Expected {
    u32 ip;
    Stopwatch since;
};

struct Arrivals {
    std::vector<Expected> expected;
    std::vector<std::string> known; // who has asked for this lobby, as the service lists them
    i32 watcherChanges = 0, relays = 0;
    bool hasAskedForRelay = false;
};
Arrivals sArrivals;

std::vector<std::string> askService()
{
    static MatchWatcher watchers[kMostMatchWatchers];
    i32 changes;
    const i32 count = Match_Watchers(watchers, kMostMatchWatchers, &changes);
    // An unchanged counter gives back the known list, in which takeList finds nobody new.
    if (changes == sArrivals.watcherChanges)
        return sArrivals.known;
    sArrivals.watcherChanges = changes;
    std::vector<std::string> list;
    for (const MatchWatcher &watcher : std::span(watchers, static_cast<size_t>(count)))
        list.emplace_back(watcher.text);
    return list;
}

// Where the service has seen the one before in the list.
std::optional<NetAddress> seenAddress(std::string_view text)
{
    const auto found = FoundAddress_Read(text);
    return found && found->isOnlySeen ? std::optional(found->address) : std::nullopt;
}

// He may have been faster than the service.
bool isHereAlready()
{
    constexpr u64 kLately = 15'000;
    for (LobbyMember &member : Owner_AllMembers().subspan(1)) {
        // The mark lets one member stand for one listing only, so he isn't taken for the next
        // newcomer as well.
        if (member.id && !member.wasExpected && !member.joined.reached(kLately))
            return member.wasExpected = true;
    }
    return false;
}

void expect(u32 ip)
{
    const bool isExpected = std::ranges::count(sArrivals.expected, ip, &Expected::ip) != 0;
    // The order matters: isHereAlready marks a member, which an address that is already waited for
    // must not cause.
    if (!isExpected && !isHereAlready() && std::ssize(sArrivals.expected) < kLobbySeats)
        sArrivals.expected.push_back({ip, {}});
}

void takeList(std::vector<std::string> list)
{
    for (size_t i = 0; i < list.size(); i++) {
        // A seen address follows the entry of the one it belongs to. In the list A, a, B, b with A
        // already known, a is skipped and b is expected, since B is new.
        const std::string &who = list[i ? i - 1 : 0];
        const auto seen = seenAddress(list[i]);
        if (seen && !std::ranges::count(sArrivals.known, who))
            expect(seen->ip);
    }
    sArrivals.known = std::move(list);
}

bool isMembers(u32 ip)
{
    return std::ranges::any_of(Owner_AllMembers(),
                               [&](const LobbyMember &member) { return member.id && member.address.ip == ip; });
}

void helpThoseWhoDontArrive()
{
    constexpr u64 kUsual = 8'000, kLongest = 60'000;
    // Who has come, or has been awaited for a minute, goes first, so that he can't cause a request
    // for a relay.
    std::erase_if(sArrivals.expected,
                  [](const Expected &who) { return isMembers(who.ip) || who.since.reached(kLongest); });
    const bool isMissing =
        std::ranges::any_of(sArrivals.expected, [](const Expected &who) { return who.since.reached(kUsual); });
    if (!isMissing || sArrivals.hasAskedForRelay || Relay_Active())
        return;
    sArrivals.hasAskedForRelay = true;
    Match_RelayAsk();
    Notes_Log("a member has not reached this side in eight seconds: a relay address is asked for");
}

void openRelay()
{
    if (Match_RelayGen() == sArrivals.relays)
        return;
    sArrivals.relays = Match_RelayGen();
    for (const LobbyMember &member : Owner_AllMembers())
        if (member.id && member.address)
            Relay_Permit(sSock, member.address);
    for (const std::string &text : sArrivals.known)
        if (const auto seen = seenAddress(text))
            Relay_Permit(sSock, *seen);
    Notes_Log("the relay address is there: members who cannot reach this side directly come through it");
}

} // namespace

void Expected_Begin()
{
    sArrivals = {};
    // A relay address from before this lobby is no news for openRelay.
    sArrivals.relays = Match_RelayGen();
}

void Expected_Tick()
{
    if (!sLobby.owner.asksForCode || sLobby.table.code.empty() || LobbyMatch_IsInSession() || Match_SocketBusy())
        return;
    NetIo_WatchService();
    takeList(askService());
    helpThoseWhoDontArrive();
    openRelay();
}

// Behind some routers he comes from another address than the service has seen.
bool Expected_HasCome(const LobbyMember &member)
{
    std::vector<Expected> &all = sArrivals.expected;
    if (all.empty())
        return false;
    const auto is = [&](const Expected &who) {
        return who.ip == member.address.ip || (member.publicAddress && who.ip == member.publicAddress.ip);
    };
    const auto found = std::ranges::find_if(all, is);
    // If A and B are waited for in that order and somebody comes from C, A is taken off and the
    // answer is still true.
    all.erase(found == all.end() ? all.begin() : found); // the oldest one
    return true;
}
