// The copy of the lobby that screens get.
#pragma once

#include "net/lobby.h"

LobbyView view_make();
void view_update();                      // and they have it
void view_review(const LobbyView &view); // from now on they see only this one
