// Fans of light: rays that turn about a point and face the camera.
#pragma once

#include "core/math/types.h"
#include "effects/random.h"

struct LightRayKey {
    Real length, width;
    u32 unused8;
    u8 red, green, blue, alpha;
};

struct LightRayDef {
    LightRayKey keys[3];
    EftSpread wobbleStart, wobbleEnd; // factors for its width
    Real wobblePeriod;                // seconds, like all times
    Vec3 pulseStart, pulseEnd;        // factors for its colour
    Real pulsePeriod;
    Real angle; // degrees
    Real spin;  // radians a frame
    Real keyTime, middleAt;
    i16 delay; // frames
    u8 layer;
    u8 unused115[5];
};
static_assert(sizeof(LightRayDef) == 120);

struct LightRaysDef {
    static constexpr i32 kMost = 10;
    static constexpr i32 kKeyed = 1 << 0, kWobbles = 1 << 1, kPulses = 1 << 2;

    LightRayDef rays[kMost];
    i32 count;
    i32 flags;
};
