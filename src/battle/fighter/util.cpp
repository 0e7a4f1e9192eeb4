/*
 * Clamps, steps and wraps numbers and angles, and gives access to the frame count, random seed and
 * stage timer that all fighters share. The number helpers keep no state; the shared values live in
 * gBtlChars, which must exist before they are asked for.
 */
#include "battle/fighter/util.h"

#include "actions/units.h"
#include "battle/fighter/change.h"
#include "battle/random.h"
#include "battle/setup.h"
#include "core/math/library.h"

#include <algorithm>

// Right for angles within three half turns of 0; beyond that one turn isn't enough. Both -pi and
// pi stay as they are.
Real BtlUtil_WrapAngle(Real angle)
{
    if (angle < -kPi)
        angle += kTwoPi;
    return angle > kPi ? angle - kTwoPi : angle;
}

void BtlUtil_WrapAngles(Vec4 *out, const Vec4 *angles)
{
    *out = {BtlUtil_WrapAngle(angles->x), BtlUtil_WrapAngle(angles->y), BtlUtil_WrapAngle(angles->z), angles->w};
}

i32 BtlUtil_AngleToSector(Real angle)
{
    constexpr Real kEighth = Real::fromBits(0x3F490FDA), kThreeEighths = Real::fromBits(0x4016CBE3); // of a turn
    enum { kInFront, kBehind, kLeft, kRight };

    // Expects a wrapped angle: 1.0 is right, -1.0 left, 3.0 behind. On a border the test with <
    // decides, so exactly kEighth is already right, while -kEighth is still in front.
    if (angle < -kThreeEighths)
        return kBehind;
    if (angle < -kEighth)
        return kLeft;
    if (angle < kEighth)
        return kInFront;
    return angle < kThreeEighths ? kRight : kBehind;
}

Real BtlUtil_LengthXZ(const Vec4 *v)
{
    return Port_sqrtf(v->x * v->x + v->z * v->z);
}

bool BtlUtil_DrawIn(Vec4 *place, Real radius)
{
    const Real distance = BtlUtil_LengthXZ(place);
    if (distance <= radius)
        return false;
    // Scales x and z alike, which keeps the direction, and leaves y alone: (6, 8) with radius 5
    // becomes (3, 4).
    place->x *= radius / distance;
    place->z *= radius / distance;
    return true;
}

Real BtlUtil_ApproachF(Real value, Real target, Real step)
{
    // The sign of the step doesn't matter; the target decides the direction.
    step = Port_fabsf(step);
    if (value + step < target)
        return value + step;
    return target >= value - step ? target : value - step;
}

i32 BtlUtil_Approach(i32 value, i32 target, i32 step)
{
    step = std::abs(step);
    return std::clamp(target, value - step, value + step);
}

Real BtlUtil_ClampF(Real value, Real low, Real high)
{
    // The upper bound is applied last and wins if the two are crossed.
    return BtlUtil_MinF(BtlUtil_MaxF(value, low), high);
}

i32 BtlUtil_Clamp(i32 value, i32 low, i32 high)
{
    return std::min(std::max(value, low), high);
}

Real BtlUtil_MinF(Real a, Real b)
{
    return std::min(a, b);
}

Real BtlUtil_MaxF(Real a, Real b)
{
    return std::max(a, b);
}

i32 BtlUtil_Min(i32 a, i32 b)
{
    return std::min(a, b);
}

i32 BtlUtil_Max(i32 a, i32 b)
{
    return std::max(a, b);
}

i32 BtlUtil_RoundUp(i32 value, i32 step)
{
    // 13 with step 5 leaves 3 and gives 15. Meant for values from 0 up and steps above 0.
    const i32 rest = value % step;
    return rest == 0 ? value : value + step - rest;
}

i32 BtlChar_GetFrame()
{
    return gBtlChars->frame;
}

i32 BtlChar_FrameMod(i32 n)
{
    // The test also keeps n = 0 away from the division.
    return n < 2 ? 0 : BtlChar_GetFrame() % n;
}

i32 BtlChar_Rand()
{
    return BtlRandom_Next(&gBtlChars->seed);
}

Real BtlChar_RandF()
{
    // Uses up one number of the shared sequence, just as BtlChar_Rand does.
    return Real(BtlChar_Rand()) / Real(kBtlRandoms);
}

i32 BtlChar_IsRingStage()
{
    const i32 stage = Battle_GetStage();
    return stage == 4 || stage == 27;
}

void BtlChar_AddStageTimer(Real seconds)
{
    // In frames, not seconds.
    constexpr i32 kMost = 150;
    if (BtlChar_IsRingStage())
        gBtlChars->stageTimer = std::min(gBtlChars->stageTimer + Unit_Frames(seconds), kMost);
}
