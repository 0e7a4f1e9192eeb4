// The lobby's matches: from its two players' seats into a session, and back.
#pragma once

#include "net/lobby/record.h"

// The owner's. A match begins when both seats are taken and none runs.
bool LobbyMatch_Start(); // a tournament's next one, or any
bool match_begin();
void match_end(const char *note = nullptr);      // also where the own session runs; null: the last note tells why
void LobbyMatch_Left(const LobbyMember &member); // his game isn't in it any more
void match_over();
bool match_member(const LobbyMember &member); // he plays or watches
void go_send(LobbyMember *member);
void Match_Tick();

// A member's.
void LobbyMatch_TakeGo(const Datagram &datagram);
void LobbyMatch_TakeOver(const Datagram &datagram);
void LobbyMatch_BackToLobby(const std::string &why); // ends a member's session
void alive_send();

void LobbyMatch_Go(const GoPacket &go, NetAddress host); // the session, on both sides

bool LobbyMatch_IsInSession();
bool LobbyMatch_IsBusy(); // a session runs, or is about to

// What this game itself saw of the battle; none until it is certain.
LobbyResult Result_Of(u32 match);
void Result_Tick();
