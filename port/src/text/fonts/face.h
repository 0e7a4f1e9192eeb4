// TrueType fonts, as the menu text renderer uses them.
//
// Fonts come from the player, and stb_truetype believes everything that a font says. So a font is checked from end to
// end when it is read, and refused with a reason that the player can understand.
#pragma once

#include "platform/types.h"

#include <stb/stb_truetype.h>

#include <vector>

struct MenuFace {
    std::vector<u8> data; // the whole file and some zeros; empty without a font
    stbtt_fontinfo info;
    u32 cmapOffset; // the character map in use, and its length to the end of the table
    u32 cmapLength;
    i32 cmapFormat;
    i32 glyphCount;
    i32 unitsPerEm;
    i32 capHeight; // of the letter H, which all sizes refer to
};

// Returns null when the font was read, or why it can't be used.
const char *Face_Read(MenuFace *face, const char *path);

// 0 when the font doesn't have the character.
i32 face_glyph(const MenuFace &face, u32 character);

struct GlyphBox {
    i32 left, bottom, right, top; // in font units, upwards
};

// False for a glyph without ink.
bool Face_Box(const MenuFace &face, i32 glyph, GlyphBox *box);

// In font units. The kerning is 0 without a glyph before.
i32 Face_Advance(const MenuFace &face, i32 glyph);
i32 Face_Kerning(const MenuFace &face, i32 before, i32 glyph);

// How far lines of the font reach above and below the baseline. The descender is mostly negative.
struct FaceLine {
    i32 ascender, descender;
};
FaceLine Face_Line(const MenuFace &face);

struct GlyphBitmap {
    i32 x, y; // of its first pixel, seen from the pen on the baseline
    i32 width, height;
    std::vector<u8> coverage; // empty when there is nothing to draw
};

GlyphBitmap face_bitmap(const MenuFace &face, i32 glyph, float scaleX, float scaleY, float shiftX, float shiftY);
