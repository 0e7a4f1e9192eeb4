// What whoever searches is told of the room.
#include "online/rooms/exchange.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>

namespace online {

namespace {

constexpr u32 kOwner = 1; // the number of a room's owner

// Who is played with: for the owner of a lobby nobody, since its members come one after another.
const json *findRival()
{
    // The owner looks for the first other member who plays; everybody else's rival is the owner
    // himself.
    const bool isOwner = number(state.room, "self") == kOwner;
    if (isOwner && state.status.isLobby)
        return nullptr;
    const json &members = list(state.room, "members");
    const auto isRival = [isOwner](const json &member) {
        const std::string role = text(member, "role");
        // A member described without a role counts as a player.
        const bool plays = role.empty() || role == "player";
        return isOwner ? number(member, "peer") != kOwner && plays : number(member, "peer") == kOwner;
    };
    const auto rival = std::ranges::find_if(members, isRival);
    return rival == members.end() ? nullptr : &*rival;
}

const json &addressesOf(const json &member)
{
    // A reference is returned, so the empty list has to outlive the call. It is never destroyed,
    // as threads may outlive main.
    static const json &none = *new json(json::array());
    const auto peer = state.peers.find(number(member, "peer"));
    return peer == state.peers.end() ? none : peer->second.addresses;
}

bool showRival()
{
    DiscoveryStatus &status = state.status;
    status.peerAddressCount = 0;
    std::memset(status.peerAddresses, 0, sizeof(status.peerAddresses));
    std::memset(status.peerName, 0, sizeof(status.peerName));
    const json *const rival = findRival();
    // While the relay is asked for, ready or taken, the rival stays hidden, so that the caller
    // doesn't start before that step is over.
    const bool isRelayAwaited = state.relay.state != RelayStep::kNotAsked && state.relay.state != RelayStep::kFinished;
    if (!rival || isRelayAwaited)
        return false;
    for (const std::string address : addressesOf(*rival)) {
        // The length must be below the size, which leaves room for the closing zero. Longer
        // addresses are skipped.
        if (address.size() < DiscoveryStatus::kAddressSize)
            std::strcpy(status.peerAddresses[status.peerAddressCount++], address.c_str());
    }
    // The name appears only together with at least one usable address.
    if (status.peerAddressCount)
        Text_Copy(status.peerName, sizeof(status.peerName), text(*rival, "name"));
    return status.peerAddressCount;
}

void addWatcher(const std::string &address)
{
    DiscoveryStatus &status = state.status;
    if (status.watcherCount < DiscoveryStatus::kMostWatchers && address.size() < DiscoveryStatus::kAddressSize)
        std::strcpy(status.watchers[status.watcherCount++], address.c_str());
}

// From outside, somebody may come by another port than he knows of: then his host has to do.
void addWatcher(const json &addresses)
{
    std::string seen;
    for (const std::string address : addresses) {
        addWatcher(address);
        // Only the first address with a port that isn't a relay's gives the extra entry:
        // "host:40000" adds "seen=host". Cutting at the last colon keeps colons inside the host.
        if (seen.empty() && !address.starts_with("relay=") && address.find(':') != std::string::npos)
            seen = "seen=" + address.substr(0, address.rfind(':'));
    }
    if (!seen.empty())
        addWatcher(seen);
}

void showWatchers()
{
    DiscoveryStatus &status = state.status;
    // The old list is kept for the comparison below. Clearing the whole array matters, since
    // memcmp also looks at unused entries and the bytes behind each text.
    const DiscoveryStatus before = status;
    status.watcherCount = 0;
    std::memset(status.watchers, 0, sizeof(status.watchers));
    for (const json &member : list(state.room, "members")) {
        // In a lobby everybody but the owner is listed, in a duel only spectators.
        if (number(member, "peer") != kOwner && (status.isLobby || text(member, "role") == "spectator"))
            addWatcher(addressesOf(member));
    }
    // Goes up by one per changed list, however many entries differ, so a caller can compare the
    // counter instead of the addresses.
    status.watcherChanges += status.watcherCount != before.watcherCount ||
                             std::memcmp(before.watchers, status.watchers, sizeof(status.watchers)) != 0;
}

} // namespace

void refreshStatus()
{
    DiscoveryStatus &status = state.status;
    const bool isOwner = number(state.room, "self") == kOwner;
    const std::string mode = text(state.room, "mode");
    status.role = isOwner ? 1 : 2;
    // Until the service has described the room, the mode comes from the request. This must be set
    // before showRival() and showWatchers(), which both read it.
    status.isLobby = (mode.empty() ? text(state.request, "mode") : mode) != "duel";
    Text_Copy(status.code, sizeof(status.code), text(state.room, "code"));
    const bool isRivalKnown = showRival();
    // A guest who has no reachable rival yet keeps his present state; only an owner falls back to
    // kInRoom.
    if (isRivalKnown)
        status.state = DiscoveryStatus::kPeerKnown;
    else if (isOwner)
        status.state = DiscoveryStatus::kInRoom;
    if (isOwner)
        showWatchers();
}

} // namespace online
