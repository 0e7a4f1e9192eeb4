/*
 * Checks the vector functions by calling them on small inputs whose results can be worked out by
 * hand. Results that must match to the last bit are compared as bits or with ==, and those that go
 * through sines or roots with expectNear. Many cases turn on the fourth lane, which a three-lane
 * function may keep, clear or take from an operand.
 */
#include "sys/math/vector.h"

#include "tests/sys/math/values.h"

#include <cmath>

namespace {

TEST(Vector, ThreeLaneFormsTakeTheirFourthFromTheRightPlace)
{
    const Vec4 a = vec(1, 2, 3, 4), b = vec(10, 20, 30, 40);
    Vec4 out = vec(0, 0, 0, 7);
    Vec3_Copy(&out, &a);
    EXPECT_EQ(out, vec(1, 2, 3, 7));
    Vec3_ScaleNeg(&out, &a, 2.0_r);
    EXPECT_EQ(out, vec(-2, -4, -6, 7));
    // From here on w comes from an operand: a's 4 for the sum, b's 40 for the scaled forms, where
    // the factor belongs to a (1 * 2 + 10 = 12).
    Vec3_Add(&out, &a, &b);
    EXPECT_EQ(out, vec(11, 22, 33, 4));
    Vec3_ScaleAdd(&out, &a, &b, 2.0_r);
    EXPECT_EQ(out, vec(12, 24, 36, 40));
    Vec3_ScaleSub(&out, &a, &b, 2.0_r);
    EXPECT_EQ(out, vec(-8, -16, -24, 40));
    Vec3_AddSub(&out, &a, &b, &b);
    EXPECT_EQ(out, a);
    // The factor is the weight of a, so 0 gives b and 1 gives a.
    Vec3_Lerp(&out, &a, &b, 0.0_r);
    EXPECT_EQ(out, vec(10, 20, 30, 4));
    Vec4_Lerp(&out, &a, &b, 1.0_r);
    EXPECT_EQ(out, a);
}

TEST(Vector, UsesTheVectorUnitsRules)
{
    // The FPU would drop the small operand.
    const Vec4 a = vec(1, 0, 0), b = {Real::fromBits(0xB0800000), 0.0_r, 0.0_r, 0.0_r};
    Vec4 sum;
    Vec4_Add(&sum, &a, &b);
    // The small operand is -2^-30. The exact sum lies just under 1 and is cut to the next lower
    // float, where rounding to nearest would give 1.
    EXPECT_EQ(sum.x.bits(), 0x3F7FFFFFu);
    const Vec4 third = vec(3, 3, 3, 3);
    Vec4 quotient;
    Vec4_Div(&quotient, &a, third.x);
    // Cut as well: a third rounded to nearest would end in AB.
    EXPECT_EQ(quotient.x.bits(), 0x3EAAAAAAu);
}

TEST(Vector, LengthsAndDirections)
{
    // The large w would show up in any sum that included it: 9 + 16 + 144 = 169, the square of 13.
    const Vec4 a = vec(3, 4, 12, 99), b = vec(1, 0, 0, 5);
    EXPECT_EQ(Vec3_Length(&a), 13.0_r);
    EXPECT_EQ(Vec3_DistSq(&a, &b), 164.0_r);
    EXPECT_EQ(Vec3_Dot(&a, &b), 3.0_r);
    Vec4 out;
    Vec3_Cross(&out, &b, &a);
    EXPECT_EQ(out, vec(0, -12, 4, 0));
    Vec3_Normalize(&out, &a);
    expectNear(out, vec(3 / 13.0, 4 / 13.0, 12 / 13.0, 0));
    // A vector without length gives zeros instead of a division by zero, and its w of 8 is cleared
    // too.
    const Vec4 nothing = vec(0, 0, 0, 8);
    Vec3_Normalize(&out, &nothing);
    EXPECT_EQ(out, vec(0, 0, 0, 0));
}

TEST(Vector, ClampOrdersZeros)
{
    const Vec4 a = vec(-0.0, 0, 5, -5), lo = vec(0, -0.0, -1, -1), hi = vec(1, 1, -2, 1);
    Vec4 out;
    Vec4_Clamp(&out, &a, &lo, &hi);
    EXPECT_EQ(out.x.bits(), 0u);
    EXPECT_EQ(out.y.bits(), 0u);
    // The bounds are crossed here. The lower one is applied first and the upper one last, so 5
    // stays 5 and then becomes -2.
    EXPECT_EQ(out.z, -2.0_r);
    EXPECT_EQ(out.w, -1.0_r);
}

TEST(Vector, EulerAnglesOfDirections)
{
    struct Case {
        Vec4 direction;
        u32 x, y;
    };
    const Case cases[] = {
        {vec(0, 0, 1), 0x80000000, 0},
        {vec(1, 0, 0), 0x80000000, 0x3FC90FDA},
        {vec(0, 1, 0), 0xBFC90FDA, 0},
    };
    for (const Case &c : cases) {
        Vec4 out = vec(9, 9, 9, 9);
        Vec3_DirToEuler(&out, &c.direction);
        EXPECT_EQ(out.x.bits(), c.x);
        EXPECT_EQ(out.y.bits(), c.y);
        EXPECT_EQ(out.z.bits(), 0u);
        EXPECT_EQ(out.w, 9.0_r);
    }

    // A direction of length 1 must come back when its angles turn the z axis.
    const Vec4 direction = vec(0.48, -0.6, 0.64, 0), zAxis = vec(0, 0, 1, 0);
    Vec4 euler = {}, turned;
    Vec3_DirToEuler(&euler, &direction);
    Vec4_RotateEuler(&turned, &euler, &zAxis);
    expectNear(turned, direction);
}

TEST(Vector, RotationsAgree)
{
    const Vec4 v = vec(1, 2, 3, 4), x = vec(1, 0, 0, 0), y = vec(0, 1, 0, 0);
    Vec4 aboutAxis, direct;
    Vec3_RotateAxis(&aboutAxis, &v, &x, 0.7_r);
    Vec3_RotateX(&direct, &v, 0.7_r);
    expectNear(aboutAxis, direct);
    // Worked out apart from both functions, so that they can't agree on the same mistake.
    expectNear(direct, vec(1, 2 * std::cos(0.7) - 3 * std::sin(0.7), 3 * std::cos(0.7) + 2 * std::sin(0.7), 4));
    Vec3_RotateAxis(&aboutAxis, &v, &y, -2.0_r);
    Vec3_RotateY(&direct, &v, -2.0_r);
    expectNear(aboutAxis, direct);
}

TEST(Vector, FixedPointIsCutAndSaturates)
{
    // 1.03125 * 16 = 16.5 is cut towards zero, and 2^27 * 16 is one more than an i32 holds. The
    // last pattern is a NaN to IEEE but counts as a huge negative number here.
    const Vec4 a = {1.03125_r, -1.03125_r, 134217728.0_r, Real::fromBits(0xFFC00000)};
    IVec4 out;
    Vec4_ToFixed4(&out, &a);
    EXPECT_EQ(out, (IVec4{16, -16, INT32_MAX, INT32_MIN}));
    Vec4_ToFixed4XY(&out, &a);
    EXPECT_EQ(out, (IVec4{16, -16, 134217728, INT32_MIN}));
}

} // namespace
