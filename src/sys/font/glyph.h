// The fonts in use and their glyphs.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct FontCmd;
struct TexRecord;

// Sorted by code.
struct FontGlyph {
    u16 code;
    u16 u : 10;
    u16 width : 5;
    u16 paletteLow : 1;
    u16 v : 10;
    u16 height : 5;
    u16 paletteHigh : 1;
};
static_assert(sizeof(FontGlyph) == 6);

// Part of a data file. The addresses are offsets from the font's start until it is bound.
struct FontFile {
    u32 unused0[3];
    Ref<TexRecord> texture;
    u32 unused16;
    Ref<FontGlyph> glyphs;
    i32 glyphCount;
    u32 slotValue;
    i32 lineHeight;
};
static_assert(sizeof(FontFile) == 36);

struct FontSlot {
    Ref<FontFile> font;
    i32 image; // where the sheet goes in GS memory
    i32 clut;
    u32 value;
    i32 lineHeight;
};

constexpr i32 kFontSlots = 7;

extern Ref<FontSlot> gFontSlots;
extern i32 gFontLineHeight; // of the font bound last
extern i32 gFontGlyphGap;

const FontGlyph *Font_SearchGlyph(const FontSlot *slot, u32 code);

// The first slot that has the code wins. A no-break space that no font has is a space.
const FontGlyph *Font_FindGlyph(u32 code, const FontSlot **slot);

// Characters of a text, by the width of its codes.
constexpr u32 Font_CharSize(u32 kind)
{
    return kind & 1 ? 1 : 2;
}
u32 Font_ReadChar(u32 kind, u32 address);
constexpr bool Font_IsNewline(u32 code)
{
    return code == 10 || code == 13;
}

// How far a character moves the pen; 0 for one that no font has.
i32 Font_MeasureChar(const FontCmd *command, u32 code);
