// The sheets of the game's text fonts, drawn anew with the player's font.
#pragma once

#include "platform/types.h"

bool FontSheets_IsShared(u32 texture, u32 palette);

// Grows whenever a sheet changes.
u32 FontSheets_Generation();
