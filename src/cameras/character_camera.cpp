// A frame of a fighter's camera.
#include "actions/action.h"
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/pads.h"
#include "cameras/battle_camera.h"
#include "cameras/cut_camera.h"
#include "cameras/demo_camera.h"
#include "cameras/framing.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

// chooseMode returns the first of these that applies, in this order: a frozen camera wins over a
// cut, and a cut over a fixed camera.
enum CameraMode { kFrozen, kCut, kFixed, kLockedOn, kFree };

void ChrCam_AddShake(BtlChar *fighter, Real strength, Real time)
{
    if (fighter->camera.shakes)
        CamShake_Add(&fighter->camera.shake, strength, time);
}

// The two ids bound a range, both ends included. ChrCam_RequestCut refuses new cuts by the same
// test, so the two have to change together.
static bool throwsInTeam(const BtlChar *fighter)
{
    const i32 action = BtlAct_GetCurrent(fighter);
    return TagBattle_Active() && action >= kActionGrabDash && action <= kActionDraggedDown;
}

// Stopping comes before playing because DemoCam_Stop just sets a flag, and a film begun further
// down overwrites the flags. In the other order the new film would be ended at once.
void ChrCam_UpdateDemo(BtlChar *fighter)
{
    // His film ends even if the player has looked away from it.
    if (BtlChar_TestFlag(fighter, kFlagStopDemoCamera) &&
        (!TagBattle_Active() || DemoCam_GetFilmed() == BtlChar_GetObj(fighter)))
        DemoCam_Stop();
    if (throwsInTeam(fighter) || (TagBattle_Active() && !TagBattle_CutVisible(fighter->actor, TagBattle_ViewActor())))
        return;
    // The flags of the three techniques follow one another. If several are set, a later film
    // replaces an earlier one.
    for (i32 technique = 0; technique < 3; technique++)
        if (BtlChar_TestFlag(fighter, kFlagTechCamera0 + technique))
            DemoCam_PlayCharAnim(fighter->objectId, technique);
}

static void updateDistance(BtlChar *fighter)
{
    BtlCharCamera *camera = &fighter->camera;
    if (!TagBattle_Active() || !TagBattle_DevCombatActive()) {
        // A press steps 0, 1, 2 and back to 0, as (2 + 1) % 3 = 0.
        if (BtlInput_IsPressed(fighter, button(kButtonCamera)))
            camera->distanceOption = (camera->distanceOption + 1) % 3;
        return;
    }
    const i32 mode = TagBattle_CameraMode(fighter->actor);
    // A mode other than 0 wins over the distance from the network or from the side's setting.
    if (mode)
        camera->distanceOption = mode;
    else
        camera->distanceOption = TagBattle_Network() ? TagBattle_NetCameraDistance(fighter->actor)
                                                     : BattleSide_GetCameraType(fighter->actor);
}

// The camera goes to the side from which it turns, or where the player sends it.
static void updateSide(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagCamKeepsSide))
        return;
    BtlCharCamera *camera = &fighter->camera;
    const Real limit = ChrCam_GetSideRange(fighter);
    // The camera keeps the side it is on but goes out to the full limit. An angle of exactly 0
    // counts as the negative side.
    if (BtlChar_IsFlagRaised(fighter, kFlagLockedOn)) {
        camera->sideAngle = camera->sideAngle > 0.0_r ? limit : -limit;
        return;
    }
    if (BtlInput_IsHeld(fighter, button(kButtonLookLeft))) {
        camera->sideAngle = -limit;
    } else if (BtlInput_IsHeld(fighter, button(kButtonLookRight))) {
        camera->sideAngle = limit;
    } else if (BtlChar_TestFlag(fighter, kFlagCamNoDrift)) {
        camera->sideAngle = camera->sideAngle > 0.0_r ? limit : -limit;
    } else {
        // A turn of more than a quarter circle is folded to the other side: a step of 2.0 becomes
        // 2.0 - 3.14 = -1.14, so the camera drifts the opposite way.
        Real step = camera->yawStep;
        if (step > kHalfPi)
            step -= kPi;
        else if (step < -kHalfPi)
            step += kPi;
        camera->sideAngle = std::clamp(camera->sideAngle + step, -limit, limit);
    }
}

// Turns by a quarter of the remaining angle: 0.8 away gives a step of 0.2, then 0.15. The step is
// stored before updateSide runs, which drifts the side angle by it.
static void updateLockOnYaw(BtlChar *fighter)
{
    BtlCharCamera *camera = &fighter->camera;
    const Real way = BtlUtil_WrapAngle(BtlOpp_GetYaw(fighter) - camera->yaw);
    camera->yawStep = BtlChar_TestFlag(fighter, kFlagCamSnaps) ? way : way * 0.25_r;
    camera->yaw = BtlUtil_WrapAngle(camera->yaw + camera->yawStep);
    updateSide(fighter);
}

static void turnToAlly(BtlChar *fighter, i32 ally)
{
    Vec4 place;
    BtlCharApi_GetBasePos(BtlChar_Get(ally)->objectId, &place);
    const Real x = place.x - fighter->pose.position.x, z = place.z - fighter->pose.position.z;
    Real *yaw = &fighter->camera.yaw;
    // An ally on the same spot in the ground plane gives no direction, so the yaw stays. Otherwise
    // 22 percent of the remaining angle is turned, the short way round.
    if (x != 0.0_r || z != 0.0_r)
        *yaw = BtlUtil_WrapAngle(*yaw + BtlUtil_WrapAngle(Port_atan2f(x, z) - *yaw) * 0.22_r);
}

static void steerYaw(BtlChar *fighter)
{
    constexpr Real kStep = Real(0.0523599f); // 3 degrees

    // A stick value of 1 turns by 1/30, about 1.9 degrees. The two look actions add 3 degrees
    // either way and cancel out if both are given.
    Real yaw = fighter->camera.yaw + BtlInput_GetStickX(fighter) / 30.0_r;
    if (BtlInput_TestAction(fighter, kAskLookLeft, 1))
        yaw -= kStep;
    if (BtlInput_TestAction(fighter, kAskLookRight, 1))
        yaw += kStep;
    fighter->camera.yaw = BtlUtil_WrapAngle(yaw);
}

static void followFacing(BtlChar *fighter)
{
    Real *yaw = &fighter->camera.yaw;
    const Real way = BtlUtil_WrapAngle(fighter->pose.rotation.y - *yaw);
    constexpr Real kMost = Real::fromBits(0x3D088888); // 1 / 30

    // The sine makes the turn slow both when the camera is nearly behind the fighter and when he
    // faces it, so it does not swing round if he runs towards it. A gap of 0.3 gives 0.296 * 0.05
    // = 0.015. The goal is the yaw plus the gap, not the facing itself, which keeps to the short
    // way across pi.
    const Real step = std::min(Port_sinf(Port_fabsf(way)) * 0.05_r, kMost);
    *yaw = BtlUtil_WrapAngle(BtlUtil_ApproachF(*yaw, *yaw + way, step));
}

// An ally in focus comes before steering, and steering before following. If none applies, the yaw
// stays as it is.
static void updateFreeYaw(BtlChar *fighter)
{
    const i32 ally = TagBattle_Active() ? TagBattle_Focus(fighter->actor) : -1;
    if (ally >= 0)
        turnToAlly(fighter, ally);
    else if (BtlChar_TestFlag(fighter, kFlagCamSteered))
        steerYaw(fighter);
    else if (BtlChar_TestFlag(fighter, kFlagCamFollowsFacing))
        followFacing(fighter);
}

// Prepares the distance option, yaw and side angle; the eye itself does not move until
// ChrCam_Update.
void ChrCam_UpdateInput(BtlChar *fighter)
{
    updateDistance(fighter);
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        updateLockOnYaw(fighter);
    else
        updateFreeYaw(fighter);
    BtlCharApi_GetBodyPos(fighter->objectId, &fighter->camera.reference);
}

// ChrCam_EndCut stops a running cut but leaves a request standing, and ChrCam_IsCutActive counts
// both, so the request is cleared too. The snap makes the camera jump back instead of gliding out
// of the cut.
static void cancelCut(BtlChar *fighter)
{
    ChrCam_EndCut(fighter);
    BtlChar_ClearFlag(fighter, kFlagCutRequested);
    BtlChar_SetFlag(fighter, kFlagCamSnaps);
}

static CameraMode chooseMode(const BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagCamFrozen))
        return kFrozen;
    // One that was requested after the frame's cuts had begun has to wait.
    const BtlCamCut &cut = fighter->camera.cut;
    // A held cut stays in charge with no frames left, until ChrCam_EndCut clears its flags.
    if (cut.framesLeft > 0 || cut.flags & BtlCamCut::kHolds)
        return kCut;
    if (BtlChar_TestFlag(fighter, kFlagCamFixed) || BtlChar_TestFlag(fighter, kFlagTargetCamFixed))
        return kFixed;
    return BtlChar_TestFlag(fighter, kFlagLockedOn) ? kLockedOn : kFree;
}

static CamPose calcPose(BtlChar *fighter, CameraMode mode)
{
    const BtlCharCamera &camera = fighter->camera;
    switch (mode) {
    // The goal is what was shown last. ChrCam_CalcCut is not called meanwhile, so a running cut
    // does not count down, and the priority that it would raise has to be carried over from the
    // previous frame.
    case kFrozen:
        if (BtlChar_TestPrevFlag(fighter, kFlagCutPriority))
            BtlChar_SetFlag(fighter, kFlagCutPriority);
        return {camera.tracedEye, camera.rotation, camera.lookPoint};
    case kCut:
        return ChrCam_CalcCut(fighter);
    case kFixed:
        return ChrCam_CalcFixed(fighter);
    case kLockedOn:
        return ChrCam_CalcLockOn(fighter);
    default:
        return ChrCam_CalcFree(fighter);
    }
}

// The camera goes the faster, the further it is away.
static Real calcRate(const BtlChar *fighter, const CamPose &pose)
{
    // Measured in the fighter's own heights: 2 heights give 2 * 0.2 + 0.2 = 0.6, and from 4
    // heights on the rate is 1.
    const Real distance = Vec3_Dist(&pose.look, &pose.eye) / BtlCharApi_GetHeight(fighter->objectId);
    return std::min(distance * 0.2_r + 0.2_r, 1.0_r);
}

static Real getRate(BtlChar *fighter, const CamPose &pose)
{
    constexpr Real kStep = Real::fromBits(0x3C5A740C);
    constexpr Real kFixedRates[] = {0.3_r, 0.25_r, 0.2_r};

    Real *rate = &fighter->camera.rate;
    *rate = BtlUtil_ApproachF(*rate, calcRate(fighter, pose), kStep);
    // The last flag set wins, so the lowest rate counts if there are several. The value is stored,
    // and once the flag is gone the rate moves on from there in small steps.
    for (i32 i = 0; i < 3; i++)
        if (BtlChar_TestFlag(fighter, kFlagCamRate30 + i))
            *rate = kFixedRates[i];
    if (TagBattle_IsActorLoading(fighter->actor))
        *rate = 1.0_r;
    return *rate;
}

// Runs before followRotation, so unless the camera snaps it works with the rotation of the
// previous frame.
static void keepBehindHead(BtlChar *fighter)
{
    constexpr Real kGap = 10.0_r;

    BtlCharCamera *camera = &fighter->camera;
    Vec4 head;
    BtlCharApi_GetNodePos(fighter->objectId, kNodeFace, &head);
    const Vec4 forward = {Port_sinf(camera->rotation.y), 0.0_r, Port_cosf(camera->rotation.y), 0.0_r};
    const Real size = BtlCharApi_GetHeight(fighter->objectId) * 0.15_r;
    // How far the eye, with a margin, lies ahead of the head along the level view direction. For a
    // height of 100 and a level view the margin is 15 * 2 + 10 = 40. The eye is pulled back by any
    // excess and is not pushed forward.
    const Real past = Vec3_Dot(&forward, &camera->eye) + size * (Port_cosf(camera->rotation.x) + 1.0_r) -
                      Vec3_Dot(&forward, &head) + kGap;
    if (past > 0.0_r)
        Vec3_ScaleAdd(&camera->eye, &forward, &camera->eye, -past);
}

// A wall has pushed the camera so near that it no longer sees the target.
static void turnToOpponent(const BtlChar *fighter, Vec4 *rotation)
{
    constexpr Real kNear = 50.0_r, kFar = 1000.0_r;

    const BtlCharCamera &camera = fighter->camera;
    Vec4 target;
    BtlOpp_GetTargetPos(fighter, &target);
    const Real yaw = Port_atan2f(target.x - camera.tracedEye.x, target.z - camera.tracedEye.z);
    const Real distance = BtlOpp_GetDistance(fighter);
    // Runs from 1 at a distance of 50 through 0 at 525 to -1 at 1000.
    Real part = 1.0_r;
    if (distance >= kFar)
        part = -1.0_r;
    else if (distance >= kNear)
        part = ((distance - kNear) / (kNear - kFar) + 1.0_r) * 2.0_r - 1.0_r;
    // Eases the part into a share from 1 near to 0 far, with 0.5 in the middle. A hit fraction of
    // 0.4 at a distance of 525 gives 0.6 * 0.5 = 0.3 of the way; a fraction of 1 gives no turn.
    const Real share = (1.0_r - camera.hitFraction) * ((2.0_r * part - part * Port_fabsf(part)) * 0.5_r + 0.5_r);
    if (share > 0.0_r)
        rotation->y = BtlUtil_WrapAngle(rotation->y + share * BtlUtil_WrapAngle(yaw - rotation->y));
}

static void followRotation(BtlCharCamera *camera, const Vec4 &rotation, Real rate, const Vec4 &shake)
{
    const auto follow = [=](Real from, Real to) {
        return BtlUtil_WrapAngle(from + BtlUtil_WrapAngle(to - from) * rate);
    };
    camera->rotation = {follow(camera->rotation.x, rotation.x), follow(camera->rotation.y, rotation.y),
                        follow(camera->rotation.z, rotation.z), 0.0_r};
    // The shake comes after the easing, at full strength. It stays in the stored rotation, from
    // which the next frame eases on.
    Vec3_Add(&camera->rotation, &camera->rotation, &shake);
    BtlUtil_WrapAngles(&camera->rotation, &camera->rotation);
}

// Computes a goal pose for the mode, eases the eye towards it, traces the stage and turns the
// rotation last, because a blocked view may still change the goal rotation.
void ChrCam_Update(BtlChar *fighter)
{
    BtlCharCamera *camera = &fighter->camera;
    if (throwsInTeam(fighter) && ChrCam_IsCutActive(fighter))
        cancelCut(fighter);
    const CameraMode mode = chooseMode(fighter);
    CamPose pose = calcPose(fighter, mode);
    Vec4 offset, turn;
    CamShake_Calc(&camera->shake, &offset, &turn);
    CamShake_Tick(&camera->shake);
    // The offset goes into the goal, so the rate damps it, and before the drawing in, so that a
    // shake is held to the stage's radius too.
    Vec3_Add(&pose.eye, &pose.eye, &offset);
    BtlUtil_DrawIn(&pose.eye, BtlStage_GetRadius());
    BtlUtil_DrawIn(&pose.look, BtlStage_GetRadius());

    // Read after calcPose, since a cut may raise the snap flag while its pose is computed. The
    // previous frame's flag comes from a cut that has ended and whose last pose was still shown.
    const bool snaps = BtlChar_TestFlag(fighter, kFlagCamSnaps) || BtlChar_TestPrevFlag(fighter, kFlagCamSnapsLater);
    const Real rate = snaps ? 1.0_r : getRate(fighter, pose);
    if (snaps) {
        // Without this the next frame would ease from a rate left over from before the jump.
        camera->rate = calcRate(fighter, pose);
        // keepBehindHead reads this rotation before followRotation writes it.
        camera->rotation = pose.rotation;
    }
    Vec4_Lerp(&camera->eye, &pose.eye, &camera->eye, rate);
    camera->lookPoint = pose.look;
    if (mode == kFree || mode == kLockedOn)
        keepBehindHead(fighter);
    // The trace leaves the eye alone and writes its own result, so the next frame eases from the
    // untraced place.
    camera->stageBlocked =
        BtlCam_TraceStage(&camera->tracedEye, &camera->eye, &camera->lookPoint, &camera->hitFraction);
    if (camera->stageBlocked && (mode == kFixed || mode == kLockedOn))
        turnToOpponent(fighter, &pose.rotation);
    followRotation(camera, pose.rotation, rate, turn);
    camera->eye.w = camera->tracedEye.w = camera->lookPoint.w = 1.0_r;
}
