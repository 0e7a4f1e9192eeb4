/*
 * Fills sphere, capsule, segment, ray and triangle records and runs the simpler tests on them:
 * spheres against spheres and rays, points against lines and planes, and lines against lines.
 * Results go out through pointers, and no state is kept between calls. Apart from
 * ColSphere_SeparateSphere, the sphere tests decide on squared distances and take a root only for
 * a hit. The plane functions use two opposite signs for the constant in w, so a plane has to stay
 * with the functions that share its sign.
 */
#include "sys/collision/shapes.h"

#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/math/vector.h"

namespace {

constexpr Real kTolerance = 0.001_r;
constexpr Real kTiny = Real::fromBits(0x03C80000); // below it, nothing moves

} // namespace

// ColSphere_TestTri compares with radiusSq while the tests here use radius, so whoever changes a
// radius later has to change both.
void ColSphere_Set(ColSphere *s, const Vec4 *center, Real radius)
{
    *s = {point(xyz(*center)), radius, radius * radius};
}

void ColSeg_Set(ColSeg *seg, const Vec4 *a, const Vec4 *b)
{
    *seg = {point(xyz(*a)), point(xyz(*b))};
}

void ColCapsule_Set(ColCapsule *c, const Vec4 *a, const Vec4 *b, Real radius)
{
    *c = {{*a, *b}, radius};
}

// The normal is stored as given, not worked out from the vertices. Its w has to be the plane
// constant already, since ColSweep_TestTri measures heights with it.
void ColTri_Set(ColTri *t, const Vec4 *a, const Vec4 *b, const Vec4 *c, const Vec4 *normal)
{
    *t = {{*a, *b, *c}, *normal};
}

void ColRay_FromSeg(ColRay *ray, const ColSeg *seg)
{
    const Vec4 way = withW(xyz(seg->end) - xyz(seg->start), 0.0_r);
    ray->origin = seg->start;
    // The segment's length is lost here, so a hit found along the ray may lie beyond the segment's
    // end.
    Vec3_Normalize(&ray->direction, &way);
}

void ColSeg_GetMidpoint(const ColSeg *seg, Vec4 *out)
{
    const Vec4 sum = point(xyz(seg->start) + xyz(seg->end));
    Vec4_Scale(out, &sum, 0.5_r);
    out->w = 1.0_r;
}

void ColCapsule_GetLongSeg(ColSeg *seg, const ColCapsule *c)
{
    Vec4 direction;
    ColCapsule_GetLongSegDir(seg, &direction, c);
}

void ColCapsule_GetLongSegDir(ColSeg *seg, Vec4 *direction, const ColCapsule *c)
{
    const Vec4 axis = point(xyz(c->end[1]) - xyz(c->end[0]));
    Vec3_Normalize(direction, &axis);
    direction->w = 1.0_r;
    // Each end moves out by one radius: ends at x = 0 and x = 4 with radius 1 give a segment from
    // -1 to 5.
    const Vec3 tip = xyz(*direction) * c->radius;
    seg->start = point(xyz(c->end[0]) - tip);
    seg->end = point(xyz(c->end[1]) + tip);
}

void ColCapsule_GetBoundSphere(ColSphere *s, const ColCapsule *c)
{
    const ColSeg axis = {c->end[0], c->end[1]};
    ColSeg_GetMidpoint(&axis, &s->center);
    // Half the axis and one radius reach the tips: an axis of 4 and a radius of 1 give 3.
    s->radius = Vec3_Dist(&c->end[0], &c->end[1]) * 0.5_r + c->radius;
    s->radiusSq = s->radius * s->radius;
}

i32 ColSphere_TestSphere(const ColSphere *a, const ColSphere *b)
{
    const Vec4 way = point(xyz(a->center) - xyz(b->center));
    const Real reach = a->radius + b->radius;
    return Vec3_LengthSq(&way) <= reach * reach;
}

i32 ColSphere_ContactSphere(const ColSphere *a, const ColSphere *b, Vec4 *normal, Vec4 *contact, Real *depth)
{
    const Vec3 way = xyz(a->center) - xyz(b->center);
    const Vec4 wayPoint = point(way);
    const Real distanceSq = Vec3_LengthSq(&wayPoint), reach = a->radius + b->radius;
    // Spheres that just touch pass, with a depth of 0.
    if (distanceSq > reach * reach)
        return 0;
    const Real distance = Port_sqrtf(distanceSq);
    const Vec3 n = {way.x / distance, way.y / distance, way.z / distance};
    *depth = reach - distance;
    *contact = withW(xyz(a->center) + n * (b->radius - *depth * 0.5_r), contact->w);
    *normal = withW(n, normal->w);
    Vec3_Normalize(normal, normal);
    return 1;
}

i32 ColSphere_SweepSphere(const ColSphere *a, const ColSphere *b, const Vec4 *velocityA, const Vec4 *velocityB,
                          Real *time)
{
    const Vec3 s = xyz(b->center) - xyz(a->center), v = xyz(*velocityB) - xyz(*velocityA);
    const Real reach = b->radius + a->radius;
    const Real c = dot(s, s) - reach * reach;
    // Spheres that overlap already meet at time 0, whatever their velocities.
    if (c < 0.0_r) {
        *time = 0.0_r;
        return 1;
    }
    // Solves |s + v * t| = reach, that is q*t*t + 2*p*t + c = 0, for its smaller root. A p of 0 or
    // more means that the gap doesn't shrink. On one axis, s = 5, v = -2 and reach = 1 give q = 4,
    // p = -10, c = 24 and a time of (10 - 2) / 4 = 2. The time isn't limited to 1.
    const Real q = dot(v, v), p = dot(v, s);
    if (q < kTiny || p >= 0.0_r)
        return 0;
    const Real discriminant = p * p - c * q;
    if (discriminant < 0.0_r)
        return 0;
    *time = (-p - Port_sqrtf(discriminant)) / q;
    return 1;
}

i32 ColSphere_SeparateSphere(const ColSphere *a, const ColSphere *b, Vec4 *newA, Vec4 *newB, Vec4 *normal)
{
    Vec3 n = xyz(b->center) - xyz(a->center);
    const Real distance = Port_sqrtf(dot(n, n));
    // Centres that coincide give no direction, so the x axis is taken and the push still parts
    // them.
    if (distance != 0.0_r)
        n = n * (1.0_r / distance);
    else
        n = {1.0_r, 0.0_r, 0.0_r};
    *normal = point(n);
    const Real reach = a->radius + b->radius;
    // The normal has been written by now, even when the result is 0. A gap within the tolerance
    // still counts as touching.
    if (distance > reach && Port_fabsf(distance - reach) > kTolerance)
        return 0;
    // The tolerance leaves the two 0.002 clear of each other: radii of 1 at a distance of 1.5 give
    // a push of 0.251 and a new distance of 2.002.
    const Real push = (reach - distance) * 0.5_r + kTolerance;
    *newA = withW(xyz(a->center) - n * push, newA->w);
    *newB = withW(xyz(b->center) + n * push, newB->w);
    return 1;
}

i32 ColSphere_TestRay(const ColSphere *s, const ColRay *ray, Real *distance, Vec4 *out)
{
    const Vec3 m = xyz(ray->origin) - xyz(s->center), direction = xyz(ray->direction);
    // With a direction of length 1 the quadratic is t*t + 2*p*t + c = 0. An origin 5 before the
    // centre of a sphere of radius 2 gives p = -5, c = 21 and t = 5 - 2 = 3.
    const Real p = dot(m, direction), c = dot(m, m) - s->radius * s->radius;
    if (c > 0.0_r && p > 0.0_r)
        return 0;
    const Real discriminant = p * p - c;
    if (discriminant < 0.0_r)
        return 0;
    // Negative when the origin lies inside the sphere; the hit is then the origin itself, at
    // distance 0.
    const Real t = -p - Port_sqrtf(discriminant);
    *distance = t < 0.0_r ? 0.0_r : t;
    *out = point(xyz(ray->origin) + direction * *distance);
    return 1;
}

Real ColLine_DistSqPoint(const Vec4 *p, const Vec4 *a, const Vec4 *b, Vec4 *closest)
{
    constexpr Real kNoLine = Real::fromBits(0x38D1B717); // 1e-4
    const Vec3 r = xyz(*p) - xyz(*a), d = xyz(*b) - xyz(*a);
    const Real q = dot(d, d);
    const Vec4 direction = withW(d, 0.0_r);
    Vec4 way;
    // When a and b coincide, d is zero, so the replaced divisor gives a step of 0 and the closest
    // point is a.
    Vec4_Scale(&way, &direction, dot(r, d) / (q == 0.0_r ? kNoLine : q));
    *closest = point(xyz(*a) + xyz(way));
    const Vec3 rest = r - xyz(way);
    return dot(rest, rest);
}

Real ColLine_DistPoint(const Vec4 *p, const Vec4 *a, const Vec4 *b, Vec4 *closest)
{
    return Port_sqrtf(ColLine_DistSqPoint(p, a, b, closest));
}

i32 ColLine2_Intersect(ColPoint2 p0, ColPoint2 p1, ColPoint2 q0, ColPoint2 q1, Real *time)
{
    const Real dx = p1.x - p0.x, dy = p1.y - p0.y, ex = q0.x - q1.x, ey = q0.y - q1.y;
    // Zero for parallel lines, also for two that coincide. From (0, 0) to (4, 0) against (1, -1)
    // to (1, 1) it is -8, and the time is -2 / -8 = 0.25.
    const Real denominator = dx * ey - dy * ex;
    if (denominator == 0.0_r)
        return 0;
    if (time)
        *time = (ex * (p0.y - q0.y) - (p0.x - q0.x) * ey) / denominator;
    return 1;
}

i32 Col_NearEq(Real a, Real b, Real epsilon)
{
    return Port_fabsf(a - b) <= epsilon;
}

void ColPlane_FromPoints(ColPlane *plane, const Vec4 *a, const Vec4 *b, const Vec4 *c)
{
    const Vec4 first = point(xyz(*c) - xyz(*b)), second = point(xyz(*a) - xyz(*b));
    Vec4 n;
    Vec3_Cross(&n, &first, &second);
    Vec3_Normalize(&n, &n);
    plane->normal = withW(xyz(n), -dot(xyz(*a), xyz(n)));
}

void ColPlane_ProjectPoint(Vec4 *out, const ColPlane *plane, const Vec4 *p)
{
    const Vec3 n = xyz(plane->normal);
    // Height over a plane from ColPlane_FromPoints: z = 2 is stored with w = -2, so a point at z =
    // 5 is 5 - 2 = 3 above it.
    const Real distance = dot(n, xyz(*p)) + plane->normal.w;
    *out = point(xyz(*p) - n * distance);
}

Real ColPlane_DistPoint(const ColPlane *plane, const Vec4 *p)
{
    // Here z = 2 has to be stored with w = 2. A plane from ColPlane_FromPoints has the other sign
    // and doesn't fit.
    return dot(xyz(plane->normal), xyz(*p)) - plane->normal.w;
}
