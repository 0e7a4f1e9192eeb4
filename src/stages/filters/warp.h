// Ripples that run over the picture from a point of the world.
#pragma once

#include "core/math/types.h"

struct ScrWarpReq {
    i32 actor; // in whose view
    Vec4 position;
    Real seconds;
    Real radius, width;
    Real speed;  // each frame
    Real wobble; // 0 to 1
};
i32 ScrWarp_Spawn(const ScrWarpReq *request); // 0 when there are too many

void ScrWarp_Reset();
void ScrWarp_Update(); // moves and draws them
