// From the units of the fighters' parameters into those of the battle. The order of the steps counts for the bits.
#pragma once

#include "core/real.h"
#include "sys/frame_rate.h"
#include "sys/math/angles.h"

inline Real Unit_Radians(Real degrees)
{
    return degrees * kPi / 180.0_r;
}

inline Real Unit_RadiansPerFrame(Real degreesPerSecond)
{
    return Unit_Radians(degreesPerSecond) * kSecondsPerFrame;
}

// Units per frame; 10 units are a metre.
inline Real Unit_Speed(Real kmh)
{
    return kmh * 10.0_r * Real::fromBits(0x3C17B425); // 1 / 108
}

constexpr Real kTenKmh = Real::fromBits(0x3F6D0979); // by which most movements begin and end, each frame
constexpr Real kAtOnce = 10000.0_r;                  // the same for those that need no time

inline i32 Unit_Frames(Real seconds)
{
    return static_cast<i32>(seconds * 30.0_r);
}
