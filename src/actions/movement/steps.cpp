// Short steps beside a target, and the long one towards him.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "core/math/library.h"

namespace {

// Steps back and to the sides share one handler, and the two steps in share another. For the first
// kind the action's distance from kActionStepBack picks motion and direction, so those three
// actions must stay next to each other in the order of the tables. The update phase moves him
// during the middle of the motion and notes its end in actionLocals[1]. The decide phase reads
// that word and lets queued actions cut the step short once its progress passes a limit.
constexpr i32 kStepsBack = 28, kInAir = 12; // a motion, and how much further its form in the air is

// Returned by reference because step() writes this word and decideInStep() reads it.
i32 &isOver(BtlChar *fighter)
{
    return fighter->actionLocals[1];
}

bool stepsBack(const BtlChar *fighter)
{
    return fighter->action == kActionStepBack;
}

void beginStep(BtlChar *fighter)
{
    constexpr Real kNearGround = 5.0_r;
    constexpr i32 kStageSound = 1, kShout = 9, kSideShout = 8;
    const Real angles[] = {kPi, -kHalfPi, kHalfPi}; // from the direction to the target

    // Cleared before the flag is read below, so a low hover gets the motions and sounds of the
    // ground.
    if (BtlAct_GetHeight(fighter) < kNearGround)
        BtlChar_ClearFlag(fighter, kFlagFlying);
    const bool flies = BtlChar_TestFlag(fighter, kFlagFlying);
    // Runs from 0 to 2. For 1 the motion is 28 + 1 = 29, or 41 in the air, and the direction lies
    // a quarter turn to the negative side of the target's.
    const i32 way = fighter->action - kActionStepBack;
    BtlAnim_Play(fighter, kStepsBack + way + (flies ? kInAir : 0), kBlend);
    const Real yaw = BtlOpp_GetYaw(fighter) + angles[way];
    fighter->pose.direction = {Port_sinf(yaw), 0.0_r, Port_cosf(yaw), 0.0_r};
    // The step back has the hop sound on the ground too; steps to the side have it only in the
    // air.
    if (flies || stepsBack(fighter))
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
    else
        BtlCharSnd_PlayStage(fighter, kStageSound);
    BtlChar_PlayVoice(fighter, stepsBack(fighter) ? kShout : kSideShout);
}

// A step to the side doesn't carry him further than a quarter of the way around his target.
Real stepSpeed(const BtlChar *fighter)
{
    if (stepsBack(fighter))
        return BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedStepBack);
    // Length divided by step gives the frames of the whole motion, and he moves during half of it:
    // 40 frames leave 20 for the way. The half matches the window from 0.1 to 0.6 in step(), so
    // change both together.
    const Real frames = BtlAnim_GetLength(fighter) / BtlAnim_GetStep(fighter) * 0.5_r;
    return BtlAct_ScaleSpeedByDist(fighter, BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedStepAside), kHalfPi,
                                   frames);
}

void step(BtlChar *fighter)
{
    // Taken before the motion advances, so the window for moving goes by the old progress, while
    // the test for passing through fighters goes by the new.
    const Real progress = BtlAnim_GetProgress(fighter);
    // Once set, the word stays set until the decide phase sees it.
    isOver(fighter) |= BtlAnim_Advance(fighter, 0);
    if (BtlAnim_GetProgress(fighter) < 0.2_r)
        BtlChar_SetFlag(fighter, kFlagIgnoresFighters);
    const bool moves = progress > 0.1_r && progress < 0.6_r;
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirLevel, moves ? stepSpeed(fighter) : 0.0_r, kTenKmh);
    BtlChar_SetFlag(fighter, kFlagRushContinues);
    BtlAct_Swim(fighter);
    BtlActMove_ShowDanger(fighter);
    BtlMove_RequestOrbit(fighter, 5.0_r, 10.0_r);
}

void decideInStep(BtlChar *fighter)
{
    if (isOver(fighter)) {
        BtlAct_Request(fighter, kActionNeutral);
        // Dashing on is offered only while down is held at the end of the step.
        BtlDecide_Main(fighter, BtlInput_IsHeld(fighter, kDown) ? kMayMove | kMayDash : kMayMove);
        BtlDecide_Follow(fighter);
    }
    const Real progress = BtlAnim_GetProgress(fighter);
    // Nothing is asked for once something is queued, so the first choice after 0.4 stands.
    if (!BtlAct_HasQueued(fighter) && progress > 0.4_r) {
        BtlDecide_Main(fighter, kMayStep | kMayStepIn);
        BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayGrab);
    }
    // This compares the motion, not the action: a step back on the ground (28) has its own limit,
    // while one in the air (40) shares that of the side steps.
    const Real mayFollow =
        fighter->animation == kStepsBack ? BtlParam_GetBackStepCancel(fighter) : BtlParam_GetStepCancel(fighter);
    if (progress > mayFollow)
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_StepHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginStep(fighter);
    else if (phase == kActUpdate)
        step(fighter);
    else if (phase == kActDecide)
        decideInStep(fighter);
}

namespace {

void beginStepIn(BtlChar *fighter)
{
    constexpr i32 kStepsIn = 27;

    BtlAnim_Play(fighter, kStepsIn, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonHop);
}

void stepIn(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionNeutral);
    const Real progress = BtlAnim_GetProgress(fighter);
    // He passes through fighters up to 0.3, keeps full speed up to 0.7 and brakes for the rest,
    // turning to the target throughout.
    if (progress < 0.3_r)
        BtlChar_SetFlag(fighter, kFlagIgnoresFighters);
    if (progress < 0.7_r)
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched,
                    BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedStepIn), kAtOnce);
    else
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, 0.0_r, kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagRushContinues, kFlagCamNoDrift});
    BtlAct_Swim(fighter);
    BtlActMove_ShowDanger(fighter);
}

// The second of the two steps leads into other attacks.
void decideInSecondStepIn(BtlChar *fighter)
{
    // Asked in the order third, first, second, and the loop doesn't stop at one that was queued.
    constexpr i32 kStrikes[] = {kActionAfterStepIn + 2, kActionAfterStepIn, kActionAfterStepIn + 1};

    BtlDecide_Attack(fighter, kMayRushFinishUp | kMayRushFinishDown | kMayFinish3);
    for (const i32 strike : kStrikes)
        BtlDecide_QueueAttack(fighter, strike);
    if (BtlAnim_GetProgress(fighter) > 0.3_r)
        BtlDecide_Follow(fighter);
}

void decideInStepIn(BtlChar *fighter)
{
    BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayStepCounterStance | kMayFinish0 | kMayFinish1 | kMayFinish2);
    // A first step has to be half over before an attack follows; the second one needs only 0.3.
    if (BtlAnim_GetProgress(fighter) > 0.5_r)
        BtlDecide_Follow(fighter);
    // A grab doesn't wait for the half and may follow at once.
    if (BtlDecide_Attack(fighter, kMayGrabNear))
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_StepInHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginStepIn(fighter);
    else if (phase == kActUpdate)
        stepIn(fighter);
    else if (phase == kActDecide)
        fighter->action == kActionStepIn ? decideInStepIn(fighter) : decideInSecondStepIn(fighter);
}
