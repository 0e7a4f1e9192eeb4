/*
 * Checks the movement of a rigid sphere: its mass and inertia, falling, spinning, contact with the
 * ground and coming to rest. Forces and contacts gather in the body, and Rigid_Step turns them
 * into movement over kStep. The body helper gives each test a fresh upright sphere. Heights grow
 * downwards, so falling raises y.
 */
#include "sys/collision/rigid_body.h"

#include "sys/math/matrix.h"
#include "tests/sys/math/values.h"

namespace {

// Given by its bits, so that no rounding of a decimal number can change the results.
constexpr Real kStep = Real::fromBits(0x3C889D80);

RigidBody body(double x, double y, double z)
{
    RigidBody b;
    Rigid_Init(&b, 7, 1.0_r, 1.0_r);
    const Vec4 position = vec(x, y, z);
    Mtx upright;
    Mtx_StoreIdentity(&upright);
    Rigid_SetTransform(&b, &position, &upright);
    return b;
}

TEST(RigidBody, MassOfAUnitSphere)
{
    const RigidBody b = body(0, 0, 0);
    EXPECT_EQ(b.mass.bits(), 0x4016CBE3u);
    // Written in this order because the comparison is exact, and another order could round
    // differently.
    EXPECT_EQ(b.inertia.x, (b.mass + b.mass) / 5.0_r * 20.0_r);
    EXPECT_EQ(b.value, 7u);
}

TEST(RigidBody, FallsAndStaysUpright)
{
    RigidBody b = body(1, 0, 0);
    for (i32 i = 0; i < 60; i++) {
        // Added anew before each step, so that it pulls during all 60. The expected 4.98 is a
        // little more than the 4.9 of a smooth fall, as fits steps that raise the speed before
        // they move the body.
        Rigid_AddGravity(&b);
        Rigid_Step(&b, kStep);
    }
    EXPECT_NEAR(static_cast<double>(b.velocity.y), 9.8, 0.02);
    EXPECT_NEAR(static_cast<double>(b.position.y), 4.98, 0.05);
    EXPECT_EQ(b.orientation.row[0], vec(1, 0, 0, 0));
    EXPECT_EQ(b.orientation.row[1], vec(0, 1, 0, 0));
    EXPECT_EQ(b.position.w, 1.0_r);
}

TEST(RigidBody, SpinsAsItWasPushed)
{
    RigidBody b = body(0, 0, 0);
    Rigid_UpdateCenter(&b);
    const Vec4 point = vec(1, 0, 0), force = vec(0, 50, 0);
    // Pushing towards y at a point on the x axis turns the body about positive z. It is pushed
    // once and then left alone for 30 steps.
    Rigid_AddForceAt(&b, &point, &force);
    for (i32 i = 0; i < 30; i++)
        Rigid_Step(&b, kStep);
    EXPECT_GT(b.spin.z, 0.0_r);
    EXPECT_GT(b.orientation.row[0].y, 0.0_r); // x turns towards y
    const Vec4 x = b.orientation.row[0];
    // The axis must keep its length of 1; otherwise rounding in the repeated turns would slowly
    // stretch or shrink the body.
    EXPECT_NEAR(static_cast<double>(x.x * x.x + x.y * x.y + x.z * x.z), 1, 1e-5);
}

TEST(RigidBody, Contacts)
{
    const Vec4 ground = vec(0, 1, 0), up = vec(0, -1, 0, 0);
    RigidBody b = body(0, 0, 0);
    Rigid_UpdateCenter(&b);
    b.velocity = vec(2, 0, 0);
    // The two calls differ in the fifth argument, the friction: with 0 the ground just pushes up,
    // with 1 it also works against the sliding along x.
    Rigid_AddContact(&b, &ground, &up, 1.0_r, 0.0_r, 0.1_r);
    EXPECT_LT(b.force.y, 0.0_r);
    EXPECT_EQ(b.force.x, 0.0_r);
    Rigid_AddContact(&b, &ground, &up, 1.0_r, 1.0_r, 0.1_r);
    EXPECT_LT(b.force.x, 0.0_r); // friction slows it down

    RigidBody leaving = body(0, 0, 0);
    Rigid_UpdateCenter(&leaving);
    // Moves up and away from the ground faster than any contact should hold it, so even with
    // friction no force may be added.
    leaving.velocity = vec(0, -100, 0);
    Rigid_AddContact(&leaving, &ground, &up, 0.0_r, 1.0_r, 0.1_r);
    EXPECT_EQ(leaving.force, vec(0, 0, 0));
}

TEST(RigidBody, ComesToRestWhereTheFrameBegan)
{
    RigidBody b = body(0, 0, 0);
    Rigid_BeginFrame(&b);
    b.position.x = 0.01_r;
    b.spin = vec(0.05, 0.05, 0, 0);
    // A shift of 0.01 with slow spin counts as rest: the body goes back to where Rigid_BeginFrame
    // found it, and its spin falls from 0.05 to 0.007.
    EXPECT_EQ(Rigid_CheckRest(&b), 1);
    EXPECT_EQ(b.position.x, 0.0_r);
    EXPECT_NEAR(static_cast<double>(b.spin.x), 0.05 * 0.2 * 0.7, 1e-6);
    // The spin is already damped here, so the distance alone prevents rest. Below, the position is
    // set back to 0 so that the spin alone does.
    b.position.x = 0.02_r;
    EXPECT_EQ(Rigid_CheckRest(&b), 0);
    b.position.x = 0.0_r;
    b.spin.y = 0.2_r;
    EXPECT_EQ(Rigid_CheckRest(&b), 0);
}

} // namespace
