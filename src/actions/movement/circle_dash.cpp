// The dash around the target, to his far side.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "core/math/library.h"

namespace {

// Of the action's work. The goal is where the target lies when the dash is over, seen from the fighter.
enum Word { kSide, kHasArrived, kGoalYaw = 6 };

void begin(BtlChar *fighter)
{
    constexpr i32 kShout = 5;

    BtlAnim_Play(fighter, kDashStartsLow, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_PlayVoice(fighter, kShout);
    BtlChar_SetFxBit(fighter, kFxShock);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    // Fixed on entry, so he keeps going round the same way even if the target turns. An angle of
    // exactly 0 gives side 0.
    fighter->actionLocals[kSide] = BtlOpp_GetYawFromItsFacing(fighter) > 0.0_r;
    // Half a turn from where he faces now: if he faces 0, he is done when the target lies at kPi,
    // that is, when he has come round to the other side and would look back at it.
    fighter->actionReals[kGoalYaw] = BtlUtil_WrapAngle(fighter->pose.rotation.y + kPi);
}

void showStart(BtlChar *fighter)
{
    constexpr i32 kCut = 4;

    BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
    BtlChar_Vibrate(fighter, 1.0_r, 0.3_r);
    ChrCam_RequestCut(fighter, kSharedCut, kCut);
}

void circle(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    // Only on the first frame of the flight, so the sound, the shaking and the cut come once,
    // though the motion loops.
    if (BtlAnim_IsNew(fighter))
        showStart(fighter);
    // Or-ed in, so that an arrival is kept once it has been reported. decideInCircle ends the
    // flight by it, and update turns him to the target by it afterwards.
    fighter->actionLocals[kHasArrived] |= BtlMove_CircleOpponent(
        fighter, fighter->actionLocals[kSide], BtlOpp_GetSeenAction(fighter) == kActionBlowAway,
        fighter->actionReals[kGoalYaw], BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedCircleDash));
    BtlDash_Ram(fighter);
    BtlChar_SetFlag(fighter, kFlagBlowClashes);
}

void update(BtlChar *fighter)
{
    // The full lean holds during start and flight. In the end motion it shrinks with the progress,
    // so that he is level again when kActionNeutral follows.
    Real lean = 1.0_r;
    if (fighter->animation == kDashFlies) {
        circle(fighter);
    } else {
        if (fighter->animation == kDashEnds) {
            BtlAnim_SetDuration(fighter, 0.3_r);
            BtlAct_PlayThen(fighter, kActionNeutral);
            lean = 1.0_r - BtlAnim_GetProgress(fighter);
        } else {
            BtlAnim_AdvanceThen(fighter, 0, kDashFlies, kBlend);
        }
        // Only if he got round does he turn to the target; a dash that was broken off keeps its
        // yaw.
        BtlAct_Move(fighter, fighter->actionLocals[kHasArrived] ? kYawTarget : kYawKeep, kPitchKeep, kDirKeep, 0.0_r,
                    kTenKmh);
    }
    BtlMove_SetLeanX(fighter, lean * fighter->pose.headingPitch);
    BtlChar_SetFlag(fighter, kFlagChains);
}

void stop(BtlChar *fighter)
{
    fighter->pose.forwardSpeed = 0.0_r;
    BtlAnim_Request(fighter, kDashEnds, kBlend);
}

void decideInCircle(BtlChar *fighter)
{
    constexpr i32 kMostSlowFrames = 4;

    // All three are worked out before the choice, so the ki for this frame is spent even if he
    // arrives in it.
    const bool hasArrived = fighter->actionLocals[kHasArrived];
    const bool isStalled = BtlDash_IsStalled(fighter, Unit_Speed(100.0_r), kMostSlowFrames);
    const bool isTired = BtlDash_SpendKi(fighter, BtlMoveParams::kCostCircleDash);
    // Arriving, stalling or running into the target stops him dead. Out of ki or without a lock he
    // glides into the end motion instead, at a fifth of his speed if he is tired. When both cases
    // hold, the dead stop wins.
    if (hasArrived || isStalled || BtlMove_IsBlockedByOpponent(fighter)) {
        stop(fighter);
    } else if (isTired || !BtlChar_TestFlag(fighter, kFlagLockedOn)) {
        if (isTired)
            fighter->pose.forwardSpeed *= 0.2_r;
        BtlAnim_Request(fighter, kDashEnds, kBlend);
    }
}

bool isBehindTarget(const BtlChar *fighter)
{
    // How far the target still is from the goal. In flight 45 degrees to either side will do, in
    // the end motion 90: at 60 degrees off he may strike only once the dash is ending. The target
    // must be close in any case.
    const Real left = BtlUtil_WrapAngle(BtlOpp_GetYaw(fighter) - fighter->actionReals[kGoalYaw]);
    return BtlChar_TestFlag(fighter, kFlagTargetClose) &&
           Port_fabsf(left) <= (fighter->animation == kDashEnds ? kHalfPi : kPi / 4.0_r);
}

void decide(BtlChar *fighter)
{
    if (fighter->animation == kDashFlies)
        decideInCircle(fighter);
    else if (fighter->animation == kDashStartsLow && BtlMove_IsBlockedByOpponent(fighter))
        stop(fighter);
    if (!isBehindTarget(fighter))
        return;
    // Queued directly and not by BtlStrike_Offer, which would write its cancel point over the
    // goal, as kCancelAt is also word 6.
    if (BtlDecide_QueueAttack(fighter, kActionAfterCircleDash))
        BtlDecide_Follow(fighter);
    // Tried even when the attack above was accepted.
    if (BtlDecide_Attack(fighter, kMayDashStrike))
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_CircleDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}
