// What drifts through the air of a stage: snow, ash, leaves.
#pragma once

#include "core/math/types.h"

struct StgWeather {
    static constexpr u8 kEnabled = 1;
    static constexpr u16 kEndsAtGround = 1;
    static constexpr u16 kPaleBelow = 2; // below height 0

    Vec3 wind;
    Real size;
    u8 state;
    u8 unused17[3];
    u16 flags;
    u16 count;
};
static_assert(sizeof(StgWeather) == 24);
