// Softens what is far away.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct StgCurve;

struct StgFogBlock {
    static constexpr u32 kEnabled = 1, kKeepsLast = 2; // the farthest, the sky

    u32 flags;
    u8 points[3][2]; // of the curve
};

void StgFog_Init(i32 block);
void StgFog_SetParams(const StgFogBlock *block); // null: the usual fog
void StgFog_Draw();

// A palette for depths that holds a curve as alpha, 128 at full strength.
void StgFog_FillClut(u32 *entries, StgCurve *curve, Real strength);
