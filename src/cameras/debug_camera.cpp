/*
 * Flies a view by the pad: the sticks move the caller's eye and rotation in place, then the
 * matrices are built from them and the view is applied. The directions of flight come from the
 * matrices as they stood before the call, so a turn affects them one update later. Locking skips
 * the steering, but the view is still built and applied. DbgCam_Init has to run before the debug
 * camera's own view is used.
 */
#include "cameras/debug_camera.h"

#include "core/math/library.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"
#include "sys/pads/pad.h"

#include <algorithm>

View gDbgCamView;
i32 gDbgCamLocked;

void DbgCam_Init()
{
    gDbgCamView = {};
    View_InitLayout(&gDbgCamView, kViewWhole);
}

void DbgCam_SetLocked(i32 locked)
{
    gDbgCamLocked = locked;
}

static Real readAxis(Real axis)
{
    constexpr Real kRest = 0.1_r;

    // The rest zone applies to the halved value: a stick at 0.2 still counts as 0, and one at 1
    // gives 0.5.
    const Real half = axis * 0.5_r;
    return Port_fabsf(half) > kRest ? half : 0.0_r;
}

static void turn(Vec4 *rotation, Real right, Real down)
{
    // Just short of a quarter circle, so the view cannot tip over backwards.
    constexpr Real kStep = 0.04_r, kSteepest = 1.57_r;

    rotation->x = std::clamp(rotation->x - down * kStep, -kSteepest, kSteepest);
    rotation->y += right * kStep;
    if (rotation->y > kPi)
        rotation->y -= kTwoPi;
    else if (rotation->y < -kPi)
        rotation->y += kTwoPi;
}

// The left stick goes ahead and back. The right one looks around, or moves the camera aside while cross is held.
static void steer(const View &view, Vec4 *eye, Vec4 *rotation, const PadState &pad, Real speed)
{
    const Real right = readAxis(pad.right.x), down = readAxis(pad.right.y), back = readAxis(pad.left.y);
    const Vec4 ahead = view.forward(), aside = view.right();
    const Vec4 below = {view.view.row[0].y, view.view.row[1].y, view.view.row[2].y, 0.0_r};
    Vec3_ScaleAdd(eye, &ahead, eye, -back * speed);
    if (pad.held & kPadCross) {
        Vec3_ScaleAdd(eye, &aside, eye, right * speed);
        Vec3_ScaleAdd(eye, &below, eye, down * speed);
    } else {
        turn(rotation, right, down);
    }
}

void DbgCam_Update(View *view, Vec4 *eye, Vec4 *rotation, const PadState *pad, Real speed)
{
    if (!view)
        view = &gDbgCamView;
    if (!gDbgCamLocked)
        steer(*view, eye, rotation, *pad, speed);
    View_SetTransform(&view->view, &view->viewUsed, eye, rotation);
    View_UpdateMatrices(view, eye);
    View_Apply(view, 1);
}
