// Throws that end in the ground: the thrower carries his victim down, or drags him.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "actions/super/throws.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "stages/stage.h"
#include "sys/math/vector.h"

// Plays two throws that go down to the ground, each as a pair of actions, one for the thrower and
// one for the victim. The two sides run on their own: each moves at the same fixed speed and looks
// at the action in which it sees the other, so when one drops out the other ends his part too. In
// the slam both pass through motions of grabbing, carrying and landing, and the thrower also has
// limits of time and water. In the drag the victim is placed at the dragger's feet in each frame,
// until he touches the ground or a floor limit frees him.
constexpr Real kCarrySpeed = Real::fromBits(0x415E38E2); // 150 km/h

// Some stages have a floor that breaks, and below it another limit.
static bool meetsHeldFloor(const BtlChar *fighter)
{
    // Both conditions are needed: the flag counts only on ring stages.
    return BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor);
}

// The slam.
namespace {

// The thrower's motions run 150, 153, 152. The first goes over into the second by itself, but the
// carrying loops until decideSlam ends it.
constexpr i32 kGrabs = 150, kLandsSafely = 152, kCarries = 153;
constexpr i32 kCut = 7, kShout = 7;

void beginSlam(BtlChar *fighter)
{
    BtlActThrow_Play(fighter, kGrabs);
    BtlActThrow_SetupDamage(fighter, 1);
    BtlChar_PlayVoice(fighter, kShout);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    ChrCam_RequestCut(fighter, kOwnCut, kCut);
}

void carry(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    // The sound, the shout, the next cut and the stronger jolt belong to the first frame of the
    // carrying. After that a weaker vibration is renewed each frame.
    if (BtlAnim_IsNew(fighter)) {
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
        BtlChar_PlayVoice(fighter, kShout);
        ChrCam_RequestCut(fighter, kOwnCut, kCut + 1);
        BtlChar_Vibrate(fighter, 0.8_r, 0.3_r);
    } else {
        BtlChar_Vibrate(fighter, 0.7_r, 0.1_r);
    }
    BtlChar_SetFlag(fighter, kFlagHolds);
    BtlChar_SetFxBit(fighter, kFxPowerUp);
}

void updateSlam(BtlChar *fighter)
{
    constexpr Real kFallsFrom = 0.9_r; // progress

    // The motion is read once, before it is advanced, so the whole update follows one motion even
    // if the grab goes over into the carrying here.
    const i32 motion = fighter->animation;
    bool falls = false;
    if (motion == kGrabs) {
        BtlAnim_AdvanceThen(fighter, 0, kCarries, 0.0_r);
        BtlChar_SetFlag(fighter, kFlagHolds);
        // The fall begins in the last tenth of the grab, so he is already gaining speed when the
        // carrying starts.
        falls = BtlAnim_GetProgress(fighter) > kFallsFrom;
    } else if (motion == kCarries) {
        carry(fighter);
        falls = true;
    } else if (motion == kLandsSafely) {
        BtlAct_PlayThen(fighter, kActionNeutral);
    }
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    // The thrower approaches the carrying speed by steps, while the victim takes it at once when
    // his own carrying begins.
    if (falls)
        BtlMove_MoveVertical(fighter, kCarrySpeed, kTenKmh);
    else
        BtlMove_BrakeVertical(fighter);
    BtlActThrow_Protect(fighter);
}

bool isNearWater(const BtlChar *fighter)
{
    Real level;
    // Applies only to fighters with kKeepsDry and on stages that have water. The level is read
    // only after the call has succeeded.
    if (!(BtlParam_GetFlags(fighter) & BtlParamBlock::kKeepsDry) || !BtlStage_GetWaterLevel(&level))
        return false;
    // As y grows downwards, the difference is his height above the water. With a body height of 2
    // the limit is 6: 5 above the surface is near, 7 is not. Below the surface the difference is
    // negative, so that counts as near too.
    return level - fighter->pose.position.y < BtlCharApi_GetHeight(fighter->objectId) * 3.0_r;
}

void decideSlam(BtlChar *fighter)
{
    constexpr i32 kShortest = 10, kLongest = 90;

    if (fighter->animation != kCarries)
        return;
    // Only frames of the carrying are counted, since the function returns early in the other
    // motions.
    const i32 frame = ++fighter->actionLocals[kSuperFrames];
    // Besides the ground and the two floor limits, the victim's leaving kActionSlamThrown ends the
    // carrying, so the thrower does not go on falling alone.
    const bool hasLanded = BtlChar_TestFlag(fighter, kFlagGrounded) || BtlChar_TestFlag(fighter, kFlagAtFloorLimit) ||
                           meetsHeldFloor(fighter) || BtlOpp_GetSeenAction(fighter) != kActionSlamThrown;
    // Water is heeded from frame 11 on, so a slam begun close to it still shows a short fall.
    // Frame 91 ends the carrying in any case.
    if (!hasLanded && frame <= kLongest && !(frame > kShortest && isNearWater(fighter)))
        return;
    BtlAnim_Request(fighter, kLandsSafely, 0.0_r);
    // The speed is cleared so that the fall does not run on into the landing motion.
    fighter->pose.verticalSpeed = 0.0_r;
}

} // namespace

void BtlAct_SlamThrow(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginSlam(fighter);
    else if (phase == kActUpdate)
        updateSlam(fighter);
    else if (phase == kActDecide)
        decideSlam(fighter);
}

// Its victim.
namespace {

// These are the counterparts of the thrower's motions. The crash at 155 is requested by
// decideCarried, and its end sets kSuperDone.
constexpr i32 kIsGrabbed = 151, kIsCarried = 154, kCrashes = 155;

void beginSlammed(BtlChar *fighter)
{
    BtlActThrow_Play(fighter, kIsGrabbed);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlActThrow_TurnByRootYaw(fighter);
}

void updateSlammed(BtlChar *fighter)
{
    const i32 motion = fighter->animation;
    if (motion == kIsGrabbed) {
        BtlAnim_AdvanceThen(fighter, 0, kIsCarried, 0.0_r);
        BtlChar_SetFlag(fighter, kFlagHeldByGrab);
    } else if (motion == kIsCarried) {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlChar_SetFlags(fighter, {kFlagHeldByGrab, kFlagImpactBreaksStage});
    } else if (BtlAnim_Advance(fighter, 0)) {
        fighter->actionLocals[kSuperDone] = 1;
    }
    BtlMove_Step(fighter, kYawOfTarget, kPitchKeep, kDirAheadPitched, 0.0_r, kTenKmh);
    // Until he is carried he falls by gravity. Then he takes the thrower's speed at once, so that
    // they go down together.
    if (motion == kIsCarried)
        BtlMove_MoveVertical(fighter, kCarrySpeed, kAtOnce);
    else
        BtlMove_ApplyGravity(fighter);
    BtlActThrow_Suffer(fighter);
    BtlChar_SetFlag(fighter, kFlagHurtLook);
}

void decideCarried(BtlChar *fighter)
{
    // At a floor limit, or when the thrower has stopped the slam, there is no crash to play and he
    // recovers instead.
    if (BtlChar_TestFlag(fighter, kFlagAtFloorLimit) || meetsHeldFloor(fighter) ||
        BtlOpp_GetSeenAction(fighter) != kActionSlamThrow)
        BtlAct_Request(fighter, kActionQuickRecovery);
    // Contact with the ground counts as the crash only if he was not moved in the same frame.
    if (BtlChar_TestFlag(fighter, kFlagWasMoved) || !BtlChar_TestFlag(fighter, kFlagGrounded))
        return;
    BtlAnim_Request(fighter, kCrashes, 0.0_r);
    // The flag is set on the thrower, whose damage is to be completed at the impact.
    BtlChar_SetFlag(BtlOpp_Get(fighter), kFlagTakeRestOfDamage);
}

void decideSlammed(BtlChar *fighter)
{
    if (fighter->animation == kIsCarried)
        decideCarried(fighter);
    if (!fighter->actionLocals[kSuperDone])
        return;
    // The side on which he was hit decides how he lies. The flag is set before the next action is
    // requested.
    if (fighter->reactBackSide)
        BtlChar_SetFlag(fighter, kFlagFallsOnFace);
    BtlAct_ShakeNear(fighter, 3.0_r, 0.4_r, 0.8_r, 0.2_r);
    BtlAct_Request(fighter, kActionSlammedDown);
}

} // namespace

void BtlAct_SlamThrown(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginSlammed(fighter);
    else if (phase == kActUpdate)
        updateSlammed(fighter);
    else if (phase == kActDecide)
        decideSlammed(fighter);
    else
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
}

// The drag.
namespace {

constexpr Real kDragSpeed = Real::fromBits(0x419425EC); // 200 km/h
// The thrower loops 407 while dragging, then plays 408 and 40, and returns to neutral from there.
constexpr i32 kDrags = 407, kLetsGo = 408, kStepsBack = 40;

void beginDrag(BtlChar *fighter)
{
    constexpr i32 kFromLeft = 24;

    // The wrapped difference tells on which side the camera stands. Camera 3.0 and heading -3.0
    // give 6.0, which wraps to about -0.28 and picks cut 24; unwrapped, it would pick 25. Zero
    // also gives 25.
    const Real side = BtlUtil_WrapAngle(fighter->camera.rotation.y - fighter->pose.headingYaw);
    BtlAnim_Play(fighter, kDrags, 0.0_r);
    ChrCam_RequestCut(fighter, kSharedCut, side < 0.0_r ? kFromLeft : kFromLeft + 1);
}

void updateDrag(BtlChar *fighter)
{
    constexpr Real kMovesUntil = 0.6_r;

    const i32 motion = fighter->animation;
    Real speed = 0.0_r, lean = 0.0_r;
    if (motion == kDrags) {
        BtlAnim_AdvanceLoop(fighter, 0);
        lean = -kHalfPi;
    } else if (motion == kLetsGo) {
        BtlAnim_AdvanceThen(fighter, 0, kStepsBack, kBlend);
        // He straightens up as the motion goes on: at progress 0.25 the lean is three quarters of
        // a right angle, about -1.18, and at the end it is 0.
        lean = (1.0_r - BtlAnim_GetProgress(fighter)) * -kHalfPi;
    } else {
        BtlAct_PlayThen(fighter, kActionNeutral);
        // He steps back only in the first 0.6 of the motion and comes to rest in what remains.
        if (BtlAnim_GetProgress(fighter) < kMovesUntil)
            speed = BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedStepBack);
    }
    // Outside the dragging the fall is set to zero at once, so he does not slide on downwards when
    // he lets go.
    BtlMove_MoveVertical(fighter, motion == kDrags ? kDragSpeed : 0.0_r, kAtOnce);
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirBack, speed, kTenKmh);
    BtlActThrow_Protect(fighter);
    BtlMove_SetLeanX(fighter, lean);
    if (ChrCam_IsCutActive(fighter))
        BtlChar_SetFlag(fighter, kFlagCutPriority);
}

void decideDrag(BtlChar *fighter)
{
    // In frame 0 the victim may not be seen in his action yet, so that frame is not judged. From
    // frame 1 on, his leaving kActionDraggedDown for whatever reason makes the dragger let go.
    if (fighter->animation != kDrags || fighter->actionFrame < 1 || BtlOpp_GetSeenAction(fighter) == kActionDraggedDown)
        return;
    BtlAnim_Request(fighter, kLetsGo, 0.0_r);
    ChrCam_EndCut(fighter);
}

} // namespace

void BtlAct_DragDown(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginDrag(fighter);
    else if (phase == kActUpdate)
        updateDrag(fighter);
    else if (phase == kActDecide)
        decideDrag(fighter);
}

// Its victim.
namespace {

void beginDragged(BtlChar *fighter)
{
    constexpr i32 kOnBack = 195, kOnFace = 196;
    const Real kFlat = Unit_Radians(10.0_r);

    // After being blown away, his pitch decides: 5 degrees puts him on his face with motion 196,
    // 20 degrees on his back with 195. After other actions the motion he was in decides.
    const bool liesOnFace = fighter->prevAction == kActionBlowAway ? fighter->pose.headingPitch < kFlat
                                                                   : BtlAct_IsAirMotion(fighter, 0) != 0;
    BtlAnim_Play(fighter, liesOnFace ? kOnFace : kOnBack, 0.0_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
}

// His back is at the dragger's feet.
void followDragger(BtlChar *fighter)
{
    constexpr i32 kRoot = 0, kHeld = 16;
    constexpr Real kDown = 0.3_r; // of the dragger's height

    Vec4 place, movement, root, held;
    BtlOpp_GetTargetPos(fighter, &place);
    BtlOpp_GetLastMove(fighter, &movement);
    BtlCharApi_GetNodePos(fighter->objectId, kRoot, &root);
    BtlCharApi_GetNodePos(fighter->objectId, kHeld, &held);
    // The dragger's last movement is added so that the victim keeps up with him at this speed and
    // does not trail a frame behind.
    Vec3_Add(&place, &place, &movement);
    place.y += kDown * BtlOpp_GetHeight(fighter);
    // The offset from the held node to the root puts that node, not the root, at the wanted place.
    // If the root is at y -10 and the node at -11, the offset is 1: for a place at -20 he is set
    // to -19, and the node comes to -20.
    Vec3_Sub(&root, &root, &held);
    Vec3_Add(&place, &place, &root);
    fighter->pose.position = {place.x, place.y, place.z, fighter->pose.position.w};
}

void updateDragged(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
    BtlMove_MoveVertical(fighter, kDragSpeed, kAtOnce);
    // Frame 0 always places him, even if the dragger is not seen in his action yet. Once the
    // dragger has let go, he falls on by his own speed.
    if (fighter->actionFrame == 0 || BtlOpp_GetSeenAction(fighter) == kActionDragDown)
        followDragger(fighter);
    BtlActThrow_Suffer(fighter);
    BtlChar_SetFlags(fighter, {kFlagImpactBreaksStage, kFlagHurtLook});
    // The two poses lean in opposite directions, so the sign follows the motion.
    BtlMove_SetLeanX(fighter, BtlAct_IsAirMotion(fighter, 0) ? -kHalfPi : kHalfPi);
}

void decideDragged(BtlChar *fighter)
{
    constexpr i32 kDamage = 500;

    if (BtlChar_TestFlag(fighter, kFlagTouchesStage) || BtlChar_TestFlag(fighter, kFlagGrounded)) {
        BtlAct_Request(fighter, kActionSlammedDown);
        BtlMember_Damage(fighter, kDamage, 0);
        BtlAct_ShakeNear(fighter, 5.0_r, 0.5_r, 0.8_r, 0.2_r);
    }
    // This is read after the damage above, so a victim killed by those 500 falls instead of
    // recovering.
    const i32 freed = BtlChar_IsDead(fighter) ? kActionFall : kActionQuickRecovery; // the landing may have killed him
    // The limits are tested after the landing, so if both hold in one frame, the request for the
    // limit comes later than the one for kActionSlammedDown.
    if (BtlChar_TestFlag(fighter, kFlagAtFloorLimit))
        BtlAct_Request(fighter, kActionQuickRecovery);
    if (BtlChar_TestFlag(fighter, kFlagTargetAtFloorLimit))
        BtlAct_Request(fighter, freed);
    if (meetsHeldFloor(fighter))
        BtlAct_Request(fighter, kActionQuickRecovery);
    if (BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagTargetHeldAtFloor))
        BtlAct_Request(fighter, freed);
}

} // namespace

void BtlAct_DraggedDown(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginDragged(fighter);
    else if (phase == kActUpdate)
        updateDragged(fighter);
    else if (phase == kActDecide)
        decideDragged(fighter);
}
