// The arc functions after fdlibm, in console arithmetic.
//
// ====================================================
// Copyright (C) 1993 by Sun Microsystems, Inc. All rights reserved.
//
// Developed at SunPro, a Sun Microsystems, Inc. business.
// Permission to use, copy, modify, and distribute this
// software is freely granted, provided that this notice
// is preserved.
// ====================================================
#include "core/math/library.h"

// The order of every sum and product decides the last bits, and so do the constants: most are cut, not rounded.

namespace {

constexpr Real pattern(u32 bits)
{
    return Real::fromBits(bits);
}

constexpr Real kHalf = 0.5_r, kOne = 1.0_r, kTwo = 2.0_r;

// The quotient of polynomials that arc sine and arc cosine share: asin(x) = x + x * ratio(x * x).
Real ratio(Real z)
{
    // The numerator has degree 6 and the denominator degree 4 in z. Callers pass a z of at most
    // 0.25: x * x for an x below 0.5, or (1 - |x|) / 2.
    constexpr Real pS0 = pattern(0x3E2AAAAA), pS1 = pattern(0xBEA6B08F), pS2 = pattern(0x3E4E0AA8),
                   pS3 = pattern(0xBD241146), pS4 = pattern(0x3A4F7F04), pS5 = pattern(0x3811EF08);
    constexpr Real qS1 = pattern(0xC019D138), qS2 = pattern(0x4001572C), qS3 = pattern(0xBF303360),
                   qS4 = pattern(0x3D9DC62D);
    const Real p = z * (pS0 + z * (pS1 + z * (pS2 + z * (pS3 + z * (pS4 + z * pS5)))));
    const Real q = kOne + z * (qS1 + z * (qS2 + z * (qS3 + z * qS4)));
    return p / q;
}

// Clears 12 of the 23 fraction bits. The 12 significant bits that remain have a square of at most
// 24 bits, so it is exact.
Real withoutLastBits(Real x)
{
    return pattern(x.bits() & 0xFFFFF000);
}

bool isAboveInfinity(Real x)
{
    return (x.bits() & 0x7FFFFFFF) > 0x7F800000;
}

} // namespace

// Works by the size of x: below 0.5 the result is pi / 2 minus the arc sine; from there on it is
// twice the arc sine of sqrt((1 - |x|) / 2), taken from pi when x is negative. The size tests
// compare bits, which without the sign order as the values do.
Real Port_acosf(Real x)
{
    constexpr Real kPi = pattern(0x40490FDA), kPio2High = pattern(0x3FC90FDA), kPio2Low = pattern(0x33A22168);
    const bool negative = x.bits() >> 31;
    const u32 magnitude = x.bits() & 0x7FFFFFFF;
    if (magnitude == 0x3F800000)
        return negative ? pattern(0x40490FDB) : 0.0_r;
    if (magnitude > 0x3F800000)
        return (x - x) / (x - x);
    if (magnitude <= 0x23000000)
        return pattern(0x3FC90FDB);
    // kPio2Low holds what kPio2High leaves of pi / 2. It joins the small terms first, as it would
    // vanish next to the large one.
    if (magnitude < 0x3F000000)
        return kPio2High - (x - (kPio2Low - x * ratio(x * x)));
    if (negative) {
        // For -0.5, z is 0.25 and s is 0.5, whose arc sine is pi / 6, so the result is pi - pi /
        // 3.
        const Real z = (kOne + x) * kHalf;
        const Real s = Port_sqrtf(z);
        const Real w = ratio(z) * s - kPio2Low;
        return kPi - kTwo * (s + w);
    }
    const Real z = (kOne - x) * kHalf;
    const Real s = Port_sqrtf(z);
    const Real high = withoutLastBits(s);
    // s is rounded, but high * high is exact. The quotient is therefore what the root of z has
    // beyond high, and high + c comes closer to the root than s.
    const Real c = (z - high * high) / (s + high);
    const Real w = ratio(z) * s + c;
    return kTwo * (high + w);
}

Real Port_asinf(Real x)
{
    constexpr Real kPio2High = pattern(0x3FC90FDB), kPio2Low = pattern(0xB33BBD2E), kPio4High = pattern(0x3F490FDB);
    const u32 magnitude = x.bits() & 0x7FFFFFFF;
    // x is 1 or -1 here, so the products only bring its sign to both parts of pi / 2.
    if (magnitude == 0x3F800000)
        return x * kPio2High + x * kPio2Low;
    if (magnitude > 0x3F800000)
        return (x - x) / (x - x);
    if (magnitude < 0x32000000)
        return x;
    if (magnitude < 0x3F000000)
        return x + x * ratio(x * x);

    // From 0.5 on, the result is pi / 2 minus twice the arc sine of sqrt((1 - |x|) / 2), which
    // keeps ratio's argument small. For 0.5 that is pi / 2 - pi / 3.
    Real t = (kOne - Port_fabsf(x)) * kHalf;
    const Real r = ratio(t);
    const Real s = Port_sqrtf(t);
    // Above about 0.975 the root is small and its rounding weighs little against pi / 2. Below, it
    // is split as in Port_acosf and the sum is built around pi / 4.
    if (magnitude > 0x3F799999) {
        t = kPio2High - (kTwo * (s + s * r) - kPio2Low);
    } else {
        const Real w = withoutLastBits(s);
        const Real c = (t - w * w) / (s + w);
        const Real p = kTwo * s * r - (kPio2Low - kTwo * c);
        const Real q = kPio4High - kTwo * w;
        t = kPio4High - (p - q);
    }
    return x.bits() >> 31 ? -t : t;
}

Real Port_atanf(Real x)
{
    // Base angles for id 0 to 3: the arc tangents of 0.5, 1, 1.5 and infinity, each in a high and
    // a low part.
    constexpr Real atanhi[] = {pattern(0x3EED6338), pattern(0x3F490FDA), pattern(0x3F7B985D), pattern(0x3FC90FDA)};
    constexpr Real atanlo[] = {pattern(0x31AC3769), pattern(0x33222167), pattern(0x33140FB4), pattern(0x33A22168)};
    constexpr Real aT[] = {
        pattern(0x3EAAAAAB), pattern(0xBE4CCCCC), pattern(0x3E124924), pattern(0xBDE38E38),
        pattern(0x3DBA2E6E), pattern(0xBD9D8795), pattern(0x3D886B34), pattern(0xBD6EF16A),
        pattern(0x3D4BDA59), pattern(0xBD15A221), pattern(0x3C8569D7),
    };
    const bool negative = x.bits() >> 31;
    const u32 magnitude = x.bits() & 0x7FFFFFFF;
    if (magnitude >= 0x50800000) {
        if (isAboveInfinity(x))
            return x + x;
        return pattern(negative ? 0xBFC90FDB : 0x3FC90FDB);
    }

    // Moves x closer to 0 by atan(x) = atan(c) + atan((x - c) / (1 + c * x)), where c belongs to
    // the range. An x of 2 gets id 2: 0.5 / 4 is 0.125, and atan(1.5) + atan(0.125) is atan(2). An
    // id of -1 leaves x as it is.
    i32 id = -1;
    if (magnitude < 0x3EE00000) {
        if (magnitude < 0x31000000)
            return x;
    } else {
        x = Port_fabsf(x);
        if (magnitude < 0x3F300000) {
            id = 0;
            x = (kTwo * x - kOne) / (kTwo + x);
        } else if (magnitude < 0x3F980000) {
            id = 1;
            x = (x - kOne) / (x + kOne);
        } else if (magnitude < 0x401C0000) {
            id = 2;
            x = (x - 1.5_r) / (kOne + 1.5_r * x);
        } else {
            id = 3;
            x = -kOne / x;
        }
    }

    const Real z = x * x;
    const Real w = z * z;
    // The odd and the even powers of z are summed apart, each as a chain in w.
    const Real odd = z * (aT[0] + w * (aT[2] + w * (aT[4] + w * (aT[6] + w * (aT[8] + w * aT[10])))));
    const Real even = w * (aT[1] + w * (aT[3] + w * (aT[5] + w * (aT[7] + w * aT[9]))));
    if (id < 0)
        return x - x * (odd + even);
    const Real angle = atanhi[id] - ((x * (odd + even) - atanlo[id]) - x);
    return negative ? -angle : angle;
}

Real Port_atan2f(Real y, Real x)
{
    constexpr Real kPi = pattern(0x40490FDA), kMinusPiLow = pattern(0xB4222168);
    constexpr u32 kInfinity = 0x7F800000, kQuarterTurn = 0x3FC90FDA;
    const bool isLeft = x.bits() >> 31;
    const u32 signOfY = y.bits() & 0x80000000;
    const u32 ix = x.bits() & 0x7FFFFFFF, iy = y.bits() & 0x7FFFFFFF;

    if (isAboveInfinity(x) || isAboveInfinity(y))
        return x + y;
    if (x.bits() == 0x3F800000)
        return Port_atanf(y);
    // Comes before the test of ix, so that two zeros give y or a half turn by the sign of x, not a
    // quarter turn.
    if (iy == 0)
        return isLeft ? pattern(signOfY | 0x40490FDA) : y;
    if (ix == 0)
        return pattern(signOfY | kQuarterTurn);
    if (ix == kInfinity) {
        if (iy == kInfinity)
            return pattern(signOfY | (isLeft ? 0x4016CBE4 : 0x3F490FDA));
        return pattern(signOfY | (isLeft ? 0x40490FDA : 0));
    }
    if (iy == kInfinity)
        return pattern(signOfY | kQuarterTurn);

    // Roughly the difference of the exponents: 8 over 2 gives 2. Past 60 the quotient isn't
    // needed: the angle is a quarter turn, or 0 at the other end when x is negative and the half
    // turn outweighs it.
    const i32 k = static_cast<i32>(iy - ix) >> 23;
    Real z;
    if (k > 60)
        z = pattern(0x3FC90FDB);
    else if (isLeft && k < -60)
        z = 0.0_r;
    else
        z = Port_atanf(Port_fabsf(y / x));
    if (!isLeft)
        return signOfY ? -z : z;
    // On the left, z is taken from pi, with kMinusPiLow for the part of pi that kPi lacks. With y
    // = 1 and x = -1, z is pi / 4 and the result 3 * pi / 4.
    return signOfY ? (z + kMinusPiLow) - kPi : kPi - (z + kMinusPiLow);
}
