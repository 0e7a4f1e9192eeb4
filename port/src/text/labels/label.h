// A row of lettering in one of the game's textures, and how to draw it anew.
#pragma once

#include "platform/types.h"

#include <string>

enum LabelShadow { kNoShadow, kSoftShadow, kHardShadow, kPaleShadow };

// Lengths are pixels of the texture, colours 0xRRGGBB. "milli" numbers are thousandths of a pixel, or of 1 in
// width_milli.
struct MenuTextLabel {
    u64 hash;          // of the texture's pixels
    u64 quick;         // of some of them; 0 when it isn't known
    i32 width, height; // of the texture

    i32 x, y; // of the row in the texture
    i32 row_width, row_height;
    i32 cap_height;
    i32 baseline; // from the row's top
    i32 center;   // or the text begins at the margin
    i32 margin;
    i32 art_width;   // of the game's own lettering, which the text is to fill; 0: as wide as the font makes it
    i32 width_milli; // how wide letters are

    i32 top, middle_rgb, bottom; // of the letters, from top to bottom
    i32 has_middle;
    i32 mid_gradient; // a step in the middle of the letters
    i32 italic;
    i32 outline, outline_bottom;
    i32 outline_milli;          // negative: as usual for the row's width
    i32 outer_rgb, outer_milli; // a second outline around the first
    i32 shadow;
    i32 bevel_milli, bevel_light, bevel_dark;
    i32 depth_milli; // how far the letters reach back
    i32 font_face;   // 0 for the menus' font, 1 for that of the battle
    std::string text;
};
