// Two beams that meet, and what becomes of those whom techniques launch or defeat.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "net/session.h"
#include "watch/pads/clash.h"

namespace {

constexpr i32 kArmsAhead = 364, kArmsAheadUp = 366, kArmsAheadDown = 368; // motions

// Every 20 of power opens with one point, and the abilities shift that. A power of 200 with an
// ability worth 6 and a weakness worth 3 gives 10 + 6 - 3 = 13.
i32 startPoints(const BtlChar *fighter, i32 slot)
{
    const i32 more =
        BtlAbility_Choose(fighter, {{kAbilityStruggle3, 10}, {kAbilityStruggle2, 6}, {kAbilityStruggle1, 3}}, 0);
    const i32 less = BtlAbility_Choose(
        fighter, {{kAbilityWeakStruggle3, 10}, {kAbilityWeakStruggle2, 6}, {kAbilityWeakStruggle1, 3}}, 0);
    return BtlSuper_GetPower(fighter, slot) / 20 + more - less;
}

// Clears by range, so the order in which the flags are declared matters: an outcome declared
// outside these two ends would survive into the next struggle.
void clearOutcome(BtlChar *fighter)
{
    BtlChar_ClearFlagRange(fighter, kFlagWonBlows, kFlagLeaveStruggle);
}

void beginStruggle(BtlChar *fighter, i32 slot)
{
    constexpr i32 kFromHands = 1;

    const bool fromHands = BtlSuper_GetHitDirKind(fighter, slot) == kFromHands;
    // The motion chosen here also stores the choice: updateStruggle compares the current animation
    // with kArmsAhead to find the pitch motions that go with it.
    BtlAnim_Play(fighter, fromHands ? kArmsAhead : BtlSuper_GetMotion(slot, kSuperHold), kBlend);
    BtlChar_ClearFlag(fighter, kFlagStruggles);
    BtlChar_ClearFlag(fighter, kFlagSuperUsed);
    clearOutcome(fighter);
    fighter->strugglePoints = startPoints(fighter, slot);
}

// Frames below 16 count for nothing. After that the two sources are separate and each adds 3, so a
// frame in which both answer is worth 6.
void countPresses(BtlChar *fighter)
{
    constexpr i32 kFirstFrame = 16, kPoints = 3;

    if (fighter->actionFrame < kFirstFrame)
        return;
    if (TagFusion_ClashExtra(fighter->actor, kAskPressBlast))
        fighter->strugglePoints += kPoints;
    if (BtlDecide_Asks(fighter, kAskPressBlast)) {
        fighter->strugglePoints += kPoints;
        Port_ClashLog(fighter->actor, "beam clash", 1, fighter->strugglePoints, fighter->actionFrame);
    }
}

void updateStruggle(BtlChar *fighter, i32 slot)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    if (!(BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kNoPitch)) {
        const i32 hold = BtlSuper_GetMotion(slot, kSuperHold);
        const bool fromHands = fighter->animation == kArmsAhead;
        BtlAct_SetPitchMotion(fighter, fromHands ? kArmsAheadUp : hold + kSuperAimsUp,
                              fromHands ? kArmsAheadDown : hold + kSuperAimsDown, 1);
    }
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFlags(
        fighter, {kFlagKeepsMaxPower, kFlagChangesForm, kFlagStrugglePrompt, kFlagCamKeepsSide, kFlagNoMemberChoice});
    BtlChar_SetFxBit(fighter, kFxDark);
    ChrCam_AddShake(fighter, 5.0_r, 0.1_r);
    BtlChar_Vibrate(fighter, 1.0_r, 0.1_r);
    BtlAct_PushBack(fighter, 1.0_r, 5.0_r);
    BtlAct_IgnoreHits(fighter);
    countPresses(fighter);
}

// The three tests don't exclude one another. With several flags up, several requests go out in
// this order, so reordering them can change which action follows.
void decideStruggle(BtlChar *fighter, i32 slot)
{
    if (BtlChar_TestFlag(fighter, kFlagLeaveStruggle))
        BtlAct_Request(fighter, kActionNeutral);
    if (BtlChar_TestFlag(fighter, kFlagLostStruggle))
        BtlAct_Request(fighter, kActionClashLost);
    // Slots map onto consecutive actions: kFirstSlot gives kActionRushSequence itself, the next
    // slot the action after it. The slot must not be below kFirstSlot, and those actions must stay
    // in slot order.
    if (BtlChar_TestFlag(fighter, kFlagCaught))
        BtlAct_Request(fighter, kActionRushSequence + slot - BtlSuperBlock::kFirstSlot);
}

} // namespace

void BtlAct_ClashStruggleHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginStruggle, updateStruggle, decideStruggle};
    BtlSuper_Handle(fighter, phase, kHandler);
    if (phase != kActLeave)
        return;
    clearOutcome(fighter);
    // The log has to come before the reset, or it would report 0 points.
    Port_ClashLog(fighter->actor, "beam clash", 0, fighter->strugglePoints, fighter->actionFrame);
    fighter->strugglePoints = 0;
}

// The loser. Some lose their form with it.
namespace {

constexpr i32 kLostMotion = 370;
enum LostBit : i32 { kChangesForm = 1, kMotionEnded = 2 };
// Kept in actionLocals[kSuperFrames]. beginLost doesn't set it, so takeLostForm counts on finding
// 0 there, which is kAwaitsForm.
enum LostStage : i32 { kAwaitsForm, kTakesForm };

// Fills the form request and marks it with kChangesForm. If neither branch applies the bit stays
// clear, and updateLost is done as soon as the motion ends.
void setLostForm(BtlChar *fighter)
{
    constexpr i32 kLosesArmour = 76;

    i32 *bits = &fighter->actionLocals[kSuperBits];
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    if (!Port_RankedActive() && BtlMember_GetChara(fighter) == kLosesArmour && gauge->slotUses[0] == 1) {
        BtlAct_SetFormCurrent(fighter);
        // Written after BtlAct_SetFormCurrent, so that the call can't replace these two fields.
        fighter->formRequest.costume = 1;
        fighter->formRequest.formWord = 0;
        *bits |= kChangesForm;
    } else if (!Klx_HasRecoveryVariant(fighter)) {
        BtlAct_SetFormCurrent(fighter);
        *bits |= kChangesForm;
    }
}

void beginLost(BtlChar *fighter)
{
    constexpr i32 kFirstCut = 33; // one for either side

    BtlAnim_Play(fighter, kLostMotion, 0.0_r);
    ChrCam_RequestCut(fighter, kSharedCut, kFirstCut + TagBattle_Team(fighter->actor));
    setLostForm(fighter);
}

// Called once the motion has ended, and needs at least two calls. It waits until the form is
// loaded, then requests the motion anew and reports ready. The next call jumps to that motion's
// end, so the new form doesn't play the defeat a second time.
void takeLostForm(BtlChar *fighter)
{
    i32 *stage = &fighter->actionLocals[kSuperFrames];
    if (*stage == kTakesForm) {
        BtlAnim_JumpToEnd(fighter);
        BtlAnim_EnableHandle(fighter);
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
        fighter->actionLocals[kSuperDone] = 1;
    } else if (BtlChange_IsLoadedFor(fighter->actor)) {
        BtlAnim_Request(fighter, kLostMotion, 0.0_r);
        BtlChange_SetReady(fighter->actor);
        *stage = kTakesForm;
    }
}

void updateLost(BtlChar *fighter)
{
    i32 *bits = &fighter->actionLocals[kSuperBits];
    if (*bits & kChangesForm && fighter->actionFrame == 1) {
        // Saved before the form is requested, because takeLostForm raises kFlagPlaceAtSaved when
        // the change is over. The test for frame 1 keeps the request from being repeated.
        BtlChar_SavePlacement(fighter);
        BtlChange_RequestForm(fighter->actor, fighter->formRequest);
    }
    // The end is kept as a bit because takeLostForm requests the motion again, after which the
    // advance may no longer report an end.
    if (BtlAnim_Advance(fighter, 0))
        *bits |= kMotionEnded;
    if (*bits & kMotionEnded && *bits & kChangesForm)
        takeLostForm(fighter);
    else if (*bits & kMotionEnded)
        fighter->actionLocals[kSuperDone] = 1;
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagKeepsMaxPower, kFlagChangesForm, kFlagCamKeepsSide, kFlagInCombo,
                               kFlagHurtLook});
    BtlAct_PushBack(fighter, 1.0_r, 5.0_r);
    BtlAct_IgnoreHits(fighter);
    fighter->holdForced = 1;
}

void decideLost(BtlChar *fighter)
{
    if (!fighter->actionLocals[kSuperDone])
        return;
    BtlChar_SetHeldFlag(fighter, kFlagNoWayOut);
    BtlChar_SetHeldFlag(fighter, kFlagNoGetUp);
    BtlAct_Request(fighter, kActionFall);
}

} // namespace

void BtlAct_ClashLostHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginLost(fighter);
    } else if (phase == kActUpdate) {
        updateLost(fighter);
    } else if (phase == kActDecide) {
        decideLost(fighter);
    } else {
        clearOutcome(fighter);
        BtlChar_AddStageTimer(4.0_r);
    }
}

static void rise(BtlChar *fighter)
{
    // 150 / 10.8 is about 13.89, and these bits hold it with a minus sign: heights count
    // downwards, so a negative speed goes up.
    constexpr Real kSpeed = Real::fromBits(0xC15E38E2); // 150 km/h

    BtlAct_PlayThen(fighter, kActionTurnedTumble);
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlMove_MoveVertical(fighter, kSpeed, kAtOnce);
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagInCombo, kFlagHurtLook});
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
}

void BtlAct_SuperLaunchedUpHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        BtlAnim_Play(fighter, BtlSuper_GetMotion(BtlAct_GetCurrentClass(fighter), kSuperLaunched), 0.0_r);
    else if (phase == kActUpdate)
        rise(fighter);
}
