// What counts down in a fighter, and what ends with what he does.
#include "actions/action.h"
#include "actions/gauges.h"
#include "actions/parameters.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "objects/look.h"
#include "objects/object.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Tells whether the timer was still running at the call, so a timer of n gives exactly n true
// frames: from 1 it falls to 0 and still returns true. At zero or below it is left untouched.
static bool countDown(i32 *timer)
{
    if (*timer <= 0)
        return false;
    --*timer;
    return true;
}

// Called before the check for a loading member, so a fighter keeps moving while everything else in
// the update stands still.
static void moveFurther(BtlChar *fighter)
{
    BtlMove_ApplyImpulse(fighter);
    BtlMove_UpdateHoverOffset(fighter);
    BtlMove_UpdateDefenseTimers(fighter);
    // The carry vector comes on top of the impulse and the hover offset, in the same frame.
    if (BtlChar_TestFlag(fighter, kFlagHolds))
        Vec3_Add(&fighter->pose.position, &fighter->pose.position, &fighter->carryVector);
}

// Runs in each frame without a combo, not just in the first. Damage and hits therefore stay at
// zero while the time to show them still runs down.
static void endCombo(BtlChar *fighter)
{
    fighter->combo.damage = fighter->combo.hits = 0;
    countDown(&fighter->combo.showFrames);
    // The flag was set in the previous frame and is gone now, so the counts of reactions are wiped
    // once, in the frame in which the combo breaks.
    if (BtlChar_TestPrevFlag(fighter, kFlagInCombo))
        std::ranges::fill(fighter->reactCounts, u8{0});
}

static void endChains(BtlChar *fighter, u32 motion)
{
    if (!BtlChar_TestFlag(fighter, kFlagRiseAsked))
        BtlChar_ClearFlag(fighter, kFlagRisesToOpponent);
    if (!BtlChar_TestFlag(fighter, kFlagRushContinues)) {
        fighter->rushStep = 0;
        // The skip outlives the end of the rush as long as the motion carries this flag; it goes
        // with the first motion that doesn't.
        if (!(motion & kMotionNoRootX))
            BtlChar_ClearFlag(fighter, kFlagRushSkips);
    }
    if (!BtlChar_TestFlag(fighter, kFlagChains))
        fighter->dashChain = fighter->vanishChain = 0;
    if (!BtlChar_TestFlag(fighter, kFlagInCombo))
        endCombo(fighter);
}

static void ageReactions(BtlChar *fighter)
{
    // The cap keeps the byte from wrapping: 99 becomes 100 and 100 stays 100, where an unbounded
    // count would go from 255 to 0 and make the oldest reaction look fresh.
    constexpr u8 kOldest = 100;

    for (u8 &age : fighter->reactAge)
        age = std::min<u8>(age + 1, kOldest);
}

// Shortens the stun only in motions that carry the flag, or in the stun action of a tag battle;
// otherwise the frames left stand still. The caller has made sure that there are some.
static void recoverFromStun(BtlChar *fighter, u32 motion)
{
    constexpr i32 kMashFrames = 3;

    const bool restsInTag = TagBattle_Active() && fighter->action == kActionStun;
    if (!(motion & kMotionRegainsKi) && !restsInTag)
        return;
    fighter->stunFrames--;
    BtlChar_SetSmallVibration(fighter, 0.1_r);
    BtlChar_SetFlag(fighter, kFlagMashPrompt);
    // A press counts on top of the normal frame, so it saves four in all: 10 falls to 9 and then
    // to 6. With 3 left it stops at 0 and never goes below.
    if (BtlInput_IsPressed(fighter, kFaceButtons))
        fighter->stunFrames = std::max(fighter->stunFrames - kMashFrames, 0);
}

static void updateStun(BtlChar *fighter, u32 motion)
{
    if (fighter->stunFrames <= 0)
        return;
    BtlChar_SetFxBit(fighter, kFxStunned);
    recoverFromStun(fighter, motion);
    // Comes after the recovery, so death ends the stun whatever the motion allowed.
    if (BtlChar_IsDead(fighter))
        fighter->stunFrames = 0;
}

static void updateHurt(BtlChar *fighter)
{
    constexpr i32 kLevelStep = 15;

    if (countDown(&fighter->skillHoldTimer))
        BtlChar_SetFlags(fighter, {kFlagDropLockOn, kFlagNotGrabbable, kFlagHurtLook});
    // The goal is twice the frames left after this frame's count, for example 118 when the timer
    // has just gone from 60 to 59. Once the timer is out the goal is 0, and the level is led back
    // by the same step.
    fighter->skillHoldLevel = BtlUtil_Approach(fighter->skillHoldLevel, 2 * fighter->skillHoldTimer, kLevelStep);
    if (countDown(&fighter->shakeTimer) && BtlChar_IsDead(fighter))
        fighter->shakeTimer = 0;
    if (countDown(&fighter->hurtLookTimer))
        BtlChar_SetFlag(fighter, kFlagHurtLook);
}

static void updateAttacks(BtlChar *fighter, u32 motion)
{
    // Motions with this flag hold the refill back; the timer keeps its value and goes on
    // afterwards.
    if (!(motion & kMotionBlastsWait))
        countDown(&fighter->blastRefillTimer);
    // Tests the timer itself and not the result of the count, because that is still true in the
    // frame that reaches zero. The shots come back in that very frame.
    if (fighter->blastRefillTimer <= 0)
        fighter->blastsFired = 0;
    // The cooldown stands still as long as a technique is being performed.
    if (!BtlAct_IsTechniqueId(fighter->action))
        countDown(&fighter->techCooldown);
    countDown(&fighter->recoverWindow);
    // The window closes at once when the target is no longer close, however many frames were left.
    if (!BtlChar_TestFlag(fighter, kFlagTargetClose))
        fighter->recoverWindow = 0;
}

static void updateDashBoost(BtlChar *fighter)
{
    constexpr i32 kDashes[] = {kActionDash, kActionFlightStep, kActionFlyingKick, kActionDashKiBlast,
                               kActionDashChargedKiBlast};

    const bool dashes = std::ranges::find(kDashes, fighter->action) != std::end(kDashes);
    // Between the listed actions a boost is kept: 1.5 from a dash is still 1.5 in the flying kick
    // that follows. Any other action puts it back to 1, and it is never below 1 here.
    fighter->pose.dashBoost = dashes ? std::max(fighter->pose.dashBoost, 1.0_r) : 1.0_r;
}

static void chooseSwitchTarget(BtlChar *fighter)
{
    // Choosing needs the side's option, a mode other than story, no ban by flag and at least three
    // living members. The two buttons are tested apart, so pressing both in one frame moves back
    // and then forward.
    if (!BattleSide_GetSwitchOption(fighter->actor) || Battle_GetMode() == kModeStory ||
        BtlChar_TestFlag(fighter, kFlagNoMemberChoice) || BtlMember_CountAlive(fighter) < 3)
        return;
    if (BtlInput_IsPressed(fighter, button(kButtonPreviousMember))) {
        BtlMember_PrevSwitchTarget(fighter);
        BtlChar_SetFlag(fighter, kFlagPreviousMember);
    }
    if (BtlInput_IsPressed(fighter, button(kButtonNextMember))) {
        BtlMember_NextSwitchTarget(fighter);
        BtlChar_SetFlag(fighter, kFlagNextMember);
    }
}

// Dodging attacks that follow one another, with the vanishing in between.
static void countEvasions(BtlChar *fighter)
{
    // Four action numbers in a row are evasion attacks. Each adds one, only in the frame in which
    // it starts; the vanish and the two warps leave the count alone, so attack, vanish, attack
    // gives 2. Anything else starts again from zero.
    const i32 action = fighter->action;
    if (action >= kActionEvasionAttack && action < kActionEvasionAttack + 4)
        fighter->evadeCount += BtlChar_TestFlag(fighter, kFlagActionStarted) != 0;
    else if (action != kActionVanishAttack && action != kActionWarpBehind && action != kActionWarpAhead)
        fighter->evadeCount = 0;
}

// Blows reach a giant from further away.
static void matchGiant(BtlChar *fighter)
{
    if (BtlOpp_GetBodyType(fighter) != BtlParamBlock::kGiant)
        return;
    const bool isGiant = BtlParam_GetBodyType(fighter) == BtlParamBlock::kGiant;
    // Multiplies the scale that is already set instead of replacing it: 1.5 becomes 4.5 for a
    // fighter of normal size and 3 for a giant.
    BtlAnim_SetHitScale(fighter, BtlAnim_GetHitScale(fighter) * (isGiant ? 2.0_r : 3.0_r));
}

static i32 techniqueAskedFor(const BtlChar *fighter)
{
    struct Choice {
        u32 button;
        i32 slot;
    };
    // The order decides when several are held. Up comes first and gives -1, the same as no button,
    // so up with left chooses nothing, while left with right gives slot 2.
    constexpr Choice kChoices[] = {{button(kButtonChooseUp), -1},
                                   {button(kButtonChooseLeft), 2},
                                   {button(kButtonChooseRight), 3},
                                   {button(kButtonChooseDown), 4}};

    for (const Choice &choice : kChoices)
        if (BtlInput_IsHeld(fighter, choice.button))
            return choice.slot;
    return -1;
}

// One that somebody else has asked of him keeps him from acting, and his opponent may wait for it. He may be unable to
// begin it, or a blow comes first.
static void forgetLostTechnique(BtlChar *fighter)
{
    constexpr i32 kSlots = 5;

    // The range needs the flags from the used technique to the last of the five slots to lie side
    // by side. It is cleared before the test below, or a dead fighter's old flag would still count
    // as a technique to come.
    if (BtlChar_IsDead(fighter))
        BtlChar_ClearFlagRange(fighter, kFlagTechUsed, kFlagSlotUsed + kSlots - 1);
    // A technique may be flagged, running, requested or still waiting in the queue. The mark is
    // dropped only when it is in none of these places.
    const bool isComing = BtlChar_TestFlag(fighter, kFlagTechUsed) || BtlAct_IsTechniqueId(fighter->action) ||
                          BtlAct_IsTechniqueId(BtlAct_GetRequested(fighter)) ||
                          std::ranges::any_of(fighter->actionQueue, BtlAct_IsTechniqueId);
    if (!isComing)
        BtlChar_ClearFlag(fighter, kFlagSuperUsed);
}

static void updateDown(BtlChar *fighter, u32 motion)
{
    constexpr i32 kMashes = 4;

    if (!(motion & kMotionDown)) {
        fighter->mashOut = 0;
        return;
    }
    if (BtlMember_HasAbility(fighter, kAbilityDodgesLying))
        BtlChar_SetFlag(fighter, kFlagAlwaysDodges);
    // The count is filled to four only when danger is shown and the animation before wasn't a
    // lying one. Going from one lying motion to another leaves it as it is, so what has been used
    // up isn't given back.
    if (!BtlMember_GetActiveGauge(fighter)->dangerShown)
        fighter->mashOut = 0;
    else if (!(BtlAnim_GetFlags(fighter->prevAnimation) & kMotionDown))
        fighter->mashOut = kMashes;
}

static void loseColour(BtlChar *fighter)
{
    constexpr i32 kSkillColour = 2;

    BtlObj *object = BtlChar_GetObj(fighter);
    // The shift binds before the mask, so this tests the bit of value 4. The mode is switched off
    // only while it is on, not in each frame after death.
    if (BtlChar_IsDead(fighter) && object->colourModes & 1 << kSkillColour)
        BtlObj_SetColorMode(object, kSkillColour, 0);
}

// The order matters: movement comes first, and the count of the action's frames rises last, so all
// steps before it see the old number.
void BtlAct_UpdateTimers(BtlChar *fighter)
{
    moveFurther(fighter);
    // While the member is loading no timer runs and the action's frame doesn't advance.
    if (TagBattle_IsActorLoading(fighter->actor))
        return;
    const u32 motion = BtlAnim_GetFlags(fighter->animation);
    endChains(fighter, motion);
    ageReactions(fighter);
    updateStun(fighter, motion);
    updateHurt(fighter);
    updateAttacks(fighter, motion);
    updateDashBoost(fighter);
    // Clears all flags from the first to the last named, so both and those between them must stay
    // neighbours in their enumeration.
    if (!(motion & (kMotionDown | kMotionStagger)))
        BtlChar_ClearFlagRange(fighter, kFlagNoWayOut, kFlagNoGetUp);
    chooseSwitchTarget(fighter);
    countEvasions(fighter);
    matchGiant(fighter);
    // During a technique the slot keeps what was held when it began; letting go of the button then
    // changes nothing.
    if (!BtlAct_IsTechniqueId(fighter->action))
        fighter->heldTechSlot = techniqueAskedFor(fighter);
    forgetLostTechnique(fighter);
    if (BtlChar_TestFlag(fighter, kFlagMaxPower) && BtlMember_HasAbility(fighter, kAbilityShortMaxPower))
        BtlChar_SetFlag(fighter, kFlagAlwaysDodges);
    updateDown(fighter, motion);
    loseColour(fighter);
    // The mode is tested first, so the story timer runs in that mode only. The flag is set after
    // the check for lost techniques and can't influence it in this frame.
    if (Battle_GetMode() == kModeStory && countDown(&fighter->storyTimer))
        BtlChar_SetFlag(fighter, kFlagTechUsed);
    fighter->actionFrame++;
}
