// Checks the outlines of a font's glyphs, so that walking them stays within the font and ends.
#pragma once

#include "platform/types.h"
#include "text/fonts/big_endian.h"

struct FaceOutlines {
    const u8 *data;
    const u8 *index; // count + 1 offsets into data, which rise and stay within it
    bool longOffsets;
    u32 count;

    u32 offset(u32 glyph) const { return longOffsets ? big32(index + 4 * glyph) : 2u * big16(index + 2 * glyph); }
};

bool Face_OutlinesAreSound(const FaceOutlines &outlines);
