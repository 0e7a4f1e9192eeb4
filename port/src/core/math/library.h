// The game's trigonometry, powers and roots with the console's bits, and what it takes from the host.
#pragma once

#include "core/real.h"

Real Port_sinf(Real x);
Real Port_cosf(Real x);
Real Port_tanf(Real x);
Real Port_asinf(Real x);
Real Port_acosf(Real x);
Real Port_atanf(Real x);
Real Port_atan2f(Real y, Real x);
Real Port_powf(Real x, Real y);
Real Port_floorf(Real x);
Real Port_scalbnf(Real x, i32 exponent);

// Rounded to nearest, unlike the vector unit's root; 0x7F7FFFFF for negative numbers.
Real Port_sqrtf(Real x);

constexpr Real Port_copysignf(Real x, Real sign)
{
    return Real::fromBits((x.bits() & 0x7FFFFFFF) | (sign.bits() & 0x80000000));
}

constexpr Real Port_fabsf(Real x)
{
    return Real::fromBits(x.bits() & 0x7FFFFFFF);
}

// These follow IEEE arithmetic, the same on every machine.
Real Port_fmodf(Real x, Real y);
Real Port_ceilf(Real x);
Real Port_expf(Real x);
Real Port_logf(Real x);
double Port_pow(double x, double y);

// A double of the game as an integer: 0x80000000 for what does not fit, the low 32 bits of a 64-bit integer.
i32 __fixdfsi(double value);
u32 __fixunsdfsi(double value);
