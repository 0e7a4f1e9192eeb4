// Textured squares at a point of the world that are built on the screen.
#pragma once

#include "effects/primitives.h"

// Colours run to 255, with 128 for a texture as it is. A size of 4096 is 8 units wide.
void EftSpr_DrawRot(const Vec4 *position, const Vec4 *colour, i32 layer, u64 tex0, const EftTexRect &part, Real angle,
                    u32 size);
