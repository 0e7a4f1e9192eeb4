// Blows one after the other: the combo of ten, the one that runs by itself, and the quick one of five.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/strikes.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "objects/object.h"

#include <algorithm>

namespace {

// The ten motions lie in a row, so rushStep 0 to 9 is simply added to the first. The fifth and the
// last blow each end a chain.
constexpr i32 kFirstBlow = 55, kFifthBlow = 59, kSixthBlow = 60, kLastBlow = 64;
constexpr i32 kBlows = 10;
constexpr Real kQuick = 3.0_r; // half as fast again

void strikeOnce(BtlChar *fighter)
{
    BtlAnim_AdvanceThen(fighter, 0, BtlActMove_GetStance(fighter), 0.3_r);
}

// The cross-fade into the stance is the time in which the next blow may be asked for. Once it is
// over the rush ends.
void waitForNextBlow(BtlChar *fighter)
{
    BtlAnim_Advance(fighter, 1);
    if (!BtlChar_TestFlag(fighter, kFlagCrossFades))
        BtlAct_Request(fighter, kActionNeutral);
}

// rushStep holds the blow to strike next and isn't reset here, so the combo goes on where it
// stopped. After step 9 it returns to 0.
void beginBlow(BtlChar *fighter)
{
    i32 *step = &fighter->rushStep;
    const bool skipsEnds = BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredLongRush);
    // With the skill the blows that end a chain are left out: step 4 becomes 5 and step 9 becomes
    // 0, so the rush runs 0 to 3, 5 to 8, and round again.
    if (skipsEnds && kFirstBlow + *step == kFifthBlow)
        *step = kSixthBlow - kFirstBlow;
    else if (skipsEnds && kFirstBlow + *step == kLastBlow)
        *step = 0;
    // Jumps to the second half, but never backwards: step 2 becomes 5, step 7 stays. The flag is
    // cleared because it is good for one jump.
    if (BtlChar_TestFlag(fighter, kFlagRushSkips)) {
        *step = std::max(*step, kSixthBlow - kFirstBlow);
        BtlChar_ClearFlag(fighter, kFlagRushSkips);
    }
    BtlAnim_Play(fighter, kFirstBlow + *step, 0.1_r);
    *step = (*step + 1) % kBlows;
    BtlStrike_Lunge(fighter);
}

void playBlow(BtlChar *fighter)
{
    // In the stance there is no blow to play, so kFlagRushing isn't set; kFlagBetweenBlows marks
    // this time instead.
    if (BtlActMove_IsInStance(fighter)) {
        waitForNextBlow(fighter);
        BtlChar_SetFlag(fighter, kFlagBetweenBlows);
        return;
    }
    // A blow that ends a chain leads to neutral. The others lead to the stance, from which the
    // next one can start.
    const bool endsChain = fighter->animation == kFifthBlow || fighter->animation == kLastBlow;
    if (endsChain)
        BtlAct_PlayThen(fighter, kActionNeutral);
    else
        strikeOnce(fighter);
    const BtlObj *object = BtlChar_GetObj(fighter);
    // A blow that ends a chain counts as rushing only until its last hit has closed; the others do
    // for their whole motion.
    const i32 lastHit = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kClosesHit, 0, kEventLastFrame);
    if (!endsChain || BtlAnim_GetFrame(fighter) < Real(lastHit))
        BtlChar_SetFlag(fighter, kFlagRushing);
}

void updateRush(BtlChar *fighter)
{
    playBlow(fighter);
    // He turns after the target only once a blow has hit or was blocked. Until then he keeps his
    // heading, so a miss goes on straight.
    const bool touched = BtlStrike_HasHit(fighter) || BtlChar_TestFlag(fighter, kFlagAttackBlocked);
    BtlAct_Move(fighter, touched ? kYawTarget : kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFlag(fighter, kFlagRushContinues);
    BtlStrike_EndFrame(fighter);
}

void followFifthBlow(BtlChar *fighter)
{
    if (!BtlStrike_HasHit(fighter))
        return;
    // The negated test is added as 0 or 1: a height ratio of 0.3 gives kActionAfterFifthBlow, and
    // 0.5 or more gives the action after it.
    if (BtlAnim_GetProgress(fighter) > 0.4_r)
        BtlStrike_OfferAttack(fighter, kActionAfterFifthBlow + !(BtlAct_GetHeightRatio(fighter) < 0.5_r), 0.6_r);
    // This comes after the offer above and sets its own cancel point, which has to be written
    // before BtlStrike_Cancel is called.
    if (BtlParam_GetFeats(fighter) & BtlParamBlock::kFeatStepIn && BtlDecide_Asks(fighter, kAskPursue)) {
        BtlAct_SetQueue(fighter, 0, kActionStepIn + 1);
        fighter->actionReals[kCancelAt] = 0.5_r;
    }
    BtlStrike_Cancel(fighter);
}

void decideInRush(BtlChar *fighter)
{
    if (fighter->animation == kFifthBlow)
        return followFifthBlow(fighter);
    // The last blow takes no input, so the combo of ten closes in neutral.
    if (fighter->animation == kLastBlow)
        return;
    BtlDecide_Main(fighter, kMayStepNear | kMayVanishStep);
    BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayRushFinishUp | kMayRushFinishDown | kMayGrabNear |
                                  kMayComboCounterStance | kMayRushFinishByStep);
    // Input is gathered during the blow but requested only in the stance or when the motion has
    // ended, so the next action doesn't cut the blow short.
    if (BtlActMove_IsInStance(fighter) || BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

} // namespace

void BtlAct_RushHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginBlow(fighter);
    else if (phase == kActUpdate)
        updateRush(fighter);
    else if (phase == kActDecide)
        decideInRush(fighter);
}

static void playAllBlows(BtlChar *fighter)
{
    if (fighter->animation != kLastBlow) {
        // After the fourth blow two is added, so 58 leads to 60 and the fifth, which would end the
        // chain, is passed over. The order is 55 to 58, then 60 to 64.
        const bool isFourth = fighter->animation == kFifthBlow - 1;
        BtlAnim_SetStep(fighter, kQuick);
        BtlAnim_AdvanceThen(fighter, 0, fighter->animation + (isFourth ? 2 : 1), 0.0_r);
        return;
    }
    BtlAct_PlayThen(fighter, kActionNeutral);
    const BtlObj *object = BtlChar_GetObj(fighter);
    // The rush is over when no hit has still to close. The first frame of the motion is left out
    // of this test.
    if (!BtlAnim_IsNew(fighter) && !BtlObjAnim_QueryEvent(object, BtlMotionEvent::kClosesHit, 0, kEventsToCome))
        BtlChar_SetFlag(fighter, kFlagRushIsOver);
}

void BtlAct_RushAutoHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        // When the action follows itself the motion goes on, and isn't started again from the
        // first blow.
        if (BtlAct_GetPrev(fighter) != kActionRushAuto)
            BtlAnim_Play(fighter, kFirstBlow, 0.1_r);
        BtlStrike_ShowCutBySide(fighter, 17, 18);
    } else if (phase == kActUpdate) {
        playAllBlows(fighter);
        BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        BtlChar_SetFlag(fighter, kFlagRushContinues);
        BtlStrike_EndFrame(fighter);
    }
}

namespace {

void beginQuickBlow(BtlChar *fighter)
{
    constexpr i32 kShout = 7;

    // Only the first blow of a series resets the count and makes the sounds; a repeat of the same
    // action carries on.
    if (BtlAct_GetPrev(fighter) != kActionRushRapid) {
        fighter->rapidStep = 0;
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
        BtlChar_PlayVoice(fighter, kShout);
    }
    // Five motions, 60 to 64, are used. The stored step may reach 5, and the clamp then gives 4,
    // the last blow, again.
    const i32 step = std::clamp(fighter->rapidStep, 0, kLastBlow - kSixthBlow);
    BtlAnim_Play(fighter, kSixthBlow + step, 0.1_r);
    fighter->rapidStep = step + 1;
    BtlStrike_Lunge(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    if (BtlChar_TestFlag(fighter, kFlagTargetClose))
        BtlStrike_ShowCutBySide(fighter, 26, 27);
}

void playLastQuickBlow(BtlChar *fighter)
{
    // Until the first hit opens, the last blow runs at the quick step with the blur. From that
    // frame on the camera cut is ended and the quick step is no longer set.
    const i32 hit = BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kOpensHit, 0, kEventFirstFrame);
    if (BtlAnim_GetFrame(fighter) < Real(hit)) {
        BtlAnim_SetStep(fighter, kQuick);
        BtlChar_SetFxBit(fighter, kFxBlurRises);
    } else {
        ChrCam_EndCut(fighter);
    }
    BtlAct_PlayThen(fighter, kActionNeutral);
    if (BtlStrike_HasHit(fighter))
        BtlStrike_Stop(fighter);
}

void updateQuickRush(BtlChar *fighter)
{
    // The stance is tested first because it is a motion of its own, in which neither the speed nor
    // the hit scale of a blow should be set.
    if (BtlActMove_IsInStance(fighter)) {
        waitForNextBlow(fighter);
    } else if (fighter->animation == kLastBlow) {
        playLastQuickBlow(fighter);
    } else {
        BtlAnim_SetStep(fighter, kQuick);
        BtlAnim_SetHitScale(fighter, 2.0_r);
        strikeOnce(fighter);
        BtlChar_SetFxBit(fighter, kFxBlurRises);
    }
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFlag(fighter, kFlagCamNoDrift);
}

void decideInQuickRush(BtlChar *fighter)
{
    if (fighter->animation == kLastBlow)
        return;
    // The stronger follow-up needs max power, the matching attack skill, and a fighter who doesn't
    // use the common tables; otherwise the usual one is queued.
    const bool isPowered = BtlChar_TestFlag(fighter, kFlagMaxPower) &&
                           BtlAct_TestAttackSkill(fighter, kActionAfterPoweredRush - kActionAttack) &&
                           !BtlChar_UsesCommonTables(fighter);
    BtlDecide_QueueAttack(fighter, isPowered ? kActionAfterPoweredRush : kActionAfterQuickRush);
    // Written to the first place of the queue after the attack above, so the order of these two
    // steps matters when both are asked for.
    if (BtlDecide_Asks(fighter, kAskRush))
        BtlAct_SetQueue(fighter, 0, kActionRushRapid);
    // Unlike in the combo of ten, a blow must also have hit. After a miss nothing is requested
    // here, and the rush runs out through the stance.
    if (BtlStrike_HasHit(fighter) && (BtlActMove_IsInStance(fighter) || BtlChar_TestFlag(fighter, kFlagAnimationEnded)))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

} // namespace

void BtlAct_RushRapidHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginQuickBlow(fighter);
    else if (phase == kActUpdate)
        updateQuickRush(fighter);
    else if (phase == kActDecide)
        decideInQuickRush(fighter);
}
