// The copy of the lobby that screens get.
#pragma once

#include "net/lobby.h"

LobbyView LobbyView_Make();
void view_update();                           // and they have it
void LobbyView_Review(const LobbyView &view); // from now on they see only this one
