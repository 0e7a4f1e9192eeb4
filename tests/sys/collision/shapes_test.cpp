/*
 * Checks boxes, rays, segments, capsules, spheres, lines, planes and a tree of boxes against
 * results worked out by hand. The inputs are small round numbers, so a wrong sign, limit or tie
 * shows as a clearly different value. Results come back through out parameters, and the ray test
 * fills its one beforehand to see what a call leaves alone. The tree test builds its own nodes and
 * has to set their base address before it asks anything.
 */
#include "sys/collision/shapes.h"

#include "sys/collision/mesh.h"
#include "tests/sys/math/values.h"

#include <vector>

namespace {

const ColBox kBox = {{-1.0_r, -1.0_r, -1.0_r}, {1.0_r, 1.0_r, 1.0_r}};

ColSphere sphere(double x, double y, double z, double radius)
{
    const Vec4 center = vec(x, y, z);
    ColSphere s;
    ColSphere_Set(&s, &center, Real(radius));
    return s;
}

TEST(Box, GrowsAndTouches)
{
    ColBox b;
    StgAabb_SetEmpty(&b);
    Vec4 p = vec(1, 2, 3, 0);
    // AddPoint writes 1 into w of the point it is given, so p changes here. A box around a single
    // point has no volume, yet it contains that point.
    ColBox_AddPoint(&b, &p);
    EXPECT_EQ(p.w, 1.0_r);
    EXPECT_EQ(ColBox_HasVolume(&b), 0);
    EXPECT_EQ(ColBox_ContainsPoint(&b, &p), 1);
    p = vec(-1, 0, 5);
    // The box now runs from (-1, 0, 3) to (1, 2, 5), which gives the center (0, 1, 4) and the size
    // (2, 2, 2).
    ColBox_AddPointKeepW(&b, &p);
    Vec4 center, size;
    ColBox_GetCenter(&b, &center);
    ColBox_GetSize(&b, &size);
    EXPECT_EQ(center, vec(0, 1, 4));
    EXPECT_EQ(size, vec(2, 2, 2));
    EXPECT_EQ(ColBox_HasVolume(&b), 1);

    // Shares the face x = 1 with kBox, and touching counts as overlapping. The gap of 0.1 in the
    // next box does not.
    const ColBox neighbour = {{1.0_r, -1.0_r, -1.0_r}, {2.0_r, 1.0_r, 1.0_r}};
    const ColBox apart = {{1.1_r, -1.0_r, -1.0_r}, {2.0_r, 1.0_r, 1.0_r}};
    EXPECT_EQ(ColBox_Overlaps(&kBox, &neighbour), 1);
    EXPECT_EQ(ColBox_Overlaps(&kBox, &apart), 0);
}

TEST(Box, Rays)
{
    struct Case {
        ColRay ray;
        i32 hit;
        Vec4 point;
    };
    // A start inside the box is itself the result. A hit from outside leaves w at 7, and a miss
    // leaves the whole output at 7. The sides have a small tolerance: y = 1.0005 still hits and
    // 1.01 does not. In the last case the ray crosses x = -1 at y = -1.5, outside the box, and
    // enters through y = -1 after 10/3, at x = -3 + 0.8 * 10/3 = -1/3.
    const Case cases[] = {
        {{vec(0.5, 0, 0), vec(1, 0, 0, 0)}, 1, vec(0.5, 0, 0)},
        {{vec(-3, 0.5, 0), vec(1, 0, 0, 0)}, 1, vec(-1, 0.5, 0, 7)},
        {{vec(-3, 1.0005, 0), vec(1, 0, 0, 0)}, 1, vec(-1, 1.0005, 0, 7)},
        {{vec(-3, 1.01, 0), vec(1, 0, 0, 0)}, 0, vec(7, 7, 7, 7)},
        {{vec(-3, 0.5, 0), vec(-1, 0, 0, 0)}, 0, vec(7, 7, 7, 7)},
        {{vec(-3, 0.5, 0), vec(0, 1, 0, 0)}, 0, vec(7, 7, 7, 7)},
        {{vec(-3, -3, 0), vec(0.8, 0.6, 0, 0)}, 1, vec(-1 / 3.0, -1, 0, 7)},
    };
    for (const Case &c : cases) {
        Vec4 out = vec(7, 7, 7, 7);
        EXPECT_EQ(ColBox_ClipRay(&kBox, &c.ray, &out), c.hit) << &c - cases;
        expectNear(out, c.point);
    }
}

TEST(Box, Segments)
{
    struct Case {
        Vec4 start, end;
        i32 hit;
    };
    // The last two segments both have bounds that overlap the box, so comparing bounds is not
    // enough. Halfway, at x = -1, the first is at y = 1.55 and passes by, while the second is at
    // 0.85 and enters.
    const Case cases[] = {
        {vec(-5, 0, 0), vec(5, 0, 0), 1},     {vec(-5, 0, 0), vec(-2, 0, 0), 0},    {vec(0, 0, 0), vec(0, 0, 0.1), 1},
        {vec(-2, 0.5, 0), vec(0, 2.6, 0), 0}, {vec(-2, 0.5, 0), vec(0, 1.2, 0), 1},
    };
    for (const Case &c : cases) {
        ColSeg seg;
        ColSeg_Set(&seg, &c.start, &c.end);
        EXPECT_EQ(ColBox_TestSegment(&kBox, &seg), c.hit) << &c - cases;
    }
}

TEST(Bounds, OfShapes)
{
    // The round ends add the radius to the axis from 0 to 4, so the capsule spans x from -1 to 5.
    // Its half length is 3, which is the radius of the bounding sphere, too.
    const ColCapsule capsule = {{vec(0, 0, 0), vec(4, 0, 0)}, 1.0_r};
    ColBox b;
    ColBounds_OfCapsule(&b, &capsule);
    Vec4 center, half;
    ColBox_GetCenter(&b, &center);
    ColBox_GetHalf(&b, &half);
    EXPECT_EQ(center, vec(2, 0, 0));
    EXPECT_EQ(half, vec(3, 1, 1));

    ColSeg tips;
    ColCapsule_GetLongSeg(&tips, &capsule);
    expectNear(tips.start, vec(-1, 0, 0));
    expectNear(tips.end, vec(5, 0, 0));
    ColSphere around;
    ColCapsule_GetBoundSphere(&around, &capsule);
    EXPECT_EQ(around.center, vec(2, 0, 0));
    EXPECT_EQ(around.radius, 3.0_r);
}

TEST(Sphere, Spheres)
{
    const ColSphere a = sphere(0, 0, 0, 2), b = sphere(3, 0, 0, 2), same = sphere(0, 0, 0, 1);
    Vec4 normal = {}, contact = {}, newA = {}, newB = {};
    Real depth;
    // The normal points from the second sphere to the first. The depth is the sum of the radii
    // less the distance, 4 - 3 = 1.
    ASSERT_EQ(ColSphere_ContactSphere(&a, &b, &normal, &contact, &depth), 1);
    EXPECT_EQ(normal.x, -1.0_r);
    EXPECT_EQ(depth, 1.0_r);
    EXPECT_EQ(contact.x, -1.5_r);
    ASSERT_EQ(ColSphere_SeparateSphere(&a, &b, &newA, &newB, &normal), 1);
    // Separated spheres keep a gap of 0.002 beyond the sum of their radii, so that they no longer
    // touch.
    EXPECT_NEAR(static_cast<double>(newB.x - newA.x), 4.002, 1e-5);
    // Equal centers give no direction to push along, so +x is taken.
    ASSERT_EQ(ColSphere_SeparateSphere(&a, &same, &newA, &newB, &normal), 1);
    EXPECT_EQ(normal, vec(1, 0, 0));

    const ColSphere far = sphere(10, 0, 0, 2);
    const Vec4 still = {}, coming = vec(-3, 0, 0, 0);
    Real time;
    // Spheres that overlap at the start meet at time 0, whatever their motion.
    EXPECT_EQ(ColSphere_SweepSphere(&a, &b, &coming, &still, &time), 1);
    EXPECT_EQ(time, 0.0_r);
    EXPECT_EQ(ColSphere_SweepSphere(&a, &far, &still, &still, &time), 0);
    EXPECT_EQ(ColSphere_SweepSphere(&a, &far, &coming, &still, &time), 0);
    // The gap of 10 - 4 = 6 closes by 3 per unit of time. The result 2 shows that the time is not
    // limited to 1.
    ASSERT_EQ(ColSphere_SweepSphere(&a, &far, &still, &coming, &time), 1);
    EXPECT_NEAR(static_cast<double>(time), 2, 1e-5);
    EXPECT_EQ(ColSphere_TestSphere(&a, &far), 0);
}

TEST(Line, Distances)
{
    const Vec4 p = vec(3, 4, 0), a = vec(0, 0, 0), b = vec(1, 0, 0);
    Vec4 closest;
    // The line goes on beyond its two points: the closest one lies at x = 3, past b. With two
    // equal points the distance to that point is given, here 9 + 16 squared.
    EXPECT_EQ(ColLine_DistPoint(&p, &a, &b, &closest), 4.0_r);
    EXPECT_EQ(closest, vec(3, 0, 0));
    EXPECT_EQ(ColLine_DistSqPoint(&p, &a, &a, &closest), 25.0_r);

    Real time;
    // The time is the fraction along the first line: they cross at x = 1 of 4. On the second line
    // it would be 0.5.
    EXPECT_EQ(ColLine2_Intersect({0.0_r, 0.0_r}, {4.0_r, 0.0_r}, {1.0_r, 1.0_r}, {1.0_r, -1.0_r}, &time), 1);
    EXPECT_EQ(time, 0.25_r);
    EXPECT_EQ(ColLine2_Intersect({0.0_r, 0.0_r}, {4.0_r, 0.0_r}, {1.0_r, 1.0_r}, {2.0_r, 1.0_r}, nullptr), 0);

    const ColSphere s = sphere(5, 0, 0, 1);
    // The second ray starts behind the sphere and leads away from it, so it misses although its
    // line would hit.
    const ColRay towards = {vec(0, 0, 0), vec(1, 0, 0, 0)}, away = {vec(7, 0, 0), vec(1, 0, 0, 0)};
    Vec4 hit;
    EXPECT_EQ(ColSphere_TestRay(&s, &towards, &time, &hit), 1);
    EXPECT_EQ(hit, vec(4, 0, 0));
    EXPECT_EQ(ColSphere_TestRay(&s, &away, &time, &hit), 0);
}

TEST(Plane, SignsOfTheConstant)
{
    const Vec4 a = vec(1, 2, 0), b = vec(0, 2, 0), c = vec(0, 2, 1), p = vec(5, 7, 5);
    ColPlane plane;
    ColPlane_FromPoints(&plane, &a, &b, &c);
    Vec4 projected;
    ColPlane_ProjectPoint(&projected, &plane, &p);
    expectNear(projected, vec(5, 2, 5));
    // The constant w is the dot product of the normal and a point of the plane, and DistPoint
    // subtracts it: 7 - 2 = 5. With the opposite sign it would be 9.
    const ColPlane ofTriangle = {{0.0_r, 1.0_r, 0.0_r, 2.0_r}};
    EXPECT_EQ(ColPlane_DistPoint(&ofTriangle, &p), 5.0_r);
}

// A row of eight leaves along x, each one wide.
struct Mesh {
    Mesh()
    {
        // Eight leaves need seven inner nodes above them.
        nodes.reserve(15);
        add(0, 8);
        header = {8, {}, 0, 0, 0};
        // The queries get only the header, so the base has to be set first, and the vector must
        // not move its nodes afterwards.
        ColMesh_SetBase(nodes.data());
    }

    i32 add(i32 from, i32 to)
    {
        const i32 index = static_cast<i32>(nodes.size());
        nodes.push_back({{{Real(from), 0.0_r, 0.0_r}, {Real(to), 1.0_r, 1.0_r}}, from, -1});
        if (to - from > 1) {
            // The left half is added completely before the right one. Nodes are reached by index
            // since the calls add to the vector. A leaf keeps its number in left and -1 in right.
            const i32 left = add(from, (from + to) / 2), right = add((from + to) / 2, to);
            nodes[index].left = left;
            nodes[index].right = right;
        }
        return index;
    }

    std::vector<ColNode> nodes;
    ColMesh header;
};

TEST(Mesh, WalksTheLeavesThatABoxTouches)
{
    const Mesh mesh;
    // Leaf 5 begins at x = 5, where the box ends, and counts as touched. So leaves 2 to 5 are
    // found, in ascending order.
    const ColBox box = {{2.5_r, 0.0_r, 0.0_r}, {5.0_r, 1.0_r, 1.0_r}};
    u16 found[8] = {};
    EXPECT_EQ(ColMesh_CollectBox(8, found, &mesh.header, &box), 4);
    EXPECT_EQ(found[0], 2);
    EXPECT_EQ(found[3], 5);
    // A full array ends the search at its limit. Without an array the limit does not apply and the
    // call just counts.
    EXPECT_EQ(ColMesh_CollectBox(2, found, &mesh.header, &box), 2);
    EXPECT_EQ(ColMesh_CollectBox(2, nullptr, &mesh.header, &box), 4);

    i32 calls = 0;
    const auto count = [](const ColNode *leaf, void *context) {
        ++*static_cast<i32 *>(context);
        return leaf->left;
    };
    // The walk joins the results of its callbacks by a bitwise or, here to 7.
    EXPECT_EQ(ColMesh_WalkBox(&mesh.header, &box, &calls, count), 2 | 3 | 4 | 5);
    EXPECT_EQ(calls, 4);
    const ColMesh empty = {};
    EXPECT_EQ(ColMesh_WalkBox(&empty, &box, &calls, count), 0);
    EXPECT_EQ(calls, 4);
}

} // namespace
