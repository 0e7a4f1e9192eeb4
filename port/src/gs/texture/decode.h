// Decoding: the texels of GS memory as RGBA words.
#pragma once

#include "platform/types.h"

struct GsTexDecodeJob {
    i32 tbp0, tbw, psm;
    i32 width, height;
    u32 palette[256];
    u32 *output; // width * height words, red in the low byte, alpha 0x80 is opaque
};

// Colours of a palette for textures of 8 or 4 bits, in the order of the texels' values.
void Texture_ReadPalette(u32 clutBase, u32 clutPsm, i32 bits, u32 *palette);

void tex_decode_rows(const GsTexDecodeJob &job, i32 firstRow, i32 endRow);

// The whole texture; large ones on several threads.
void Texture_Decode(const GsTexDecodeJob &job);
