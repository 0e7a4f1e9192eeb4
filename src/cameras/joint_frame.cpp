/*
 * Searches for the smallest step back from which two fighters fit into the picture, without
 * turning the view. Both are measured once along the camera's own axes, so a step back changes
 * only their depth, and shifts aside or up only their x and y. For a given step, the fighters'
 * limits are intersected into a range of allowed shifts, and the smallest shift in it is taken.
 * The view's rotation, eye and distance must be set beforehand; if no step is enough, the view
 * stays as it was.
 */
#include "cameras/joint_frame.h"

#include "battle/fighter.h"
#include "battle/setup.h"
#include "cameras/battle_camera.h"
#include "core/environment.h"
#include "core/math/library.h"
#include "gs/placement/aspect.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <cstdio>

struct Axes {
    Vec4 right, up, forward;
};

struct Framed {
    Vec4 center;
    Real x, y, z; // of the centre, in the camera's space
    Real halfHeight, radius;
};

struct Range {
    Real low = -1e20_r, high = 1e20_r;

    void limit(Real from, Real to)
    {
        low = std::max(low, from);
        high = std::min(high, to);
    }
    bool isEmpty() const { return low > high; }
    // Needs a range that isn't empty, since clamp is undefined when low is above high.
    Real nearestToZero() const { return std::clamp(0.0_r, low, high); }
};

struct Shift {
    Real back, side, up;
};

static Axes findAxes(const Vec4 &rotation)
{
    // Without rotation these are +x, -y and +z: up is negative y, and a positive pitch looks up.
    const Real sinX = Port_sinf(rotation.x), cosX = Port_cosf(rotation.x);
    const Real sinY = Port_sinf(rotation.y), cosY = Port_cosf(rotation.y);
    return {{cosY, 0.0_r, -sinY, 0.0_r},
            {-sinX * sinY, -cosX, -sinX * cosY, 0.0_r},
            {sinY * cosX, -sinX, cosY * cosX, 0.0_r}};
}

static Framed measure(const BtlCamView &view, const Axes &axes, i32 actor)
{
    const i32 objectId = BattleSide_GetObjId(actor);
    const Real height = BtlCharApi_GetHeight(objectId);
    Framed framed;
    BtlCharApi_GetBasePos(objectId, &framed.center);
    framed.center.y -= height * 0.5_r;
    Vec4 way;
    Vec3_Sub(&way, &framed.center, &view.eye);
    framed.x = Vec3_Dot(&way, &axes.right);
    framed.y = Vec3_Dot(&way, &axes.up);
    framed.z = Vec3_Dot(&way, &axes.forward);
    // A tenth more than half the height, as a margin; the radius gets 2 more for the same reason.
    framed.halfHeight = height * 0.55_r;
    framed.radius = BtlCharApi_GetRadius(objectId) + 2.0_r;
    return framed;
}

// Leaves room for the display at the right and below.
static bool fits(const Framed (&both)[2], Real tangentX, Real tangentY, Shift *shift)
{
    constexpr Real kNearest = 2.0_r;

    Range side, up;
    for (const Framed &framed : both) {
        // Depth of the fighter's nearest part, where the picture is narrowest. Below 2 he would be
        // at or behind the camera.
        const Real depth = framed.z + shift->back - framed.radius;
        if (depth < kNearest)
            return false;
        // After the shift he must lie between -0.28 and 0.92 of the half width along the right
        // axis. With x = -10, radius 5 and a half width of 30 at his depth, the shift may be -37.6
        // + 5 - 5 = -37.6 + 0 at least nothing and at most -10 - 5 + 8.4 = -6.6, so -6.6 is taken.
        side.limit(framed.x + framed.radius - 0.92_r * tangentX * depth,
                   framed.x - framed.radius + 0.28_r * tangentX * depth);
        up.limit(framed.y + framed.halfHeight - 0.8_r * tangentY * depth,
                 framed.y - framed.halfHeight + 0.96_r * tangentY * depth);
    }
    if (side.isEmpty() || up.isEmpty())
        return false;
    shift->side = side.nearestToZero();
    shift->up = up.nearestToZero();
    return true;
}

static void trace(const BtlCamView &view, const Framed (&both)[2], Real tangentX, Real tangentY, const Shift &shift)
{
    static bool isDone;

    if (isDone || !Port_GetTestEnv("KLX_TAG_ASSIST_TEST"))
        return;
    isDone = true;
    const auto d = [](Real value) { return static_cast<double>(value); };
    std::printf("tag joint camera: eye=%.2f,%.2f,%.2f rot=%.2f,%.2f,%.2f dist=%.2f tan=%.2f,%.2f p=%.2f,%.2f,%.2f "
                "q=%.2f,%.2f,%.2f back=%.2f shift=%.2f,%.2f\n",
                d(view.eye.x), d(view.eye.y), d(view.eye.z), d(view.rotation.x), d(view.rotation.y), d(view.rotation.z),
                d(view.view.distance), d(tangentY), d(tangentX), d(both[0].x), d(both[0].y), d(both[0].z), d(both[1].x),
                d(both[1].y), d(both[1].z), d(shift.back), d(shift.side), d(shift.up));
}

void BtlCam_TagJointFrame(BtlCamView *view, i32 viewer, i32 partner)
{
    constexpr Real kFarthest = 80.0_r;

    const Axes axes = findAxes(view->rotation);
    const Real tangentY = 224.0_r / view->view.distance;
    // The aspect comes in thousandths: at 1333 and a distance of 433, tangentY is 0.517 and
    // tangentX 0.69.
    const Real tangentX = tangentY * Real(Port_AspectMilli()) / 1000.0_r;
    const Framed both[2] = {measure(*view, axes, viewer), measure(*view, axes, partner)};
    Shift shift{};
    // Tries 0 to 80 in steps of 1. `fits` writes side and up only on success, so they belong to
    // the step that ended the loop.
    while (shift.back <= kFarthest && !fits(both, tangentX, tangentY, &shift))
        shift.back += 1.0_r;
    trace(*view, both, tangentX, tangentY, shift);
    if (shift.back > kFarthest)
        return;
    Vec4 eye;
    Vec3_ScaleAdd(&eye, &axes.right, &view->eye, shift.side);
    Vec3_ScaleAdd(&eye, &axes.up, &eye, shift.up);
    Vec3_ScaleAdd(&eye, &axes.forward, &eye, -shift.back);
    // The shifted eye is checked against the stage before the view is built again from it.
    BtlCam_TraceStage(&view->eye, &eye, &both[0].center, nullptr);
    BtlCam_BuildView(view, 1);
}
