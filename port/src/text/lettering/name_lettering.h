// A font cut out of pictures of finished names.
//
// Whoever wants letters fills the sheets of a style, says which names they show and has the style built. Pictures are
// RGBA. A name stands in a row of its own, the first ones on the first sheet.
#pragma once

#include "platform/types.h"

inline constexpr i32 kLetteringStyles = 3;
inline constexpr i32 kLetteringSheets = 9;
inline constexpr i32 kSheetWidth = 512;
inline constexpr i32 kSheetHeight = 256;
inline constexpr u32 kSheetBytes = kSheetWidth * kSheetHeight * 4;

// Characters that can have a letter.
inline constexpr i32 kFirstLetter = 33;
inline constexpr i32 kLastLetter = 126;

// A letter. Its core is the part without the soft edges; places are pixels of the style's row.
struct NameFontGlyph {
    u8 *pixels;
    i16 width, height;
    i16 xOffset; // of the picture from the core's left edge
    i16 yOffset;
    i16 advance; // the core's width
    i16 coreTop, coreBottom;
    i16 lent; // taken from another style
    float leftBearing, rightBearing;
};

struct NameFontStyle {
    i32 built;
    i32 rowHeight;
    u8 outline[3];
    u8 lineColours[64][3]; // of the fill, by pixel row
    NameFontGlyph glyphs[128];
    float spaceWidth;
    float leftMargin;
    float centre;
    i32 nameCount;
    i32 namesCut;
    i32 widestSpread; // how much the cuts of one letter differ in width
};

// All pictures are from malloc, and Lettering_Clear frees them, not a destructor: a thread may still be at work when
// the program ends.
struct NameLettering {
    u8 *sheets[kLetteringStyles][kLetteringSheets];
    i32 sheetCounts[kLetteringStyles];
    NameFontStyle styles[kLetteringStyles];
};

void Lettering_Clear(NameLettering *lettering);

// A lettering for one job.
struct MlCutter : NameLettering {
    MlCutter() : NameLettering{} {}
    ~MlCutter() { Lettering_Clear(this); }
    MlCutter(const MlCutter &) = delete;
};

void Lettering_FreeSheets(NameLettering *lettering, i32 style);
void LetteringStyle_Clear(NameFontStyle *style);

// The pixels of a name's row.
const u8 *Lettering_Row(const NameLettering *lettering, i32 style, i32 name, i32 rowHeight);

// Returns 1 when the letters of all names were recognised. The sheets stay.
i32 style_build(NameLettering *lettering, i32 style, const char *const *names, i32 count, i32 rowHeight);

// The same where only some rows are known. On success, those are the sheets from then on.
struct DiscNames;
i32 LetteringStyle_BuildRows(NameLettering *lettering, i32 style, const DiscNames &names, i32 rowHeight);

// Learns the stage names of the disc in use from the sheets of style 0.
i32 klx_stage_style(NameLettering *lettering);

// Gives target the letters that only source has, in target's size and colours.
void style_lend(NameFontStyle *target, const NameFontStyle *source);

// The style that is used for one: while style 2 isn't built, style 1 takes its place.
const NameFontStyle &Lettering_Style(const NameLettering *lettering, i32 style);

// A new RGBA picture, the caller's to free, or null when a letter is missing.
u8 *Lettering_Compose(const NameLettering *lettering, i32 style, const char *text, i32 *width, i32 *height);
