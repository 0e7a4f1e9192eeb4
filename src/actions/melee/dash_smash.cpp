// Blows at the end of a dash: charged on the way, or at once.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/charge.h"
#include "actions/melee/strikes.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"

#include <algorithm>

namespace {

// The first word of a dash's work.
enum State { kCrushedGuard = 1, kLetGo = 2 };

// The smash actions and the strike actions each count from their own first action, so both use the
// same table from index 0. This needs the strikes to come after the smashes in the action ids.
i32 firstMotion(const BtlChar *fighter)
{
    const i32 first = fighter->action < kActionDashStrike ? kActionDashSmash : kActionDashStrike;
    return kDashSmashMotions[fighter->action - first];
}

// The stage is the distance from the first motion, so start, hold and blow must be neighbouring
// motions in that order.
i32 stageOf(const BtlChar *fighter)
{
    return fighter->animation - firstMotion(fighter);
}

void showDash(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagChains, kFlagBreaksStage, kFlagCamNoDrift});
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

// Called in each update before the blow, so the ki cost is paid per frame and a longer charge
// costs more.
void payForDash(BtlChar *fighter)
{
    BtlChar_SetFxBit(fighter, kFxPowerUp);
    BtlChar_SetFxBit(fighter, kFxBlurRises);
    BtlChar_SetVibration(fighter, 0.7_r, 0.1_r);
    BtlMember_SpendKi(fighter, BtlMoveParam_GetKiCost(fighter, BtlMoveParams::kCostHomingDash), 0);
    BtlChar_SetFlag(fighter, kFlagBlowClashes);
}

void chargeDash(BtlChar *fighter)
{
    // Set again each time, since the rate follows the momentum. When the hold motion runs out, the
    // blow follows even if he never lets go.
    BtlAct_SetChargeAnimDuration(fighter);
    BtlAnim_AdvanceThen(fighter, 0, firstMotion(fighter) + kStrikeBlow, 0.0_r);
    const bool isFull = BtlAct_StepCharge(fighter);
    // A chained dash flashes instead and does not count its full frames, though its charge still
    // grows.
    if (fighter->dashChain)
        BtlChar_SetFxBit(fighter, kFxFlashAgain);
    else if (isFull)
        BtlAct_CountFullCharge(fighter);
}

void playBlow(BtlChar *fighter)
{
    if (BtlAnim_IsNew(fighter)) {
        BtlAct_PlayPickedVoice(fighter);
        BtlStrike_Shake(fighter);
    }
    BtlAct_PlayThen(fighter, kActionNeutral);
    BtlAnim_SetHitScale(fighter, 2.0_r);
    // Remembered in the work word, so that he stays stopped for the rest of the blow when the flag
    // is no longer raised.
    if (BtlChar_TestFlag(fighter, kFlagCrushedGuard))
        fighter->actionLocals[0] |= kCrushedGuard;
}

void steer(BtlChar *fighter, Real dash, Real speed)
{
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, speed, kAtOnce);
    // The highest turn rates shrink with the distance below 100 units: a gap of 40 leaves 0.4 of
    // them. Close to the target he can hardly curve any more.
    const Real near = std::min(BtlOpp_GetGapXZ(fighter) * 0.01_r, 1.0_r);
    BtlMove_SteerAtOpponent(fighter, dash, BtlMoveParam_GetTurnAccel(fighter, 0), BtlMoveParam_GetTurnAccel(fighter, 1),
                            BtlMoveParam_GetTurnMax(fighter, 0) * near, BtlMoveParam_GetTurnMax(fighter, 1) * near,
                            kPi);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 1.0_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, kAtOnce);
    BtlMove_ApplyGravity(fighter);
}

void updateDashSmash(BtlChar *fighter)
{
    const Real dash = BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedHomingDash);
    // Read once before the motions advance, so the whole update keeps to one stage even if the
    // motion changes in it.
    const i32 stage = stageOf(fighter);
    if (stage == kStrikeBlow) {
        playBlow(fighter);
    } else {
        if (stage == kStrikeHold)
            chargeDash(fighter);
        else
            BtlAnim_AdvanceThen(fighter, 0, fighter->animation + 1, 0.0_r);
        payForDash(fighter);
    }
    // Besides a hit, a crushed guard stops him as well. The speed passed to steer must then be 0,
    // or he would be driven on.
    const bool stops = stage == kStrikeBlow && (BtlStrike_HasHit(fighter) || fighter->actionLocals[0] & kCrushedGuard);
    if (stops)
        BtlStrike_Stop(fighter);
    if (stage == kStrikeBlow && BtlStrike_HasFailed(fighter))
        BtlStrike_RunOut(fighter);
    else
        steer(fighter, dash, stops ? 0.0_r : dash);
    showDash(fighter);
}

// Shared by the smash and the strike. A target that crumples stays near, so a step in or a rush is
// offered; for others it is a chase.
void followBlow(BtlChar *fighter)
{
    constexpr i32 kCrumples = kActionCrumple;

    if (!BtlStrike_HasHit(fighter))
        return;
    BtlChar_SetFlag(fighter, kFlagMayFollowUp);
    if (BtlOpp_GetSeenAction(fighter) == kCrumples)
        BtlStrike_Offer(fighter, kMayStepInNear, kMayRush, 0.6_r);
    else
        BtlStrike_OfferChase(fighter);
    BtlStrike_Cancel(fighter); // the target may have met a wall or the ground since it was queued
}

void decideInDashSmash(BtlChar *fighter)
{
    const i32 stage = stageOf(fighter);
    if (stage == kStrikeBlow)
        return followBlow(fighter);
    i32 *state = &fighter->actionLocals[0];
    // The wish is kept, so letting go during the start motion still counts and brings the blow as
    // soon as the hold begins.
    if (BtlDecide_Asks(fighter, kAskReleaseSmash))
        *state |= kLetGo;
    if (stage == kStrikeStart)
        return;
    // Without a lock there is nothing to steer at, so losing it lets the blow go. This is tested
    // in the hold only.
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        *state |= kLetGo;
    if (*state & kLetGo)
        BtlAnim_Request(fighter, firstMotion(fighter) + kStrikeBlow, 0.0_r);
}

} // namespace

void BtlAct_DashSmashHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, firstMotion(fighter), kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlCharSnd_PlayCommon(fighter, kCommonCharge);
    } else if (phase == kActUpdate) {
        updateDashSmash(fighter);
    } else if (phase == kActDecide) {
        decideInDashSmash(fighter);
    }
}

// The strike has no charge and pays no ki here. It heads for the target at a fixed 150 km/h until
// it hits or fails.
static void updateDashStrike(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionNeutral);
    const bool hasHit = BtlStrike_HasHit(fighter);
    if (hasHit)
        BtlStrike_Stop(fighter);
    if (BtlStrike_HasFailed(fighter))
        BtlStrike_RunOut(fighter);
    else
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, hasHit ? 0.0_r : Unit_Speed(150.0_r), kAtOnce);
    BtlAnim_SetHitScale(fighter, 2.0_r);
    showDash(fighter);
}

void BtlAct_DashStrikeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kCut = 32;

    if (phase == kActEnter) {
        // Start and hold are skipped: the action opens with the blow, so stageOf would give
        // kStrikeBlow throughout.
        BtlAnim_Play(fighter, firstMotion(fighter) + kStrikeBlow, 0.1_r);
        if (fighter->dashChain > 0)
            BtlStrike_ShowCut(fighter, kCut);
        BtlStrike_Shake(fighter);
    } else if (phase == kActUpdate) {
        updateDashStrike(fighter);
    } else if (phase == kActDecide) {
        followBlow(fighter);
    }
}
