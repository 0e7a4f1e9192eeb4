// Powers, roots and rounding after fdlibm, in console arithmetic.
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

#include <cmath>

// The order of every sum and product decides the last bits.

namespace {

// Raises to a power by way of the binary logarithm: Port_powf settles the special operands, takes
// the logarithm of |x| as a high and a low part, multiplies both by y and hands the products to
// powerOfTwo. High parts have their last 12 bits cleared, so the product of two of them fits into
// 24 bits and loses nothing; low parts carry the rest. Port_sqrtf serves the exponent 0.5, and
// Port_scalbnf takes over when a result is too small for a normal exponent. Nothing here keeps
// state.
constexpr Real pattern(u32 bits)
{
    return Real::fromBits(bits);
}

constexpr Real kZero = 0.0_r, kOne = 1.0_r, kTwo = 2.0_r;
constexpr Real kOverflow = pattern(0x7F800000);

Real withoutLastBits(Real x)
{
    return pattern(x.bits() & 0xFFFFF000);
}

enum Parity { kNoInteger, kOdd, kEven };

// Expects y other than zero; Port_powf has returned before it gets here with one.
Parity parityOf(Real y)
{
    const u32 magnitude = y.bits() & 0x7FFFFFFF;
    // From 2^24 on neighbouring floats are at least 2 apart, so each of them is even.
    if (magnitude >= 0x4B800000)
        return kEven;
    if (magnitude < 0x3F800000)
        return kNoInteger;
    // The count of bits below the binary point, 23 for 1.0 and 0 from 2^23 on. For 3.0
    // (0x40400000) it is 22, and the shift leaves 0x101, which is odd; 2.5 (0x40200000) leaves
    // 0x100, which does not shift back to the same pattern.
    const u32 fractionBits = 150 - (magnitude >> 23);
    const u32 integer = magnitude >> fractionBits;
    if (integer << fractionBits != magnitude)
        return kNoInteger;
    return integer & 1 ? kOdd : kEven;
}

// A sum left open: low holds what high had to drop, so neither is of use without the other.
struct Pair {
    Real high, low;
};

// The binary logarithm of a magnitude.
Pair logarithm(Real ax)
{
    constexpr Real bp[] = {kOne, 1.5_r};
    constexpr Real dp_h[] = {kZero, pattern(0x3F15C000)}, dp_l[] = {kZero, pattern(0x35D1CFDC)};
    constexpr Real L1 = pattern(0x3F19999A), L2 = pattern(0x3EDB6DB7), L3 = pattern(0x3EAAAAAB),
                   L4 = pattern(0x3E8BA305), L5 = pattern(0x3E6C3255), L6 = pattern(0x3E53F142);
    constexpr Real cp = pattern(0x3F76384F), cp_h = pattern(0x3F763800), cp_l = pattern(0x369DC3A0);
    constexpr Real kThree = 3.0_r, kTwo24 = 16777216.0_r;

    i32 n = 0;
    if (ax.bits() < 0x00800000) {
        ax *= kTwo24;
        n = -24;
    }
    n += static_cast<i32>(ax.bits() >> 23) - 127;
    const u32 fraction = ax.bits() & 0x007FFFFF;
    u32 ix = fraction | 0x3F800000;
    i32 k = 0;
    // The bounds are the square roots of 1.5 and 3. They pick the nearer of 1 and 1.5 as the base,
    // or halve the value and count one more in n, which keeps s small and the series short. For
    // 1.8 the value becomes 0.9 and s is -0.1 / 1.9.
    if (fraction > 0x1CC471) {
        if (fraction < 0x5DB3D7) {
            k = 1;
        } else {
            n++;
            ix -= 0x00800000;
        }
    }
    ax = pattern(ix);

    Real u = ax - bp[k];
    Real v = kOne / (ax + bp[k]);
    const Real s = u * v;
    const Real s_h = withoutLastBits(s);
    Real t_h = pattern((ix >> 1 | 0x20000000) + 0x00040000 + (static_cast<u32>(k) << 21));
    Real t_l = ax - (t_h - bp[k]);
    // The remainder of the division: s_h + s_l is closer to the quotient than s alone. t_h + t_l
    // stands for the divisor here.
    const Real s_l = v * ((u - s_h * t_h) - s_h * t_l);

    Real s2 = s * s;
    Real r = s2 * s2 * (L1 + s2 * (L2 + s2 * (L3 + s2 * (L4 + s2 * (L5 + s2 * L6)))));
    // The series took s * s, but the sum below uses s_h * s_h. This adds the difference between
    // the two squares.
    r += s_l * (s_h + s);
    s2 = s_h * s_h;
    t_h = withoutLastBits(kThree + s2 + r);
    t_l = r - ((t_h - kThree) - s2);

    u = s_h * t_h;
    v = s_l * t_h + t_l * s;
    const Real p_h = withoutLastBits(u + v);
    const Real p_l = v - (p_h - u);
    // cp is 2 / (3 ln 2), split into cp_h and cp_l, and turns s * (3 + s * s + r) into a binary
    // logarithm. dp_h + dp_l is the logarithm of the base 1.5 and n that of the power of two.
    const Real z_h = cp_h * p_h;
    const Real z_l = cp_l * p_h + p_l * cp + dp_l[k];
    const Real t = Real(n);
    const Real t1 = withoutLastBits(((z_h + z_l) + dp_h[k]) + t);
    return {t1, z_l - (((t1 - t) - dp_h[k]) - z_h)};
}

// The same very close to 1, where a huge exponent needs more of its bits.
Pair logarithmNearOne(Real ax)
{
    constexpr Real ivln2 = pattern(0x3FB8AA3B), ivln2_h = pattern(0x3FB8AA00), ivln2_l = pattern(0x36ECA570);
    constexpr Real kThird = pattern(0x3EAAAAAB);
    const Real t = ax - kOne;
    // The terms of ln(1 + t) after the first, up to the fourth power. They suffice because
    // Port_powf comes here only with |t| of at most 7 * 2^-23.
    const Real w = (t * t) * (0.5_r - t * (kThird - t * 0.25_r));
    const Real u = ivln2_h * t;
    const Real v = t * ivln2_l - w * ivln2;
    const Real t1 = withoutLastBits(u + v);
    return {t1, v - (t1 - u)};
}

// 2 to the power of p.high + p.low, whose sum is z.
Real powerOfTwo(Pair p, Real z)
{
    constexpr Real P1 = pattern(0x3E2AAAAB), P2 = pattern(0xBB360B61), P3 = pattern(0x388AB355),
                   P4 = pattern(0xB5DDEA0E), P5 = pattern(0x3331BB4C);
    constexpr Real lg2 = pattern(0x3F317218), lg2_h = pattern(0x3F317200), lg2_l = pattern(0x35BFBE8C);

    i32 n = 0;
    const u32 magnitude = z.bits() & 0x7FFFFFFF;
    // Takes the nearest integer n out of z, so that a rest of about half at most is left for the
    // series. For z = 2.7 (0x402CCCCD) half a unit gives 0x404CCCCD, n becomes 3 and p.high falls
    // by 3 to about -0.3.
    if (magnitude > 0x3F000000) {
        const u32 rounded = z.bits() + (0x00800000u >> ((magnitude >> 23) - 126));
        const u32 integerBits = (rounded >> 23 & 0xFF) - 127;
        p.high -= pattern(rounded & ~(0x007FFFFFu >> integerBits));
        n = static_cast<i32>(((rounded & 0x007FFFFF) | 0x00800000) >> (23 - integerBits));
        if (z.bits() >> 31)
            n = -n;
    }
    // From here on the rest is multiplied by ln 2 in two parts; w is what the sum z lost, and it
    // goes back in with r.
    Real t = withoutLastBits(p.low + p.high);
    const Real u = t * lg2_h;
    const Real v = (p.low - (t - p.high)) * lg2 + t * lg2_l;
    z = u + v;
    const Real w = v - (z - u);
    t = z * z;
    const Real t1 = z - t * (P1 + t * (P2 + t * (P3 + t * (P4 + t * P5))));
    const Real r = (z * t1) / (t1 - kTwo) - (w + z * w);
    z = kOne - (r - z);
    const i32 scaled = static_cast<i32>(z.bits() + (static_cast<u32>(n) << 23));
    // Adding n to the exponent field multiplies by 2^n. If the field would drop to zero or below,
    // the addition would leave no valid pattern, and Port_scalbnf returns zero instead.
    return scaled >> 23 <= 0 ? Port_scalbnf(z, n) : pattern(static_cast<u32>(scaled));
}

} // namespace

Real Port_powf(Real x, Real y)
{
    constexpr Real kHuge = pattern(0x7149F2CA), kTiny = pattern(0x0DA24260), kOverflowTail = pattern(0x3338AA3C);
    constexpr u32 kInfinity = 0x7F800000, kOneBits = 0x3F800000;
    const bool negative = x.bits() >> 31, inverse = y.bits() >> 31;
    const u32 ix = x.bits() & 0x7FFFFFFF, iy = y.bits() & 0x7FFFFFFF;

    // This test precedes the others, so that even an x with exponent 255 gives 1.
    if (iy == 0)
        return kOne;
    if (ix > kInfinity || iy > kInfinity)
        return x + y;
    if (iy == kInfinity) {
        if (ix == kOneBits)
            return y - y;
        // Growing and shrinking swap with the sign of y: 2 to a hugely negative power is zero, 0.5
        // to the same power is huge.
        return (ix > kOneBits) == inverse ? kZero : Port_fabsf(y);
    }
    if (iy == kOneBits)
        return inverse ? kOne / x : x;
    if (y.bits() == kTwo.bits())
        return x * x;
    if (y.bits() == (0.5_r).bits() && !negative)
        return Port_sqrtf(x);

    const Parity parity = negative ? parityOf(y) : kNoInteger;
    const Real ax = Port_fabsf(x);
    // For these magnitudes |x| or its reciprocal is already the result, and only the sign depends
    // on y: -1 to the third is -1, to the fourth 1.
    if (ix == kInfinity || ix == 0 || ix == kOneBits) {
        const Real z = inverse ? kOne / ax : ax;
        if (negative && ix == kOneBits && parity == kNoInteger)
            return (z - z) / (z - z);
        return parity == kOdd ? -z : z;
    }
    if (negative && parity == kNoInteger)
        return (x - x) / (x - x);

    Pair log;
    // Above 2^27. Every y of this size is an even integer, so the constant results need no sign.
    if (iy > 0x4D000000) {
        if (ix < 0x3F7FFFF8)
            return inverse ? kOverflow : kZero;
        if (ix > 0x3F800007)
            return inverse ? kZero : kOverflow;
        log = logarithmNearOne(ax);
    } else {
        log = logarithm(ax);
    }

    const Real sign = parity == kOdd ? -kOne : kOne;
    const Real y1 = withoutLastBits(y);
    // y1 * log.high is exact, being 12 bits times 12 bits. What was cut from y and from the
    // logarithm goes into p.low.
    const Pair p = {y1 * log.high, (y - y1) * log.high + y * log.low};
    const Real z = p.low + p.high;
    const u32 magnitude = z.bits() & 0x7FFFFFFF;
    // The result leaves the range from 2^128 upwards and is lost below 2^-150. At exactly these
    // bounds the low part decides, since z has already been cut. The products of the constants
    // then saturate or become a zero with the right sign.
    if (static_cast<i32>(z.bits()) > 0) {
        if (magnitude > 0x43000000 || (magnitude == 0x43000000 && p.low + kOverflowTail > z - p.high))
            return sign * kHuge * kHuge;
    } else if (magnitude > 0x43160000 || (magnitude == 0x43160000 && p.low <= z - p.high)) {
        return sign * kTiny * kTiny;
    }
    return sign * powerOfTwo(p, z);
}

Real Port_sqrtf(Real x)
{
    if ((x.bits() & 0x7FFFFFFF) == 0)
        return x;
    if ((x.bits() & 0x7F800000) == 0x7F800000)
        return x + x * x;
    if (x.bits() >> 31)
        return (x - x) / (x - x);
    // IEEE 754 demands a correctly rounded root, so hosts that follow it agree on the bits.
    return Real(std::sqrt(static_cast<float>(x)));
}

Real Port_floorf(Real x)
{
    const i32 exponent = static_cast<i32>(x.bits() >> 23 & 0xFF) - 127;
    const bool negative = x.bits() >> 31;
    if (exponent >= 23)
        return exponent == 128 ? x + x : x;
    if (exponent < 0) {
        if (!negative)
            return kZero;
        return x.bits() == 0x80000000 ? x : -kOne;
    }
    const u32 fraction = 0x007FFFFFu >> exponent;
    if ((x.bits() & fraction) == 0)
        return x;
    // Negative numbers move one whole unit away from zero before the fraction is cleared: -2.5
    // becomes -3.5, then -3. A carry runs on into the exponent, which takes -3.5 to -4.
    const u32 away = negative ? 0x00800000u >> exponent : 0;
    return pattern((x.bits() + away) & ~fraction);
}

Real Port_scalbnf(Real x, i32 exponent)
{
    const u32 sign = x.bits() & 0x80000000;
    if ((x.bits() & 0x7FFFFFFF) == 0)
        return x;
    if ((x.bits() & 0x7F800000) == 0x7F800000)
        return x + x;
    // In 64 bits, so that no value of exponent can overflow the sum.
    i64 scaled = static_cast<i64>(x.bits() >> 23 & 0xFF) + exponent;
    if (scaled - exponent == 0) { // a denormal loses its fraction, not its place
        x = pattern(sign);
        scaled -= 25;
    }
    // Saturates with the sign of x instead of making an infinity; below, a result without a normal
    // exponent becomes a signed zero.
    if (scaled > 254)
        return pattern(sign | 0x7F7FFFFF);
    if (scaled <= 0)
        return pattern(sign);
    return pattern((x.bits() & 0x807FFFFF) | static_cast<u32>(scaled) << 23);
}
