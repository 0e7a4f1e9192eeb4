// Tag-team battles without the screens that lead to them.
#pragma once

#include "platform/types.h"

// Gives everybody in the open room a fighter, and sets the battle up. 0 without a room.
i32 StartTag_ChooseFighters();

// KLW_TAG, digits: fighters in the left and in the right team, then the room's time setting and its mode. Without the
// last two, the computer plays until a team is beaten.
void StartTag_SetUp(const char *wish);
