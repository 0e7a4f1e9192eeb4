/*
 * Finds how far a sphere can move along a straight line before it touches a triangle.
 * ColSweep_FromCapsule turns a capsule into a start sphere, a direction of length 1 and a length;
 * ColSweep_TestTri then takes the earliest touch among the triangle's face, vertices and edges. As
 * the direction has length 1, the times in here are also distances. kNever marks a miss and is
 * handed on unchanged, so it can be compared exactly at the end.
 */
#include "sys/collision/sweep.h"

#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/math/vector.h"

namespace {

constexpr Real kNever = Real::fromBits(0x7F7FFFFE);

Vec3 normalized(const Vec3 &v)
{
    const Vec4 in = point(v);
    Vec4 out;
    Vec3_Normalize(&out, &in);
    return xyz(out);
}

// The plane's two other axes than the one that a normal leans to most.
struct Projection {
    // Dropping the axis with the largest share keeps the flattened plane from collapsing into a
    // line. A normal of (0.1, 0.9, 0.2) drops y and keeps x and z.
    explicit Projection(const Vec3 &normal)
    {
        const Real x = Port_fabsf(normal.x), y = Port_fabsf(normal.y), z = Port_fabsf(normal.z);
        if (x > y && x > z)
            first = 1, second = 2;
        else if (y > z)
            first = 0, second = 2;
        else
            first = 0, second = 1;
    }
    ColPoint2 operator()(const Vec3 &p) const { return {at(p, first), at(p, second)}; }

    i32 first, second;
};

// When the sphere, moving along direction, first touches an edge: kNever for a miss.
Real timeToEdge(const ColSphere &sphere, const Vec3 &direction, const Vec4 &from, const Vec4 &to)
{
    const Vec3 a = xyz(from), b = xyz(to), center = xyz(sphere.center);
    // The normal of the plane that holds both the edge and the direction. The sphere's centre
    // keeps its distance from this plane throughout the move.
    const Vec3 m = normalized(cross(b - direction - b, a - b));

    // The plane of the edge and the direction cuts a circle out of the sphere.
    const Real distance = dot(m, center) + -dot(a, m);
    // Also keeps the root below from getting a negative number.
    if (distance < -sphere.radius || distance > sphere.radius)
        return kNever;
    const Real circleRadius = Port_sqrtf(sphere.radius * sphere.radius - distance * distance);
    const Vec3 circleCenter = center - m * distance;
    const Vec4 circlePoint = point(circleCenter);
    Vec4 closest;
    ColLine_DistSqPoint(&circlePoint, &from, &to, &closest);
    // The point of the circle nearest to the edge's line is the one that touches first, so the
    // rest only follows this point along the direction.
    const Vec3 contact = normalized(xyz(closest) - circleCenter) * circleRadius + circleCenter;

    const Projection flat(m);
    Real time;
    // Flattening keeps ratios along a line, so the fraction found in two dimensions holds in space
    // too.
    if (!ColLine2_Intersect(flat(contact), flat(contact + direction), flat(a), flat(b), &time) || time < 0.0_r)
        return kNever;
    const Vec3 hit = contact + direction * time;
    // The line is endless but the edge isn't: between a and b the ways to the two ends point
    // apart, and their product is 0 or less.
    return dot(a - hit, b - hit) <= 0.0_r ? time : kNever;
}

Real timeToVertex(const ColSphere &sphere, const Vec3 &direction, const Vec4 &vertex)
{
    // Moves the vertex back instead of the sphere forward, which gives the same times. With radius
    // 1, direction x and the vertex 5 ahead, the line meets the sphere at 6 and 4, and 4 is the
    // first touch.
    const Vec4 behind = point(xyz(vertex) - direction);
    Real t1 = kNever, t2 = kNever;
    if (!ColSphere_TestLine(&sphere, &vertex, &behind, nullptr, &t1, &t2))
        return kNever;
    const Real first = t2 >= t1 ? t1 : t2;
    // A vertex inside the sphere at the start has a negative first crossing and counts as a miss.
    return first >= 0.0_r ? first : kNever;
}

} // namespace

i32 ColSphere_TestLine(const ColSphere *sphere, const Vec4 *from, const Vec4 *to, i32 *count, Real *t1, Real *t2)
{
    constexpr Real kNoLine = Real::fromBits(0x38D1B717); // 1e-4
    const Vec3 center = xyz(sphere->center), p0 = xyz(*from), d = xyz(*to) - p0;
    const Real half = dot(d, p0 - center), between = dot(p0, center);
    Real a = dot(d, d);
    const Real b = half + half;
    const Real c = dot(center, center) + p0.x * p0.x + p0.y * p0.y + p0.z * p0.z - (between + between) -
                   sphere->radius * sphere->radius;
    const auto discriminant = [&] { return b * b + a * -4.0_r * c; };
    const Real first = discriminant();
    if (first < 0.0_r)
        return 0;
    // Keeps the divisions below finite when from and to coincide.
    if (a == 0.0_r)
        a = kNoLine;

    const bool isTangent = first == 0.0_r;
    const Real root = isTangent ? 0.0_r : Port_sqrtf(discriminant());
    if (count)
        *count = isTangent ? 1 : 2;
    if (t1)
        *t1 = (root - b) / (a + a);
    // The crossing nearer to from's side of the line; t1 is the further one. A tangent leaves t2
    // as the caller set it, which is why timeToVertex starts with kNever.
    if (t2 && !isTangent)
        *t2 = (-b - root) / (a + a);
    return 1;
}

void ColSweep_FromCapsule(ColSweep *sweep, const ColCapsule *capsule)
{
    const Vec3 motion = xyz(capsule->end[1]) - xyz(capsule->end[0]);
    sweep->capsule = *capsule;
    ColSphere_Set(&sweep->sphere, &capsule->end[0], capsule->radius);
    sweep->motion = withW(motion, 0.0_r);
    sweep->length = Port_sqrtf(dot(motion, motion));
    // A capsule without a length keeps this zero direction, and ColSweep_TestTri then reports no
    // hit, because its approach is 0.
    sweep->direction = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    if (sweep->length > 0.0_r)
        Vec4_Scale(&sweep->direction, &sweep->motion, 1.0_r / sweep->length);
}

i32 ColSweep_TestTri(const ColSweep *sweep, const ColTri *tri, Vec4 *position, Real *distance)
{
    constexpr Real kFacing = -0.001_r;
    const ColSphere &sphere = sweep->sphere;
    const Vec3 normal = xyz(tri->normal), center = xyz(sphere.center), direction = xyz(sweep->direction);
    const Real approach = dot(direction, normal);
    // Rejects triangles seen from behind or almost edge-on, and so keeps approach well away from 0
    // for the division below.
    if (approach > kFacing)
        return 0;
    const Real height = dot(normal, center) - tri->normal.w;
    if (height < -sphere.radius)
        return 0;

    Real best = kNever;
    // Only a sphere that starts clear of the plane can touch the face first. At height 5 with
    // radius 1 and approach -0.5 it has to travel 4 / 0.5 = 8.
    if (height > sphere.radius) {
        const Real time = -(height - sphere.radius) / approach;
        // This is the sphere's centre at that time, not a point on the plane. ColTri_ContainsPoint
        // ignores the height over the triangle, so it serves as well.
        const Vec4 touching = point(center + direction * time);
        if (time < best && ColTri_ContainsPoint(tri, &touching))
            best = time;
    }
    for (const Vec4 &vertex : tri->vertex) {
        const Real time = timeToVertex(sphere, direction, vertex);
        if (time < best)
            best = time;
    }
    for (i32 i = 0; i < 3; i++) {
        const Real time = timeToEdge(sphere, direction, tri->vertex[i], tri->vertex[(i + 1) % 3]);
        if (time <= best)
            best = time;
    }
    // sweep->length isn't looked at, so the distance may lie beyond the end of the motion.
    if (best == kNever)
        return 0;
    *position = point(xyz(sweep->capsule.end[0]) + direction * best);
    *distance = best;
    return 1;
}
