/*
 * Keeps up to four shakes and turns the strongest into a random offset and rotation. CamShake_Tick
 * runs the times down and frees ended slots, while CamShake_Calc only reads the state.
 */
#include "cameras/shake.h"

#include "console/console.h"
#include "sys/frame_rate.h"

#include <algorithm>

constexpr i32 kSlots = 4;

void CamShake_Add(CamShake *shake, Real strength, Real time)
{
    for (i32 slot = 0; slot < kSlots; slot++) {
        const bool isLonger = shake->time[slot] <= time, isStronger = shake->strength[slot] <= strength;
        // A shake replaces the first slot that it matches or beats in both values and is dropped
        // at one that does so to it. If it is longer but weaker, or the reverse, it tries the next
        // slot, and after four it is lost.
        if (isLonger && isStronger) {
            shake->time[slot] = time;
            shake->strength[slot] = strength;
            return;
        }
        if (time <= shake->time[slot] && strength <= shake->strength[slot])
            return;
    }
}

void CamShake_Tick(CamShake *shake)
{
    for (i32 slot = 0; slot < kSlots; slot++) {
        shake->time[slot] -= kSecondsPerFrame;
        if (shake->time[slot] < 0.0_r)
            shake->time[slot] = shake->strength[slot] = 0.0_r;
    }
}

// -1 for none.
static i32 findStrongest(const CamShake *shake)
{
    i32 strongest = -1;
    Real strength = 0.0_r;
    for (i32 slot = 0; slot < kSlots; slot++)
        if (shake->strength[slot] > strength) {
            strongest = slot;
            strength = shake->strength[slot];
        }
    return strongest;
}

static Real draw()
{
    // From -127 to 128.
    return Real((Port_Rand() & 0xFF) - 127);
}

void CamShake_Calc(const CamShake *shake, Vec4 *offset, Vec4 *rotation)
{
    constexpr Real kMost = 0.1_r;

    *offset = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    *rotation = {};
    const i32 slot = findStrongest(shake);
    if (slot < 0)
        return;
    // Fades as the time runs out: strength 2 with 0.5 seconds left gives 0.05. The cap of 0.1
    // limits the offsets to 6.4.
    const Real size = std::min(shake->strength[slot] * shake->time[slot] * 0.05_r, kMost);
    rotation->x = size * draw() / 128.0_r;
    rotation->y = size * draw() / 128.0_r;
    offset->x = size * draw() * 0.5_r;
    offset->y = size * draw() * 0.5_r;
    offset->z = size * draw() * 0.5_r;
}

Real CamShake_GetTime(const CamShake *shake)
{
    const i32 slot = findStrongest(shake);
    return slot < 0 ? 0.0_r : shake->time[slot];
}
