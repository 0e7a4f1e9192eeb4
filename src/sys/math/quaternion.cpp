/*
 * Builds, combines, blends and packs quaternions, and converts them to and from matrices and Euler
 * angles. The turns follow the row vector matrices: Quat_ToMtx and Quat_FromMtx undo each other,
 * and Euler angles mean a turn about Z, then X, then Y. Except for Quat_Inverse, Quat_Normalize
 * and the length routines, the code counts on quaternions of length 1. Blending goes through
 * Weights, whose users first rule out a sine near 0.
 */
#include "sys/math/quaternion.h"

#include "core/math/library.h"
#include "core/start/exit.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <cstdio>

// The order of every sum is the console's: it decides the last bits.

namespace {

constexpr Real kZero = 0.0_r, kHalf = 0.5_r, kOne = 1.0_r;
constexpr Real kSmallest = Real::fromBits(0x358637BD); // 1e-6: below it an axis or a turn counts as none
constexpr Quat kIdentity = {kZero, kZero, kZero, kOne};

// Rounding can lift the dot product of two unit quaternions above 1, where the arc cosine has no
// value. No lower bound is needed, as the callers pass a sign-corrected or absolute value.
Real atMostOne(Real x)
{
    return x > kOne ? kOne : x;
}

// How much of the start and of the end there is at t of a turn by angle.
struct Weights {
    // sine is that of angle and gets divided by, so callers return early when it is below
    // kSmallest. t = 0 gives weights 1 and 0, t = 1 gives 0 and 1.
    Weights(Real angle, Real sine, Real t)
    {
        const Real inverse = kOne / sine;
        start = inverse * Port_sinf((kOne - t) * angle);
        end = inverse * Port_sinf(t * angle);
    }
    Real start, end;
};

constexpr u32 kCodeBits = 20, kMaxCode = 0xFFFFF;

// Scaling and adding a half moves the component into 0 to 1 before it is spread over the codes. A
// component of 0 lands in the middle, at 524287. The clamp keeps rounding from spilling into the
// neighbouring code's bits.
u64 encode(Real component)
{
    constexpr Real kScale = Real::fromBits(0x3F3504F3), kCodes = Real::fromBits(0x497FFFF0);
    const i32 code = static_cast<i32>((component * kScale + kHalf) * kCodes);
    return static_cast<u64>(code < 0 ? 0 : code > static_cast<i32>(kMaxCode) ? static_cast<i32>(kMaxCode) : code);
}

// The mask lets callers pass the packed value merely shifted, with higher codes still in it.
Real decode(u64 code)
{
    constexpr Real kStep = Real::fromBits(0x35800008), kRange = Real::fromBits(0x3FB504F3);
    return (Real(static_cast<i32>(code & kMaxCode)) * kStep - kHalf) * kRange;
}

} // namespace

void Quat_SetIdentity(Quat *q)
{
    *q = kIdentity;
}

void Quat_FromAxisAngle(Quat *q, Real axisX, Real axisY, Real axisZ, Real angle)
{
    // The axis may have any length. One too short to give a direction yields the identity instead
    // of a division by almost 0.
    const Real length = Port_sqrtf(axisX * axisX + axisY * axisY + axisZ * axisZ);
    if (length <= kSmallest) {
        *q = kIdentity;
        return;
    }
    const Real half = angle * kHalf;
    const Real sine = Port_sinf(half), inverse = kOne / length;
    *q = {axisX * inverse * sine, axisY * inverse * sine, axisZ * inverse * sine, Port_cosf(half)};
}

void Quat_FromVectors(Quat *q, const Vec4 *from, const Vec4 *to, Real t)
{
    Vec4 a, b, axis;
    Vec3_Normalize(&a, from);
    Vec3_Normalize(&b, to);
    Vec3_Cross(&axis, &a, &b);
    // e is 1 + cos, so c is twice the cosine of half the angle, and dividing the cross product by
    // c leaves the sine of half the angle along the axis. At a right angle e is 1, c is 1.414 and
    // w is 0.707. Opposite vectors make c 0, so they must not be passed.
    const Real e = Vec3_Dot(&a, &b) + kOne;
    const Real c = Port_sqrtf(e + e);
    const Real inverse = kOne / c;
    *q = {axis.x * inverse, axis.y * inverse, axis.z * inverse, c * kHalf};
    if (t != kOne)
        Quat_SlerpIdentity(q, q, t);
}

void Quat_FromEuler(Quat *q, const Vec4 *euler)
{
    Quat x, y, z;
    Quat_FromAxisAngle(&x, kOne, kZero, kZero, euler->x);
    Quat_FromAxisAngle(&y, kZero, kOne, kZero, euler->y);
    Quat_FromAxisAngle(&z, kZero, kZero, kOne, euler->z);
    // The second operand of Quat_Mul turns first, so this is Z then X, and the next line adds Y
    // last, as Mtx_RotateZXY does.
    Quat_Mul(q, &x, &z);
    Quat_Mul(q, &y, q);
}

void Quat_FromMtx(Quat *q, const Mtx *m)
{
    const Vec4 *r = m->row;
    const Real m00 = r[0].x, m11 = r[1].y, m22 = r[2].z;
    const Real trace = m00 + kOne + m11 + m22;
    if (trace > Real::fromBits(0x38D1B717)) {
        // trace is 4 * w * w, so g is 1 / (4 * w), and the differences across the diagonal are 4 *
        // w times x, y and z.
        const Real g = kHalf / Port_sqrtf(trace);
        *q = {g * (r[1].z - r[2].y), g * (r[2].x - r[0].z), g * (r[0].y - r[1].x), 0.25_r / g};
        return;
    }
    // When w is near 0 the division is by the largest of x, y and z instead; the result is four
    // times that component. A half turn about X has diagonal 1, -1, -1, so it gives 4 and x
    // becomes 1.
    const auto twiceRoot = [](Real largest, Real second, Real third) {
        const Real root = Port_sqrtf(largest + kOne - second - third);
        return root + root;
    };
    if (m00 > m11 && m00 > m22) {
        const Real l = twiceRoot(m00, m11, m22);
        *q = {l * 0.25_r, (r[1].x + r[0].y) / l, (r[2].x + r[0].z) / l, (r[1].z - r[2].y) / l};
    } else if (m11 <= m22) {
        const Real l = twiceRoot(m22, m00, m11);
        *q = {(r[2].x + r[0].z) / l, (r[2].y + r[1].z) / l, l * 0.25_r, (r[0].y - r[1].x) / l};
    } else {
        const Real l = twiceRoot(m11, m00, m22);
        *q = {(r[1].x + r[0].y) / l, l * 0.25_r, (r[2].y + r[1].z) / l, (r[2].x - r[0].z) / l};
    }
}

void Quat_ToEuler(Vec4 *euler, const Quat *q)
{
    Mtx rotation;
    Quat_ToMtx(&rotation, q);
    Mtx_ToEuler(euler, &rotation);
}

void Quat_ToMtx(Mtx *m, const Quat *q)
{
    const Real x = q->x, y = q->y, z = q->z;
    const Real x2 = x + x, y2 = y + y, w2 = q->w + q->w;
    const Real xx = x * x + x * x, yy = y * y + y * y, zz = z * z + z * z;
    // Supplies the w column and the translation row; the lines below fill in the rotation.
    Mtx_StoreIdentity(m);
    Vec3_Set(&m->row[0], kOne - yy - zz, x2 * y + z * w2, x2 * z - y * w2);
    Vec3_Set(&m->row[1], x2 * y - z * w2, kOne - xx - zz, y2 * z + x * w2);
    Vec3_Set(&m->row[2], x2 * z + y * w2, y2 * z - x * w2, kOne - xx - yy);
}

Real Quat_LengthSq(const Quat *q)
{
    return q->x * q->x + q->y * q->y + q->z * q->z + q->w * q->w;
}

Real Quat_Length(const Quat *q)
{
    return Port_sqrtf(Quat_LengthSq(q));
}

// q has to be of length 1. A w of 0 gives a half turn, and a negative w gives more than that.
Real Quat_GetAngle(const Quat *q)
{
    const Real half = Mathf_Acos(q->w);
    return half + half;
}

void Quat_Conjugate(Quat *out, const Quat *q)
{
    *out = {-q->x, -q->y, -q->z, q->w};
}

void Quat_Inverse(Quat *out, const Quat *q)
{
    // For length 1 this equals the conjugate. A quaternion of all zeros has no inverse and must
    // not be passed.
    const Real inverse = kOne / Quat_LengthSq(q);
    *out = {inverse * -q->x, inverse * -q->y, inverse * -q->z, inverse * q->w};
}

void Quat_Normalize(Quat *out, const Quat *q)
{
    const Real inverse = kOne / Quat_Length(q);
    *out = {q->x * inverse, q->y * inverse, q->z * inverse, q->w * inverse};
}

void Quat_Mul(Quat *out, const Quat *first, const Quat *second)
{
    // Copies let out be either operand, which Quat_FromEuler and Quat_ConjugateBy make use of.
    const Quat a = *first, b = *second;
    *out = {
        b.w * a.x + a.w * b.x + a.y * b.z - b.y * a.z,
        b.x * a.z + (b.w * a.y + (a.w * b.y - a.x * b.z)),
        b.w * a.z + (a.x * b.y + a.w * b.z - b.x * a.y),
        a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z,
    };
}

// Gives r * q * inverse of r: the turn keeps its angle while its axis is turned by r.
void Quat_ConjugateBy(Quat *out, const Quat *q, const Quat *r)
{
    Quat product;
    Quat_Inverse(&product, r);
    Quat_Mul(&product, q, &product);
    Quat_Mul(out, r, &product);
}

void Quat_LimitAngle(Quat *out, const Quat *q, Real limit)
{
    constexpr Real kPi = Real::fromBits(0x40490FDA), kNearlyNoTurn = Real::fromBits(0x3F7FFFEF);
    // A smaller w means a larger turn. A 90 degree turn has w 0.707, and a limit of 60 degrees has
    // cosine 0.866 for its half, so the turn is rebuilt at 60 degrees about the same axis. Almost
    // no turn is left alone, as is everything when the limit reaches kPi.
    const bool isBeyond =
        Port_fabsf(limit) < kPi && Port_fabsf(q->w) <= kNearlyNoTurn && Port_cosf(limit * kHalf) >= q->w;
    if (isBeyond)
        Quat_FromAxisAngle(out, q->x, q->y, q->z, limit);
    else
        *out = *q;
}

void Quat_Slerp(Quat *out, const Quat *from, const Quat *to, Real t)
{
    const Quat a = *from;
    Quat b = *to;
    const Real x = a.x * b.x, y = a.y * b.y, z = a.z * b.z, w = a.w * b.w;
    Real dot = x + y + z + w;
    if (dot < kZero) {
        // b and -b are the same turn, and the negated one is the shorter way round. b.y is already
        // negated in the next line, while x, z and w still hold the old products.
        b = {-b.x, -b.y, -b.z, -b.w};
        dot = a.y * b.y - x - z - w;
    }
    const Real angle = Mathf_Acos(atMostOne(dot));
    const Real sine = Port_sinf(angle);
    // With the dot product not negative, a tiny sine means the two nearly agree, so the start
    // serves as the result.
    if (sine < kSmallest) {
        *out = a;
        return;
    }
    const Weights f(angle, sine, t);
    *out = {f.start * a.x + f.end * b.x, f.start * a.y + f.end * b.y, f.start * a.z + f.end * b.z,
            f.start * a.w + f.end * b.w};
}

void Quat_SlerpIdentity(Quat *out, const Quat *q, Real t)
{
    const Real angle = Mathf_Acos(atMostOne(Port_fabsf(q->w)));
    const Real sine = Port_sinf(angle);
    if (sine < kSmallest) {
        *out = kIdentity;
        return;
    }
    // The identity has only a w, so the start weight goes there alone. For w 0.707 and t 0.5 both
    // weights are 0.541 and w becomes 0.924, half of the quarter turn.
    const Weights f(angle, sine, t);
    *out = {q->x * f.end, q->y * f.end, q->z * f.end, f.start + f.end * q->w};
}

u64 Quat_Pack(const Quat *q)
{
    Real c[4] = {q->x, q->y, q->z, q->w};
    u32 dropped = 0;
    for (u32 i = 1; i < 4; i++) {
        // Dropping the largest leaves components no bigger than 0.707 in size, which suits the
        // range of encode. On a tie the earlier one is dropped.
        if (Port_fabsf(c[dropped]) < Port_fabsf(c[i]))
            dropped = i;
    }
    const bool negative = c[dropped] < kZero;
    u64 packed = u64{dropped} << 3 * kCodeBits;
    for (u32 i = 0, shift = 0; i < 4; i++) {
        if (i == dropped)
            continue;
        // Flipping all signs keeps the turn and makes the dropped component positive, so
        // Quat_Unpack can take the positive root. The codes fill bits 0 to 59, the dropped index
        // bits 60 and 61.
        packed |= encode(negative ? -c[i] : c[i]) << shift;
        shift += kCodeBits;
    }
    return packed;
}

void Quat_Unpack(Quat *out, u64 packed)
{
    // Quat_Pack leaves the top two bits at 0, so anything there ends the program. The check also
    // keeps dropped within 0 to 3.
    if (packed >> 62) {
        std::printf("klx: invalid packed quaternion %08x%08x\n", static_cast<u32>(packed >> 32),
                    static_cast<u32>(packed));
        Port_Exit(2);
    }
    const Real a[3] = {decode(packed), decode(packed >> kCodeBits), decode(packed >> 2 * kCodeBits)};
    const u32 dropped = static_cast<u32>(packed >> 3 * kCodeBits);
    Real c[4];
    for (u32 i = 0, next = 0; i < 4; i++)
        c[i] = i == dropped ? Port_sqrtf(kOne - (a[0] * a[0] + a[1] * a[1] + a[2] * a[2])) : a[next++];
    *out = {c[0], c[1], c[2], c[3]};
}

void Mtx_ToEuler(Vec4 *euler, const Mtx *m)
{
    constexpr Real kPole = Real::fromBits(0x3F7FF972);
    const Vec4 *r = m->row;
    // For turns about Z, X, Y this element is minus the sine of the X angle. Near 1 or -1 the Y
    // and Z turns share one axis and can't be told apart, so Z stays 0 and Y takes the whole turn.
    const Real height = r[2].y;
    *euler = {Mathf_Asin(-height), kZero, kZero, kZero};
    if (height >= kPole) {
        euler->y = -Port_atan2f(r[1].x, r[0].x);
    } else if (height <= -kPole) {
        euler->y = Port_atan2f(r[1].x, r[0].x);
    } else {
        euler->y = Port_atan2f(r[2].x, r[2].z);
        euler->z = Port_atan2f(r[0].y, r[1].y);
    }
}

void Vec3_Hermite(Vec4 *out, const Vec4 *p0, const Vec4 *p1, const Vec4 *m0, const Vec4 *m1, Real t)
{
    const Real u = t - kOne;
    // The weights make the curve start at p0 and end at p1 with slopes m0 and m1. At t = 0.5 they
    // are 0.5, 0.5, 0.125 and -0.125.
    const Real h00 = u * u * (t + t + kOne), h01 = t * t * (3.0_r - (t + t));
    const Real h10 = t * ((kOne - t) * (kOne - t)), h11 = t * (t * u);
    const auto lane = [&](Real a, Real b, Real c, Real d) { return h00 * a + h01 * b + h10 * c + h11 * d; };
    Vec3_Set(out, lane(p0->x, p1->x, m0->x, m1->x), lane(p0->y, p1->y, m0->y, m1->y), lane(p0->z, p1->z, m0->z, m1->z));
}
