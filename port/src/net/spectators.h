// Others who watch a match: they get both sides' inputs and run it after the players.
#pragma once

#include "net/packets.h"

void Spectators_Begin(); // with each session
void Spectators_Open();  // the match has begun, and they may come in
void Spectators_Close(); // it has ended, and they are told

// The spectators' packets. True when this game is a spectator and it was for him.
bool Spectators_Packet(const Datagram &datagram, u32 type);
void Spectators_Service();                  // sends them what is new
void Spectators_Note(u32 blank, u64 check); // of a blank that can't change any more

// This game watches: it connects to the host, runs a blank, gives the pad of a side, and leaves.
void Spectator_Connect(const char *host);
void Spectator_Blank(u32 blank);
const PadRecord &Spectator_Input(i32 side);
void Spectator_Leave();
bool Spectator_FollowsAgain();
