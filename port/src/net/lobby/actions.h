// What a player does in the lobby.
#pragma once

#include "platform/types.h"

void LobbyAction_Do(i32 action, i32 first, i32 second);
