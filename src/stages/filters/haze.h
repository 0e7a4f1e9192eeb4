// Hot air: the distance shimmers. Each view has a grid of its own, whose points wander.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct StgHazeBlock {
    static constexpr u32 kEnabled = 1;

    u32 flags;
    u32 colour;
    u8 points[3][2]; // of the curve
    u8 columns, rows;
    u8 reachX, reachY; // sixteenths of a texel
    u8 interval;       // frames until the points get new targets
    u8 unused19;
    Real speed; // the part of the way to the target that a point goes in a frame
};
static_assert(sizeof(StgHazeBlock) == 24);

void StgHaze_Init(i32 block);
void StgHaze_Reset();
void StgHaze_SetParams(const StgHazeBlock *block); // null: only the usual curve
void StgHaze_DrawAll();
