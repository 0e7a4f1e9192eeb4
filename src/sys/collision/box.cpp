/*
 * Builds boxes along the axes from points, spheres, segments and capsules, and tests them against
 * points, rays, segments and each other. A box is its lowest and highest corner. Most builders
 * start from the inverted box of StgAabb_SetEmpty() and widen it through add(), so a box that has
 * taken no point yet has no useful centre or size. Borders count as inside.
 */
#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/collision/shapes.h"

namespace {

// How far a ray's hit may miss the side of a box and still count.
constexpr Real kTolerance = 0.001_r;
// Gives a segment some reach along every axis.
constexpr Real kTiny = Real::fromBits(0x03C80000);

Vec3 center(const ColBox *b)
{
    return (b->max + b->min) * 0.5_r;
}

Vec3 half(const ColBox *b)
{
    return (b->max - b->min) * 0.5_r;
}

Vec3 magnitude(const Vec3 &v)
{
    return {Port_fabsf(v.x), Port_fabsf(v.y), Port_fabsf(v.z)};
}

// The two tests are independent, because the first point put into an empty box has to set both
// corners.
void add(ColBox *b, const Vec3 &p)
{
    for (i32 i = 0; i < 3; i++) {
        if (at(p, i) < at(b->min, i))
            at(b->min, i) = at(p, i);
        if (at(b->max, i) < at(p, i))
            at(b->max, i) = at(p, i);
    }
}

} // namespace

// The lowest corner lies above the highest, so any ordinary point replaces both, and until then
// the box contains nothing.
void StgAabb_SetEmpty(ColBox *b)
{
    constexpr Real kFarAway = Real::fromBits(0x501502F9); // 1e10
    b->min = {kFarAway, kFarAway, kFarAway};
    b->max = {-kFarAway, -kFarAway, -kFarAway};
}

void ColBox_SetCenterHalf(ColBox *b, const Vec4 *center, const Vec4 *half)
{
    b->min = xyz(*center) - xyz(*half);
    b->max = xyz(*center) + xyz(*half);
}

// Also sets the point's w to 1; ColBox_AddPointKeepW() leaves the point alone.
void ColBox_AddPoint(ColBox *b, Vec4 *p)
{
    add(b, xyz(*p));
    p->w = 1.0_r;
}

void ColBox_AddPointKeepW(ColBox *b, const Vec4 *p)
{
    add(b, xyz(*p));
}

void ColBox_GetCenter(const ColBox *b, Vec4 *out)
{
    *out = point(center(b));
}

void ColBox_GetHalf(const ColBox *b, Vec4 *out)
{
    *out = point(half(b));
}

void ColBox_GetSize(const ColBox *b, Vec4 *out)
{
    *out = point(b->max - b->min);
}

// One flat axis is enough for 0, and so is an empty box, whose corners are the wrong way round.
i32 ColBox_HasVolume(const ColBox *b)
{
    constexpr Real kThinnest = Real::fromBits(0x358637BD); // 1e-6
    for (i32 i = 0; i < 3; i++) {
        if (at(b->max, i) < at(b->min, i) + kThinnest)
            return 0;
    }
    return 1;
}

i32 ColBox_ContainsPoint(const ColBox *b, const Vec4 *p)
{
    return p->x >= b->min.x && p->x <= b->max.x && p->y >= b->min.y && p->y <= b->max.y && p->z >= b->min.z &&
           p->z <= b->max.z;
}

i32 ColBox_Overlaps(const ColBox *a, const ColBox *b)
{
    return a->min.x <= b->max.x && a->max.x >= b->min.x && a->min.y <= b->max.y && a->max.y >= b->min.y &&
           a->min.z <= b->max.z && a->max.z >= b->min.z;
}

// An origin inside the box is itself the hit. Otherwise a box from -1 to 1 on each axis, met from
// (-3, 0, 0) along (2, 0, 0), gives time (-1 + 3) / 2 = 1 and the hit (-1, 0, 0). Times above 1
// count too, so the direction's length is no limit. `out` is written only when the result is 1.
i32 ColBox_ClipRay(const ColBox *b, const ColRay *ray, Vec4 *out)
{
    const Vec3 origin = xyz(ray->origin), direction = xyz(ray->direction);
    // A time of -1 marks axes with no plane to reach: the origin is already between the two
    // planes, or the ray runs parallel to them.
    Vec3 candidate, time = {-1.0_r, -1.0_r, -1.0_r};
    bool isInside = true;
    for (i32 i = 0; i < 3; i++) {
        const bool isBelow = at(origin, i) < at(b->min, i);
        if (!isBelow && at(origin, i) <= at(b->max, i))
            continue;
        isInside = false;
        at(candidate, i) = at(isBelow ? b->min : b->max, i);
        if (at(direction, i) != 0.0_r)
            at(time, i) = (at(candidate, i) - at(origin, i)) / at(direction, i);
    }
    if (isInside) {
        *out = point(origin);
        return 1;
    }

    // The ray enters through the plane that it meets last.
    i32 entry = time.x < time.y ? 1 : 0;
    if (at(time, entry) < time.z)
        entry = 2;
    // Even the latest plane lies behind the origin, or none can be reached.
    if (at(time, entry) < 0.0_r)
        return 0;
    Vec3 hit;
    for (i32 i = 0; i < 3; i++) {
        if (i == entry) {
            at(hit, i) = at(candidate, i);
            continue;
        }
        // On the other axes the point must lie within the box. This also turns away a ray that
        // runs parallel outside it.
        const Real c = at(origin, i) + at(time, entry) * at(direction, i);
        const Real low = at(b->min, i), high = at(b->max, i);
        if ((c < low && Port_fabsf(low - c) > kTolerance) || (c > high && Port_fabsf(c - high) > kTolerance))
            return 0;
        at(hit, i) = c;
    }
    *out = withW(hit, out->w);
    return 1;
}

// Looks for an axis along which box and segment are apart: first the box's three, then the cross
// products of these with the segment. Only if none separates them do they meet, and mere touching
// counts.
i32 ColBox_TestSegment(const ColBox *b, const ColSeg *seg)
{
    const Vec3 h = half(b);
    Vec4 middle;
    ColSeg_GetMidpoint(seg, &middle);
    // `l` is half of the segment, and `t` leads from the box's centre to the segment's middle.
    const Vec3 l = xyz(seg->end) - xyz(middle), t = xyz(middle) - center(b);
    const Vec3 reach = magnitude(l), distance = magnitude(t);
    for (i32 i = 0; i < 3; i++) {
        if (at(distance, i) > at(h, i) + at(reach, i))
            return 0;
    }
    const Vec3 e = reach + Vec3{kTiny, kTiny, kTiny};
    const bool isApart = Port_fabsf(t.y * l.z - l.y * t.z) > h.z * e.y + h.y * e.z ||
                         Port_fabsf(l.x * t.z - t.x * l.z) > h.z * e.x + h.x * e.z ||
                         Port_fabsf(t.x * l.y - l.x * t.y) > h.y * e.x + h.x * e.y;
    return !isApart;
}

void ColBounds_OfSeg(ColBox *b, const ColSeg *seg)
{
    StgAabb_SetEmpty(b);
    add(b, xyz(seg->start));
    add(b, xyz(seg->end));
}

void ColBounds_OfSphere(ColBox *b, const ColSphere *s)
{
    StgAabb_SetEmpty(b);
    ColBounds_AddSphere(b, s);
}

// Widens the box by two opposite corners of the cube round the sphere, which covers all of it.
// What the box held before is kept.
void ColBounds_AddSphere(ColBox *b, const ColSphere *s)
{
    const Vec3 radius = {s->radius, s->radius, s->radius};
    add(b, xyz(s->center) + radius);
    add(b, xyz(s->center) - radius);
}

// The spheres at both ends are enough, since everything between them lies within the box that
// holds both.
void ColBounds_OfCapsule(ColBox *b, const ColCapsule *c)
{
    StgAabb_SetEmpty(b);
    for (const Vec4 &end : c->end) {
        const ColSphere tip = {end, c->radius, {}};
        ColBounds_AddSphere(b, &tip);
    }
}
