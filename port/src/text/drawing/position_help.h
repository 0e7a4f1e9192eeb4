// Two lines of the help on the screen's position, which the Brazilian data leaves in another language.
#pragma once

#include "text/picture.h"

// Of the game's texture. Nobody has read it from a disc yet; 0 belongs to no texture.
extern u64 gPositionHelpHash;

// Without pixels when this isn't that texture.
RgbaPicture position_help_ptbr(const u8 *pixels, i32 width, i32 height, i32 scale);
