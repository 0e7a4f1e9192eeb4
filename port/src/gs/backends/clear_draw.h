// Draws that do nothing but clear their whole target, which a renderer does faster without drawing.
#pragma once

#include "platform/types.h"

struct GsDraw;

// 1 when the draw, whose pipeline has this key, sets colour and alpha to 0 everywhere; `depth` gets the depth it
// leaves.
i32 clear_draw(const GsDraw *draw, u32 key, float *depth);
