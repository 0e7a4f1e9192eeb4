// What the connection front and the game thread have to do with the lobby's requests.
#pragma once

#include "net/matchmaking.h"

void queue_run();

// The front has found out that a lobby is there. Both go on with its socket.
void Lobby_JoinAddress(NetAddress owner);
void Lobby_JoinFound(const MatchState &found); // with the code that was typed, if the service gave none
