// Which part of each draw's alpha bytes a later pass of the frame reads. The others need not be written.
#pragma once

#include "platform/types.h"

namespace sdlgpu {

// In target texels; empty unless x0 < x1.
struct AuxRect {
    i16 x0, y0, x1, y1;

    bool empty() const { return x0 >= x1; }
};

void AuxNeed_Analyse();
const AuxRect &AuxNeed_Of(u32 draw);

// The rectangle that the aux copy at this draw has to cover; 0 when no pass reads it.
i32 aux_region(u32 draw, i32 *x, i32 *y, i32 *width, i32 *height);

} // namespace sdlgpu
