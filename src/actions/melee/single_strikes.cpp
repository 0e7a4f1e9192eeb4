// Strikes of one motion, and the stance that answers blows with them.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/strikes.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"

// Held as long as the button is, and ki is left.
static void holdStance(BtlChar *fighter)
{
    // Ki is spent in each update, also while he is still taking up the stance.
    BtlMember_SpendKi(fighter, BtlParam_GetKiDrainRate(fighter), 0);
    BtlAnim_Advance(fighter, 0);
    // Until the motion has ended, neither empty ki nor a released button ends the stance, so a
    // short press still shows it whole.
    if (!BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        return;
    if (BtlMember_IsKiEmpty(fighter))
        BtlAct_Request(fighter, kActionGuard);
    if (!BtlDecide_Asks(fighter, kAskGuard))
        BtlAct_Request(fighter, kActionNeutral);
}

void BtlAct_CounterStanceHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kStance = 247, kShout = 5;
    constexpr i32 kSwayFrames = 10;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kStance, kBlend);
        BtlChar_PlayVoice(fighter, kShout);
    } else if (phase == kActUpdate) {
        holdStance(fighter);
        BtlAct_Brake(fighter);
        BtlChar_SetVibration(fighter, 0.7_r, 0.1_r);
        // Only the plain stance sways, and only in its frames 0 to 9; the one after a step
        // doesn't.
        if (fighter->action == kActionCounterStance && fighter->actionFrame < kSwayFrames)
            BtlChar_SetFlag(fighter, kFlagSways);
        BtlStrike_EndFrame(fighter);
    } else if (phase == kActDecide && BtlChar_TestFlag(fighter, kFlagGuardKnockedBack)) {
        const bool isAfterStep = fighter->action == kActionStepCounterStance;
        BtlAct_Request(fighter, BtlAct_GetChainAction(fighter, BtlParam_GetChainOption(fighter, isAfterStep)));
    }
}

void BtlAct_LungeStrikeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kStrike = 248;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kStrike, kBlend);
        fighter->pose.forwardSpeed = Unit_Speed(100.0_r);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionNeutral);
        // Nothing is charged here, so the level is set to full in each update for whatever reads
        // it during the blow.
        fighter->chargeLevel = 1.0_r;
        BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        // The follow-up is queued only once the strike has hit, and the cancel starts from 0.6; a
        // miss plays on to neutral.
        BtlStrike_EndFrame(fighter);
    } else if (phase == kActDecide && BtlStrike_HasHit(fighter)) {
        BtlDecide_QueueAttack(fighter, kActionAfterLunge);
        BtlStrike_CancelFrom(fighter, 0.6_r);
    }
}

void BtlAct_FollowStrikeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kStrike = 147;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kStrike, 0.1_r);
        BtlMove_BeginRiseToOpponent(fighter);
        BtlAct_PlayPickedVoice(fighter);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionNeutral);
        // The heading is kept, so he doesn't turn after the target during the motion as the lunge
        // does.
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        BtlStrike_EndFrame(fighter);
    } else if (phase == kActDecide) {
        // The follow-ups are offered without a test for a hit at this place, but the cancel comes
        // late, from 0.9.
        BtlDecide_Attack(fighter, kMayRush | kMaySmash);
        BtlStrike_CancelFrom(fighter, 0.9_r);
    }
}
