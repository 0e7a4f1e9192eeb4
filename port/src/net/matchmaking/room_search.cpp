// A search without a matchmaking service: players meet in the rooms of the online service.
#include "core/files/build_identity.h"
#include "net/matchmaking/search.h"
#include "net/relay/allocation.h"
#include "online/discovery.h"
#include "text/cut.h"
#include "text/format.h"

#include <cstdio>
#include <cstring>

namespace {

constexpr u64 kSignInterval = 15'000; // milliseconds

// Into the room's list goes the address that a relay gives for these credentials.
void takeRelay(const Search &search, RelayCredentials *credentials)
{
    // It is declared outside the block because it is needed after the block, whose end gives the
    // socket back to the game thread before the result is told.
    std::shared_ptr<Relay> room;
    {
        const Search::BusySocket busy(search);
        room = Relay_PrepareRoom(search.socket, {credentials->server, credentials->user, credentials->password});
        // The credentials are wiped in the caller's own buffer as soon as they are used. The
        // compiler may not drop this call, as it may a plain memset.
        explicit_bzero(credentials, sizeof(*credentials));
        // A search that has become stale neither finishes the relay nor tells the room of it.
        if (!search.publish([&](MatchBoard &) {
                if (room)
                    Relay_FinishRoom(room);
            }))
            return;
    }
    std::fprintf(stderr, "klx: room TURN allocation=%s\n", room ? "ready" : "unavailable");
    const NetAddress address = room ? Relay_Address(*room) : NetAddress();
    const std::string text = Text_Format("[%s]:%u", address.host().c_str(), address.port);
    // A failure is told too, as a null address.
    KlxDiscovery_TurnReady(search.socket.number(), room ? text.c_str() : nullptr);
}

void show(const Search &search, const DiscoveryStatus &status)
{
    search.publish([&](MatchBoard &board) {
        MatchState &state = board.state;
        state.state = status.state;
        state.role = status.role;
        state.isLobby = status.isLobby;
        Text_Copy(state.code, sizeof(state.code), status.code);
        Text_Copy(state.message, sizeof(state.message), status.message);
        Text_Copy(state.peerName, sizeof(state.peerName), status.peerName);
        // This must come before the copy below, which overwrites the old addresses. The arrays are
        // compared whole, so one changed byte in any of the four entries counts.
        state.peerChanges += state.peerAddressCount != status.peerAddressCount ||
                             std::memcmp(state.peerAddresses, status.peerAddresses, sizeof(state.peerAddresses));
        state.peerAddressCount = status.peerAddressCount;
        std::memcpy(state.peerAddresses, status.peerAddresses, sizeof(state.peerAddresses));
    });
    std::vector<MatchWatcher> watchers(status.watcherCount);
    for (i32 i = 0; i < status.watcherCount; i++)
        Text_Copy(watchers[i].text, sizeof(watchers[i].text), status.watchers[i]);
    // This stands outside the change above because it publishes by itself, and the board's lock
    // can't be taken twice by one thread.
    search.showWatchers(watchers);
}

} // namespace

void Search_InRooms(const Search &search)
{
    u64 content;
    // The message must fit into 256 bytes: 59 letters before the summary and at most 180 of it
    // make 239.
    if (Port_BuildIdentity(&content) != 1)
        return search.fail(Text_Format("The installed battle data is incompatible with this build: %.180s",
                                       Port_BuildIdentitySummary()));
    const u32 session = search.socket.number();
    const std::string addresses = "[" + search.own.list() + "]";
    if (!KlxDiscovery_Begin(session, search.mode, static_cast<i32>(search.version), content, search.name.c_str(),
                            search.code.c_str(), addresses.c_str(), search.queue.c_str()))
        return search.fail("The matchmaking could not be started.");
    Repeat sign;
    DiscoveryStatus status;
    RelayCredentials credentials;
    // A stale search leaves the loop here and ends its session below; a poll that says no returns
    // without that.
    while (search.pause(10)) {
        if (sign.isDue(kSignInterval))
            OwnAddresses_KeepOpen(search.socket, search.own);
        if (!KlxDiscovery_Poll(session, &status))
            return;
        // The round that takes a relay shows no status. The next one polls anew and shows it.
        if (KlxDiscovery_TakeTurn(session, &credentials))
            takeRelay(search, &credentials);
        else
            show(search, status);
    }
    KlxDiscovery_End(session);
}
