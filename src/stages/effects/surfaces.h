// Surfaces of a stage that move: water, flowing lights, floors that shine.
#pragma once

#include "core/math/types.h"

// How the stage's own light meets those that shine. It replaces what the surfaces' file says.
struct StgSurfaceLight {
    Vec3 direction;
    Real shine;
    Real fadeDistance;
    u16 speed;
    u8 strength;
    u8 colour[4], ambient[4];
    u8 unused31;
};
static_assert(sizeof(StgSurfaceLight) == 32);

void EftSurf_BuildPalettes(); // for the frame's views
