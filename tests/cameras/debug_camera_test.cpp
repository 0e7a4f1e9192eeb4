/*
 * Steers the debug camera with a made-up pad and checks how eye and rotation follow. The steps
 * build on each other, and the lock is taken off at the end because it outlasts the test.
 */
#include "cameras/debug_camera.h"
#include "sys/pads/pad.h"
#include "tests/objects/object_scene.h"

class DebugCamera : public ObjectScene {};

TEST_F(DebugCamera, FliesWhereTheSticksSend)
{
    DbgCam_Init();
    Vec4 eye = {0.0_r, 0.0_r, 0.0_r, 1.0_r}, rotation{};
    PadState pad{};
    const auto update = [&] { DbgCam_Update(nullptr, &eye, &rotation, &pad, 10.0_r); };
    update();
    EXPECT_EQ(gBtlCamView.get(), &gDbgCamView);

    pad.left.y = -1.0_r;
    update();
    EXPECT_EQ(eye.z, 5.0_r) << "ahead";

    pad.left = {};
    pad.right = {1.0_r, 0.1_r};
    update();
    EXPECT_GT(rotation.y, 0.0_r);
    EXPECT_EQ(rotation.x, 0.0_r) << "the stick's rest";

    // The right stick is still held, so an unlocked camera would turn on.
    DbgCam_SetLocked(1);
    const Real yaw = rotation.y;
    update();
    EXPECT_EQ(rotation.y, yaw);
    DbgCam_SetLocked(0);
}
