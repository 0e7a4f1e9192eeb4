/*
 * Turns three points of distance and strength into a table of 256 strengths. StgCurve_SetPoints
 * places the points; StgCurve_Build derives the middle tangents, then lays two Hermite segments
 * end to end, with the curve's count as the write position. The first point's out and the last
 * one's in are read but not set here, so they must be in place before Build.
 */
#include "stages/curve.h"

#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// The direction from one point to another, as long as the way to the point beside it.
Vec4 tangent(const Vec4 &from, const Vec4 &to, const Vec4 &beside, const Vec4 &middle)
{
    Vec4 way, result;
    Vec3_Sub(&way, &to, &from);
    Vec3_Normalize(&way, &way);
    Vec3_Scale(&result, &way, Vec3_Dist(&beside, &middle));
    return result;
}

Real strengthAt(const Vec4 &point)
{
    return std::clamp(point.z, 0.0_r, 255.0_r) / 255.0_r;
}

} // namespace

void StgCurve_SetPoints(StgCurve *curve, const u8 points[3][2])
{
    for (i32 i = 0; i < 3; i++)
        curve->points[i].position = {Real(i32{points[i][0]}), 0.0_r, Real(i32{points[i][1]}), 1.0_r};
}

Real StgCurve_AddSegment(StgCurve *curve, Real table[kCurveEntries], const StgCurve::Point *from,
                         const StgCurve::Point *to, i32 steps)
{
    Real strength = strengthAt(to->position);
    Vec4 out;
    // Build's out tangent points back along the line, so it is turned round for the Hermite.
    Vec3_Scale(&out, &from->out, -1.0_r);
    for (i32 i = 0; i <= steps; i++) {
        // With no steps both points share a distance, and the single entry takes the end's
        // strength.
        const Real t = steps ? Real(i) / Real(steps) : 1.0_r;
        Vec4 point;
        Vec3_Hermite(&point, &from->position, &to->position, &out, &to->in, t);
        strength = strengthAt(point);
        table[curve->count] = strength;
        // Stops at 255, so a longer line overwrites the last entry and nothing is written past the
        // table.
        curve->count = std::min(curve->count + 1, kCurveEntries - 1);
    }
    return strength;
}

void StgCurve_Build(StgCurve *curve, Real table[kCurveEntries])
{
    StgCurve::Point *p = curve->points;
    p[1].in = tangent(p[0].position, p[2].position, p[2].position, p[1].position);
    p[1].out = tangent(p[2].position, p[0].position, p[0].position, p[1].position);

    const i32 begin = i32(p[0].position.x), middle = i32(p[1].position.x), end = i32(p[2].position.x);
    curve->count = std::clamp(begin, 0, kCurveEntries - 1);
    std::fill_n(table, curve->count, 0.0_r);
    StgCurve_AddSegment(curve, table, &p[0], &p[1], middle - begin);
    const Real last = StgCurve_AddSegment(curve, table, &p[1], &p[2], end - middle);
    std::fill(table + curve->count, table + kCurveEntries, last);
}
