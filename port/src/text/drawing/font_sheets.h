// The sheets of the game's text fonts, drawn anew with the player's font.
#pragma once

#include "platform/types.h"

bool is_shared_texture(u32 texture, u32 palette);

// Grows whenever a sheet changes.
u32 shared_generation();
