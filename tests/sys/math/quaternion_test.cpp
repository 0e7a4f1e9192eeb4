/*
 * Checks quaternions against known angles and against the matrix functions, along with Hermite
 * curves and the trigonometry on the game's Real type. A quaternion and its negative stand for the
 * same rotation, so several tests accept or feed in both signs. Helpers build a rotation from an
 * axis and an angle and turn a quaternion into a vector for comparison.
 */
#include "sys/math/quaternion.h"

#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "tests/sys/math/values.h"

#include <cmath>

namespace {

Vec4 lanes(const Quat &q)
{
    return {q.x, q.y, q.z, q.w};
}

Quat about(double x, double y, double z, double angle)
{
    Quat q;
    Quat_FromAxisAngle(&q, Real(x), Real(y), Real(z), Real(angle));
    return q;
}

TEST(Quaternion, PacksTheThreeSmallerComponents)
{
    struct Case {
        Quat q;
        u64 packed;
    };
    // The square root of 1/2, the most a component can reach when another is at least as large.
    constexpr Real kLimit = Real::fromBits(0x3F3504F3);
    // The first two differ in sign only and must pack alike. The last two show the ends of a
    // component's range: y at the limit fills the low 20 bits with 0xFFFFE, and at minus the limit
    // with 0.
    const Case cases[] = {
        {{0.0_r, 0.0_r, 0.0_r, 1.0_r}, 0x37FFFF7FFFF7FFFF},
        {{0.0_r, 0.0_r, 0.0_r, -1.0_r}, 0x37FFFF7FFFF7FFFF},
        {{kLimit, kLimit, 0.0_r, 0.0_r}, 0x07FFFF7FFFFFFFFE},
        {{kLimit, -kLimit, 0.0_r, 0.0_r}, 0x07FFFF7FFFF00000},
    };
    for (const Case &c : cases)
        EXPECT_EQ(Quat_Pack(&c.q), c.packed) << std::hex << &c - cases;

    Quat out;
    Quat_Unpack(&out, cases[0].packed);
    // A packed zero doesn't come back as exactly zero but as about -7e-7.
    EXPECT_EQ(out.x.bits(), 0xB5405542u);
    EXPECT_EQ(out.w, 1.0_r);

    for (double angle = -3; angle < 3; angle += 0.37) {
        const Quat q = about(angle, 1, -angle, angle);
        Quat_Unpack(&out, Quat_Pack(&q));
        // The dot product of two unit quaternions is 1 or -1 when they are the same rotation.
        const Real sign = out.x * q.x + out.y * q.y + out.z * q.z + out.w * q.w;
        EXPECT_NEAR(std::abs(static_cast<double>(sign)), 1, 1e-5) << angle;
    }
    // A value with the top bit set is none that packing makes, and ends the program.
    EXPECT_EXIT(Quat_Unpack(&out, u64{1} << 63), testing::ExitedWithCode(2), "");
}

TEST(Quaternion, SlerpTakesTheShorterArc)
{
    const Quat a = about(0, 0, 1, 0.2), b = about(0, 0, 1, 1.2), minusB = {-b.x, -b.y, -b.z, -b.w};
    Quat out;
    // Halfway from 0.2 to 1.2 is 0.7. With the negated end the result must be the same and not go
    // the long way round.
    for (const Quat &to : {b, minusB}) {
        Quat_Slerp(&out, &a, &to, 0.5_r);
        expectNear(lanes(out), lanes(about(0, 0, 1, 0.7)));
    }
    // Both ends are the same rotation here, so the start comes back exactly.
    Quat_Slerp(&out, &b, &minusB, 0.3_r);
    EXPECT_EQ(lanes(out), lanes(b));
    Quat_SlerpIdentity(&out, &b, 0.5_r);
    expectNear(lanes(out), lanes(about(0, 0, 1, 0.6)));
}

TEST(Quaternion, AgreesWithMatrices)
{
    // One for each of the four ways back from a matrix.
    const Vec4 angles[] = {vec(0.3, -0.8, 0.5, 0), vec(0.1, 3, 0.2, 0), vec(0.2, 0.1, 3, 0), vec(-0.2, 3, 3, 0)};
    for (const Vec4 &euler : angles) {
        Quat q, back;
        Mtx fromQuat, fromEuler;
        Quat_FromEuler(&q, &euler);
        Quat_ToMtx(&fromQuat, &q);
        Mtx_StoreIdentity(&fromEuler);
        Mtx_RotateZXY(&fromEuler, &fromEuler, &euler);
        for (i32 i = 0; i < 4; i++)
            expectNear(fromQuat.row[i], fromEuler.row[i], 5e-5);
        Quat_FromMtx(&back, &fromQuat);
        // The way back from a matrix may choose the other sign, so it is matched to q before
        // comparing.
        const bool flipped = back.w * q.w + back.y * q.y + back.z * q.z + back.x * q.x < 0.0_r;
        if (flipped)
            back = {-back.x, -back.y, -back.z, -back.w};
        expectNear(lanes(back), lanes(q), 5e-5);
        Vec4 again;
        Quat_ToEuler(&again, &q);
        expectNear(again, euler, 1e-4);
    }
}

TEST(Quaternion, TurnsOneDirectionIntoAnother)
{
    // Both have the squared length 14, so the turned vector can be compared with the target
    // directly.
    const Vec4 from = vec(1, 2, 3, 0), to = vec(-3, 1, 2, 0);
    Quat q;
    Quat_FromVectors(&q, &from, &to, 1.0_r);
    Mtx m;
    Quat_ToMtx(&m, &q);
    Vec4 turned;
    Mtx_MulVec4(&turned, &m, &from);
    expectNear(turned, to);

    const Quat quarter = about(0, 1, 0, 1.5);
    EXPECT_NEAR(static_cast<double>(Quat_GetAngle(&quarter)), 1.5, 1e-5);
    // An angle of 1.5 is cut to 0.5 about the same axis; a limit of 4 changes nothing.
    Quat_LimitAngle(&q, &quarter, 0.5_r);
    expectNear(lanes(q), lanes(about(0, 1, 0, 0.5)));
    Quat_LimitAngle(&q, &quarter, 4.0_r);
    EXPECT_EQ(lanes(q), lanes(quarter));
    // An axis this short has no usable direction, so no rotation results.
    EXPECT_EQ(about(0, 0, 1e-7, 2).w, 1.0_r);
}

TEST(Quaternion, HermiteCurveMeetsItsEnds)
{
    const Vec4 p0 = vec(1, 2, 3), p1 = vec(-4, 5, 6), m0 = vec(7, 0, 1), m1 = vec(2, 2, 2);
    // The 8 in w must survive, as the curve writes three lanes only.
    Vec4 out = vec(0, 0, 0, 8);
    Vec3_Hermite(&out, &p0, &p1, &m0, &m1, 0.0_r);
    EXPECT_EQ(out, vec(1, 2, 3, 8));
    Vec3_Hermite(&out, &p0, &p1, &m0, &m1, 1.0_r);
    EXPECT_EQ(out, vec(-4, 5, 6, 8));
    Vec3_Hermite(&out, &p0, &p1, &m0, &m1, 0.5_r);
    // In the middle the ends weigh 1/2 each and the tangents 1/8 and -1/8: x is (1 - 4) / 2 + (7 -
    // 2) / 8 = -0.875.
    expectNear(out, vec(-0.875, 3.25, 4.375, 8));
}

TEST(Trigonometry, AnyAngle)
{
    EXPECT_NEAR(static_cast<double>(Mathf_Sin(10.0_r)), std::sin(10), 1e-5);
    EXPECT_NEAR(static_cast<double>(Mathf_Cos(-7.0_r)), std::cos(-7), 1e-5);
    EXPECT_NEAR(static_cast<double>(Mathf_Tan(4.0_r)), std::tan(4), 1e-5);
    // Input above 1 is treated as 1.
    EXPECT_EQ(Mathf_Asin(1.5_r), Mathf_Asin(1.0_r));
    EXPECT_NEAR(static_cast<double>(Mathf_Tan(1e30_r)), -0.12615, 1e-4) << "of the angle without its whole turns";
    // As IEEE floats these are infinities and NaNs, for which taking off whole turns must still
    // finish.
    for (const u32 pattern : {0x7F800000u, 0x7FFFFFFFu, 0xFF800000u, 0xFFFFFFFFu})
        EXPECT_GE(Mathf_Tan(Real::fromBits(pattern)), -1e30_r) << "it comes to an end";
}

} // namespace
