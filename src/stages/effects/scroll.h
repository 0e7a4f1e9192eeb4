// A surface of a stage whose texture slides along: clouds, a sea.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct StgScroll {
    i32 repeat; // how often the texture lies on the mesh
    u32 unused4;
    i32 speed;     // 100000 for a whole repeat in a frame
    i32 direction; // in degrees; negative for any
    u8 model[];    // EftMeshModel
};
static_assert(sizeof(StgScroll) == 16);

void EftStageScroll_Draw(); // with the stage's model, behind everything solid
