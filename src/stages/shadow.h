// The stage's ground where objects cast their shadows.
#pragma once

#include "sys/collision/shapes.h"

struct StgShadow {
    Real strength; // fades as the object rises
    i32 count;
};

// Collects ground triangles below a box, beginning with a guess of its zone or -1. Returns how many.
i32 StgShadow_Collect(i32 hint, const ColBox *box, i32 most, ColTri *triangles);
const StgShadow *StgShadow_GetOut();
