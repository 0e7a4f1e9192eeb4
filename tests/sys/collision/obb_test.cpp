/*
 * Checks boxes that may be turned in space: their corners and bounds, whether two overlap, and how
 * deep and in which direction a sphere or another box touches them. The box helper makes each one
 * from a centre, half sizes and two turns. The expected values follow from geometry by hand, so
 * most inputs are chosen to make one axis or one feature decide.
 */
#include "sys/collision/obb.h"

#include "sys/math/matrix.h"
#include "tests/sys/math/values.h"

#include <cmath>

namespace {

// The sizes are halves, so 1 gives a box 2 wide. The turns come first and Mtx_SetTrans puts the
// centre in afterwards, so the turns don't swing the box around the origin.
ColObb box(double x, double y, double z, double halfX, double halfY, double halfZ, double turnX = 0, double turnZ = 0)
{
    const Vec4 center = vec(x, y, z);
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZ(&placing, &placing, Real(turnZ));
    Mtx_RotateX(&placing, &placing, Real(turnX));
    Mtx_SetTrans(&placing, &center);
    ColObb o;
    ColObb_Init(&o, &center, Real(halfX), Real(halfY), Real(halfZ));
    ColObb_Update(&o, &placing);
    return o;
}

TEST(Obb, CornersAndBounds)
{
    // Corner 0 is the centre plus all three half sizes: 10 + 1, 2 and 3. Corner 3 has x and y on
    // the other side, and corner 4 is corner 0 with z turned to -3.
    const ColObb o = box(10, 0, 0, 1, 2, 3);
    EXPECT_EQ(o.corner[0], vec(11, 2, 3));
    EXPECT_EQ(o.corner[3], vec(9, -2, 3));
    EXPECT_EQ(o.corner[4], vec(11, 2, -3));
    ColBox b;
    ColBounds_OfObb(&b, &o);
    EXPECT_EQ(b.min.x, 9.0_r);
    EXPECT_EQ(b.max.z, 3.0_r);
}

TEST(Obb, OverlapOnEveryKindOfAxis)
{
    const ColObb unit = box(0, 0, 0, 1, 1, 1);
    struct Case {
        const char *name;
        ColObb other;
        i32 overlaps;
    };
    // Touching counts as overlap: centres 2 apart with half sizes 1 + 1. For the face of b, the
    // centres are 2.55 apart along the diagonal, more than 1 + 1.41, though x and y alone show no
    // gap. For the edges, 2.04 gives 2.88 along the diagonal of y and z against 1.41 + 1.41 =
    // 2.83, and 1.96 gives 2.77; no face shows that gap, just the product of two edges.
    const Case cases[] = {
        {"same", unit, 1},
        {"touching", box(2, 0, 0, 1, 1, 1), 1},
        {"face of a", box(2.1, 0, 0, 1, 1, 1), 0},
        {"face of b", box(1.8, 1.8, 0, 1, 1, 1, 0, M_PI / 4), 0},
        {"edges", box(0, 2.04, 2.04, 1, 1, 1, M_PI / 4, M_PI / 4), 0},
        {"edges that meet", box(0, 1.96, 1.96, 1, 1, 1, M_PI / 4, M_PI / 4), 1},
    };
    for (const Case &c : cases) {
        // Asked both ways round, as the answer mustn't depend on which box comes first.
        EXPECT_EQ(ColObb_Overlaps(&unit, &c.other), c.overlaps) << c.name;
        EXPECT_EQ(ColObb_Overlaps(&c.other, &unit), c.overlaps) << c.name;
    }
}

TEST(Obb, SphereContacts)
{
    const ColObb o = box(0, 0, 0, 1, 2, 3);
    struct Case {
        const char *name;
        Vec4 center;
        i32 hit;
        Vec4 normal;
        double depth;
    };
    const double diagonal = std::sqrt(0.5), cubic = std::sqrt(1 / 3.0);
    // With radius 1, the depth is 1 minus the distance to the nearest point of the box: 0.5 beyond
    // a face gives 0.5, and 0.5 beyond in both x and y gives 1 - 0.71. A centre inside adds its
    // way out instead: at z = 2 it is 1 from the face, so the depth is 2. The x faces are just as
    // near there, and z is expected to win.
    const Case cases[] = {
        {"face", vec(0, 2.5, 0), 1, vec(0, 1, 0, 0), 0.5},
        {"far face", vec(-1.25, 0, 0), 1, vec(-1, 0, 0, 0), 0.75},
        {"inside", vec(0, 0, 2), 1, vec(0, 0, 1, 0), 2},
        {"edge", vec(1.5, -2.5, 0), 1, vec(diagonal, -diagonal, 0, 0), 1 - diagonal},
        {"corner", vec(1.5, 2.5, 3.5), 1, vec(cubic, cubic, cubic, 0), 1 - std::sqrt(0.75)},
        {"beyond the corner", vec(1.9, 2.9, 3.9), 0, {}, 0},
        {"beyond the edge", vec(1.9, 2.9, 0), 0, {}, 0},
        {"away", vec(5, 0, 0), 0, {}, 0},
    };
    for (const Case &c : cases) {
        const ColSphere s = {c.center, 1.0_r, 1.0_r};
        // Cleared for each case, because a miss is compared with zeros too.
        Vec4 normal = {}, contact = {};
        Real depth = 0.0_r;
        EXPECT_EQ(ColSphere_ContactObb(&s, &o, &normal, &contact, &depth), c.hit) << c.name;
        EXPECT_EQ(ColSphere_TestObb(&s, &o), c.hit) << c.name;
        expectNear(normal, c.normal);
        EXPECT_NEAR(static_cast<double>(depth), c.depth, 1e-5) << c.name;
        if (c.hit) {
            // The contact lies one radius from the centre against the normal, so a sphere at y =
            // 2.5 above a face has it at 1.5.
            EXPECT_NEAR(static_cast<double>(contact.y), static_cast<double>(c.center.y - c.normal.y), 1e-5) << c.name;
        }
    }
}

TEST(Obb, BoxContacts)
{
    const ColObb a = box(0, 0, 0, 1, 1, 1), right = box(1.5, 0.25, 0.25, 1, 1, 1), apart = box(2.5, 0, 0, 1, 1, 1);
    Vec4 normal = {}, contact = {};
    Real depth;
    // They share 2 - 1.5 = 0.5 along x and 1.75 along y and z, so x is the shortest way out. The
    // normal points from the second box to the first, and the contact's x is the second box's left
    // side, 1.5 - 1.
    ASSERT_EQ(ColObb_Contact(&a, &right, &normal, &contact, &depth), 1);
    EXPECT_EQ(depth, 0.5_r);
    EXPECT_EQ(normal, vec(-1, 0, 0, 0));
    EXPECT_EQ(contact.x, 0.5_r);
    EXPECT_EQ(ColObb_Contact(&a, &apart, &normal, &contact, &depth), 0);

    Real s, t;
    const Vec4 x = vec(1, 0, 0, 0), y = vec(0, 1, 0, 0), origin = vec(0, 0, 0), p = vec(3, 4, 5);
    // The lines come closest at (3, 0, 0) and (3, 0, 5): 3 along x from the origin, and 4 back
    // along y from p.
    Col_LineLineParams(&s, &t, &origin, &x, &p, &y);
    EXPECT_EQ(s, 3.0_r);
    EXPECT_EQ(t, -4.0_r);
    // Parallel lines have no single closest pair, so s is expected to be 0 instead of the result
    // of a division by zero.
    Col_LineLineParams(&s, &t, &origin, &x, &p, &x);
    EXPECT_EQ(s, 0.0_r);
}

} // namespace
