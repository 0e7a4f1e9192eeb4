// Others who watch a match: they get both sides' inputs and run it after the players.
#pragma once

#include "net/packets.h"

void Spectators_Begin(); // with each session
void Spectators_Open();  // the match has begun, and they may come in
void Spectators_Close(); // it has ended, and they are told

// The spectators' packets. True when this game is a spectator and it was for him.
bool Spectators_Packet(const Datagram &datagram, u32 type);
void Spectators_Service();                  // sends them what is new
void NetIo_WatchService();                  // opens the way for those whom the matchmaking service tells of
void Spectators_Note(u32 blank, u64 check); // of a blank that can't change any more

// This game watches: it connects to the host, runs a blank, gives the pad of a side, and leaves.
void Spectator_Connect();
void Spectator_Blank(u32 blank);
const PadRecord &Spectator_Input(i32 side);
void Spectator_Told(); // why the session ends: leaving adds nothing
void Spectator_Leave();
bool Spectator_FollowsAgain();

// Before a match, the connection front deals with those who want to watch.
bool Spectators_Allowed();
void Spectators_AnswerEarly(const Datagram &hello); // they have to wait, or are refused
void Spectators_ForgetExpected();                   // those of the last room
bool Spectators_AreRelayed(NetAddress address);     // the way for him leads through the relay

// This game wants to watch: the front asks a host whether it may.
enum class WatchAnswer { kNone, kWait, kMayWatch, kRefused };
inline constexpr char kNoHostToWatch[] =
    "No answer from the host. Check the address and port. Watching a match needs a release newer than 0.1.38.7 on the "
    "host as well (an older host does not answer spectators).";
void Spectator_Ask(NetAddress host);
WatchAnswer Spectator_Answer(const Datagram &datagram, const char **refusal);

// The host whose match is to be followed again, once; otherwise nobody.
NetAddress Spectator_TakeHost();
