// Sine, cosine and tangent after fdlibm, in console arithmetic.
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

// Each public function hands small arguments straight to a kernel and reduces the others first:
// __ieee754_rem_pio2f subtracts the nearest multiple of pi / 2 and returns how many quarter turns
// that was. The rest comes as y[0] + y[1], where y[1] holds what y[0] could not, and the kernels
// take both. The count then selects the kernel and the sign. Above about 201 the reduction goes
// through __kernel_rem_pio2f, which multiplies by 2 / pi from a table in small integer pieces.
// Arguments with exponent 255 must be turned away before the reduction.
constexpr Real pattern(u32 bits)
{
    return Real::fromBits(bits);
}

constexpr Real kZero = 0.0_r, kHalf = 0.5_r, kOne = 1.0_r, kTwo8 = 256.0_r, kTwoN8 = 0.00390625_r;

// The sine of x + y for a sum within about pi / 4 of zero. hasTail = false promises that y is zero
// and takes a shorter formula, whose last bits may differ.
Real __kernel_sinf(Real x, Real y, bool hasTail)
{
    constexpr Real S1 = pattern(0xBE2AAAAA), S2 = pattern(0x3C088889), S3 = pattern(0xB9500D01),
                   S4 = pattern(0x3638EF1A), S5 = pattern(0xB2D72F34), S6 = pattern(0x2F2EC9D2);
    // Below 2^-27 the cubic term is far smaller than the last bit of x.
    if ((x.bits() & 0x7FFFFFFF) < 0x32000000)
        return x;
    const Real z = x * x;
    const Real v = z * x;
    const Real r = S2 + z * (S3 + z * (S4 + z * (S5 + z * S6)));
    if (!hasTail)
        return x + v * (S1 + z * r);
    // Adds y * (1 - z / 2) to the sine of x, the effect of a small tail. The large x comes last,
    // so that the small terms are gathered first.
    return x - ((z * (kHalf * y - v * r) - y) - v * S1);
}

// The cosine of x + y in the same range; the tail enters as -x * y.
Real __kernel_cosf(Real x, Real y)
{
    constexpr Real C1 = pattern(0x3D2AAAAA), C2 = pattern(0xBAB60B60), C3 = pattern(0x37D00D00),
                   C4 = pattern(0xB493F27B), C5 = pattern(0x310F74F5), C6 = pattern(0xAD47D74E);
    const u32 magnitude = x.bits() & 0x7FFFFFFF;
    if (magnitude < 0x32000000)
        return kOne;
    const Real z = x * x;
    const Real r = z * (C1 + z * (C2 + z * (C3 + z * (C4 + z * (C5 + z * C6)))));
    if (magnitude <= 0x3E999999)
        return kOne - (kHalf * z - (z * r - x * y));
    // For larger x, 1 - z / 2 would lose bits, so about a quarter of |x| is taken from both sides
    // first. Lowering the exponent by 2 divides by four: x = 0.5 gives 0.125, hz becomes 0 and a
    // is 0.875. Above 0.78125 a constant serves.
    const Real quarter = magnitude > 0x3F480000 ? pattern(0x3E900000) : pattern(magnitude - 0x01000000);
    const Real hz = kHalf * z - quarter;
    const Real a = kOne - quarter;
    return a - (hz - (z * r - x * y));
}

// The tangent for k = 1, its negative reciprocal for k = -1.
Real __kernel_tanf(Real x, Real y, i32 k)
{
    constexpr Real kPio4 = pattern(0x3F490FDA), kPio4Low = pattern(0x33222167);
    constexpr Real T[] = {
        pattern(0x3EAAAAAB), pattern(0x3E088889), pattern(0x3D5D0DD1), pattern(0x3CB327A3), pattern(0x3C11371E),
        pattern(0x3B6B6916), pattern(0x3ABEDE47), pattern(0x3A1A26C7), pattern(0x398137B8), pattern(0x38A3F445),
        pattern(0x3895C07A), pattern(0xB79BAE5E), pattern(0x37D95384),
    };
    const bool negative = x.bits() >> 31;
    const u32 magnitude = x.bits() & 0x7FFFFFFF;
    if (magnitude < 0x31800000)
        return k == 1 ? x : -kOne / x;

    const bool nearPio4 = magnitude >= 0x3F2CA140;
    // From about 0.674 on the series would converge too slowly, so it runs on pi / 4 - x. The sign
    // is taken off first and put back at the end.
    if (nearPio4) {
        if (negative) {
            x = -x;
            y = -y;
        }
        x = (kPio4 - x) + (kPio4Low - y);
        y = kZero;
    }
    Real z = x * x;
    Real w = z * z;
    // The coefficients with odd and even index are summed separately in powers of w = x^4, then
    // joined in r + v. The even half has one more factor z.
    Real r = T[1] + w * (T[3] + w * (T[5] + w * (T[7] + w * (T[9] + w * T[11]))));
    Real v = z * (T[2] + w * (T[4] + w * (T[6] + w * (T[8] + w * (T[10] + w * T[12])))));
    Real s = z * x;
    r = y + z * (s * (r + v) + y);
    r += T[0] * s;
    w = x + r;
    if (nearPio4) {
        v = Real(k);
        // With w the tangent of pi / 4 - x, this equals (1 - w) / (1 + w) for k = 1 and its
        // negative reciprocal for k = -1. For w = 0.1 that is about 0.818 and -1.222. It is
        // written with x and r apart, to keep the bits that w lost.
        return (negative ? -kOne : kOne) * (v - 2.0_r * (x - (w * w / (w + v) - r)));
    }
    if (k == 1)
        return w;

    // -1 / (x + r) with a high part that multiplies without loss.
    z = pattern(w.bits() & 0xFFFFF000);
    // z + v is x + r again. t * z is exact with 12 bits each, so s + t * v shows how far t is from
    // -1 / (x + r), and the last line corrects t by it.
    v = r - (z - x);
    const Real a = -kOne / w;
    const Real t = pattern(a.bits() & 0xFFFFF000);
    s = kOne + t * z;
    return t + a * (s + t * v);
}

// 2 / pi in pieces of 8 bits.
constexpr u8 two_over_pi[] = {
    0xA2, 0xF9, 0x83, 0x6E, 0x4E, 0x44, 0x15, 0x29, 0xFC, 0x27, 0x57, 0xD1, 0xF5, 0x34, 0xDD, 0xC0, 0xDB, 0x62,
    0x95, 0x99, 0x3C, 0x43, 0x90, 0x41, 0xFE, 0x51, 0x63, 0xAB, 0xDE, 0xBB, 0xC5, 0x61, 0xB7, 0x24, 0x6E, 0x3A,
    0x42, 0x4D, 0xD2, 0xE0, 0x06, 0x49, 0x2E, 0xEA, 0x09, 0xD1, 0x92, 0x1C, 0xFE, 0x1D, 0xEB, 0x1C, 0xB1, 0x29,
    0xA7, 0x3E, 0xE8, 0x82, 0x35, 0xF5, 0x2E, 0xBB, 0x44, 0x84, 0xE9, 0x9C, 0x70, 0x26, 0xB4, 0x5F, 0x7E, 0x41,
    0x39, 0x91, 0xD6, 0x39, 0x83, 0x53, 0x39, 0xF4, 0x9C, 0x84, 0x5F, 0x8B, 0xBD, 0xF9, 0x28, 0x3B, 0x1F, 0xF8,
    0x97, 0xFF, 0xDE, 0x05, 0x98, 0x0F, 0xEF, 0x2F, 0x11, 0x8B, 0x5A, 0x0A, 0x6D, 0x1F, 0x6D, 0x36, 0x7E, 0xCF,
    0x27, 0xCB, 0x09, 0xB7, 0x4F, 0x46, 0x3F, 0x66, 0x9E, 0x5F, 0xEA, 0x2D, 0x75, 0x27, 0xBA, 0xC7, 0xEB, 0xE5,
    0xF1, 0x7B, 0x3D, 0x07, 0x39, 0xF7, 0x8A, 0x52, 0x92, 0xEA, 0x6B, 0xFB, 0x5F, 0xB1, 0x1F, 0x8D, 0x5D, 0x08,
    0x56, 0x03, 0x30, 0x46, 0xFC, 0x7B, 0x6B, 0xAB, 0xF0, 0xCF, 0xBC, 0x20, 0x9A, 0xF4, 0x36, 0x1D, 0xA9, 0xE3,
    0x91, 0x61, 0x5E, 0xE6, 0x1B, 0x08, 0x65, 0x99, 0x85, 0x5F, 0x14, 0xA0, 0x68, 0x40, 0x8D, 0xFF, 0xD8, 0x80,
    0x4D, 0x73, 0x27, 0x31, 0x06, 0x06, 0x15, 0x56, 0xCA, 0x73, 0xA8, 0xC9, 0x60, 0xE2, 0x7B, 0xC0, 0x8C, 0x6B,
};

// pi / 2 in pieces of 8 bits.
constexpr Real PIo2[] = {
    1.5703125000e+00_r, 4.5776367188e-04_r, 2.5987625122e-05_r, 7.5437128544e-08_r,
    6.0026650317e-11_r, 7.3896444519e-13_r, 5.3845816694e-15_r, 5.6378512969e-18_r,
    8.3009228831e-20_r, 3.2756352257e-22_r, 6.3331015649e-25_r,
};
// The literal lies just below 0x37DA0000, so this holds only while _r cuts instead of rounding.
static_assert(PIo2[2].bits() == 0x37D9FFFF);

// For large arguments: x holds up to three pieces of 8 bits with the exponent e0. Returns the number of quarter turns
// (modulo 8) and leaves the rest in y[0] + y[1].
i32 __kernel_rem_pio2f(const Real *x, Real *y, i32 e0, i32 nx)
{
    constexpr i32 jk = 9; // the precision that a rest of two floats needs
    const i32 jx = nx - 1;
    // Skips the pieces of 2 / pi whose products are multiples of 8 quarter turns, which the result
    // ignores anyway. q[i] counts in units of 2^(q0 - 8 * i). For e0 = 20, jv is 2 and q0 is -4.
    const i32 jv = e0 < 3 ? 0 : (e0 - 3) / 8;
    i32 q0 = e0 - 8 * (jv + 1);

    Real f[20], q[20];
    // Where x has more pieces than the table has before jv, zeros fill the front.
    for (i32 i = 0, j = jv - jx; i <= jx + jk; i++, j++)
        f[i] = j < 0 ? kZero : Real(i32{two_over_pi[j]});
    const auto multiply = [&](i32 i) {
        Real sum = kZero;
        for (i32 j = 0; j <= jx; j++)
            sum += x[j] * f[jx + i - j];
        q[i] = sum;
    };
    for (i32 i = 0; i <= jk; i++)
        multiply(i);

    i32 jz = jk, iq[20], n, ih;
    Real z;
    for (;;) {
        // Splits the sums into pieces of 8 bits, from the last to the first, handing each excess
        // to the next higher sum. iq runs the other way round from q: iq[0] is the lowest piece.
        z = q[jz];
        for (i32 i = 0, j = jz; j > 0; i++, j--) {
            const Real high = Real(static_cast<i32>(kTwoN8 * z));
            iq[i] = static_cast<i32>(z - kTwo8 * high);
            z = q[j - 1] + high;
        }

        z = Port_scalbnf(z, q0);
        // Whole multiples of 8 quarter turns go, so that n stays small and z keeps its fraction.
        z -= 8.0_r * Port_floorf(z * 0.125_r);
        n = static_cast<i32>(z);
        z -= Real(n);
        ih = 0;
        // With q0 above zero, the top q0 bits of the highest piece still belong to the integer.
        // For q0 = 2 its two top bits move to n, and the next one tells whether the rest is at
        // least a half.
        if (q0 > 0) {
            const i32 top = iq[jz - 1] >> (8 - q0);
            n += top;
            iq[jz - 1] -= top << (8 - q0);
            ih = iq[jz - 1] >> (7 - q0);
        } else if (q0 == 0) {
            ih = iq[jz - 1] >> 8;
        } else if (z >= kHalf) {
            ih = 2;
        }

        if (ih > 0) { // more than half a quarter turn: take it from the next one
            n++;
            bool carry = false;
            // Turns the fraction into 1 minus itself, as a complement from the lowest piece up:
            // zeros stay, the first other piece is taken from 0x100 and the later ones from 0xFF.
            // The signs of y[0] and y[1] make up for it at the end.
            for (i32 i = 0; i < jz; i++) {
                if (carry) {
                    iq[i] = 0xFF - iq[i];
                } else if (iq[i] != 0) {
                    carry = true;
                    iq[i] = 0x100 - iq[i];
                }
            }
            if (q0 > 0)
                iq[jz - 1] &= 0xFF >> q0;
            if (ih == 2) {
                z = kOne - z;
                // The lower pieces have borrowed one unit of z. For z = 0.75 and q0 = -4, 0.25
                // becomes 0.1875, and the pieces supply the rest.
                if (carry)
                    z -= Port_scalbnf(kOne, q0);
            }
        }

        if (z != kZero)
            break;
        i32 rest = 0;
        // In the first pass jz equals jk and nothing is tested, so a z of zero brings in more
        // pieces. In later passes these are the highest ones.
        for (i32 i = jz - 1; i >= jk; i--)
            rest |= iq[i];
        if (rest != 0)
            break;
        // All bits cancelled out: take in as many more pieces as were lost.
        i32 more = 1;
        while (iq[jk - more] == 0)
            more++;
        for (i32 i = jz + 1; i <= jz + more; i++) {
            f[jx + i] = Real(i32{two_over_pi[jv + i]});
            multiply(i);
        }
        jz += more;
    }

    if (z == kZero) {
        // Drops leading zero pieces. jz and q0 must fall together, or the remaining pieces would
        // change their weight.
        do {
            jz--;
            q0 -= 8;
        } while (iq[jz] == 0);
    } else {
        // Brings what is left of z back to units of 2^q0 and puts it on top of the other pieces,
        // as two if it exceeds 8 bits.
        z = Port_scalbnf(z, -q0);
        if (z >= kTwo8) {
            const Real high = Real(static_cast<i32>(kTwoN8 * z));
            iq[jz] = static_cast<i32>(z - kTwo8 * high);
            jz++;
            q0 += 8;
            iq[jz] = static_cast<i32>(high);
        } else {
            iq[jz] = static_cast<i32>(z);
        }
    }

    Real unit = Port_scalbnf(kOne, q0);
    for (i32 i = jz; i >= 0; i--) {
        q[i] = unit * Real(iq[i]);
        unit *= kTwoN8;
    }
    Real fq[20];
    // Multiplies by pi / 2, which turns the fraction of a quarter turn back into an angle. fq[0]
    // receives the product of the highest pieces, later entries smaller ones.
    for (i32 i = jz; i >= 0; i--) {
        Real sum = kZero;
        for (i32 k = 0; k <= jk && k <= jz - i; k++)
            sum += PIo2[k] * q[i + k];
        fq[jz - i] = sum;
    }

    Real sum = kZero;
    // From the smallest to the largest, so that the small terms are not cut away one by one.
    for (i32 i = jz; i >= 0; i--)
        sum += fq[i];
    y[0] = ih == 0 ? sum : -sum;
    // What y[0] lost: the largest term minus the finished sum, then the other terms again.
    sum = fq[0] - sum;
    for (i32 i = 1; i <= jz; i++)
        sum += fq[i];
    y[1] = ih == 0 ? sum : -sum;
    return n & 7;
}

// The patterns of 1 to 32 quarter turns without their last 8 bits.
constexpr u32 npio2_hw[] = {
    0x3FC90F00, 0x40490F00, 0x4096CB00, 0x40C90F00, 0x40FB5300, 0x4116CB00, 0x412FED00, 0x41490F00,
    0x41623100, 0x417B5300, 0x418A3A00, 0x4196CB00, 0x41A35C00, 0x41AFED00, 0x41BC7E00, 0x41C90F00,
    0x41D5A000, 0x41E23100, 0x41EEC200, 0x41FB5300, 0x4203F200, 0x420A3A00, 0x42108300, 0x4216CB00,
    0x421D1400, 0x42235C00, 0x4229A500, 0x422FED00, 0x42363600, 0x423C7E00, 0x4242C700, 0x42490F00,
};

// The number of quarter turns in x; the rest is y[0] + y[1]. x is above pi / 4 and no exponent-255 pattern.
i32 __ieee754_rem_pio2f(Real x, Real *y)
{
    constexpr Real kInvPio2 = pattern(0x3F22F984), kPio2_1 = pattern(0x3FC90F80), kPio2_1t = pattern(0x37354442),
                   kPio2_2 = pattern(0x373543FF), kPio2_2t = pattern(0x2E85A308), kPio2_3 = pattern(0x2E85A300),
                   kPio2_3t = pattern(0x248D3131);
    const bool negative = x.bits() >> 31;
    const u32 magnitude = x.bits() & 0x7FFFFFFF;

    if (magnitude < 0x4016CBE4) { // below 3/4 pi: one quarter turn
        // This close to pi / 2 the first subtraction cancels nearly all bits, so a second part of
        // pi / 2 is subtracted before the tail.
        const bool nearPio2 = (magnitude & 0xFFFFFFF0) == 0x3FC90FD0;
        const Real tail = nearPio2 ? kPio2_2t : kPio2_1t;
        if (!negative) {
            Real z = x - kPio2_1;
            if (nearPio2)
                z -= kPio2_2;
            y[0] = z - tail;
            y[1] = (z - y[0]) - tail;
            return 1;
        }
        Real z = x + kPio2_1;
        if (nearPio2)
            z += kPio2_2;
        y[0] = z + tail;
        y[1] = (z - y[0]) + tail;
        // Callers mask the count with 3, which makes -1 the third quarter turn.
        return -1;
    }

    i32 n;
    if (magnitude <= 0x43490F80) {
        Real t = Port_fabsf(x);
        // The nearest count, by cutting after adding a half: 10 gives 6 and a rest of about 0.575.
        // fn * kPio2_1 is exact, since the constant has 17 significant bits and n at most 7.
        n = static_cast<i32>(t * kInvPio2 + kHalf);
        const Real fn = Real(n);
        Real r = t - fn * kPio2_1;
        Real w = fn * kPio2_1t;
        y[0] = r - w;
        // Only an x close to a multiple of pi / 2 cancels many bits; below 32 the table shows
        // which ones are. Testing n >= 32 first also keeps the index inside the table.
        if (n >= 32 || (magnitude & 0xFFFFFF00) == npio2_hw[n - 1]) {
            const auto lostBits = [&] {
                // The drop in exponent from x to the rest tells how many leading bits cancelled.
                return static_cast<i32>(magnitude >> 23) - static_cast<i32>(y[0].bits() >> 23 & 0xFF);
            };
            // Takes off the next part of pi / 2. The new w includes what t - w lost, so r - w
            // remains the full rest, and y[1] below must use these last values of r and w.
            const auto subtract = [&](Real part, Real partTail) {
                t = r;
                w = fn * part;
                r = t - w;
                w = fn * partTail - ((t - r) - w);
                y[0] = r - w;
            };
            if (lostBits() > 8) {
                subtract(kPio2_2, kPio2_2t);
                if (lostBits() > 25)
                    subtract(kPio2_3, kPio2_3t);
            }
        }
        y[1] = (r - y[0]) - w;
    } else {
        // Gives z the exponent of 128 to 255, so that each conversion takes 8 bits. For 1000, e0
        // is 2 and z is 250, and the two zero pieces are dropped. tx[0] is at least 128, which
        // ends that loop.
        const i32 e0 = static_cast<i32>(magnitude >> 23) - 134;
        Real z = pattern(magnitude - (static_cast<u32>(e0) << 23));
        Real tx[3];
        for (i32 i = 0; i < 2; i++) {
            tx[i] = Real(static_cast<i32>(z));
            z = (z - tx[i]) * kTwo8;
        }
        tx[2] = z;
        i32 nx = 3;
        while (tx[nx - 1] == kZero)
            nx--;
        n = __kernel_rem_pio2f(tx, y, e0, nx);
    }
    // The work was done on |x|; the rest and the count both change sign.
    if (negative) {
        y[0] = -y[0];
        y[1] = -y[1];
        return -n;
    }
    return n;
}

bool isFinite(Real x)
{
    return (x.bits() & 0x7F800000) != 0x7F800000;
}

} // namespace

Real Port_sinf(Real x)
{
    if ((x.bits() & 0x7FFFFFFF) <= 0x3F490FD8)
        return __kernel_sinf(x, kZero, false);
    if (!isFinite(x))
        return x - x;
    Real y[2];
    // Each quarter turn moves from sine to cosine to their negatives. For x = 10 the count 6
    // leaves 2, and the result is -sin(0.575), about -0.544.
    switch (__ieee754_rem_pio2f(x, y) & 3) {
    case 0:
        return __kernel_sinf(y[0], y[1], true);
    case 1:
        return __kernel_cosf(y[0], y[1]);
    case 2:
        return -__kernel_sinf(y[0], y[1], true);
    default:
        return -__kernel_cosf(y[0], y[1]);
    }
}

Real Port_cosf(Real x)
{
    if ((x.bits() & 0x7FFFFFFF) <= 0x3F490FD8)
        return __kernel_cosf(x, kZero);
    // The reduction relies on this: it derives its place in the table from the exponent.
    if (!isFinite(x))
        return x - x;
    Real y[2];
    // The cosine runs one quarter turn ahead of the sine, so the same cases start with
    // __kernel_cosf.
    switch (__ieee754_rem_pio2f(x, y) & 3) {
    case 0:
        return __kernel_cosf(y[0], y[1]);
    case 1:
        return -__kernel_sinf(y[0], y[1], true);
    case 2:
        return -__kernel_cosf(y[0], y[1]);
    default:
        return __kernel_sinf(y[0], y[1], true);
    }
}

Real Port_tanf(Real x)
{
    if ((x.bits() & 0x7FFFFFFF) <= 0x3F490FDA)
        return __kernel_tanf(x, kZero, 1);
    if (!isFinite(x))
        return x - x;
    Real y[2];
    const i32 n = __ieee754_rem_pio2f(x, y);
    // The tangent repeats every two quarter turns, so the lowest bit decides. For x = 2 the count
    // is 1, and the negative reciprocal of tan(0.429) gives about -2.185.
    return __kernel_tanf(y[0], y[1], n & 1 ? -1 : 1);
}
