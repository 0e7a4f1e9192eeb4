/*
 * Keeps the list of addresses at which the others may be reached, as the service reports them.
 * Candidates_Take fills it when a search succeeds, and Candidates_Update refreshes it while both
 * sides greet each other. The address checks here decide whose datagrams count and which punches
 * deserve a reply.
 */
#include "core/environment.h"
#include "net/front/attempt.h"
#include "net/link/link.h"
#include "net/matchmaking/found_address.h"
#include "net/relay.h"

#include <algorithm>
#include <utility>

namespace {

void takeOne(std::string_view text)
{
    const auto found = FoundAddress_Read(text);
    if (!found)
        return;
    // Permitted even if it can't be called, since his datagrams may still come from this address
    // by way of the relay.
    Relay_Permit(sSock, found->address);
    if (found->isOnlySeen)
        sAttempt.seen = found->address;
    if (!found->canBeCalled())
        return;
    if (found->isRelay)
        Relay_RoomPeer(sSock, found->address);
    sAttempt.candidates.push_back({found->address, found->isRelay});
}

} // namespace

void Candidates_Take(const MatchState &found)
{
    // A quick match starts as host, and the service may make it a joiner here. A spectator keeps
    // his mode whatever the role.
    if (found.role && sAttempt.mode != kSpectator)
        sAttempt.mode = found.role == MatchState::kHosts ? kHost : kJoiner;
    sAttempt.peerChanges = found.peerChanges;
    sAttempt.candidates.clear();
    for (i32 i = 0; i < found.peerAddressCount; i++)
        takeOne(found.peerAddresses[i]);
}

bool Candidates_Update()
{
    MatchState found;
    Match_Poll(&found);
    if (found.state != MatchState::kFound) {
        sAttempt.state = kSearchSearching;
        return false;
    }
    if (found.peerChanges != sAttempt.peerChanges)
        Candidates_Take(found);
    // A relay added since the last look doesn't know the earlier permissions, so they are given
    // again.
    if (std::exchange(sAttempt.relaysAdded, found.relaysAdded) == found.relaysAdded)
        return true;
    for (const HostCandidate &candidate : sAttempt.candidates)
        if (!candidate.isRelay)
            Relay_Permit(sSock, candidate.address);
    Relay_Permit(sSock, sAttempt.seen);
    return true;
}

bool Candidates_Have(NetAddress address)
{
    const auto isHis = [&](const HostCandidate &candidate) { return candidate.address.ip == address.ip; };
    return address.ip == sAttempt.seen.ip || std::ranges::any_of(sAttempt.candidates, isHis);
}

bool NetIo_HostPunch(NetAddress from, std::span<const HostCandidate> candidates)
{
    const bool isRelayed = Relay_IsPeer(from);
    if (!from || (!isRelayed && Port_GetEnv("KLW_RELAY_ONLY")))
        return false;
    // A direct candidate is greeted by greetAll anyway. With a candidate at port 7000, a punch
    // from there gives false, but one from the same ip at port 7001 gives true.
    if (std::ranges::count(candidates, from, &HostCandidate::address))
        return isRelayed;
    return std::ranges::any_of(candidates, [&](const HostCandidate &candidate) {
        return candidate.address.ip == from.ip && !candidate.isRelay;
    });
}
