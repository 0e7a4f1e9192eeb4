// The dash after the target.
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
#include "battle/fighter/voices.h"
#include "battle/tag/relay.h"

#include <algorithm>

namespace {

// Of the action's work.
i32 &wantsFreeDash(BtlChar *fighter)
{
    // Raised in flight when a free dash is asked for, and read while the turning motion plays, so
    // the wish outlasts the frame of the ask. Nothing in this action lowers it again.
    return fighter->actionLocals[0];
}

struct Start {
    i32 first, last; // the actions before it
    i32 motion;
    i32 voice;   // 0 for none
    i32 chained; // it goes on from an attack
};

// Used when no row of kStarts fits the previous action. Its own range is never tested.
constexpr Start kUsualStart = {0, kActions, kDashStarts, 36, 0};
// The previous action is compared with these ranges, both ends included, and the first row that
// fits wins. Rows with kDashFlies skip the windup, so a dash out of a smash chases at full speed
// from its first update, while fast ascents and descents get a windup of their own.
constexpr Start kStarts[] = {
    {kActionFastAscend, kActionFastDescend, kDashStartsLow, 0, 0},
    {kActionFreeDash, kActionFreeDash, kDashFlies, 0, 0},
    {kActionRecoverToTarget, kActionRecoverToTarget, kDashFlies, 0, 0},
    {kActionRecoverWallToTarget, kActionRecoverWallToTarget, kDashFlies, 0, 0},
    {kActionSmash, kActionFullSmashLate, kDashFlies, 28, 1},
    {kActionDashSmash, kActionDashSmashAhead, kDashFlies, 0, 1},
    {kActionVanishSmash, kActionVanishSmashDown, kDashFlies, 0, 1},
    {kActionDashStrike, kActionDashStrikeAhead, kDashFlies, 0, 1},
    {kActionAttack, kActionLastAttack, kDashFlies, 0, 1},
    {kActionBlowRecover, kActionBlowRecover, kDashFlies, 0, 0},
};

void begin(BtlChar *fighter)
{
    const i32 previous = BtlAct_GetPrev(fighter);
    const Start *start = std::ranges::find_if(
        kStarts, [previous](const Start &each) { return previous >= each.first && previous <= each.last; });
    if (start == std::end(kStarts))
        start = &kUsualStart;
    // Adds 1 when the dash goes on from an attack and 0 otherwise. The chain isn't set back here.
    fighter->dashChain += start->chained;
    if (start->voice)
        BtlChar_PlayVoice(fighter, start->voice);
    BtlAnim_Play(fighter, start->motion, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

// Holds him at the opponent and takes his speed towards zero, which is why the start motion gains
// no ground before flight begins.
void brake(BtlChar *fighter, i32 yaw)
{
    BtlDash_StopAtOpponent(fighter);
    BtlAct_Move(fighter, yaw, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
}

void chase(BtlChar *fighter, bool turnsAtOnce)
{
    const Real speed =
        BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedHomingDash) * TagRelay_RushScale(fighter->actor);
    // Nearer than 100 the turn limits shrink with the gap: at a gap of 40 he gets 0.4 of his usual
    // maximum, and from 100 on all of it.
    const Real far = std::min(BtlOpp_GetGapXZ(fighter) * 0.01_r, 1.0_r);
    // On the first frame of flight kPi stands in for the turn accelerations, so the turn needs no
    // build-up. The maxima scaled by the gap are passed either way.
    BtlMove_SteerAtOpponent(fighter, speed, turnsAtOnce ? kPi : BtlMoveParam_GetTurnAccel(fighter, 0),
                            turnsAtOnce ? kPi : BtlMoveParam_GetTurnAccel(fighter, 1),
                            BtlMoveParam_GetTurnMax(fighter, 0) * far, BtlMoveParam_GetTurnMax(fighter, 1) * far, kPi);
    BtlMove_TurnModelYaw(fighter, turnsAtOnce ? kPi : kPi * 0.2_r, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, kAtOnce);
    BtlMove_ApplyGravity(fighter);
    BtlDash_Ram(fighter);
    BtlChar_SetFxBit(fighter, kFxBlurRises);
}

// Returns how far he leans into the dash.
Real playMotion(BtlChar *fighter)
{
    switch (fighter->animation) {
    case kDashTurns:
    case kDashEnds:
        BtlDash_PlayEnd(fighter);
        brake(fighter, kYawKeep);
        // The lean fades from 1 to 0 as the closing motion plays. In the start motion it grows
        // with the progress instead, and so meets the constant 1 of flight without a jump.
        return 1.0_r - BtlAnim_GetProgress(fighter);
    case kDashStarts:
    case kDashStartsLow:
        BtlAnim_AdvanceThen(fighter, 0, kDashFlies, 0.2_r);
        if (BtlAnim_GetProgress(fighter) > 0.5_r)
            BtlChar_SetFlag(fighter, kFlagBlowClashes);
        brake(fighter, kYawTarget);
        return BtlAnim_GetProgress(fighter);
    case kDashFlies:
        BtlAnim_AdvanceLoop(fighter, 0);
        // True on the first frame of the flight motion, so the take-off happens once per flight.
        // The same test makes that frame's chase turn at once.
        if (BtlAnim_IsNew(fighter)) {
            BtlDash_ShowStart(fighter);
            BtlDash_TakeOff(fighter);
        }
        BtlChar_SetFlag(fighter, kFlagBlowClashes);
        BtlDash_Shake(fighter);
        chase(fighter, BtlAnim_IsNew(fighter));
        return 1.0_r;
    }
    chase(fighter, false);
    return 0.0_r;
}

void update(BtlChar *fighter)
{
    const Real lean = playMotion(fighter);
    BtlChar_SetFlag(fighter, kFlagChains);
    // The lean is a share of his pitch: halfway through the start motion the share is 0.5, so a
    // pitch of 0.6 tilts him by 0.3.
    BtlMove_SetLeanX(fighter, lean * fighter->pose.headingPitch);
    BtlMove_RequestOrbit(fighter, 50.0_r, 100.0_r);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

void decideToCircle(BtlChar *fighter)
{
    if (BtlDecide_Main(fighter, kMayCircleDash))
        BtlDecide_Follow(fighter);
}

void decideInFlight(BtlChar *fighter)
{
    constexpr i32 kMostSlowFrames = 14;

    // An opponent in his way doesn't count while that opponent is seen being blown away, so the
    // dash can go on after him.
    const bool isBlocked = BtlMove_IsBlockedByOpponent(fighter) && BtlOpp_GetSeenAction(fighter) != kActionBlowAway;
    const bool isStalled = BtlDash_IsStalled(fighter, kTenKmh, kMostSlowFrames);
    // Worked out ahead of the condition below. Called inside it, the payment would be skipped by
    // short-circuiting on frames when he is already blocked or stalled.
    const bool isTired = BtlDash_SpendKi(fighter, BtlMoveParams::kCostHomingDash);
    if (BtlDecide_Asks(fighter, kAskStopFastDash))
        BtlAnim_Request(fighter, kDashTurns, 0.0_r);
    if (BtlDecide_Asks(fighter, kAskFreeDash)) {
        BtlAnim_Request(fighter, kDashTurns, 0.0_r);
        wantsFreeDash(fighter) = 1;
    }
    decideToCircle(fighter);
    // Losing the lock ends the dash too, since chase steers at the opponent.
    if (isBlocked || isStalled || isTired || !BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlDash_End(fighter);
}

void decideInTurn(BtlChar *fighter)
{
    // The wish from flight is kept and a new one can join it during the turn. The free dash itself
    // waits until half of the turn has played.
    wantsFreeDash(fighter) |= BtlDecide_Asks(fighter, kAskFreeDashNext);
    if (wantsFreeDash(fighter) && BtlAnim_GetProgress(fighter) > 0.5_r)
        BtlAct_Request(fighter, kActionFreeDash);
    decideToCircle(fighter);
}

void decide(BtlChar *fighter)
{
    // Stays 0 in the start and turn motions, so BtlDecide_Attack still runs there but is given no
    // attack to choose.
    u32 mayAttack = 0;
    if (fighter->animation == kDashTurns) {
        decideInTurn(fighter);
    } else if (fighter->animation == kDashEnds) {
        BtlDash_StopAtOpponent(fighter);
        mayAttack = kMayRush | kMaySmash;
    } else if (fighter->animation == kDashFlies) {
        decideInFlight(fighter);
        mayAttack = kMayDashSmash;
    }
    BtlDecide_Main(fighter, kMayFlyFast);
    BtlDecide_Attack(fighter, mayAttack);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_HomingDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}
