// Textured squares at a point of the world that are built on the screen.
#pragma once

#include "effects/primitives.h"

// Colours run to 255, with 128 for a texture as it is. A size of 4096 is 8 units wide.
void EftSpr_DrawRot(const Vec4 *position, const Vec4 *colour, i32 layer, u64 tex0, const EftTexRect &part, Real angle,
                    u32 size);

// Upright, with the texture on its side. Half its size is in sixteenths of a unit.
void EftSpr_DrawFlat(const Vec4 *position, const Vec4 *colour, i32 layer, u64 tex0, const EftTexRect &part,
                     u32 halfSize);
