/*
 * Sets up the battle's two views and gives each its picture in every frame. A view takes the pose
 * of a fighter's own camera, which mods or a beaten player's orbit may then change, and turns it
 * into matrices. BtlCam_SelectView sets both gBtlCam->current and gBtlCamView, and updating or
 * applying works on that view, so selecting comes first. Everything lives in one heap block
 * between BtlCam_Init and BtlCam_Term.
 */
#include "cameras/battle_camera.h"

#include "battle/fighter.h"
#include "battle/game.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "cameras/port_camera.h"
#include "core/math/library.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/heap.h"
#include "sys/math/vector.h"

#include <algorithm>

Ref<BtlCamWork> gBtlCam;

void BtlCam_SetViewLayout(BtlCamView *view, i32 layout)
{
    // Copies the whole layout, so whatever the view's matrices held is replaced.
    view->view = gBtlCam->layouts[layout];
    view->isHalf = layout != kViewWhole;
}

static void initViews()
{
    for (i32 layout = 0; layout < 3; layout++)
        View_InitLayout(&gBtlCam->layouts[layout], layout);
    for (i32 i = 0; i < 2; i++) {
        gBtlCam->views[i].side = i;
        // Adding i gives view 0 the left half and view 1 the right.
        BtlCam_SetViewLayout(&gBtlCam->views[i], Battle_IsSplitScreen() ? kViewLeftHalf + i : i32{kViewWhole});
    }
}

void BtlCam_Reset()
{
    PortCam_Reset();
    PortSpectator_EndBattle();
    *gBtlCam = {};
    // The block has just been blanked, so the layouts and the current view have to be set again.
    initViews();
    BtlCam_SelectView(0);
    DemoCam_Reset();
}

void BtlCam_Init()
{
    gBtlCam = Heap_New<BtlCamWork>();
    DemoCam_Init();
    BtlCam_Reset();
}

void BtlCam_Term()
{
    PortCam_Reset();
    PortSpectator_EndBattle();
    Heap_Free(gBtlCam);
    gBtlCam = nullptr;
    // It pointed into the block that was just freed.
    gBtlCamView = nullptr;
    DemoCam_Term();
}

void BtlCam_SelectView(i32 view)
{
    gBtlCam->current = &gBtlCam->views[view];
    gBtlCamView = &gBtlCam->current->view;
}

void BtlCam_ApplyView(i32 withScissor)
{
    View_Apply(&gBtlCam->current->view, withScissor);
}

void BtlCam_BuildView(BtlCamView *view, i32 applies)
{
    View_SetTransform(&view->view.view, &view->view.viewUsed, &view->eye, &view->rotation);
    PortCam_UpdateMatrices(view);
    if (applies)
        View_Apply(&view->view, 1);
}

void BtlCam_TakePose(BtlCamView *view, i32 objectId)
{
    BtlCharApi_GetCamPose(objectId, &view->eye, &view->rotation);
}

// Two players of a tag-team battle turn their cameras around who is shown.
static void orbit(BtlCamView *view, i32 row, i32 objectId)
{
    constexpr Real kSteepest = 1.25_r;

    Real yaw, pitch;
    // Unless this half is turning around its own beaten fighter, the pose stays as it was taken.
    if (!TagBattle_SplitOrbit(row, &yaw, &pitch))
        return;
    Vec4 target, way;
    BtlCharApi_GetBasePos(objectId, &target);
    // A smaller y is higher, so this looks a quarter of the height above the base position.
    target.y -= BtlCharApi_GetHeight(objectId) * 0.25_r;
    Vec3_Sub(&way, &view->eye, &target);
    const Real level = Port_sqrtf(way.x * way.x + way.z * way.z);
    // At least 1, so that the eye can't fall onto the target.
    const Real distance = std::max(Vec3_Length(&way), 1.0_r);
    // The player's angles are added to those at which the camera already stands. With the eye 10
    // behind along z and a yaw of 1.57, the direction becomes x and the eye moves 10 to that side.
    yaw += Port_atan2f(way.x, way.z);
    // Stops short of the vertical at about 1.57, where the yaw would lose its meaning.
    pitch = std::clamp(pitch + Port_atan2f(way.y, level), -kSteepest, kSteepest);
    const Vec4 direction = {Port_cosf(pitch) * Port_sinf(yaw), Port_sinf(pitch), Port_cosf(pitch) * Port_cosf(yaw),
                            0.0_r};
    Vec4 eye;
    Vec3_ScaleAdd(&eye, &direction, &target, distance);
    BtlCam_TraceStage(&view->eye, &eye, &target, nullptr);
    // A wall may have moved the eye, so the rotation is taken from where it ended up.
    Vec3_Sub(&way, &target, &view->eye);
    view->rotation = {Port_atan2f(-way.y, Port_sqrtf(way.x * way.x + way.z * way.z)), Port_atan2f(way.x, way.z), 0.0_r,
                      1.0_r};
}

void BtlCam_UpdateView(i32 row)
{
    BtlCamView *view = gBtlCam->current;
    const bool isTag = TagBattle_Active(), isSplit = Battle_IsSplitScreen();
    const i32 objectId = BattleSide_GetObjId(isTag && isSplit ? TagBattle_SplitViewActor(row) : row);
    // The battle may have become split after the views were set up whole.
    if (isSplit && !view->isHalf)
        BtlCam_SetViewLayout(view, kViewLeftHalf + view->side);
    BtlCam_TakePose(view, objectId);
    // Skipped for a tag-team battle on the whole screen.
    if (!isTag || isSplit)
        PortCam_ApplyMods(view, row, objectId);
    // Starts from the eye found above, so it must follow the pose and the mods.
    if (isTag && isSplit)
        orbit(view, row, objectId);
    view->hasPriority = BtlCharApi_HasCamPriority(objectId);
    BtlCam_BuildView(view, 1);
}

i32 BtlCam_TraceStage(Vec4 *out, const Vec4 *eye, const Vec4 *target, Real *fraction)
{
    constexpr Real kRadius = 2.0_r;

    *out = *eye;
    if (fraction)
        *fraction = 1.0_r;
    // No stage is traced while it is being swapped; the eye stays where it was asked for.
    if (gBattleWork.flags & BattleWork::kSwapsStage)
        return 0;
    const ColCapsule way{{*target, *eye}, kRadius};
    // Traces from the target towards the eye, first in the target's zone. If that hits nothing and
    // the eye lies in another zone, that one is tried too.
    const i32 zone = BtlStage_FindZoneNear(-1, target), itsZone = BtlStage_FindZoneNear(-1, eye);
    return StgCol_TraceSphere(zone, &way, out, fraction, nullptr) ||
           (itsZone != zone && StgCol_TraceSphere(itsZone, &way, out, fraction, nullptr));
}

i32 BtlCam_GetDefaultView()
{
    if (Battle_GetMode() == kModeMission)
        return BattleSide_GetControl(0) != 0 && BattleSide_GetControl(1) == 0;
    return BtlGame_IsReplay() ? BtlReplay_GetViewSide() : 0;
}

i32 BtlCam_GetPriorityView()
{
    // If one view alone has priority it wins. If both have it the default view decides, and with
    // neither the result is -1.
    const i32 first = gBtlCam->views[0].hasPriority, second = gBtlCam->views[1].hasPriority;
    if (first != second)
        return second > first;
    return first ? BtlCam_GetDefaultView() : -1;
}
