/*
 * Computes angles, curves and orientations for effects, without any state of its own. The cubic
 * and quadratic curves differ only in their basis matrix and the four rows of points they hand to
 * evaluate. The orientations are matrices whose rows are the axes, so the third row is the
 * direction that Z turns to.
 */
#include "effects/maths.h"

#include "core/math/library.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <initializer_list>

// Takes off one turn more than the whole turns in the excess beyond pi. For 7.0 the excess is
// about 3.86, which holds no whole turn, so one turn goes and 0.72 is left. For 3 pi it holds one,
// so two turns go and -pi is left.
Real EftMath_WrapAngle(Real angle)
{
    const auto turnsBeyond = [](Real excess) {
        const i32 turns = static_cast<i32>(excess / kTwoPi);
        return kTwoPi * Real(turns < 0 ? -turns : turns) + kTwoPi;
    };
    if (angle >= kPi)
        return angle - turnsBeyond(angle - kPi);
    if (angle <= -kPi)
        return angle + turnsBeyond(angle + kPi);
    return angle;
}

// 10 by 3 gives 3.33 + 1, cut to 4 pieces, and 10 by 0.05 would give 201 but is held at 100. The
// spacing must be above 0, as the quotient is converted before it is limited.
i32 EftMath_CountPieces(Real length, Real spacing)
{
    constexpr i32 kMost = 100;
    return spacing < length ? std::min(static_cast<i32>(length / spacing + 1.0_r), kMost) : 1;
}

// (t^3, t^2, t, 1) x basis x points
static void evaluate(Vec4 *out, const Mtx &basis, const Mtx &points, Real t)
{
    const Vec4 powers = {t * t * t, t * t, t, 1.0_r};
    Vec4 weights;
    // Weights first, points second: each weight belongs to one row of points, so all four
    // components are blended alike.
    Mtx_MulVec4(&weights, &basis, &powers);
    Mtx_MulVec4(out, &points, &weights);
}

static constexpr Mtx kCatmullRom = {{{-1.0_r, 3.0_r, -3.0_r, 1.0_r},
                                     {2.0_r, -5.0_r, 4.0_r, -1.0_r},
                                     {-1.0_r, 0.0_r, 1.0_r, 0.0_r},
                                     {0.0_r, 2.0_r, 0.0_r, 0.0_r}}};
static constexpr Mtx kBezier = {{{-1.0_r, 3.0_r, -3.0_r, 1.0_r},
                                 {3.0_r, -6.0_r, 3.0_r, 0.0_r},
                                 {-3.0_r, 3.0_r, 0.0_r, 0.0_r},
                                 {1.0_r, 0.0_r, 0.0_r, 0.0_r}}};
// Its columns belong to the start, the end, the tangent at the start and the tangent at the end,
// and TcbSpline has to pass its rows in that order.
static constexpr Mtx kHermite = {{{2.0_r, -2.0_r, 1.0_r, 1.0_r},
                                  {-3.0_r, 3.0_r, -2.0_r, -1.0_r},
                                  {0.0_r, 0.0_r, 1.0_r, 0.0_r},
                                  {1.0_r, 0.0_r, 0.0_r, 0.0_r}}};

// Quadratics through three points. The columns are those of the points.
static constexpr Mtx kFromFirst = {{{0.0_r, 0.0_r, 0.0_r, 0.0_r},
                                    {0.0_r, 1.0_r, -2.0_r, 1.0_r},
                                    {0.0_r, -3.0_r, 4.0_r, -1.0_r},
                                    {0.0_r, 2.0_r, 0.0_r, 0.0_r}}};
static constexpr Mtx kFromMiddle = {{{0.0_r, 0.0_r, 0.0_r, 0.0_r},
                                     {1.0_r, -2.0_r, 1.0_r, 0.0_r},
                                     {-1.0_r, 0.0_r, 1.0_r, 0.0_r},
                                     {0.0_r, 2.0_r, 0.0_r, 0.0_r}}};

void EftMath_CatmullRom(Vec4 *out, const Vec4 points[4], Real t)
{
    evaluate(out, kCatmullRom, {{points[0], points[1], points[2], points[3]}}, t);
    // The basis holds doubled weights to stay in whole numbers. At t = 0 its last row gives 2 x
    // points[1], and this makes it points[1].
    Vec4_Scale(out, out, 0.5_r);
}

void EftMath_Spline3(Vec4 *out, const Vec4 points[3], Real t)
{
    // The first column of the basis is all zero, so the empty row has no influence. At t = 2 the
    // weights are 0, 0, 0 and 2, which is points[2] after halving.
    evaluate(out, kFromFirst, {{{}, points[0], points[1], points[2]}}, t);
    Vec4_Scale(out, out, 0.5_r);
    // Has to follow the scaling, which would halve it.
    out->w = 1.0_r;
}

void EftMath_Spline3B(Vec4 *out, const Vec4 points[3], Real t)
{
    evaluate(out, kFromMiddle, {{points[0], points[1], points[2], {}}}, t);
    Vec4_Scale(out, out, 0.5_r);
}

void EftMath_Bezier(Vec4 *out, const Vec4 points[4], Real t)
{
    evaluate(out, kBezier, {{points[0], points[1], points[2], points[3]}}, t);
}

// a * (q - p) + b * (r - q)
static Vec4 tangent(const Vec4 &p, const Vec4 &q, const Vec4 &r, Real a, Real b)
{
    Vec4 before, after, out;
    Vec4_Sub(&before, &q, &p);
    Vec4_Sub(&after, &r, &q);
    Vec4_Scale(&before, &before, a);
    Vec4_Scale(&after, &after, b);
    Vec4_Add(&out, &before, &after);
    return out;
}

// Runs from points[1] to points[2]; the outer two only shape the tangents. With tension,
// continuity and bias at 0, all factors are 0.5 and the tangent at points[1] is (points[2] -
// points[0]) / 2, as for Catmull-Rom. A tension of 1 makes both tangents zero.
void EftMath_TcbSpline(Vec4 *out, const Vec4 points[4], Real t, Real tension, Real continuity, Real bias)
{
    const Real loose = 1.0_r - tension;
    const Real smooth = 1.0_r + continuity, sharp = 1.0_r - continuity;
    const Real before = 1.0_r + bias, after = 1.0_r - bias;
    const Vec4 leaving =
        tangent(points[0], points[1], points[2], loose * smooth * before * 0.5_r, loose * sharp * after * 0.5_r);
    const Vec4 arriving =
        tangent(points[1], points[2], points[3], loose * sharp * before * 0.5_r, loose * smooth * after * 0.5_r);
    evaluate(out, kHermite, {{points[1], points[2], leaving, arriving}}, t);
}

i32 EftMath_MtxFromDir(Mtx *out, const Vec4 *direction, Real roll)
{
    constexpr Vec4 kUp = {0.0_r, -1.0_r, 0.0_r, 0.0_r}, kOrigin = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

    if (Vec3_LengthSq(direction) == 0.0_r)
        return 0;
    Vec4 x, y, z;
    Vec3_Normalize(&z, direction);
    // For the direction (0, 0, 1) this gives x = (-1, 0, 0) and then y = (0, 1, 0), where
    // EftMath_MtxFromAim gives the identity. The two can't be exchanged without mirroring what is
    // drawn.
    Vec3_Cross(&x, &kUp, &z);
    Vec3_Normalize(&x, &x);
    Vec3_Cross(&y, &x, &z);
    Vec3_Normalize(&y, &y);
    Mtx_SetRows(out, &x, &y, &z, &kOrigin);
    if (roll != 0.0_r)
        Mtx_RotateZ(out, out, roll);
    return 1;
}

void EftMath_MtxFromAim(Mtx *out, const Vec4 *unitDirection)
{
    Mtx_StoreIdentity(out);
    // Pitch about X first, then yaw about Y; the other order would tilt the sideways part as well.
    Mtx_RotateX(out, out, Mathf_Asin(-unitDirection->y));
    Mtx_RotateY(out, out, Port_atan2f(unitDirection->x, unitDirection->z));
}

Vec4 EftMath_GetDirection(const Vec4 &from, const Vec4 &to)
{
    Vec4 direction;
    Vec3_Sub(&direction, &to, &from);
    Vec3_Normalize(&direction, &direction);
    return direction;
}

// Splits the direction into the same two angles as EftMath_MtxFromAim, adds to them and reads the
// turned Z axis back. With both at 0 the direction comes out as it went in.
void EftMath_TurnDir(Vec4 *out, const Vec4 *unitDirection, Real pitch, Real yaw)
{
    const Vec4 d = *unitDirection;
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateX(&turn, &turn, EftMath_WrapAngle(pitch + Mathf_Asin(-d.y)));
    Mtx_RotateY(&turn, &turn, EftMath_WrapAngle(yaw + Port_atan2f(d.x, d.z)));
    *out = turn.row[2];
}

// For each world axis, the edges as (position, u, v) span a plane, whose normal gives the change
// of position along u and along v. Edges (2, 1, 0) and (0, 0, 1) have the normal (1, -2, 0), so
// the tangent gets 2 on that axis. The texture corners must not lie on one line, or cross.x is 0.
void EftMath_CalcTangentFrame(Mtx *out, const Vec4 positions[3], const Vec4 uvs[3])
{
    Vec4 tangent{}, binormal{}, normal;
    for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z}) {
        const auto edge = [=](i32 to) {
            return Vec4{positions[to].*axis - positions[0].*axis, uvs[to].x - uvs[0].x, uvs[to].y - uvs[0].y, 0.0_r};
        };
        const Vec4 first = edge(1), second = edge(2);
        Vec4 cross;
        Vec3_Cross(&cross, &first, &second);
        tangent.*axis = -cross.y / cross.x;
        binormal.*axis = -cross.z / cross.x;
    }
    Vec3_Cross(&normal, &tangent, &binormal);
    // A skewed texture leaves u and v at an odd angle. The binormal is rebuilt at right angles to
    // the other two, which is why the normal must be ready before.
    Vec3_Cross(&binormal, &normal, &tangent);
    for (Vec4 *row : {&tangent, &binormal, &normal}) {
        Vec3_Normalize(row, row);
        row->w = 1.0_r;
    }
    constexpr Vec4 kOrigin = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    Mtx_SetRows(out, &tangent, &binormal, &normal, &kOrigin);
}
