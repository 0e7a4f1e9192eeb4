// Those who want to watch and whom the matchmaking service tells of: the way for them must be opened from here.
#include "core/timing.h"
#include "net/link/link.h"
#include "net/matchmaking.h"
#include "net/matchmaking/found_address.h"
#include "net/relay.h"
#include "net/spectators.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

// An unused place has 0 as its end, so it is never knocked at and is the first to be filled. When
// all are in use, the one that ends soonest gives way.
struct Knock {
    NetAddress address;
    bool isRelayed;
    u64 from, until; // of Clock_Now
};
Knock sKnocks[16];
i32 sChange = -1;

void expect(NetAddress address, bool isRelayed)
{
    constexpr u64 kLasts = 10'000, kRelayStart = 3'000;
    const u64 now = Clock_Now();
    const auto known = std::ranges::find(sKnocks, address, &Knock::address);
    if (known != std::end(sKnocks)) {
        // Being told of again only prolongs it. The start stays, so a relayed address doesn't have
        // to wait its three seconds once more.
        known->until = now + kLasts * kNsPerMs;
        return;
    }
    *std::ranges::min_element(sKnocks, {}, &Knock::until) = {
        address, isRelayed, now + (isRelayed ? kRelayStart * kNsPerMs : 0), now + kLasts * kNsPerMs};
}

void take(std::string_view text)
{
    const auto found = FoundAddress_Read(text);
    if (!found)
        return;
    if (found->isRelay && found->address)
        Relay_RoomPeer(sSock, found->address);
    Relay_Permit(sSock, found->address);
    if (found->canBeCalled())
        expect(found->address, found->isRelay);
}

} // namespace

void NetIo_WatchService()
{
    if (!sSock.isOpen() || Match_SocketBusy())
        return;
    static MatchWatcher watchers[kMostMatchWatchers];
    i32 change = sChange;
    const i32 count = Match_Watchers(watchers, kMostMatchWatchers, &change);
    // The list is read again only after its change number has moved. The knocking below goes on
    // regardless, every 200 ms: for a relayed address from second 3 to second 10 after it was told
    // of.
    if (std::exchange(sChange, change) != change)
        std::for_each_n(watchers, count, [](const MatchWatcher &watcher) { take(watcher.text); });

    static Repeat sKnocking;
    if (!sKnocking.isDue(200))
        return;
    const u64 now = Clock_Now();
    for (const Knock &knock : sKnocks)
        if (knock.from <= now && now < knock.until)
            NetIo_Send(Packet_New<PunchPacket>(), knock.address);
}

void Spectators_ForgetExpected()
{
    std::ranges::fill(sKnocks, Knock());
    // Back to the initial value, so that the next room's list is compared as the very first one
    // was.
    sChange = -1;
}

bool Spectators_AreRelayed(NetAddress address)
{
    // The end isn't looked at: an address counts as relayed until its place is reused or
    // forgotten.
    const auto known = std::ranges::find(sKnocks, address, &Knock::address);
    return known != std::end(sKnocks) && known->isRelayed;
}
