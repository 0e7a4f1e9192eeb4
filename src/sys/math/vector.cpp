/*
 * Vector arithmetic on Vec4 values, passed through VuVec and VuReal so that sums, products,
 * quotients and roots follow the vector unit's rules. Clamping compares bit patterns instead, and
 * the conversions to integers go through double. Results are complete before out is written, or
 * the inputs still needed are copied first, so out may be one of the operands. Rotations take
 * their sines from the trigonometry functions or their matrix from the matrix ones.
 */
#include "sys/math/vector.h"

#include "core/math/library.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vu_lanes.h"

#include <utility>

namespace {

constexpr VuReal kZero = 0.0_r, kOne = 1.0_r;

VuReal vuDot(const Vec4 &a, const Vec4 &b)
{
    // The w product is formed but left out of the sum. The order x, y, z is part of the result,
    // since each addition can round.
    const VuVec products = VuVec(a) * b;
    return products.x + products.y + products.z;
}

// Orders all patterns by value, -0 just below +0.
i32 orderOf(Real a)
{
    const u32 bits = a.bits();
    // Flipping the lower bits of a negative makes larger magnitudes smaller integers: -1 gives
    // 0xC07FFFFF and -2 gives 0xBFFFFFFF, which is lower. -0 gives -1 and +0 gives 0.
    return static_cast<i32>(bits >> 31 ? ~bits | 0x80000000 : bits);
}

Real clamped(Real a, Real lo, Real hi)
{
    // The lower bound is applied first, so if lo lies above hi the result is hi. Comparing as
    // integers gives patterns with a full exponent a place in the order too.
    const Real raised = orderOf(a) < orderOf(lo) ? lo : a;
    return orderOf(raised) > orderOf(hi) ? hi : raised;
}

Vec4 clamped(const Vec4 &a, const Vec4 &lo, const Vec4 &hi)
{
    return {clamped(a.x, lo.x, hi.x), clamped(a.y, lo.y, hi.y), clamped(a.z, lo.z, hi.z), clamped(a.w, lo.w, hi.w)};
}

// The weights are independent and need not add up to 1.
Vec4 lerp(const Vec4 &a, const Vec4 &b, Real t, Real u)
{
    return VuVec(a) * VuReal(t) + VuVec(b) * VuReal(u);
}

void toFixed(IVec4 *out, const Vec4 *a, i32 bitsOfXY, i32 bitsOfZW)
{
    *out = {toFixed(a->x, bitsOfXY), toFixed(a->y, bitsOfXY), toFixed(a->z, bitsOfZW), toFixed(a->w, bitsOfZW)};
}

} // namespace

i32 toFixed(Real value, i32 fractionBits)
{
    // A full exponent would be infinity or NaN as a double, so it saturates by its sign alone
    // before any conversion.
    if ((value.bits() & 0x7F800000) == 0x7F800000)
        return value.bits() >> 31 ? INT32_MIN : INT32_MAX;
    // A double holds the scaled value exactly, and both limits are tested before the cast because
    // casting a double that does not fit is undefined. 1.5 with 4 fraction bits gives 24; -1.5
    // with none gives -1, cut towards zero.
    const double scaled = static_cast<double>(value) * (1 << fractionBits);
    if (scaled >= INT32_MAX)
        return INT32_MAX;
    return scaled <= INT32_MIN ? INT32_MIN : static_cast<i32>(scaled);
}

void Vec4_SetZeroW1(Vec4 *v)
{
    *v = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
}

void Vec4_SetZero(Vec4 *v)
{
    *v = {};
}

void Vec4_Set(Vec4 *v, Real x, Real y, Real z, Real w)
{
    *v = {x, y, z, w};
}

void Vec3_Set(Vec4 *v, Real x, Real y, Real z)
{
    *v = {x, y, z, v->w};
}

void Vec4_Copy(Vec4 *out, const Vec4 *a)
{
    *out = *a;
}

void Vec3_Copy(Vec4 *out, const Vec4 *a)
{
    *out = {a->x, a->y, a->z, out->w};
}

void Vec4_Swap(Vec4 *a, Vec4 *b)
{
    std::swap(*a, *b);
}

void Vec4_Add(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = VuVec(*a) + *b;
}

void Vec4_Sub(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = VuVec(*a) - *b;
}

void Vec4_Mul(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = VuVec(*a) * *b;
}

void Vec4_Scale(Vec4 *out, const Vec4 *a, Real s)
{
    *out = VuVec(*a) * VuReal(s);
}

// One reciprocal serves all four lanes, which can round differently from dividing each lane.
void Vec4_Div(Vec4 *out, const Vec4 *a, Real s)
{
    *out = VuVec(*a) * (kOne / VuReal(s));
}

void Vec3_Add(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = (VuVec(*a) + *b).withW(a->w);
}

void Vec3_Sub(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = (VuVec(*a) - *b).withW(a->w);
}

void Vec3_Mul(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    *out = (VuVec(*a) * *b).withW(a->w);
}

void Vec3_Scale(Vec4 *out, const Vec4 *a, Real s)
{
    *out = (VuVec(*a) * VuReal(s)).withW(a->w);
}

void Vec3_Div(Vec4 *out, const Vec4 *a, Real s)
{
    *out = (VuVec(*a) * (kOne / VuReal(s))).withW(a->w);
}

void Vec3_ScaleNeg(Vec4 *out, const Vec4 *a, Real s)
{
    *out = {a->x * -s, a->y * -s, a->z * -s, out->w};
}

void Vec3_AddSub(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c)
{
    *out = (VuVec(*a) + *b - *c).withW(a->w);
}

void Vec3_SubAdd(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c)
{
    *out = (VuVec(*a) - *b + *c).withW(a->w);
}

void Vec3_ScaleAdd(Vec4 *out, const Vec4 *a, const Vec4 *b, Real s)
{
    *out = (VuVec(*a) * VuReal(s) + *b).withW(b->w);
}

void Vec3_ScaleSub(Vec4 *out, const Vec4 *a, const Vec4 *b, Real s)
{
    *out = (VuVec(*a) * VuReal(s) - *b).withW(b->w);
}

void Vec3_Add4(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c, const Vec4 *d)
{
    *out = (VuVec(*a) + *b + *c + *d).withW(a->w);
}

void Vec4_Clamp(Vec4 *out, const Vec4 *a, const Vec4 *lo, const Vec4 *hi)
{
    *out = clamped(*a, *lo, *hi);
}

void Vec3_Clamp(Vec4 *out, const Vec4 *a, const Vec4 *lo, const Vec4 *hi)
{
    // Read before the assignment, which writes a clamped w and may overwrite a itself.
    const Real w = a->w;
    *out = clamped(*a, *lo, *hi);
    out->w = w;
}

void Vec4_AddClamp(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *lo, const Vec4 *hi)
{
    *out = clamped(VuVec(*a) + *b, *lo, *hi);
}

void Vec3_AddClamp(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *lo, const Vec4 *hi)
{
    // The w kept is a's own, not the sum of both.
    const Real w = a->w;
    *out = clamped(VuVec(*a) + *b, *lo, *hi);
    out->w = w;
}

Real Vec3_Dot(const Vec4 *a, const Vec4 *b)
{
    return vuDot(*a, *b);
}

Real Vec3_LengthSq(const Vec4 *a)
{
    return vuDot(*a, *a);
}

Real Vec3_Length(const Vec4 *a)
{
    return vuSqrt(vuDot(*a, *a));
}

Real Vec3_DistSq(const Vec4 *a, const Vec4 *b)
{
    const Vec4 difference = VuVec(*a) - *b;
    return vuDot(difference, difference);
}

Real Vec3_Dist(const Vec4 *a, const Vec4 *b)
{
    return vuSqrt(Vec3_DistSq(a, b));
}

void Vec3_Cross(Vec4 *out, const Vec4 *first, const Vec4 *second)
{
    // Copies, so out may be either operand. The order matters: X cross Y gives Z, and swapping
    // them gives -Z.
    const VuVec a = *first, b = *second;
    *out = VuVec{a.y * b.z - b.y * a.z, a.z * b.x - b.z * a.x, a.x * b.y - b.x * a.y, kZero};
}

void Vec3_Normalize(Vec4 *out, const Vec4 *a)
{
    *out = (VuVec(*a) * (kOne / vuSqrt(vuDot(*a, *a)))).withW(kZero);
}

void lerp4(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t, Real u)
{
    *out = lerp(*a, *b, t, u);
}

// t is the weight of a, so t = 1 gives a, the reverse of Quat_Slerp. With a = 8, b = 4 and t =
// 0.25 the result is 2 + 3 = 5.
void Vec4_Lerp(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t)
{
    *out = lerp(*a, *b, t, kOne - VuReal(t));
}

void Vec3_Lerp(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t)
{
    // Vec4_Lerp blends w as well, and out may be a, so the old w is saved first.
    const Real w = a->w;
    Vec4_Lerp(out, a, b, t);
    out->w = w;
}

void Vec3_DirToEuler(Vec4 *out, const Vec4 *direction)
{
    const VuVec d = *direction;
    // The length in the XZ plane. With it the pitch comes out between -pi/2 and pi/2, and the
    // direction needs no unit length.
    const Real distance = vuSqrt(d.x * d.x + d.z * d.z);
    // Negated because a positive turn about X tips Z towards -Y, as in Vec3_RotateX. Straight up,
    // (0, 1, 0), gives -pi/2.
    out->x = -Port_atan2f(d.y, distance);
    out->y = Port_atan2f(d.x, d.z);
    out->z = 0.0_r;
}

void Vec3_DiffToEuler(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    const Vec4 difference = VuVec(*a) - *b;
    Vec3_DirToEuler(out, &difference);
}

void Vec4_RotateEuler(Vec4 *out, const Vec4 *euler, const Vec4 *v)
{
    Mtx rotation;
    // Starting from the identity leaves a matrix that holds the turn alone.
    Mtx_StoreIdentity(&rotation);
    Mtx_RotateZXY(&rotation, &rotation, euler);
    *out = mtx_apply(rotation, *v);
}

// Adds v scaled by the cosine, the cross product scaled by the sine, and the part of v along the
// axis scaled by 1 - cosine. That last part uses the axis twice, so an axis that is not of unit
// length distorts the result.
void Vec3_RotateAxis(Vec4 *out, const Vec4 *v, const Vec4 *unitAxis, Real angle)
{
    const VuReal cosine = Mathf_Cos(angle), sine = Mathf_Sin(angle);
    Vec4 across;
    Vec3_Cross(&across, unitAxis, v);
    const VuReal along = vuDot(*unitAxis, *v) * (kOne - cosine);
    *out = (VuVec(*v) * cosine + VuVec(across) * sine + VuVec(*unitAxis) * along).withW(v->w);
}

// The sums with zero turn a -0 into +0, as the console's do.

void Vec3_RotateX(Vec4 *out, const Vec4 *in, Real angle)
{
    // The general axis formula written out for X. x is not copied but rebuilt from the weights
    // cosine and 1 - cosine, so it can differ from the input by rounding. A quarter turn takes Y
    // to Z.
    const VuReal cosine = Mathf_Cos(angle), sine = Mathf_Sin(angle);
    const VuVec v = *in;
    *out = VuVec{v.x * cosine + kZero + v.x * (kOne - cosine), v.y * cosine + -v.z * sine + kZero,
                 v.z * cosine + v.y * sine + kZero, v.w};
}

void Vec3_RotateY(Vec4 *out, const Vec4 *in, Real angle)
{
    // Here y is the lane rebuilt from two weights. A quarter turn takes Z to X.
    const VuReal cosine = Mathf_Cos(angle), sine = Mathf_Sin(angle);
    const VuVec v = *in;
    *out = VuVec{v.x * cosine + v.z * sine + kZero, v.y * cosine + kZero + v.y * (kOne - cosine),
                 v.z * cosine + -v.x * sine + kZero, v.w};
}

void Vec4_ToFixed12(IVec4 *out, const Vec4 *a)
{
    toFixed(out, a, 12, 12);
}

void Vec4_ToFixed4(IVec4 *out, const Vec4 *a)
{
    toFixed(out, a, 4, 4);
}

void Vec4_ToInt(IVec4 *out, const Vec4 *a)
{
    toFixed(out, a, 0, 0);
}

// With x = 10.5 and z = 10.5, x becomes 168 and z becomes 10.
void Vec4_ToFixed4XY(IVec4 *out, const Vec4 *a)
{
    toFixed(out, a, 4, 0);
}
