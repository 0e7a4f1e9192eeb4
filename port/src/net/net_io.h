// What the lobby does with the session's socket, and the matches that it hands over. Sending and receiving stand in
// net/link/link.h.
#pragma once

#include "net/match/match.h"

// Whatever was searched for is forgotten. Port 0 is any; returns the port, or -1 when it can't be had.
i32 NetIo_Open(u16 port);
void NetIo_Close();

// A match of the lobby: the socket, which knows its way to the other player, goes over to the session.
struct LobbyMatchStart {
    NetMode mode;
    NetAddress host;      // for all but the host himself
    NetAddress otherHost; // the same at another address, if any
    NetAddress punches[2];
    u32 rules;
    i32 window, delay; // what the host wants, as Port_NetOptions takes it
};
void NetIo_Go(const LobbyMatchStart &start);

bool NetIo_SessionStarting();               // from there until it begins
bool NetIo_Connected();                     // and both play
bool NetIo_HasRivalLeft();                  // by his own word: it ends where his pads do
void NetIo_End(i32 code, const char *note); // from EndCode's kLobbyEnds on; the note tells the player why
