// The one way to the online services. Each feature is a consumer: it sends commands, and reads the answers and what the
// service has to say from an inbox of its own. Any thread may call these, and none waits for the service.
//
//     KlxSignal_Command(kSignalRooms, 7, "join", R"({"code":"ABC234"})");
//     char message[kSignalMessageSize];
//     while (KlxSignal_Read(kSignalRooms, message, sizeof(message)) == 1)
//         ... {"event":"reply","serial":7,"project":"https://..","body":{..}} or {"event":"klx.room","body":{..}}
#pragma once

#include "core/above.h" // unlockIdentities
#include "platform/types.h"

#include <nlohmann/json_fwd.hpp>
#include <optional>

enum SignalConsumer : i32 {
    kSignalRooms,   // duels, lobbies and the queues for them
    kSignalTagTeam, // rooms for teams
    kSignalVoice,
    kSignalPresence,
    kSignalProfile, // nickname, lists of rooms, ranked boards
    kSignalMatch,   // what is reported of a match
    kSignalConsumers
};

// With its final 0. Read with less room, a longer message stays in front of all others.
inline constexpr u64 kSignalMessageSize = 24'577;

// Both return 0 when the client can't run or refuses the command, which then leaves no trace. The first command starts
// the client.
i32 KlxSignal_Open();
i32 KlxSignal_Command(i32 consumer, u32 serial, const char *command, const char *json);

void KlxSignal_Close(); // forgets what still waits
i32 KlxSignal_Status(); // 1 ready, 0 not connected yet, -1 failed

// The address of the service in use. It stays valid.
const char *KlxSignal_Project();

// A consumer listens from its first command on. When it stops, answers that are still on their way are undone: it
// leaves rooms and queues that it has no use for any more.
void KlxSignal_Listen(i32 consumer, i32 on);

// 1: a message was taken; 0: none waits; -1: the buffer is too small for the next one.
i32 KlxSignal_Read(i32 consumer, char *buffer, u64 capacity);

namespace online {
std::optional<nlohmann::json> nextMessage(i32 consumer); // the same; a damaged one is no object
} // namespace online

// The room with this generation is over for the player.
void KlxSignal_ReleaseRoom(const char *generation);
