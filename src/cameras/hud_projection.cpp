// Where the tag-team HUD finds fighters in the picture.
#include "battle/fighter.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/checks.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "stages/trace.h"
#include "sys/math/matrix.h"

struct CapturedView {
    bool isValid;
    Mtx view, worldToScreen;
    Real nearZ;
};
static CapturedView sCaptured;

void TagBattle_HudCaptureView(const View *view)
{
    // The null test must come before the copy below. Without a team battle the old matrices stay,
    // but isValid keeps the projection from using them.
    sCaptured.isValid = TagBattle_Active() && view;
    if (sCaptured.isValid)
        sCaptured = {true, view->view, view->worldToScreen, view->nearZ};
}

static i32 project(const Mtx &worldToScreen, const Vec4 &point, Real nearZ, Vec4 *out)
{
    Vec4 place = {point.x, point.y, point.z, 1.0_r};
    Mtx_MulVec4(&place, &worldToScreen, &place);
    *out = {256.0_r, 224.0_r, place.w, 1.0_r};
    // At or behind the near plane the division would mirror the point or blow up, so `out` keeps
    // the middle of the picture and the depth.
    if (place.w <= nearZ)
        return 0;
    // A quotient of 2048 lands on 256, and on 224 for y: the middle of a picture of 512 by 448.
    out->x = place.x / place.w - 1792.0_r;
    out->y = place.y / place.w - 1824.0_r;
    return 1;
}

i32 TagBattle_HudProject(const Vec4 *point, Vec4 *out)
{
    if (!sCaptured.isValid) {
        *out = {256.0_r, 224.0_r, 0.0_r, 1.0_r};
        return 0;
    }
    return project(sCaptured.worldToScreen, *point, sCaptured.nearZ, out);
}

static bool normalize(Real *x, Real *z)
{
    constexpr Real kNothing = 0.0001_r;

    const Real length = Port_sqrtf(*x * *x + *z * *z);
    if (length < kNothing)
        return false;
    *x /= length;
    *z /= length;
    return true;
}

// Gives two level unit vectors as x and z pairs, first to the right, then forward. `out` is
// untouched when it returns 0.
i32 TagBattle_HudCamera(Vec4 *out)
{
    if (!sCaptured.isValid)
        return 0;
    const Vec4 *rows = sCaptured.view.row;
    Real x = rows[0].z, z = rows[2].z;
    if (normalize(&x, &z)) {
        *out = {z, -x, x, z};
        return 1;
    }
    // It looks straight down or up.
    x = rows[0].x;
    z = rows[2].x;
    if (!normalize(&x, &z))
        return 0;
    // The right axis alone leaves two choices for forward. The sign picks the one that agrees with
    // what little level part the view direction still has.
    const Real sign = x * rows[2].z < z * rows[0].z ? -1.0_r : 1.0_r;
    *out = {x, z, -z * sign, x * sign};
    return 1;
}

i32 TagBattle_HudHead(i32 actor, Vec4 *out)
{
    constexpr Real kAbove = 3.0_r;

    if (!TagCheck_IsActor(actor) || !sCaptured.isValid)
        return 0;
    const i32 objectId = BattleSide_GetObjId(actor);
    Vec4 position;
    BtlCharApi_GetPos(objectId, &position);
    BtlCharApi_GetNodePos(objectId, kNodeHead, out);
    // A node exactly at the fighter's position counts as not found, and 0.7 of his height stands
    // in. At height 20 the mark ends up 17 above him.
    if (out->x == position.x && out->y == position.y && out->z == position.z)
        out->y -= BtlCharApi_GetHeight(objectId) * 0.7_r;
    out->y -= kAbove;
    return 1;
}

void TagBattle_HudRear(const Vec4 *point, Real out[2])
{
    constexpr Real kNothing = 0.0001_r;

    Vec4 place = {point->x, point->y, point->z, 1.0_r};
    Mtx_MulVec4(&place, &sCaptured.view, &place);
    out[0] = place.x;
    out[1] = -place.z;
    // A point in line with the camera's vertical axis has no level direction. The fallback never
    // gives two zeros, so callers get a usable direction.
    if (Port_fabsf(place.x) + Port_fabsf(place.z) >= kNothing)
        return;
    out[0] = 0.0_r;
    out[1] = Port_fabsf(place.y) >= kNothing ? place.y : 1.0_r;
}

i32 TagBattle_HudAllyProject(i32 row, i32 actor, Vec4 *out)
{
    constexpr Real kFree = 0.985_r;

    const BtlCamView &view = gBtlCam->views[row];
    const i32 objectId = BattleSide_GetObjId(actor);
    Vec4 point;
    BtlCharApi_GetBasePos(objectId, &point);
    point.y -= BtlCharApi_GetHeight(objectId) * 0.85_r + 4.0_r;
    // `project` must be asked first: its default for a failed point is the middle of the picture,
    // which would pass the bounds. The ray is cast only for points in the picture, and `out` is
    // filled even when the result is 0.
    return project(view.view.worldToScreen, point, view.view.nearZ, out) && out->x >= 0.0_r && out->x <= 512.0_r &&
           out->y >= 0.0_r && out->y <= 448.0_r && SpecCamera_StageRay(&view.eye, &point) >= kFree;
}
