// The dash that the stick steers through the whole battlefield, also up and down.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"

namespace {

enum Word { kWantsTarget, kDashesAgain }; // of the action's work; what he does after the turn

void begin(BtlChar *fighter)
{
    const i32 previous = BtlAct_GetPrev(fighter);
    const bool goesOn = previous == kActionHomingDash || previous == kActionFreeDash;
    // The recover window comes first, even for someone who was dashing already. Otherwise a dash
    // out of a dash starts in full flight, and any other one begins with the low start, in which
    // he brakes.
    const i32 motion = fighter->recoverWindow > 0 ? kDashStarts : goesOn ? kDashFlies : kDashStartsLow;
    BtlAnim_Play(fighter, motion, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlActMove_TurnToStick(fighter);
}

void moveVertically(BtlChar *fighter)
{
    const Real speed = BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedFreeDashVertical);
    // Rising wins if both buttons are held. Gravity acts only when neither is.
    if (BtlInput_IsHeld(fighter, button(kButtonRise)))
        BtlMove_MoveVertical(fighter, -speed, kTenKmh);
    else if (BtlInput_IsHeld(fighter, button(kButtonSink)))
        BtlMove_MoveVertical(fighter, speed, kTenKmh);
    else
        BtlMove_ApplyGravity(fighter);
}

void fly(BtlChar *fighter)
{
    constexpr i32 kTurnRate = 2;

    BtlActMove_Steer(fighter, BtlMoveParam_GetTurnRate(fighter, kTurnRate), kPitchLevel, kPi,
                     BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedFreeDash), kAtOnce);
    moveVertically(fighter);
    BtlDash_Ram(fighter);
}

void brake(BtlChar *fighter)
{
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
}

// Plays the motion and moves him. The turn, the end and both starts return early with the brake,
// so he flies and rams only in the flight motion or in one that isn't listed.
void playMotion(BtlChar *fighter)
{
    switch (fighter->animation) {
    case kDashTurns:
    case kDashEnds:
        BtlDash_PlayEnd(fighter);
        return brake(fighter);
    case kDashStarts:
    case kDashStartsLow:
        BtlAnim_AdvanceThen(fighter, 0, kDashFlies, 0.2_r);
        return brake(fighter);
    case kDashFlies:
        BtlAnim_AdvanceLoop(fighter, 0);
        // The burst comes in the flight's first frame, and the weaker shaking in those after it.
        if (BtlAnim_IsNew(fighter))
            BtlDash_ShowStart(fighter);
        else
            BtlDash_Shake(fighter);
    }
    fly(fighter);
}

void turnInto(BtlChar *fighter, BtlAsk ask, Word next)
{
    if (!BtlDecide_Asks(fighter, ask))
        return;
    BtlAnim_Request(fighter, kDashTurns, 0.0_r);
    // The wish outlasts this frame, and decideInTurn acts on it later in the turn.
    fighter->actionLocals[next] = 1;
}

void decideInFlight(BtlChar *fighter)
{
    constexpr i32 kMostSlowFrames = 14;

    // Both calls change something, the count of slow frames and the ki, so they run in each frame
    // of flight, whatever is asked below.
    const bool isStalled = BtlDash_IsStalled(fighter, kTenKmh, kMostSlowFrames);
    const bool isTired = BtlDash_SpendKi(fighter, BtlMoveParams::kCostFreeDash);
    // Stopping uses the same turn motion but leaves no wish in the work. Unless one is added
    // during the turn, it plays out and leads to neutral.
    if (BtlDecide_Asks(fighter, kAskStopFastDash))
        BtlAnim_Request(fighter, kDashTurns, 0.0_r);
    turnInto(fighter, kAskHomingDash, kWantsTarget);
    turnInto(fighter, kAskFreeDash, kDashesAgain);
    if (isStalled || isTired || BtlMove_IsBlockedByOpponent(fighter))
        BtlDash_End(fighter);
}

void decideInTurn(BtlChar *fighter)
{
    i32 *work = fighter->actionLocals;
    // Wishes are gathered from the turn's first frame on but carried out only past its middle, so
    // an early press isn't lost.
    work[kWantsTarget] |= BtlDecide_Asks(fighter, kAskHomingDashNext);
    work[kDashesAgain] |= BtlDecide_Asks(fighter, kAskFreeDashNext);
    if (BtlAnim_GetProgress(fighter) <= 0.5_r)
        return;
    // The lock is tested now and not when he asked, so the homing dash needs a target at this
    // moment.
    if (work[kWantsTarget] && BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlAct_Request(fighter, kActionHomingDash);
    if (work[kDashesAgain])
        BtlAct_Request(fighter, kActionFreeDash);
}

void decide(BtlChar *fighter)
{
    if (fighter->animation == kDashTurns)
        decideInTurn(fighter);
    else if (fighter->animation == kDashEnds)
        BtlDash_StopAtOpponent(fighter);
    else if (fighter->animation == kDashFlies)
        decideInFlight(fighter);
    // Open in all motions, so a fast flight up or down can also cut short a start, a turn or an
    // end.
    BtlDecide_Main(fighter, kMayFlyFast);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_ZephraDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        begin(fighter);
    } else if (phase == kActUpdate) {
        playMotion(fighter);
        BtlMove_RequestOrbit(fighter, 50.0_r, 100.0_r);
        BtlChar_SetFlag(fighter, kFlagRunsThrough);
        BtlChar_SetFxBit(fighter, kFxCharacter);
    } else if (phase == kActDecide) {
        decide(fighter);
    }
}
