/*
 * Lays three things over the battle's cameras: poses and zooms from mods, the spectator's free
 * camera, and a picture halved between two fighters. PortCam_ApplyMods writes a mod's pose into a
 * view and leaves its zoom in sZooms, from where PortCam_UpdateMatrices multiplies it into the
 * projections. Answers are kept per side and per blank, so asking again for the same picture gives
 * the same pose. The free camera draws from a View of its own. The halved picture overwrites the
 * battle's views, so BtlCam_PresentationSplitBegin needs BtlCam_PresentationSplitEnd after it to
 * put the saved state back.
 */
#include "cameras/port_camera.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "cameras/cut_camera.h"
#include "core/host_state.h"
#include "core/math/library.h"
#include "core/pace.h"
#include "core/settings.h"
#include "effects/clip.h"
#include "menus/port_screen.h"
#include "net/rollback.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "stages/trace.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"
#include "ui/mods.h"
#include "watch/selftests/camera_checks.h"

#include <algorithm>

// Zooms are in thousandths: 1000 leaves the projection alone, 2000 doubles the size of things.
constexpr i32 kNoZoom = 1000;

// A mod is asked once for each picture that is shown.
struct ModPose {
    bool isValid;
    i32 row, objectId, zoom;
    // The value of gPortLiveBlanks when the mod was asked. The answer counts only while that value
    // stands.
    i32 blank;
    CameraPose pose;
};

// The last picture's camera.
struct OnlinePose {
    bool isActive;
    i32 objectId, stage;
    i32 blank;
    CameraPose pose;
};

// How far a camera stands from its target, between the two and a wall.
struct WallState {
    i32 objectId = -1;
    i32 clearFrames;
    // A share of the way from the target to the camera: 1 is the camera's own place, 0 the target.
    Real held = 1.0_r;
};

PORT_HOST_STATE static ModPose sModPoses[2];
PORT_HOST_STATE static OnlinePose sOnlinePoses[2];
PORT_HOST_STATE static WallState sWalls[2];
PORT_HOST_STATE static View sFreeView;
PORT_HOST_STATE static CameraPose sFreePose;
PORT_HOST_STATE static bool sFreeIsLive;

// The projections before and after a zoom. They go back with the views when online play corrects the past.
struct ZoomState {
    i32 zoom = kNoZoom;
    bool isOn;
    Mtx plain[2];
    Mtx zoomed[2]; // to the screen and to the clip volume
};
static ZoomState sZooms[2];

struct SavedCameras {
    bool isActive;
    BtlCamWork work;
    Ref<View> view;
    ZoomState zooms[2];
};
PORT_HOST_STATE static SavedCameras sSaved;

void PortCam_Reset()
{
    for (i32 side = 0; side < 2; side++) {
        sModPoses[side] = {};
        sOnlinePoses[side] = {};
        sWalls[side] = {};
        sZooms[side] = {};
    }
    sFreeIsLive = false;
}

// Exact comparison is wanted here: zoom() stores the very values it wrote, so any difference means
// that something else has written the projection since.
static bool isSame(const Mtx &a, const Mtx &b)
{
    for (i32 i = 0; i < 4; i++)
        if (a.row[i].x != b.row[i].x || a.row[i].y != b.row[i].y || a.row[i].z != b.row[i].z ||
            a.row[i].w != b.row[i].w)
            return false;
    return true;
}

// Returns whether the projection had been made anew, without the zoom that it has now again.
static bool zoom(BtlCamView *view)
{
    ZoomState *state = &sZooms[view->side & 1];
    Mtx *projections[2] = {&view->view.viewToScreen, &view->view.viewToClip};
    bool isRebuilt = false;
    // A projection that still holds the zoomed values goes back to the plain ones first, or the
    // zoom would multiply itself at every call. One that was rebuilt is plain already and must not
    // be overwritten with the old values.
    if (state->isOn) {
        isRebuilt = !isSame(*projections[0], state->zoomed[0]) || !isSame(*projections[1], state->zoomed[1]);
        for (i32 i = 0; i < 2 && !isRebuilt; i++)
            *projections[i] = state->plain[i];
    }
    state->isOn = state->zoom != kNoZoom && state->zoom >= 1;
    if (!state->isOn)
        return isRebuilt;
    const Real scale = Real(state->zoom) / Real(kNoZoom);
    for (i32 i = 0; i < 2; i++) {
        state->plain[i] = *projections[i];
        projections[i]->row[0].x *= scale;
        projections[i]->row[1].y *= scale;
        state->zoomed[i] = *projections[i];
    }
    return isRebuilt;
}

void PortCam_UpdateMatrices(BtlCamView *view)
{
    // The first call puts the zoom in before the products are made. View_UpdateMatrices may then
    // rebuild the projections for a new aspect and lose the zoom, so the second call puts it back
    // and the products are made once more.
    zoom(view);
    View_UpdateMatrices(&view->view, &view->eye);
    if (zoom(view))
        View_UpdateMatrices(&view->view, &view->eye);
}

Real Port_CamCull()
{
    if (!gBtlCam)
        return 1.0_r;
    const i32 milli = sZooms[gBtlCam->current->side & 1].zoom;
    // Only zooming out widens the culling: a zoom of 500 gives 2.0, while 1000 and above give 1.0.
    // The test for more than 0 also keeps the division valid.
    return milli > 0 && milli < kNoZoom ? Real(kNoZoom) / Real(milli) : 1.0_r;
}

// Takes off or adds one full turn at most, which is enough for the difference of two angles that
// each lie within half a turn of zero.
static Real wrapOnce(Real angle)
{
    if (angle > kPi)
        return angle - kTwoPi;
    return angle < -kPi ? angle + kTwoPi : angle;
}

static Real blendAngle(Real from, Real to, Real weight)
{
    constexpr Real kJump = 0.25_r, kSlow = 0.32_r;

    // Goes the shorter way round: from 3.0 to -3.0 the difference of -6.0 becomes about 0.28. As
    // that is more than kJump, 0.32 of it is taken whatever the weight is.
    const Real way = wrapOnce(to - from);
    return wrapOnce(from + way * (Port_fabsf(way) > kJump ? kSlow : weight));
}

void BtlCam_BlendOnlinePose(CameraPose *pose, const CameraPose &previous)
{
    constexpr Real kJump = 64.0_r, kSlow = 0.32_r, kFast = 0.8_r;

    // The weight is the new pose's share. An eye that moved more than 8 units (64 squared) gets
    // only 0.32 of the way, so a sudden correction is spread over several pictures, while small
    // moves follow at 0.8.
    const Real weight = Vec3_DistSq(&previous.eye, &pose->eye) > kJump ? kSlow : kFast;
    Vec3_Lerp(&pose->eye, &pose->eye, &previous.eye, weight);
    pose->rotation.x = blendAngle(previous.rotation.x, pose->rotation.x, weight);
    pose->rotation.y = blendAngle(previous.rotation.y, pose->rotation.y, weight);
    pose->rotation.z = blendAngle(previous.rotation.z, pose->rotation.z, weight);
}

static bool needsSmoothing(const BtlChar *fighter)
{
    return fighter && (TagBattle_Network() || Port_NetView() >= 0) && Mods_WantCamera() && !PortSpectator_Mode() &&
           BtlSeq_IsFighting() && !ChrCam_IsCutActive(fighter);
}

static void smoothOnline(i32 side, i32 objectId, CameraPose *pose)
{
    constexpr i32 kOldest = 4;

    OnlinePose *last = &sOnlinePoses[side];
    if (!needsSmoothing(BtlChar_FindByObjId(objectId))) {
        last->isActive = false;
        return;
    }
    const i32 stage = Battle_GetStage();
    // An older pose, or one of another fighter or stage, would drag the camera in from an
    // unrelated place, so the new pose is then taken as it is. The blended pose is what gets
    // stored, so the next picture goes on from it.
    if (last->isActive && last->objectId == objectId && last->stage == stage &&
        gPortLiveBlanks - last->blank <= kOldest)
        BtlCam_BlendOnlinePose(pose, last->pose);
    *last = {true, objectId, stage, gPortLiveBlanks, *pose};
}

static void stayBeforeWalls(i32 side, i32 objectId, CameraPose *pose)
{
    constexpr Real kGap = 4.0_r, kNowhere = 0.0001_r;
    constexpr i32 kPatience = 15;

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return;
    WallState *wall = &sWalls[side];
    // With another fighter the held share starts again at 1, as the old one belongs to a different
    // target.
    if (wall->objectId != objectId)
        *wall = {objectId, 0, 1.0_r};
    const Vec4 &target = fighter->camera.lookPoint;
    Real free = SpecCamera_StageRay(&target, &pose->eye);
    if (free < 1.0_r) {
        const Real distance = Vec3_Dist(&pose->eye, &target);
        // Stops 4 units short of the wall: at a distance of 40 with a hit at 0.5, 0.1 is taken off
        // and 0.4 remains. An eye almost on the target gives 0, which avoids dividing by a
        // distance near zero.
        free = distance * distance <= kNowhere ? 0.0_r : std::clamp(free - kGap / distance, 0.0_r, 1.0_r);
    }
    // Moving in is quick, half of what is missing at each call: towards 0.4 it goes 1.0, 0.7,
    // 0.55. Moving out starts only at the fifteenth call in a row with room, and then by a tenth,
    // so that passing a pillar doesn't pump the camera.
    if (free < wall->held) {
        wall->held += (free - wall->held) * 0.5_r;
        wall->clearFrames = 0;
    } else if (++wall->clearFrames >= kPatience) {
        wall->held += (free - wall->held) * 0.1_r;
    }
    Vec3_Lerp(&pose->eye, &pose->eye, &target, wall->held);
}

static ModPose askMods(i32 side, i32 row, i32 objectId, CameraPose pose)
{
    const i32 isPaused = (gBattleWork.flags & BattleWork::kPaused) != 0;
    Port_NaturalFightCamera(objectId, &pose.eye, &pose.rotation);
    Port_ModsCamera(row, objectId, &pose.eye, &pose.rotation, isPaused);
    // Smoothing comes before the wall test, because the blended eye is a new place that may itself
    // lie behind a wall. Without collision the stored pose is dropped, so that later smoothing
    // can't start from it.
    if (Port_ModsCamCollide(row)) {
        smoothOnline(side, objectId, &pose);
        stayBeforeWalls(side, objectId, &pose);
    } else {
        sOnlinePoses[side].isActive = false;
    }
    return {true, row, objectId, Port_ModsCamZoom(row), gPortLiveBlanks, pose};
}

void PortCam_ApplyMods(BtlCamView *view, i32 row, i32 objectId)
{
    // Frames that are simulated again are not shown, so they neither ask the mods nor change what
    // is kept for the picture.
    if (gPortResim)
        return;
    const i32 side = view->side & 1;
    // While a mod halves the picture, only the two halves take its poses. Outside their drawing
    // the view keeps its own pose and loses its zoom.
    if (Mods_SplitScreen() && !Port_PresentationSplitDrawing(-1)) {
        sZooms[side].zoom = kNoZoom;
        return;
    }
    const auto isAsked = [=](const ModPose &pose) {
        return pose.isValid && pose.blank == gPortLiveBlanks && pose.row == row && pose.objectId == objectId;
    };
    ModPose *known = &sModPoses[side];
    // When both halves of a tag battle follow the same fighter with the same row, the other side's
    // answer is copied instead of asking the mod a second time.
    if (TagBattle_Active() && Battle_IsSplitScreen() && isAsked(sModPoses[!side]))
        *known = sModPoses[!side];
    if (!isAsked(*known))
        *known = askMods(side, row, objectId, {view->eye, view->rotation});
    view->eye = known->pose.eye;
    view->rotation = known->pose.rotation;
    sZooms[side].zoom = known->zoom;
}

static i32 listFighters(SpectatorFighter out[10])
{
    // The count must not exceed the ten places of `out`, as nothing here limits it.
    const i32 count = TagBattle_Active() ? TagBattle_Count() : 2;
    for (i32 actor = 0; actor < count; actor++) {
        const i32 objectId = BattleSide_GetObjId(actor);
        const Real height = BtlCharApi_GetHeight(objectId);
        SpectatorFighter *fighter = &out[actor];
        BtlCharApi_GetBasePos(objectId, &fighter->position);
        fighter->position.y -= height * 0.5_r;
        // A height of 20 and a radius of 5 give max(13, 5) + 2 = 15.
        fighter->radius = std::max(Port_fabsf(height) * 0.65_r, Port_fabsf(BtlCharApi_GetRadius(objectId))) + 2.0_r;
    }
    return count;
}

static const BtlCamView &baseView(i32 isWhole)
{
    if (isWhole)
        return *gBtlCam->current;
    const i32 priority = BtlCam_GetPriorityView();
    return gBtlCam->views[priority >= 0 ? priority : BtlCam_GetDefaultView()];
}

static void showFree(Real zoom)
{
    // Works on a copy, so the layout keeps its own distance. The order matters: the projection
    // needs the new distance, and View_UpdateMatrices multiplies by the viewUsed that
    // View_SetTransform has just written.
    sFreeView = gBtlCam->layouts[kViewWhole];
    sFreeView.distance *= zoom;
    View_BuildProjection(&sFreeView);
    View_SetTransform(&sFreeView.view, &sFreeView.viewUsed, &sFreePose.eye, &sFreePose.rotation);
    View_UpdateMatrices(&sFreeView, &sFreePose.eye);
    View_Apply(&sFreeView, 1);
}

i32 PortCam_UpdateFree(i32 isWhole)
{
    if (gPortResim)
        return 0;
    const bool isMenuShown = gBattleWork.flags & BattleWork::kMenuShown || PortSpecMenu_IsOpen();
    PortSpectator_SetInputActive(gBtlCam && !isMenuShown);
    if (!PortSpectator_Mode() || !gBtlCam) {
        sFreeIsLive = false;
        return 0;
    }
    SpectatorFighter fighters[10];
    const i32 count = listFighters(fighters);
    const BtlCamView &base = baseView(isWhole);
    // Both are copies on purpose: the camera call below overwrites sFreePose, and the audit at the
    // end needs the base pose as it was before.
    const CameraPose basePose = {base.eye, base.rotation}, start = sFreeIsLive ? sFreePose : basePose;
    // Half the picture's height over the distance: 433 gives about 0.517.
    const Real tangent = 224.0_r / gBtlCam->layouts[kViewWhole].distance;
    const Real aspect = Real(Port_Setting("aspect_milli", 1333)) / 1000.0_r;
    Real zoom = 1.0_r;
    if (!PortSpectator_Camera(&base.eye, &base.rotation, fighters, count, tangent, aspect, &sFreePose.eye,
                              &sFreePose.rotation, &zoom))
        return 0;
    // Needs the eye of the last picture to move from, which a camera that has just started doesn't
    // have.
    if (sFreeIsLive)
        SpecCamera_AvoidStage(&sFreePose.eye, &start.eye);
    PortSpectator_ResolveEye(&sFreePose.eye);
    showFree(zoom);
    sFreeIsLive = true;
    FreeCamera_Audit(basePose, {base.eye, base.rotation}, sFreePose.eye);
    return 1;
}

i32 PortCam_GetWholeView()
{
    // During a halved picture the live work has its halves selected, so the saved copy is asked.
    // Its `current` still points into gBtlCam's own array, hence the comparison with that.
    const BtlCamWork &work = sSaved.isActive ? sSaved.work : *gBtlCam;
    return work.current == &gBtlCam->views[1];
}

i32 BtlCam_PresentationSplitBegin()
{
    // A second call before the end is refused, since it would save the halves over the battle's
    // real cameras.
    if (!Mods_SplitScreen() || !gBtlCam || sSaved.isActive)
        return 0;
    sSaved = {true, *gBtlCam, gBtlCamView, {sZooms[0], sZooms[1]}};
    // Must be set before the loop, or PortCam_ApplyMods would return early and leave the halves
    // without the mod's poses.
    Port_PresentationSplitDrawing(1);
    for (i32 half = 0; half < 2; half++) {
        BtlCamView *view = &gBtlCam->views[half];
        const i32 objectId = BattleSide_GetObjId(Port_PresentationSplitActor(half));
        BtlCam_SelectView(half);
        BtlCam_SetViewLayout(view, kViewLeftHalf + half);
        BtlCam_TakePose(view, objectId);
        PortCam_ApplyMods(view, half, objectId);
        BtlCam_BuildView(view, 1);
    }
    return 1;
}

void BtlCam_PresentationSplitEnd()
{
    if (!sSaved.isActive)
        return;
    *gBtlCam = sSaved.work;
    // The view and the zooms go back together with the work. BtlCam_ApplyView and the clip planes
    // come last, so that they work from the restored state.
    gBtlCamView = sSaved.view;
    std::copy_n(sSaved.zooms, 2, sZooms);
    sSaved.isActive = false;
    Port_PresentationSplitDrawing(0);
    BtlCam_ApplyView(0);
    EftGfx_UpdateClipPlanes();
}
