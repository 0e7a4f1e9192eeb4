/*
 * Wraps angles, approximates the sine with a polynomial and steps a random register.
 * Rand_SeedFloat sets both that shared register and Port_Rand's seed; Rand_Float01 then advances
 * the register, so the order of draws decides the values.
 */
#include "sys/math/game_math.h"

#include "console/console.h"
#include "core/math/library.h"
#include "core/vu_real.h"
#include "sys/disc_table.h"

#include <algorithm>

Real gPortVu0R = 1.0_r;

// The polynomial of the fast sine: factors of the ninth, seventh, fifth and third power.
DISC_TABLE Real gMathfSinCoef[4];

Real Mathf_DropTurns(Real angle, Real period)
{
    constexpr u32 kManyTurns = 0x47800000; // 65536
    constexpr u32 kSign = 0x80000000, kLargest = 0x7F7FFFFF;
    const u32 size = angle.bits() & ~kSign;
    if (size <= kManyTurns)
        return angle;
    // Above it, the host sees infinities.
    return Port_fmodf(Real::fromBits((angle.bits() & kSign) | std::min(size, kLargest)), period);
}

Real Mathf_WrapAngle(Real angle, Real half)
{
    const VuReal period = VuReal(half) + VuReal(half);
    VuReal wrapped = Mathf_DropTurns(angle, period);
    // Raised to at least one period first, then lowered: with half 180, -190 becomes 170, 530 and
    // again 170.
    while (wrapped < period)
        wrapped += period;
    while (wrapped > VuReal(half))
        wrapped -= period;
    return wrapped;
}

Real Mathf_SinFast(Real angle)
{
    constexpr Real kPi = 3.14159265_r;
    const VuReal x = Mathf_WrapAngle(angle, kPi);
    const VuReal square = x * x;
    VuReal terms[4];
    for (i32 i = 0; i < 4; i++) {
        terms[i] = VuReal(gMathfSinCoef[i]) * x * square;
        // Each term starts at the third power; the first gains three more squares and reaches the
        // ninth, the last gains none.
        for (i32 power = 3; power > i; power--)
            terms[i] *= square;
    }
    return x + terms[3] + terms[2] + terms[1] + terms[0];
}

Real Mathf_Sqrt(Real x)
{
    return vuSqrt(x);
}

void Rand_SeedFloat(Real seed)
{
    constexpr Real kTwoTo32 = Real::fromBits(0x4F800000);
    const Real scaled = VuReal(seed) * VuReal(10000000.0_r);
    Vu0R_Init(&gPortVu0R, seed.bits());
    // Values outside the range of u32 are clamped, as converting them is undefined.
    if (scaled >= kTwoTo32)
        Port_Srand(0xFFFFFFFF);
    else
        Port_Srand(scaled > 0.0_r ? static_cast<u32>(scaled) : 0);
}

Real Rand_Float01()
{
    return Rand_Float01_Model(&gPortVu0R);
}

void Vu0R_Init(Real *r, u32 seed)
{
    *r = Real::fromBits((seed & 0x7FFFFF) | 0x3F800000);
}

Real Vu0R_Next(Real *r)
{
    const u32 bits = r->bits();
    // Bits 4 and 22 decide the new lowest bit, and Vu0R_Init restores the exponent: 0x3F800010
    // becomes 0x3F800021.
    Vu0R_Init(r, bits << 1 | ((bits >> 4 ^ bits >> 22) & 1));
    return *r;
}

Real Rand_Float01_Model(Real *r)
{
    for (i32 i = 0; i < 14; i++)
        Vu0R_Next(r);
    return VuReal(*r) - VuReal(1.0_r);
}
