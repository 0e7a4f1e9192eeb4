/*
 * Checks a single triangle against points, segments and moving spheres, and also lines against a
 * sphere and segments against each other. Most tests share kTriangle, a right triangle in the
 * plane z = 0 whose visible side faces up, so expected heights and distances can be read off
 * directly. A sweep is made from a capsule: its axis is the path of the center and its radius that
 * of the moving sphere. Results in out parameters are compared just where the call reports a hit.
 */
#include "sys/collision/sweep.h"

#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "tests/sys/math/values.h"

#include <cmath>
#include <random>

namespace {

// Faces +z.
const ColTri kTriangle = {{vec(0, 0, 0), vec(4, 0, 0), vec(0, 4, 0)}, vec(0, 0, 1, 0)};

TEST(Triangle, ContainsItsBorder)
{
    // The border belongs to the triangle. The last point lies 5 above it and still counts, because
    // height over the plane is ignored.
    const Vec4 inside[] = {vec(1, 1, 0), vec(0, 0, 0), vec(4, 0, 0), vec(2, 2, 0), vec(1, 0, 0), vec(1, 1, 5)};
    const Vec4 outside[] = {vec(-0.1, 1, 0), vec(1, -0.1, 0), vec(2.1, 2, 0), vec(5, 0, 0)};
    for (const Vec4 &p : inside)
        EXPECT_EQ(ColTri_ContainsPoint(&kTriangle, &p), 1) << &p - inside;
    for (const Vec4 &p : outside)
        EXPECT_EQ(ColTri_ContainsPoint(&kTriangle, &p), 0) << &p - outside;
}

// All seven regions around the triangle, against a plain search over its points.
TEST(Triangle, DistanceInEveryRegion)
{
    std::mt19937 random(9);
    // Gives values from -4 to 5.99, so points fall on each side of the triangle. The fixed seed
    // repeats the same points in every run.
    const auto coordinate = [&] { return static_cast<double>(random() % 1000) / 100 - 4; };
    for (int i = 0; i < 200; i++) {
        const double x = coordinate(), y = coordinate(), z = coordinate() / 4;
        double least = 1e9;
        constexpr int kSteps = 100;
        for (int s = 0; s <= kSteps; s++) {
            // The limit s + t <= kSteps keeps the grid inside the triangle.
            for (int t = 0; s + t <= kSteps; t++) {
                const double dx = 4.0 * s / kSteps - x, dy = 4.0 * t / kSteps - y;
                least = std::min(least, dx * dx + dy * dy + z * z);
            }
        }
        const Vec4 p = vec(x, y, z);
        Real s, t;
        const double distanceSq = static_cast<double>(ColTri_DistSqPoint(&p, &kTriangle, &s, &t));
        // Grid points are 0.04 apart along both legs, so no point of the triangle is farther than
        // half a cell's diagonal, about 0.0283, from one of them. A finer tolerance than 0.03
        // would need more steps.
        ASSERT_NEAR(std::sqrt(distanceSq), std::sqrt(least), 0.03) << x << ", " << y << ", " << z;
        Vec4 closest;
        // The weights s and t have to lead to a point at the very distance that was returned. Its
        // z is 0, so z alone is the height.
        ColTri_GetPoint(&closest, &kTriangle, s, t);
        const double dx = static_cast<double>(closest.x) - x, dy = static_cast<double>(closest.y) - y;
        ASSERT_NEAR(dx * dx + dy * dy + z * z, distanceSq, 1e-3) << x << ", " << y << ", " << z;
    }

    // Three points on one line have no area, and the answer is the fixed large value 1e8, even for
    // a point on a corner.
    const ColTri sliver = {{vec(0, 0, 0), vec(1, 0, 0), vec(2, 0, 0)}, {}};
    const Vec4 p = vec(0, 0, 0);
    EXPECT_EQ(ColTri_DistSqPoint(&p, &sliver, nullptr, nullptr), 1e8_r);
}

TEST(Triangle, SegmentsHitOnlyTheFront)
{
    struct Case {
        Vec4 start, end;
        i32 hit;
    };
    // Only the first segment hits: it falls from 3 to -1 and meets the plane after 3/4 of its
    // length. The others come from below, end too early or pass outside the border.
    const Case cases[] = {
        {vec(1, 1, 3), vec(1, 1, -1), 1}, {vec(1, 1, -1), vec(1, 1, 3), 0},   {vec(1, 1, 3), vec(1, 1, 1), 0},
        {vec(3, 3, 3), vec(3, 3, -1), 0}, {vec(-1, 1, 3), vec(-1, 1, -1), 0},
    };
    for (const Case &c : cases) {
        const ColSeg seg = {c.start, c.end};
        Vec4 out;
        Real time;
        ASSERT_EQ(ColSeg_TestTri(&seg, &kTriangle, &out, &time), c.hit) << &c - cases;
        if (c.hit) {
            EXPECT_EQ(time, 0.75_r);
            EXPECT_EQ(out, vec(1, 1, 0));
        }
    }
}

TEST(Sphere, Lines)
{
    const ColSphere s = {vec(5, 0, 0), 1.0_r, 1.0_r};
    const Vec4 origin = vec(0, 0, 0), ahead = vec(1, 0, 0), above = vec(0, 1, 0), aboveAhead = vec(1, 1, 0);
    i32 count;
    Real t1 = 0.0_r, t2 = 9.0_r;
    // The line's points are 1 apart, so times equal distances. The farther crossing comes first: 6
    // in t1 and 4 in t2.
    ASSERT_EQ(ColSphere_TestLine(&s, &origin, &ahead, &count, &t1, &t2), 1);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(t1, 6.0_r);
    EXPECT_EQ(t2, 4.0_r);
    t2 = 9.0_r;
    // This line touches the sphere at x = 5. A single crossing writes just t1, so t2 keeps the 9
    // set before.
    ASSERT_EQ(ColSphere_TestLine(&s, &above, &aboveAhead, &count, &t1, &t2), 1);
    EXPECT_EQ(count, 1);
    EXPECT_EQ(t1, 5.0_r);
    EXPECT_EQ(t2, 9.0_r);
    EXPECT_EQ(ColSphere_TestLine(&s, &origin, &above, nullptr, nullptr, nullptr), 0);
}

TEST(Sweep, MeetsFacesEdgesAndVertices)
{
    struct Case {
        const char *name;
        Vec4 start, end;
        i32 hit;
        double distance;
    };
    // Over the face the center stops at height 1, after 4. At 0.6 beside an edge or vertex it
    // sinks to sqrt(1 - 0.36) = 0.8, after 4.2. The path named "along" stays level at 0.5, within
    // the radius, and still counts as no hit, as do paths from below.
    const Case cases[] = {
        {"face", vec(1, 1, 5), vec(1, 1, 0), 1, 4},
        {"edge", vec(2, -0.6, 5), vec(2, -0.6, 0), 1, 4.2},
        {"vertex", vec(-0.6, -0.0, 5), vec(-0.6, 0, 0), 1, 4.2},
        {"beside", vec(-1.1, 1, 5), vec(-1.1, 1, 0), 0, 0},
        {"back", vec(1, 1, -5), vec(1, 1, 0), 0, 0},
        {"along", vec(-5, 1, 0.5), vec(5, 1, 0.5), 0, 0},
        {"behind", vec(1, 1, -2), vec(1, 1, -5), 0, 0},
    };
    for (const Case &c : cases) {
        const ColCapsule capsule = {{c.start, c.end}, 1.0_r};
        ColSweep sweep;
        ColSweep_FromCapsule(&sweep, &capsule);
        Vec4 position;
        Real distance;
        ASSERT_EQ(ColSweep_TestTri(&sweep, &kTriangle, &position, &distance), c.hit) << c.name;
        if (c.hit) {
            EXPECT_NEAR(static_cast<double>(distance), c.distance, 1e-4) << c.name;
            EXPECT_NEAR(static_cast<double>(position.z), 5 - c.distance, 1e-4) << c.name;
        }
    }
    // A path without length has no direction to normalize, so both length and direction become
    // zero.
    const ColCapsule still = {{vec(1, 1, 1), vec(1, 1, 1)}, 1.0_r};
    ColSweep sweep;
    ColSweep_FromCapsule(&sweep, &still);
    EXPECT_EQ(sweep.length, 0.0_r);
    EXPECT_EQ(sweep.direction, vec(0, 0, 0));
}

// Here a vertex is met after 0 and an edge after -0, and online peers compare bits.
TEST(Sweep, OfEqualContactsAnEdgeCounts)
{
    const Vec3 a = {-2.0_r, 0.0_r, 0.0_r}, b = {0.0_r, 2.0_r, 2.0_r}, c = {2.0_r, -2.0_r, 2.0_r};
    const Vec3 across = cross(b - a, c - a), normal = across * (1.0_r / Port_sqrtf(dot(across, across)));
    // The plane constant is the dot product of the normal and a corner.
    const ColTri triangle = {{point(a), point(b), point(c)}, withW(normal, dot(normal, a))};
    // The path starts exactly one radius below corner b, so the contact is there from the start,
    // at distance zero.
    const ColCapsule capsule = {{vec(0, 2, 1), vec(0, 1, 2)}, 1.0_r};
    ColSweep sweep;
    ColSweep_FromCapsule(&sweep, &capsule);
    Vec4 position;
    Real distance;
    ASSERT_EQ(ColSweep_TestTri(&sweep, &triangle, &position, &distance), 1);
    // 0 and -0 compare equal, so only the bits tell which of the two contacts was kept.
    EXPECT_EQ(distance.bits(), 0x80000000);
}

TEST(Segment, ClosestPoints)
{
    struct Case {
        ColSeg a, b;
        i32 meet;
        Vec4 onA, onB;
    };
    // Ends limit the closest points, as in the second case. Parallel segments that overlap from x
    // = 2 to 4 give the middle, 3; without an overlap the nearest ends are taken. The last case
    // has a segment of length zero, which acts as a point.
    const Case cases[] = {
        {{vec(-1, 0, 0), vec(1, 0, 0)}, {vec(0, -1, 0), vec(0, 1, 0)}, 1, vec(0, 0, 0), vec(0, 0, 0)},
        {{vec(-1, 0, 0), vec(1, 0, 0)}, {vec(3, 2, 0), vec(3, 5, 0)}, 0, vec(1, 0, 0), vec(3, 2, 0)},
        {{vec(0, 0, 0), vec(4, 0, 0)}, {vec(2, 1, 0), vec(6, 1, 0)}, 0, vec(3, 0, 0), vec(3, 1, 0)},
        {{vec(0, 0, 0), vec(1, 0, 0)}, {vec(-4, 1, 0), vec(-2, 1, 0)}, 0, vec(0, 0, 0), vec(-2, 1, 0)},
        {{vec(1, 2, 3), vec(1, 2, 3)}, {vec(0, 0, 3), vec(4, 0, 3)}, 0, vec(1, 2, 3), vec(1, 0, 3)},
    };
    for (const Case &c : cases) {
        Vec4 onA, onB;
        EXPECT_EQ(ColSeg_ClosestToSeg(&c.a, &c.b, &onA, &onB), c.meet) << &c - cases;
        expectNear(onA, c.onA);
        expectNear(onB, c.onB);
    }
}

} // namespace
