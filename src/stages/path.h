// Paths through a stage, along which clashing fighters vanish and appear.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct StgPathPoint {
    Vec4 position;
    Vec4 rotation; // of the camera
    u32 unused32[4];
};
static_assert(sizeof(StgPathPoint) == 48);

// As the stage's file holds it.
struct StgPath {
    i32 pointCount;
    Ref<StgPathPoint> points; // the first one is the camera's
    i32 firstUsable;
    i32 unused12;
};
static_assert(sizeof(StgPath) == 16);

struct StgPathTable {
    u32 unused[2];
    i32 count;
    Ref<StgPath> paths;
    u32 unused16;
};
static_assert(sizeof(StgPathTable) == 20);

extern Ref<StgPathTable> gStgPaths;

i32 BtlStage_GetPathCount();
const StgPath *BtlStage_GetPath(i32 path); // null for none
