// Rooms of the online service, in which players find each other when there is no matchmaking service.
#pragma once

#include "platform/types.h"

struct DiscoveryStatus {
    enum State : i32 { kFailed = -1, kNone, kAdmitting, kInRoom, kPeerKnown };
    static constexpr i32 kMostAddresses = 4, kMostWatchers = 165, kAddressSize = 64;

    i32 state;
    i32 role; // 1 owns the room, 2 doesn't
    i32 isLobby;
    i32 peerAddressCount;
    i32 watcherCount;
    i32 watcherChanges;
    char code[8];
    char message[256]; // why it failed, for the player
    char peerName[20];
    char peerAddresses[kMostAddresses][kAddressSize];
    char watchers[kMostWatchers][kAddressSize];
};

struct RelayCredentials {
    char server[272]; // host:port
    char user[129];
    char password[129];
};

// A session's number must not be lower than the last one's. The addresses are a JSON list. All of these return 0 when
// there is no such session, or the request can't be made.
i32 KlxDiscovery_Begin(u32 session, i32 mode, i32 version, u64 content, const char *name, const char *code,
                       const char *addresses, const char *rules);
void KlxDiscovery_CreatePrivacy(i32 isListed, i32 isTournament); // of the next lobby's room
i32 KlxDiscovery_Poll(u32 session, DiscoveryStatus *out);
void KlxDiscovery_End(u32 session);

// The rival has answered. From now on, the search keeps its room whatever he does. Returns 0 when it has just gone back
// to its queue without him.
i32 KlxDiscovery_Meet();

// Against whom this player fights, by the address at which the match has him; "": nobody. The room's voices need it.
void KlxDiscovery_Rival(const char *address);

// The room waits until whoever took the credentials says which address they gave; null: none.
i32 KlxDiscovery_TakeTurn(u32 session, RelayCredentials *out);
void KlxDiscovery_TurnReady(u32 session, const char *address);

struct RoomDirectory;
void KlxDiscovery_Directory(i32 version, u64 content, u64 tagContent, RoomDirectory *out);

// Who waits in the queues; 0 until it is known.
i32 KlxDiscovery_Counts(i32 version, u64 content, i32 out[5]);
i32 KlxDiscovery_TagCounts(u64 content, i32 out[3]); // of teams: F6, T2, T5
