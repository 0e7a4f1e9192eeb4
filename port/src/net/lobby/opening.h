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
void Opening_Make(const LobbyWish &wish);

bool Opening_IsAllowed(); // if not, the player reads why
void Opening_Begin(LobbyRole role);
bool Opening_IsDone();                    // the room has its code, or the owner has let this game in
void lobby_off(std::string message = ""); // for the player
