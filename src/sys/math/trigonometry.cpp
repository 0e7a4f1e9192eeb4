/*
 * Brings each sine, cosine or tangent argument into a small range and clamps arc sine and arc
 * cosine arguments, before the library or the fast sine does the work.
 */
#include "sys/math/trigonometry.h"

#include "core/math/library.h"
#include "sys/math/game_math.h"

namespace {

// Each is the float just below the true value; the nearest float to pi ends in DB and lies above
// it.
constexpr Real kPi = Real::fromBits(0x40490FDA), kPio2 = Real::fromBits(0x3FC90FDA),
               kTwoPi = Real::fromBits(0x40C90FDA);

Real toUnitRange(Real x)
{
    return x < -1.0_r ? -1.0_r : x > 1.0_r ? 1.0_r : x;
}

} // namespace

Real Mathf_Sin(Real angle)
{
    return Port_sinf(Mathf_WrapAngle(angle, kPi));
}

Real Mathf_Cos(Real angle)
{
    return Mathf_Sin(angle + kPio2);
}

void Mathf_SinCos(Real out[2], Real angle)
{
    out[0] = Mathf_Sin(angle);
    out[1] = Mathf_Cos(angle);
}

Real Mathf_CosFast(Real angle)
{
    return Mathf_SinFast(angle + kPio2);
}

Real Mathf_ToHalfTurns(Real angle)
{
    // Whole turns go first, so the loops have little left to correct.
    angle = Mathf_DropTurns(angle, kTwoPi);
    while (angle < -kPi)
        angle += kTwoPi;
    while (angle > kPi)
        angle -= kTwoPi;
    return angle;
}

Real Mathf_Tan(Real angle)
{
    return Port_tanf(Mathf_ToHalfTurns(angle));
}

Real Mathf_Asin(Real x)
{
    return Port_asinf(toUnitRange(x));
}

Real Mathf_Acos(Real x)
{
    return Port_acosf(toUnitRange(x));
}

Real Mathf_Atan(Real x)
{
    return Port_atanf(x);
}
