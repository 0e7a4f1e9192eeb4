// Steps in flight, out of a dash or a jump: past an attack, and on into one.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"

namespace {

// Two steps in the air that deflect blasts while they last. One goes ahead in flight and passes
// into the dash; the other belongs to a jump and passes into the airborne action. Both share the
// choice of repeating themselves or following the queue late in the motion, and each has a strike
// of its own that may come earlier. The queue may also be followed early, when an attack has been
// decided.
constexpr i32 kShout = 5;

// Another step, or what is queued; late in the motion.
void decideAgain(BtlChar *fighter)
{
    const Real progress = BtlAnim_GetProgress(fighter);
    // Past 0.4 the step is only queued, and past 0.7 the queue is followed. Asked for at 0.5, it
    // waits until 0.7 unless something else follows the queue sooner. Queueing the current action
    // lets both steps use this code, each repeating itself.
    if (progress > 0.4_r && BtlDecide_Asks(fighter, kAskFlightStep))
        BtlDecide_Queue(fighter, {fighter->action});
    if (progress > 0.7_r)
        BtlDecide_Follow(fighter);
}

void decideToStrike(BtlChar *fighter, i32 strike)
{
    // Requested directly and not queued, so the strike does not wait for the progress that
    // decideAgain demands.
    if (BtlDecide_Asks(fighter, kAskStrike))
        BtlAct_Request(fighter, strike);
}

void stepAhead(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionDash);
    // He moves at the dash's speed from the first update, so passing into kActionDash brings no
    // jump in speed. The pitch rate, kPi * 0.05, is 9 degrees.
    BtlActMove_Steer(fighter, BtlMoveParam_GetTurnRate(fighter, 0), kPitchTargetByStick, kPi * 0.05_r,
                     BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedDash), kAtOnce);
    BtlMove_ApplyGravity(fighter);
    // A held direction, or no lock on the target, keeps this flag off.
    if (BtlChar_TestFlag(fighter, kFlagLockedOn) && !BtlInput_IsHeld(fighter, kDirections))
        BtlChar_SetFlag(fighter, kFlagRunsThrough);
    BtlActMove_LeanToTarget(fighter, 1.0_r);
    BtlChar_SetFlags(fighter, {kFlagCamFollowsFacing, kFlagDeflectsBalls, kFlagDeflectsOthers});
    BtlMove_RequestOrbit(fighter, 50.0_r, 100.0_r);
    BtlChar_SetFxBit(fighter, kFxBodyTrails);
    BtlAct_Swim(fighter);
}

void decideAhead(BtlChar *fighter)
{
    decideAgain(fighter);
    decideToStrike(fighter, kActionFlyingKick);
    // Called on its own line because it must run on each decision; behind the || below it would be
    // skipped whenever the common decisions return true.
    const i32 attacks = BtlDecide_Attack(fighter, kMayFireDashing);
    if (BtlDecide_Common(fighter, kMayCollapse | kMayTire) || attacks)
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_FlightStepHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 251;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kMotion, kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlChar_PlayVoice(fighter, kShout);
    } else if (phase == kActUpdate) {
        stepAhead(fighter);
    } else if (phase == kActDecide) {
        decideAhead(fighter);
    }
}

static void decideInJump(BtlChar *fighter)
{
    decideAgain(fighter);
    decideToStrike(fighter, kActionLiftStrike);
    // In the jump only the two downward blasts are offered, and without the common decisions of
    // the step ahead.
    if (BtlDecide_Attack(fighter, kMayDownKiBlast | kMayDownChargedKiBlast))
        BtlDecide_Follow(fighter);
    // Touching the ground ends the step at any point of its motion.
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlAct_Request(fighter, kActionNeutral);
}

void BtlAct_FlightStepUpHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 252;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kMotion, kBlend);
        // The step ahead raises this flag for the dash that follows; here it is cleared, since he
        // goes on in a jump.
        BtlChar_ClearFlag(fighter, kFlagFlying);
        BtlChar_PlayVoice(fighter, kShout);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionAirborne);
        BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirKeep, 0.0_r, kTenKmh);
        BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagDeflectsBalls, kFlagDeflectsOthers});
        BtlAct_Swim(fighter);
    } else if (phase == kActDecide) {
        decideInJump(fighter);
    }
}
