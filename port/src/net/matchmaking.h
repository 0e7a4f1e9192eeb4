// The search for others. It runs on a thread of its own and leaves what it finds where the game thread can copy it.
#pragma once

#include "platform/udp_socket.h"

enum MatchMode : i32 { kMatchHost = 1, kMatchJoin, kMatchQuick, kMatchWatch, kMatchLobby };

struct MatchState {
    enum State : i32 { kFailed = -1, kIdle, kSearching, kWaiting, kFound };
    enum Role : i32 { kHosts = 1, kJoins };
    static constexpr i32 kMostAddresses = 4;

    i32 state;
    char code[8];      // of the room
    char message[256]; // why it failed, for the player
    char peerName[20];
    char peerAddresses[kMostAddresses][64]; // "1.2.3.4:7000", "[host]:7000" or "relay=1.2.3.4:7000"
    i32 peerAddressCount;
    i32 role;
    i32 quickRequests; // before the room was made
    i32 peerChanges;   // how often the addresses were replaced since they were found
    i32 relaysAdded;   // by this side, since the peer was found
    i32 isLobby;
    char publicAddress[64]; // this machine's, as others see it
    char region[4];
    i32 widen; // how far the service has widened a quick search
};

// For a quick match the code is its queue's name. Another search ends.
void Match_Begin(MatchMode mode, const UdpSocket &socket, u16 port, const char *code, const char *name, u32 version);
void Match_Poll(MatchState *out);
void Match_Cancel();                                   // the socket is the caller's alone when it returns
i32 Match_SocketBusy();                                // the search talks to a relay through it: leave it alone
void Match_MoveSocket(UdpSocket *from, UdpSocket *to); // the search goes on with it

// Others who want to watch. The change counter moves with the list.
struct MatchWatcher {
    char text[64];
};
inline constexpr i32 kMostMatchWatchers = 165;
void Match_Watch(i32 areWanted);
i32 Match_Watchers(MatchWatcher *out, i32 room, i32 *change);

void Match_Area(const char *area); // null or empty: "auto"
void Match_RelayAsk();             // a member of the lobby can't reach this side
i32 Match_RelayGen();              // how many relays came of that

// What the service tells of itself, and its queues. The questions run in the background.
inline constexpr const char *kMatchQueues[] = {"S", "T", "D10", "D15", "D20"};
void Match_HelloAsk();
i32 Match_Release(i32 *minimum, i32 *latest); // returns this build's
void Match_QueuesAsk(u32 version);
i32 Match_QueueWaiting(i32 queue); // below 0 until it is known
i32 Match_KeepSession();           // the search lives on through the match

// What came for the game while a search read the socket. It comes before what the socket has.
bool Match_TakeDatagram(Datagram *datagram);
