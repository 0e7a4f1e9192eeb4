// The stage's graph of places, along which the computer finds its way around obstacles.
#pragma once

#include "core/math/types.h"

void StgNav_Init();
void StgNav_Term();
void StgNav_Rebind();               // to a new stage
void StgNav_UnblockObj(i32 object); // it has broken

struct StgNavPath {
    static constexpr i32 kMost = 16;

    Vec4 points[kMost]; // from the goal back to the start
    i32 count;          // 0 when there is no way
};
void StgNav_FindPath(const Vec4 *from, const Vec4 *to, StgNavPath *path);
