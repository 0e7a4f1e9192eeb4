// The constants of a frame's draws: all written before the first one where ranges of a buffer can be bound, else with
// each draw.
#pragma once

#include "gs/draw/records.h"

namespace direct3d11 {

// 0 when the frame cannot be drawn.
bool uploadConstants();

// For the pixel programs: the parameters of the draw at this index.
void draw_constants(const GsDraw &draw, u32 index);
// For the vertex programs of the vector unit: a block of gsVuUni.
void Constants_OfBlock(u32 block);

} // namespace direct3d11
