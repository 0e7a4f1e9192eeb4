// The database service's back end, for KLX_ONLINE_BACKEND=supabase. It runs in two projects, and the route policy says
// which of them is in use. Commands are requests; what the service says by itself comes through a channel, the realtime
// one.
#pragma once

#include "online/route_policy.h"
#include "online/signalling/state.h"
#include "platform/voice_ws.h"

#include <memory>

namespace signalling {

// After a failure nothing is tried for a while.
struct BackOff {
    i32 failures = 0;
    u64 until = 0;

    void fail();
};

struct RealtimeChannel {
    std::unique_ptr<VoiceWs> socket;
    bool isJoined = false;
    std::string joinReference; // empty: the socket hasn't asked yet to join
    u64 joinSentAt = 0, nextHeartbeat = 0;
    u32 reference = 0; // of the last message
    BackOff connecting;
};

// What only the client's thread knows.
struct Database {
    klxroute::Policy policy;
    u64 nextRouteCheck = 0, nextRoomCheck = 0;

    // The command with which each of the first two consumers came into the queue that he waits in.
    std::optional<Job> queued[2];

    // Until then a project may still hold the player in a queue or a room that he knows nothing of.
    u64 avoidUntil[2] = {};

    bool isPresent = false;
    BackOff calling;
    RealtimeChannel realtime;
};

inline constexpr u64 kForgottenAfter = 3'605'000; // the services forget whom they haven't heard of for an hour

void noteRoom(Database &database, i32 consumer, const json &body); // it may name the room that the player is in now
bool askProject(const char *operation, json &answer);              // for itself. False unless it succeeded.
void findRooms(Database &database);                                // of those who wait in queues
void searchAgain(Job job, u64 notBefore);                          // unless its consumer has decided otherwise since
void checkRouteSoon(Database &database);

void disconnect(RealtimeChannel &channel);
void realtimeStep(Database &database, bool isNeeded);

void loadPolicy(Database &database);
void routeStep(Database &database, bool isWanted);

} // namespace signalling
