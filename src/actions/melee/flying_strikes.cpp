// A kick out of a flight, and a strike that lifts its target.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/charge.h"
#include "actions/melee/strikes.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/responses.h"
#include "core/math/library.h"

#include <algorithm>

namespace {

// The first word of their work: he aims at the target.
i32 &homes(BtlChar *fighter)
{
    return fighter->actionLocals[0];
}

// Without a lock-on nobody counts as ahead. The angle is compared without its sign, so left and
// right are alike, and the limit itself still counts.
bool isAhead(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagLockedOn) &&
           Port_fabsf(BtlOpp_GetYawFromFacing(fighter)) <= BtlMoveParam_GetLiftAngle(fighter);
}

// Shared by the kick and the lift for their hold stage. The sound and the shake come once, in the
// frame in which the hold runs out into the blow.
void charge(BtlChar *fighter)
{
    if (BtlAnim_AdvanceThen(fighter, 0, fighter->animation + 1, 0.0_r)) {
        BtlCharSnd_PlayCommon(fighter, kCommonHeavyBlow);
        BtlStrike_Shake(fighter);
    }
    // Runs in that last frame too, after the advance.
    BtlAct_SetChargeFromAnim(fighter);
}

// The blow of both strikes. A hit stops him at once; a failed one stops him just when the opponent
// is in the way, so that otherwise he flies past.
void strike(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionNeutral);
    if (BtlAnim_IsNew(fighter))
        BtlAct_PlayPickedVoice(fighter);
    if (BtlStrike_HasHit(fighter))
        BtlStrike_Stop(fighter);
    if (BtlStrike_HasFailed(fighter) && BtlMove_IsBlockedByOpponent(fighter))
        BtlStrike_Stop(fighter);
}

constexpr i32 kKick = 107;

struct Kick {
    Real speed;
    Real lean; // 0 to 1
};

// Plays the current stage and returns what the movement needs: the speed and how much of the pitch
// his body shows. Before the blow the lean is 1.
Kick playKick(BtlChar *fighter, Real speed)
{
    if (fighter->animation == kKick + kStrikeBlow) {
        strike(fighter);
        // The lean fades as the blow plays: at a progress of 0.25 it is 0.75, at the end 0, so he
        // comes out of the kick upright.
        const Real lean = 1.0_r - BtlAnim_GetProgress(fighter);
        // A miss clears the homing for the rest of the action, since it is set again only on
        // entering. He then can't curve back towards a target he has passed.
        if (BtlStrike_HasFailed(fighter))
            homes(fighter) = 0;
        if (BtlStrike_HasHit(fighter) || BtlStrike_HasFailed(fighter))
            return {0.0_r, lean};
        BtlChar_SetFxBit(fighter, kFxBodyTrails);
        return {speed, lean};
    }
    if (fighter->animation == kKick)
        BtlAnim_AdvanceThen(fighter, 0, kKick + kStrikeHold, 0.0_r);
    else
        charge(fighter);
    BtlChar_SetFxBit(fighter, kFxBodyTrails);
    return {speed, 1.0_r};
}

// closing is the full dash speed, used for aiming, while speed is what he really moves at and may
// be 0. Without homing or a lock-on he keeps his heading and flies straight on.
void steerKick(BtlChar *fighter, Real closing, Real speed)
{
    if (!homes(fighter) || !BtlChar_TestFlag(fighter, kFlagLockedOn))
        return BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, speed, kTenKmh);
    // Scales the steering when he is close: a gap of 50 gives 0.5, and from 100 on it stays at 1.
    const Real near = std::min(BtlOpp_GetGapXZ(fighter) * 0.01_r, 1.0_r);
    // In the action's first frame the value is a half turn, afterwards nine degrees. He can line
    // up with the target at the start but only curve after it later.
    BtlMove_SteerAtOpponent(fighter, closing, fighter->actionFrame ? kPi * 0.05_r : kPi, 0.0_r, near * (kPi * 0.3_r),
                            0.0_r, kPi);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, kTenKmh);
    BtlMove_ApplyGravity(fighter);
}

// playKick has to come before steerKick, because it may clear the homing and bring the speed down
// to 0 in this very frame.
void updateKick(BtlChar *fighter)
{
    const Real speed = BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedDash);
    const Kick kick = playKick(fighter, speed);
    steerKick(fighter, speed, kick.speed);
    BtlChar_SetFlag(fighter, kFlagCamNoDrift);
    BtlMove_SetLeanX(fighter, kick.lean * fighter->pose.headingPitch);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

void decideInKick(BtlChar *fighter)
{
    // Releasing skips the rest of the hold. The blow is named directly, as the hold is the one
    // stage that can be released.
    if (fighter->animation == kKick + kStrikeHold && BtlDecide_Asks(fighter, kAskReleaseStrike))
        BtlAnim_Request(fighter, kKick + kStrikeBlow, 0.0_r);
    if (fighter->animation != kKick + kStrikeBlow)
        return;
    if (BtlStrike_HasHit(fighter)) {
        // The second attack is offered only if the first isn't taken.
        if (!BtlStrike_OfferAttack(fighter, kActionAfterKick, 0.4_r))
            BtlStrike_OfferAttack(fighter, kActionAfterKickOther, 0.4_r);
        if (BtlDecide_Attack(fighter, kMayRush))
            fighter->actionReals[kCancelAt] = 0.6_r;
        BtlStrike_Cancel(fighter);
    }
    BtlAct_CancelOnGuardCrush(fighter, 0.6_r);
}

} // namespace

void BtlAct_FlyingKickHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kKick, kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlCharSnd_PlayCommon(fighter, kCommonCharge);
        // Decided once, on entering. A target that comes into the angle later isn't homed in on.
        homes(fighter) = isAhead(fighter);
    } else if (phase == kActUpdate) {
        updateKick(fighter);
    } else if (phase == kActDecide) {
        decideInKick(fighter);
    }
}

namespace {

constexpr i32 kLift = 110;

void beginLift(BtlChar *fighter)
{
    // In degrees -81, -27 and -36. The first two bound the pitch towards a target; the last is
    // used without one.
    const Real steepest = kPi * -0.45_r, flattest = kPi * -0.15_r, usual = kPi * -0.2_r;

    BtlAnim_Play(fighter, kLift, kBlend);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonCharge);
    BtlPose *pose = &fighter->pose;
    pose->verticalSpeed = 0.0_r;
    homes(fighter) = isAhead(fighter);
    // With nobody ahead he keeps his yaw and rises at the usual pitch.
    if (!homes(fighter))
        return BtlMove_SetHeading(fighter, pose->headingYaw, usual);
    BtlMove_TurnYaw(fighter, kYawTarget, kTwoPi);
    BtlMove_TurnPitch(fighter, kPitchTarget, kTwoPi);
    // Works on the pitch that the turn has left, so it has to come after it. A target at -10
    // degrees is struck at -27, one at -90 at -81.
    pose->headingPitch = BtlUtil_ClampF(pose->headingPitch, steepest, flattest);
}

// The stages before the blow carry him along at dash speed with his vertical speed braked; in the
// blow he gets no speed of his own and gravity takes over.
void updateLift(BtlChar *fighter)
{
    const bool strikes = fighter->animation == kLift + kStrikeBlow;
    if (strikes)
        strike(fighter);
    else if (fighter->animation == kLift)
        BtlAnim_AdvanceThen(fighter, 0, kLift + kStrikeHold, 0.0_r);
    else
        charge(fighter);
    // A miss ends the aiming here too, but homes stays set: the test is made again in each frame
    // of the blow.
    const bool aims = homes(fighter) && !(strikes && BtlStrike_HasFailed(fighter));
    const Real speed = strikes ? 0.0_r : BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedDash);
    BtlMove_Step(fighter, aims ? kYawTarget : kYawKeep, kPitchKeep, kDirAheadPitched, speed, kTenKmh);
    if (strikes)
        BtlMove_ApplyGravity(fighter);
    else
        BtlMove_BrakeVertical(fighter);
    BtlStrike_EndFrame(fighter);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

void followLift(BtlChar *fighter)
{
    constexpr i32 kFollowUp = kActionRushFinishDown;

    // The follow-up exists for fighters with this feat. It is noted as possible whether or not he
    // presses for it.
    if (BtlParam_GetFeats(fighter) & BtlParamBlock::kFeatFollowUpwards) {
        BtlColl_AddActionBit(fighter, kFollowUp);
        if (BtlDecide_Asks(fighter, kAskPressBlast)) {
            BtlAct_SetQueue(fighter, 0, kFollowUp);
            fighter->actionReals[kCancelAt] = 0.3_r;
        }
    }
    // Comes after the follow-up, so a rush decided on here replaces its cancel point of 0.3 with
    // 0.6.
    if (BtlDecide_Attack(fighter, kMayRush))
        fighter->actionReals[kCancelAt] = 0.6_r;
    BtlStrike_Cancel(fighter);
}

void decideInLift(BtlChar *fighter)
{
    if (fighter->animation == kLift + kStrikeHold && BtlDecide_Asks(fighter, kAskReleaseStrike))
        BtlAnim_Request(fighter, kLift + kStrikeBlow, 0.0_r);
    if (fighter->animation != kLift + kStrikeBlow)
        return;
    // followLift also does the cancelling, so a lift without a hit can end early just by a guard
    // crush.
    if (BtlStrike_HasHit(fighter))
        followLift(fighter);
    BtlAct_CancelOnGuardCrush(fighter, 0.6_r);
}

} // namespace

void BtlAct_LiftStrikeHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginLift(fighter);
    else if (phase == kActUpdate)
        updateLift(fighter);
    else if (phase == kActDecide)
        decideInLift(fighter);
}
