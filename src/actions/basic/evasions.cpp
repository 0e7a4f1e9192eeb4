// Turning around, hopping back, and swaying out of a rush.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/strikes.h"
#include "actions/movement/moves.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"

// Plays three short evasions on the spot: each asks for a speed of 0, and they differ mainly in
// how they end. The turn looks at the queue only when its motion is over, the hop back in the last
// part of its motion, and the sway settles into the stance and waits there for the moment to
// strike. Sways in a row take different motions, for which the fighter keeps a variant number from
// one action to the next.
void BtlAct_TurnHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kTurns = 238, kVoice = 30;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kTurns, kBlend);
        if (BtlChar_TestFlag(fighter, kFlagLockedOn) && BtlChar_TestFlag(fighter, kFlagTargetClose))
            BtlChar_PlayVoice(fighter, kVoice);
    } else if (phase == kActUpdate) {
        // There is no decide phase here, so nothing queued cuts the turn short. Neutral is asked
        // for first, as the follow-up for an empty queue.
        if (BtlAnim_Advance(fighter, 0)) {
            BtlAct_Request(fighter, kActionNeutral);
            BtlDecide_Follow(fighter);
        }
        BtlAct_Move(fighter, kYawFromTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        BtlChar_SetFlag(fighter, kFlagCamNoDrift);
        BtlAct_Swim(fighter);
    } else if (phase == kActLeave) {
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
    }
}

void BtlAct_HopBackHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kHops = 222;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kHops, kBlend);
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionNeutral);
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
        BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagIgnoresFighters});
        BtlAct_Swim(fighter);
    } else if (phase == kActDecide && BtlAnim_GetProgress(fighter) > 0.6_r) {
        // What was queued earlier waits until 60% of the hop has played.
        BtlDecide_Follow(fighter);
    }
}

namespace {

constexpr i32 kSways = 403, kSwayCount = 3;

void beginSway(BtlChar *fighter)
{
    // Only a sway straight after another goes on through the variants; after any other action they
    // start again at 0.
    if (BtlAct_GetPrev(fighter) != kActionDodge)
        fighter->dodgeVariant = 0;
    BtlAnim_Play(fighter, kSways + fighter->dodgeVariant, kBlend);
    // Stepped on after the motion has been chosen, so the field holds the variant of the next
    // sway: motions 403, 404, 405, then 403 again.
    fighter->dodgeVariant = (fighter->dodgeVariant + 1) % kSwayCount;
    BtlCharSnd_PlayCommon(fighter, kCommonHop);
    BtlStrike_ShowCutBySide(fighter, 17, 18);
}

void sway(BtlChar *fighter)
{
    // Once the sway has played he loops in the stance, where decideAfterSway can let him strike.
    if (BtlActMove_IsInStance(fighter))
        BtlAnim_AdvanceLoop(fighter, 0);
    else
        BtlAnim_AdvanceThen(fighter, 0, BtlActMove_GetStance(fighter), kBlend);
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagSways});
    BtlAct_Swim(fighter);
}

// He strikes back, but not into a rush that still goes on.
void decideAfterSway(BtlChar *fighter)
{
    // Either sign is enough to end the rush: the flag, or a seen action that is no longer
    // kActionRushAuto.
    const bool goesOn =
        !BtlChar_TestFlag(fighter, kFlagTargetRushIsOver) && BtlOpp_GetSeenAction(fighter) == kActionRushAuto;
    // Asking for the stance lets the sway play out before the strike, even if the rush ended
    // earlier.
    if (BtlActMove_IsInStance(fighter) && !goesOn)
        BtlAct_Request(fighter, kActionLungeStrike);
}

} // namespace

void BtlAct_DodgeHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginSway(fighter);
    else if (phase == kActUpdate)
        sway(fighter);
    else if (phase == kActDecide)
        decideAfterSway(fighter);
}
