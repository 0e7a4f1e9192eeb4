/*
 * Arithmetic on vectors of four integers, with conversion to floats and a range test for drawing
 * coordinates. The results are computed in full before they are stored, so `out` may be one of the
 * operands. In the IVec3 arithmetic and copies, the w of `out` keeps its value.
 */
#include "sys/math/int_vector.h"

#include "core/math/vu0_ops.h"

#include <utility>

namespace {

// The lower bound is tested first, so with bounds 10 and 5 the value 7 gives 10, but 12 gives 5.
i32 clamped(i32 a, i32 lo, i32 hi)
{
    return a < lo ? lo : a > hi ? hi : a;
}

i32 quotient(i32 a, i32 s)
{
    // The largest negative number has no positive counterpart and stays as it is.
    return s == -1 ? -a : a / s;
}

// The low `fractionBits` bits count as the fraction: with 4 of them, 24 becomes 1.5.
Vec4 toFloat(const IVec4 *a, u32 fractionBits)
{
    const auto lane = [=](i32 value) { return Real::fromBits(RefVu0_ItofBits(value, fractionBits)); };
    return {lane(a->x), lane(a->y), lane(a->z), lane(a->w)};
}

} // namespace

void IVec4_Set(IVec4 *v, i32 x, i32 y, i32 z, i32 w)
{
    *v = {x, y, z, w};
}

void IVec3_Set(IVec4 *v, i32 x, i32 y, i32 z)
{
    *v = {x, y, z, v->w};
}

void IVec4_SetZero(IVec4 *v)
{
    *v = {0, 0, 0, 0};
}

void IVec4_SetZeroW1(IVec4 *v)
{
    *v = {0, 0, 0, 1};
}

void IVec4_Copy(IVec4 *out, const IVec4 *a)
{
    *out = *a;
}

void IVec4_Swap(IVec4 *a, IVec4 *b)
{
    std::swap(*a, *b);
}

void IVec4_Add(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x + b->x, a->y + b->y, a->z + b->z, a->w + b->w};
}

void IVec4_Sub(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x - b->x, a->y - b->y, a->z - b->z, a->w - b->w};
}

void IVec4_Mul(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x * b->x, a->y * b->y, a->z * b->z, a->w * b->w};
}

void IVec4_Scale(IVec4 *out, const IVec4 *a, i32 s)
{
    *out = {a->x * s, a->y * s, a->z * s, a->w * s};
}

void IVec4_Div(IVec4 *out, const IVec4 *a, i32 s)
{
    // Dividing by 0 leaves `out` as it was.
    if (s != 0)
        *out = {quotient(a->x, s), quotient(a->y, s), quotient(a->z, s), quotient(a->w, s)};
}

void IVec4_Clamp(IVec4 *out, const IVec4 *a, const IVec4 *lo, const IVec4 *hi)
{
    *out = {clamped(a->x, lo->x, hi->x), clamped(a->y, lo->y, hi->y), clamped(a->z, lo->z, hi->z),
            clamped(a->w, lo->w, hi->w)};
}

void IVec3_Copy(IVec4 *out, const IVec4 *a)
{
    *out = {a->x, a->y, a->z, out->w};
}

void IVec3_Add(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x + b->x, a->y + b->y, a->z + b->z, out->w};
}

void IVec3_Sub(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x - b->x, a->y - b->y, a->z - b->z, out->w};
}

void IVec3_Mul(IVec4 *out, const IVec4 *a, const IVec4 *b)
{
    *out = {a->x * b->x, a->y * b->y, a->z * b->z, out->w};
}

void IVec3_Scale(IVec4 *out, const IVec4 *a, i32 s)
{
    *out = {a->x * s, a->y * s, a->z * s, out->w};
}

void IVec3_Div(IVec4 *out, const IVec4 *a, i32 s)
{
    if (s != 0)
        *out = {quotient(a->x, s), quotient(a->y, s), quotient(a->z, s), out->w};
}

// Here w comes from `a`, unlike in the IVec3 arithmetic.
void IVec3_Clamp(IVec4 *out, const IVec4 *a, const IVec4 *lo, const IVec4 *hi)
{
    *out = {clamped(a->x, lo->x, hi->x), clamped(a->y, lo->y, hi->y), clamped(a->z, lo->z, hi->z), a->w};
}

void IVec4_ToFloat12(Vec4 *out, const IVec4 *a)
{
    *out = toFloat(a, 12);
}

void IVec4_ToFloat4(Vec4 *out, const IVec4 *a)
{
    *out = toFloat(a, 4);
}

void IVec4_ToFloat(Vec4 *out, const IVec4 *a)
{
    *out = toFloat(a, 0);
}

i32 IVec4_InGsRange(const IVec4 *p)
{
    // 4096 pixels in sixteenths, or 65536: the first value that no longer fits the 16 bits that
    // Gif_Xyz2 keeps. Both ends are excluded, so 1 to 65535 pass. z is not tested, but w must be
    // positive.
    constexpr i32 kRange = 4096 << 4;
    return p->x > 0 && p->x < kRange && p->y > 0 && p->y < kRange && p->w > 0;
}

i32 IVec4_InGsRange3(const IVec4 *p, const IVec4 *q, const IVec4 *r)
{
    // A single corner out of range fails the whole triangle.
    return IVec4_InGsRange(p) && IVec4_InGsRange(q) && IVec4_InGsRange(r);
}

i32 IVec4_InGsRange4(const IVec4 *p, const IVec4 *q, const IVec4 *r, const IVec4 *s)
{
    return IVec4_InGsRange3(p, q, r) && IVec4_InGsRange(s);
}
