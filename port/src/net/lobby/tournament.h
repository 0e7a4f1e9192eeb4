// What the lobby asks of its tournaments. The bracket itself stands in the lobby's table (net/lobby/bracket.h).
#pragma once

#include "net/lobby/record.h"

// What the owner wants. Each refuses what can't be now, and these two then return false.
bool Tournament_StartNext();
bool Tournament_Choose(i32 side); // the winner of the undecided match
void Tournament_Draw();
void Tournament_CallOff();
void Tournament_Switch();              // between a tournament and usual matches
void Tournament_Resize(i32 direction); // its capacity

// The running match, when it is one of the tournament's that has no winner.
bool Tournament_AwaitsResult();
void Tournament_Decide(i32 side);
bool Tournament_Disagree(LobbyResult one, LobbyResult other); // who won. True: the owner has to choose
bool Tournament_PutBack();                                    // it ended without a winner. False when none was on

// Who loses the connection has his place held for a while, and comes back with a token.
bool Tournament_HasToken(const LobbyMember &member);
i32 Tournament_Returning(const RejoinToken &token, NetAddress from); // the entrant, or Bracket::kNone
void Tournament_Admitted(LobbyMember *member, i32 entrant);          // who came with a token
bool Tournament_HoldPlace(const LobbyMember &member, i32 seat);      // with its own note. False when he had none
void Tournament_Left(const LobbyMember &member);
void Tournament_Tick();
void Tournament_SendToken(LobbyMember *member); // behind each state

// This game's own token.
void Rejoin_Load(); // once, when the lobby begins to work
void Rejoin_Take(const TokenPacket &packet);
RejoinToken Rejoin_TokenFor(const std::string &code); // of the lobby with that code
void Rejoin_Forget(const char *why);
