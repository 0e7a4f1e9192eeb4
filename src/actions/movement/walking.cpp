// Running, and walking around a target who is near.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"

namespace {

// One who can't fly and is held in the air neither runs nor walks.
void changeGround(BtlChar *fighter, i32 usualMotion)
{
    const bool isInWater = BtlChar_TestFlag(fighter, kFlagInWater);
    // Out of the hanging motion only water leads back here, with the motion that the caller names.
    if (fighter->animation == kHangsInAir) {
        if (isInWater)
            BtlAnim_Request(fighter, usualMotion, kBlend);
    } else if (!isInWater && !BtlChar_TestFlag(fighter, kFlagGrounded) && !BtlParam_CanFly(fighter)) {
        // Takes all three: he is out of the water, off the ground and unable to fly.
        BtlAnim_Request(fighter, kHangsInAir, kBlend);
    }
}

void touchDown(BtlChar *fighter)
{
    // Clears the flag only where he touches the ground. walk() calls this first, so that its
    // direction already goes by the new state.
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_ClearFlag(fighter, kFlagFlying);
}

void begin(BtlChar *fighter, i32 usualMotion)
{
    // Settles the motion for the start only; changeGround watches over it in the updates.
    BtlAnim_Play(fighter, BtlActMove_HangsInAir(fighter) ? kHangsInAir : usualMotion, kBlend);
}

} // namespace

namespace {

constexpr i32 kStartsToRun = 2, kRuns = 3;

void playRun(BtlChar *fighter)
{
    // The sine makes a lean between -1 and 1 of the angle to the camera: 0 when he runs straight
    // away from it or towards it, strongest when he runs across.
    const Real side = Port_sinf(BtlAct_GetRotYRelCam(fighter));
    if (fighter->animation == kStartsToRun) {
        BtlAnim_AdvanceThen(fighter, 0, kRuns, 0.0_r);
        BtlActMove_LeanAside(fighter, side, 6, 4);
        return;
    }
    BtlAnim_AdvanceLoop(fighter, 0);
    // The hanging motion loops here too, but gets no lean.
    if (fighter->animation == kRuns)
        BtlActMove_LeanAside(fighter, side, 7, 5);
}

void run(BtlChar *fighter)
{
    playRun(fighter);
    // Pitch follows the target only if he both flies and is locked on; otherwise he runs level.
    const bool aims = BtlChar_TestFlag(fighter, kFlagFlying) && BtlChar_TestFlag(fighter, kFlagLockedOn);
    BtlAct_Move(fighter, kYawStick, aims ? kPitchTargetByStick : kPitchLevel, kDirAheadPitched,
                BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedRun), kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagBobs});
    BtlMove_RequestOrbit(fighter, 20.0_r, 50.0_r);
    BtlChar_SetLookEnabled(fighter, 1);
    touchDown(fighter);
    BtlActMove_ShowDanger(fighter);
    // Names the loop and not the start, so one who comes out of hanging into water runs at once.
    changeGround(fighter, kRuns);
}

void decideInRun(BtlChar *fighter)
{
    // Letting go of the stick ends the run. The questions below are still asked in that frame.
    if (!BtlDecide_Asks(fighter, kAskMove))
        BtlAct_Request(fighter, kActionNeutral);
    BtlDecide_Main(fighter, kMayMoveOn | kMayGuard | kMayTechnique | kMaySkill | kMayReflect | kMayVanishDash);
    BtlDecide_Attack(fighter,
                     kMayRush | kMaySmash | kMayKiBlast | kMayChargedKiBlast | kMayCounterStance | kMayFinish4);
    BtlDecide_Common(fighter, kMayAllCommon);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_MoveHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kSplash = 56;

    if (phase == kActEnter) {
        begin(fighter, kStartsToRun);
        // Heard only when the run begins in water, not when he gets into it on the way.
        if (BtlChar_TestFlag(fighter, kFlagInWater))
            BtlCharSnd_PlayCommon(fighter, kSplash);
    } else if (phase == kActUpdate) {
        run(fighter);
    } else if (phase == kActDecide) {
        decideInRun(fighter);
    }
}

namespace {

constexpr i32 kWalksAhead = 8, kWalksBack = 9;

// How far he walks to the side, from -1 to 1: the sixth word of the action's work.
Real &side(BtlChar *fighter)
{
    return fighter->actionReals[6];
}

i32 walkMotion(const BtlChar *fighter)
{
    // Below 0 means ahead. A stick at exactly 0 gives the walk back.
    return BtlInput_GetStickY(fighter) < 0.0_r ? kWalksAhead : kWalksBack;
}

void beginWalk(BtlChar *fighter)
{
    begin(fighter, walkMotion(fighter));
    // The direction has to be set first, because the next line reads it. The lean then starts at
    // its full value instead of swinging in from 0.
    BtlMove_SetDirection(fighter, kDirStick);
    side(fighter) = Port_sinf(BtlAct_GetVelDirRelCam(fighter));
}

void turnWalk(BtlChar *fighter)
{
    // The bits are about 0.2667, or 8/30. A change from one side to the other, from -1 to 1,
    // therefore takes eight updates.
    constexpr Real kStep = Real::fromBits(0x3E888888); // 8 a second

    const Real angle = BtlAct_GetVelDirRelCam(fighter);
    // Less than a quarter turn from the camera's direction is ahead; exactly 90 degrees already
    // counts as back.
    const i32 motion = Port_fabsf(angle) < kHalfPi ? kWalksAhead : kWalksBack;
    if (fighter->animation != motion)
        BtlAnim_RequestKeep(fighter, motion, kBlend);
    // The lean approaches its goal by steps, so a sudden turn of the stick doesn't make the body
    // jump.
    side(fighter) = BtlUtil_ApproachF(side(fighter), Port_sinf(angle), kStep);
    BtlActMove_LeanAside(fighter, side(fighter), 11, 10);
}

void walk(BtlChar *fighter)
{
    constexpr Real kNear = 30.0_r;

    touchDown(fighter);
    // turnWalk would request a walking motion and so end the hanging, which is left to
    // changeGround.
    if (fighter->animation != kHangsInAir)
        turnWalk(fighter);
    BtlAnim_AdvanceLoop(fighter, 0);
    // The speed also depends on the approach to the target, with 30 as the measure of near.
    const Real speed =
        BtlAct_ScaleSpeedByApproach(fighter, BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedWalk), kNear);
    const bool flies = BtlChar_TestFlag(fighter, kFlagFlying);
    // He faces the target while the stick gives the direction, which is what makes this a walk
    // around him. Only one who flies moves along a pitched direction.
    BtlAct_Move(fighter, kYawTarget, kPitchTargetByStick, flies ? kDirStickPitched : kDirStick, speed, kTenKmh);
    BtlChar_SetFlag(fighter, kFlagBobs);
    BtlChar_SetLookEnabled(fighter, 1);
    BtlMove_RequestOrbit(fighter, 10.0_r, 20.0_r);
    BtlActMove_ShowDanger(fighter);
    changeGround(fighter, walkMotion(fighter));
}

void decideInWalk(BtlChar *fighter)
{
    if (BtlDecide_Asks(fighter, kAskStand))
        BtlAct_Request(fighter, kActionNeutral);
    // The mask takes the far dash out of the usual moves, which a run offers whole. In its place
    // come the steps near a target and vanishing behind him.
    BtlDecide_Main(fighter, (kMayMoveOn & ~kMayDashFar) | kMayStepNear | kMayStepInNear | kMayVanishBehind | kMayGuard |
                                kMayTechnique | kMaySkill | kMayReflect | kMayVanishDash);
    BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayKiBlast | kMayChargedKiBlast | kMayGrabNear |
                                  kMayDashGrabNear | kMayCounterStance | kMayFinish4);
    BtlDecide_Common(fighter, kMayAllCommon);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_CloseMoveHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return beginWalk(fighter);
    case kActUpdate:
        return walk(fighter);
    case kActDecide:
        return decideInWalk(fighter);
    case kActLeave:
        // He has been facing the target and not his way, so when he goes airborne he is turned to
        // the stick first.
        if (fighter->requestedAction == kActionAirborne)
            BtlActMove_TurnToStick(fighter);
    }
}
