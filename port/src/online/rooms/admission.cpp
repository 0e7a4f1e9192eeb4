/*
 * Sends the requests by which the player enters, watches and leaves a room, and files the replies
 * into the shared state. requestAdmission sends the stored command, refreshRoom polls the room,
 * and both replies can end in take, which sorts them into an error, a wait or a room. If a queue's
 * rival goes before they have met, the room is cleared and the same command is planned again. A
 * serial of 0 means that no reply is awaited.
 */
#include "online/rooms/admission.h"

#include "peer/voice.h"

#include <cstdio>

namespace online {

namespace {

void take(const json &body)
{
    const std::string problem = text(body, "error");
    if (!problem.empty())
        error(problem);
    else if (text(body, "state") == "waiting")
        state.isWaiting = true;
    else
        metadata(body);
}

bool hasRivalToCome()
{
    return (state.isRanked || state.isQuick) && !state.room.is_null() && !state.hasMet;
}

void queueAgain()
{
    // Comes first, because it reads the generation from the room that the next line clears.
    leaveRoom();
    state.room = {};
    state.peers.clear();
    state.signals.clear();
    state.refresh = {};
    state.relay = {}; // the next room has its own, and this one ends while nobody uses it
    rankedRockSeed = 0;
    state.status = {};
    state.status.state = DiscoveryStatus::kAdmitting;
    // Due at once, so the next retryAdmission sends it.
    state.admission.retry = Clock_Ms();
}

} // namespace

bool requestAdmission()
{
    Admission &admission = state.admission;
    admission.serial = ++serial;
    if (!rpc(admission.command.c_str(), admission.payload, admission.serial))
        admission.serial = 0;
    return admission.serial;
}

bool leaveRoom()
{
    PortVoice_Leave(kDuelVoice, VoiceEnd::kOfRoom);
    // Naming the generation ties the request to this room. Without a known room the request goes
    // out empty.
    const std::string generation = text(state.room, "generation");
    return rpc("leave", generation.empty() ? json::object() : json::object({{"generation", generation}}));
}

void retryAdmission()
{
    constexpr u64 kAfterRefusal = 1'000;
    u64 &retry = state.admission.retry;
    // 0 means that nothing is planned. A retry that falls due is dropped if the player is no
    // longer being admitted, and put off by a second if it couldn't be sent.
    if (retry && Clock_Ms() >= retry)
        retry =
            state.status.state != DiscoveryStatus::kAdmitting || requestAdmission() ? 0 : Clock_Ms() + kAfterRefusal;
}

bool searchOn(const json &news)
{
    // Looks at the stored room, so the news must not have replaced it yet. Two members turning
    // into one queues again, while a room that had one from the start goes on waiting.
    const bool hadRival = list(state.room, "members").size() > 1;
    const bool isRivalGone = text(news, "error") == "ROOM_NOT_FOUND" || list(news, "members").size() == 1;
    if (!hasRivalToCome() || !hadRival || !isRivalGone)
        return false;
    queueAgain();
    return true;
}

// Whoever closes his game keeps his place in the queue for a while.
void leaveSilentRival()
{
    constexpr u64 kPatience = 30'000;
    const bool isSilent =
        state.status.state == DiscoveryStatus::kAdmitting || state.status.state == DiscoveryStatus::kInRoom;
    if (hasRivalToCome() && isSilent && state.sinceRoom.reached(kPatience))
        queueAgain();
}

void refreshRoom()
{
    constexpr u64 kInterval = 3'500;
    Refresh &refresh = state.refresh;
    const bool isDue = refresh.isWanted || state.status.state == DiscoveryStatus::kAdmitting ||
                       state.status.state == DiscoveryStatus::kInRoom;
    if (state.room.is_null() || state.status.state <= 0 || !isDue || refresh.serial || Clock_Ms() < refresh.next)
        return;
    // Set before sending, so that a failed request also waits 3.5 seconds.
    refresh.next = Clock_Ms() + kInterval;
    refresh.serial = ++serial;
    if (rpc("get", json::object(), refresh.serial))
        refresh.isWanted = false;
    else
        refresh.serial = 0;
}

void takeAdmissionReply(const json &body)
{
    constexpr u64 kDelays[] = {15'000, 30'000};
    Admission &admission = state.admission;
    admission.serial = 0;
    const bool isDelayed = text(body, "error") == "RATE_LIMITED" && state.status.state == DiscoveryStatus::kAdmitting;
    // The first refusal waits 15 seconds and the second 30. A third goes to take and becomes an
    // error for the player.
    if (!isDelayed || !state.room.is_null() || admission.delays == std::size(kDelays))
        return take(body);
    admission.retry = Clock_Ms() + kDelays[admission.delays++];
    std::fputs("klx: discovery: admission delayed (RATE_LIMITED)\n", stderr);
}

void takeRefreshReply(const json &body)
{
    constexpr u64 kAfterLimit = 15'000, kAfterFailure = 8'000;
    state.refresh.serial = 0;
    if (searchOn(body))
        return;
    const std::string problem = text(body, "error");
    // These two problems pass, so the room is kept and asked for again later. Others go to take.
    if (problem != "RATE_LIMITED" && problem != "SIGNALING_UNAVAILABLE")
        return take(body);
    state.refresh.isWanted = true;
    state.refresh.next = Clock_Ms() + (problem == "RATE_LIMITED" ? kAfterLimit : kAfterFailure);
    std::fprintf(stderr, "klx: discovery: room refresh delayed (%s)\n", problem.c_str());
}

} // namespace online
