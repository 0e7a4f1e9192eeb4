/*
 * Runs one search for a match from start to end. KlxDiscovery_Begin replaces the whole shared
 * state, builds the wanted room and asks for admission; KlxDiscovery_Poll then does all the
 * periodic work and copies out the status; KlxDiscovery_End leaves the queue or room. Each entry
 * point takes `lock`, and Poll and End ignore a session number that isn't the current one.
 */
#include "net/matchmaking.h"
#include "online/rooms/admission.h"
#include "online/rooms/exchange.h"
#include "online/rooms/relay_step.h"
#include "online/signalling/client.h"
#include "text/cut.h"

namespace online {

namespace {

struct LobbyPrivacy {
    bool isListed, isTournament;
};
LobbyPrivacy sNextLobby;

json wantedRoom(i32 mode, const char *name, const char *rules)
{
    const bool isLobby = mode == kMatchLobby;
    json room = {{"mode", isLobby ? "lobby" : "duel"},
                 {"wire", state.wire},
                 {"content", state.content},
                 {"rules", rules && *rules ? rules : "S"},
                 {"name", Text_Fit(name, sizeof(DiscoveryStatus::peerName) - 1)},
                 {"capacity", isLobby ? kMostInLobby : kMostInDuel}};
    if (isLobby) {
        // The privacy choice is used up by the first lobby made after it; the next one is unlisted
        // again unless the caller chooses anew.
        const LobbyPrivacy privacy = std::exchange(sNextLobby, {});
        room["listed"] = privacy.isListed;
        if (privacy.isTournament)
            room["rules"] = "public-tournament";
    }
    // A ranked search overwrites whatever rules the caller passed.
    if (state.isRanked)
        room.update({{"ruleset", "solo"}, {"rules", "S"}, {"abandonment_version", 2}});
    if (state.isQuick)
        room["rock_version"] = 1;
    return room;
}

// Copies from `state.request`, `state.wire` and `state.content`, so those must be filled in
// before.
Admission admissionTo(i32 mode, const char *code)
{
    if (mode == kMatchQuick)
        return {.command = state.isRanked ? "ranked_queue" : "queue", .payload = state.request};
    if (mode != kMatchJoin && mode != kMatchWatch)
        return {.command = "create", .payload = state.request};
    return {.command = "join",
            .payload = {{"code", code ? code : ""},
                        {"wire", state.wire},
                        {"content", state.content},
                        {"name", state.request["name"]},
                        {"role", mode == kMatchWatch ? "spectator" : "player"}}};
}

void stop()
{
    wipeRelay();
    state.isActive = false;
    rankedActive = false;
    rankedRockSeed = 0;
}

void renewPlace()
{
    constexpr u64 kInterval = 60'000;
    if (!state.sinceLease.reached(kInterval))
        return;
    // The interval starts anew even if nothing is sent below. Somebody waiting in a queue repeats
    // his admission request, unless one is pending or scheduled; in a room only member 1 renews
    // the lease.
    state.sinceLease.restart();
    if (state.isWaiting && !state.admission.serial && !state.admission.retry)
        requestAdmission();
    else if (number(state.room, "self") == 1)
        rpc("lease", json::object());
}

void watchService()
{
    constexpr u64 kPatience = 45'000;
    // A lost connection alone isn't an error: it is reported only while admission is still sought,
    // no retry is scheduled and the search is old enough.
    const bool hasFailed =
        state.status.state == DiscoveryStatus::kAdmitting && !state.admission.retry && KlxSignal_Status() < 0;
    if (hasFailed && state.age.reached(kPatience))
        error("SIGNALING_UNAVAILABLE");
}

} // namespace

} // namespace online

using namespace online;

void KlxDiscovery_CreatePrivacy(i32 isListed, i32 isTournament)
{
    const std::lock_guard guard(lock);
    sNextLobby = {isListed != 0, isTournament != 0};
}

i32 KlxDiscovery_Begin(u32 session, i32 mode, i32 version, u64 content, const char *name, const char *code,
                       const char *addresses, const char *rules)
{
    const std::lock_guard guard(lock);
    const json own = parse(addresses ? addresses : "");
    // Session numbers may repeat but not go down, so a late call with an older number can't
    // replace a newer search.
    if (session < state.session || !name || !own.is_array() || own.empty() ||
        own.size() > DiscoveryStatus::kMostAddresses)
        return 0;
    if (state.isActive)
        finishRoomWatch();
    // The exchange stands first so that the ranked wish is used up even when this search isn't a
    // quick one.
    const bool isQueue = mode == kMatchQuick, isRanked = std::exchange(rankedNext, false) && isQueue;
    // Members not named here return to their defaults, which drops the old room, peers, signals
    // and awaited serials.
    state = {.session = session,
             .isActive = true,
             .isRanked = isRanked,
             .isQuick = isQueue && !isRanked,
             .age = {},
             .sinceLease = {},
             .sinceRoom = {},
             .wire = wireName(version),
             .content = contentName(content),
             .own = own};
    rankedActive = isRanked;
    rankedRockSeed = 0;
    // This must come before the request is built, since that copies the wire name. Version 7 gives
    // "klx-duel-7:result2:rock1" when rocks are available, so only equal suffixes share a name.
    if (isRanked)
        state.wire += rankedRocksAvailable ? ":result2:rock1" : ":result2";
    state.status.state = DiscoveryStatus::kAdmitting;
    state.request = wantedRoom(mode, name, rules);
    state.admission = admissionTo(mode, code);
    if (leaveRoom() && requestAdmission())
        return 1;
    stop();
    return 0;
}

i32 KlxDiscovery_Poll(u32 session, DiscoveryStatus *out)
{
    const std::lock_guard guard(lock);
    if (!isCurrent(session) || !out)
        return 0;
    // Messages are worked off before the deadlines are checked, so a relay reply taken now wins
    // over its time limit. The status is copied last, to include every change made by this poll.
    pump();
    watchRelayDeadline();
    retryAdmission();
    refreshRoom();
    leaveSilentRival();
    renewPlace();
    watchService();
    announce();
    *out = state.status;
    return 1;
}

i32 KlxDiscovery_Meet()
{
    const std::lock_guard guard(lock);
    // Without an active session this also says yes, so the caller isn't held up.
    state.hasMet = !state.isActive || !state.room.is_null();
    return state.hasMet;
}

void KlxDiscovery_End(u32 session)
{
    const std::lock_guard guard(lock);
    if (!isCurrent(session))
        return;
    if (state.isWaiting)
        rpc("cancel", json::object());
    finishRoomWatch();
    leaveRoom();
    // Whatever is still answered is for a room that nobody is in any more.
    state.admission = {};
    state.refresh = {};
    state.signals.clear();
    stop();
}
