/*
 * Keeps a camera on a circle around a target and turns it with the left stick. Placing sets the
 * target, the distance and a view from the front; an update changes the angles, works out the eye
 * from them and applies the view. OrbitCam_Init has to come first, because it lays out the view
 * that the updates fill.
 */
#include "menus/viewer/camera.h"

#include "core/math/library.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/pads/pad.h"

#include <algorithm>

OrbitCam gOrbitCam;

void OrbitCam_Init()
{
    gOrbitCam = {};
    View_InitLayout(&gOrbitCam.view, kViewWhole);
    OrbitCam_Place(-8.29_r, 21.0_r);
}

void OrbitCam_Place(Real height, Real distance)
{
    gOrbitCam.target = {0.0_r, height, 0.0_r, 1.0_r};
    gOrbitCam.angles = {0.0_r, kPi, 0.0_r, 1.0_r};
    gOrbitCam.distance = distance;
}

static Real readAxis(Real axis)
{
    constexpr Real kRest = 0.1_r, kSpeed = 0.1_r;
    // Small deflections count as rest, so a worn stick doesn't drift; a full push of 1 turns by
    // 0.1 a call.
    return Port_fabsf(axis) > kRest ? axis * kSpeed : 0.0_r;
}

// Never below the ground.
static void turn(Vec4 *angles, const PadStick &stick)
{
    const Real steepest = kHalfPi * 0.5_r;
    // The steepness stays between -45 degrees and level.
    angles->x = std::clamp(angles->x - readAxis(stick.y), -steepest, 0.0_r);
    angles->y += readAxis(stick.x);
    // One correction is enough, since a step is far smaller than a full turn.
    if (angles->y > kPi)
        angles->y -= kTwoPi;
    else if (angles->y < -kPi)
        angles->y += kTwoPi;
}

void OrbitCam_Update()
{
    OrbitCam *camera = &gOrbitCam;
    turn(&camera->angles, gPad[0].left);

    Real steepness[2], direction[2];
    Mathf_SinCos(steepness, camera->angles.x);
    Mathf_SinCos(direction, camera->angles.y);
    const Vec4 ahead = {steepness[1] * direction[0], -steepness[0], steepness[1] * direction[1], 0.0_r};
    Vec4 eye;
    // The eye lies behind the target against the viewing direction. At the placed angles ahead is
    // (0, 0, -1), so with distance 21 the eye is at z = 21.
    Vec3_ScaleAdd(&eye, &ahead, &camera->target, -camera->distance);

    View_SetTransform(&camera->view.view, &camera->view.viewUsed, &eye, &camera->angles);
    View_UpdateMatrices(&camera->view, &eye);
    View_Apply(&camera->view, 1);
}
