// A stage for tests of what depends on one, until stages are built.
#pragma once

#include "stages/stage.h"
#include "sys/math/types.h"

struct TestStage {
    const StgTintBlock *tint[2];
    const StgGlareBlock *glare;
    const StgWaterBlock *water;
    bool hasWater;
    Real waterLevel;
    Vec4 light;
};
extern TestStage gTestStage;
