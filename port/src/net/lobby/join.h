// The way into somebody else's lobby, from the first greeting to the owner's answer.
#pragma once

#include "net/lobby/record.h"
#include "net/matchmaking.h"

struct LobbyPlace {
    std::string host; // or his name
    u16 port;
};

void Join_At(const LobbyPlace &place);
void Join_At(NetAddress owner); // a lobby was found there
void Join_Found(const MatchState &found);

void Join_Tick();
bool Join_IsAnswered(const Datagram &datagram, u32 type); // by the owner, who lets this game in
void Join_TakeOther(const Datagram &datagram, u32 type);  // what isn't the lobby's
