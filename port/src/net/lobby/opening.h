// The beginning and the end of this game's being in a lobby.
#pragma once

#include "net/lobby/record.h"

struct LobbyWish {
    bool byCode;
    u16 port; // when it isn't by code
    LobbyRules rules;
    bool isListed, isPublicTournament;
};
LobbyRules Rules_From(i32 mode, i32 time, i32 speed, i32 rollback, i32 delay); // whatever somebody has set
void lobby_make(const LobbyWish &wish);

bool lobby_allowed(); // if not, the player reads why
void lobby_begin(LobbyRole role);
void lobby_off(std::string message = ""); // for the player
