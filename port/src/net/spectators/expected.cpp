// Those who want to watch and whom the matchmaking service tells of: the way for them must be opened from here.
#include "core/timing.h"
#include "net/link/link.h"
#include "net/matchmaking.h"
#include "net/relay.h"
#include "net/spectators.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

struct Knock {
    NetAddress address;
    bool isRelayed;
    u64 from, until; // of Clock_Now
};
Knock sKnocks[16];
i32 sChange = -1;

bool cut(std::string_view *text, std::string_view start)
{
    if (!text->starts_with(start))
        return false;
    text->remove_prefix(start.size());
    return true;
}

void expect(NetAddress address, bool isRelayed)
{
    constexpr u64 kLasts = 10'000, kRelayStart = 3'000;
    const u64 now = Clock_Now();
    const auto known = std::ranges::find(sKnocks, address, &Knock::address);
    if (known != std::end(sKnocks)) {
        known->until = now + kLasts * kNsPerMs;
        return;
    }
    *std::ranges::min_element(sKnocks, {}, &Knock::until) = {
        address, isRelayed, now + (isRelayed ? kRelayStart * kNsPerMs : 0), now + kLasts * kNsPerMs};
}

// "1.2.3.4:7000", with "relay=" before it for an address at a relay, and "seen=" before all for one that only is let
// in.
void take(std::string_view text)
{
    const bool isOnlySeen = cut(&text, "seen="), isRelayed = cut(&text, "relay=");
    const bool hasPort = text.find(':') != text.npos;
    const std::optional<NetAddress> address = hasPort ? NetAddress_Parse(text) : NetAddress_Parse(text, 0);
    if (!address)
        return;
    if (isRelayed && *address)
        Relay_RoomPeer(sSock, *address);
    Relay_Permit(sSock, *address);
    if (!isOnlySeen && *address)
        expect(*address, isRelayed);
}

} // namespace

void NetIo_WatchService()
{
    if (!sSock.isOpen() || Match_SocketBusy())
        return;
    static MatchWatcher watchers[kMostMatchWatchers];
    i32 change = sChange;
    const i32 count = Match_Watchers(watchers, kMostMatchWatchers, &change);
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
    sChange = -1;
}

bool Spectators_AreRelayed(NetAddress address)
{
    const auto known = std::ranges::find(sKnocks, address, &Knock::address);
    return known != std::end(sKnocks) && known->isRelayed;
}
