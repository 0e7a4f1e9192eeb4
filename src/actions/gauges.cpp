/*
 * Moves a fighter's gauges on by one frame: power and ki run down first, then ki, blast stock,
 * momentum and the switch gauge are filled or lowered. Most steps are gated by flags, by the
 * current motion or by the battle's mode. Slower effects, such as healing and the rest of waiting
 * members, share one counter that lets them through once a second. The update must therefore run
 * exactly once per frame, or all rates shift together.
 */
#include "actions/gauges.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "sys/frame_rate.h"

#include <algorithm>

// In lessons and training the gauges fill faster.
static i32 practiceBonus(i32 amount)
{
    // Gives 0 in other modes, so that callers can add it without asking for the mode.
    const i32 mode = Battle_GetMode();
    return mode == kModeLesson || mode == kModeTraining ? amount : 0;
}

static void drainMaxPower(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagKeepsMaxPower))
        return;
    i32 drain = BtlParam_GetMaxPowerDrain(fighter);
    // Only one factor applies, the costliest first: tripling hides doubling, and the ability for a
    // short time hides the one for a long time. The last case multiplies before it divides, to
    // lose less in whole numbers: 50 becomes 33, not 32.
    if (BtlChar_TestFlag(fighter, kFlagMaxPowerCostsThrice))
        drain *= 3;
    else if (BtlChar_TestFlag(fighter, kFlagMaxPowerCostsTwice) || BtlMember_HasAbility(fighter, kAbilityShortMaxPower))
        drain *= 2;
    else if (BtlMember_HasAbility(fighter, kAbilityLongMaxPower))
        drain = 2 * drain / 3;
    BtlMember_SubMaxPower(fighter, drain);
    if (!BtlMember_IsMaxPowerEmpty(fighter))
        return;
    // The changes to his stats end together with the flag, or he would keep the strength without
    // the power.
    BtlChar_ClearFlag(fighter, kFlagMaxPower);
    BtlStat_EndPowerMods(fighter);
}

static void drainKi(BtlChar *fighter)
{
    // Techniques suspend the drain, so that it doesn't add to their own cost.
    if (!BtlChar_TestFlag(fighter, kFlagKiDrains) || BtlChar_TestFlag(fighter, kFlagKiDrainPauses) ||
        BtlAct_IsTechniqueId(fighter->action))
        return;
    // When the last ki is gone, the skill's drain is ended in the same frame.
    BtlMember_SpendKi(fighter, fighter->skills.kiDrainPerFrame, 0);
    if (BtlMember_IsKiEmpty(fighter))
        BtlAct_EndKiDrain(fighter);
}

// Some change their form when they are exhausted.
static void transformExhausted(BtlChar *fighter)
{
    // Needs a form in this slot with a fitting motion, and never happens in the story, where forms
    // change on demand.
    constexpr i32 kSlot = 3, kStaging = 1;

    if (Battle_GetMode() == kModeStory || BtlParam_GetSlotId(fighter, kSlot) == BtlParamBlock::kNobody ||
        BtlParam_GetSlotMotion(fighter, kSlot) != kStaging)
        return;
    BtlAct_QueueTransform(fighter, kSlot);
    BtlDecide_Follow(fighter);
}

// Works until the ki reaches the recovery mark, and only then is he no longer exhausted. A face
// button pressed in this frame counts fourfold, so a rate of 100 gives 400. Short of the mark, the
// change of form is tried on every call.
static void recoverKi(BtlChar *fighter)
{
    constexpr i32 kMashFactor = 4;

    BtlChar_SetFlag(fighter, kFlagMashPrompt);
    const i32 rate = BtlParam_GetKiRecoverRate(fighter);
    BtlMember_AddKi(fighter, BtlInput_IsPressed(fighter, kFaceButtons) ? rate * kMashFactor : rate);
    if (BtlMember_HasKi(fighter, BtlParam_GetKiRecoverTo(fighter)))
        BtlChar_ClearFlag(fighter, kFlagExhausted);
    else
        transformExhausted(fighter);
}

// The basic rate stops at its limit, but the practice bonus and the abilities go on beyond it.
// Abilities are paid once a second, which is why their amounts are so much larger than they seem
// per frame.
static void regainKi(BtlChar *fighter, bool isSecond)
{
    if (!BtlMember_HasKi(fighter, BtlParam_GetKiRegenLimit(fighter)))
        BtlMember_AddKi(fighter, BtlParam_GetKiRegenRate(fighter));
    BtlMember_AddKi(fighter, practiceBonus(1000));
    if (!isSecond)
        return;
    BtlMember_AddKi(
        fighter,
        BtlAbility_Choose(fighter, {{kAbilityKiRegen3, 20000}, {kAbilityKiRegen2, 900}, {kAbilityKiRegen1, 600}}, 0));
    BtlMember_AddKi(fighter, BtlAbility_Choose(fighter, {{kAbilityKiRegenExtra, 300}}, 0));
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        BtlMember_AddKi(fighter, BtlAbility_Choose(fighter, {{kAbilityWaterHeals, 900}}, 0));
}

static void updateKi(BtlChar *fighter, u32 motion, bool isSecond)
{
    const bool isExhausted = BtlChar_TestFlag(fighter, kFlagExhausted);
    const bool restsInTag = TagBattle_Active() && fighter->action == kActionExhausted && isExhausted;
    const bool liesExhausted = fighter->action == kActionLieDown && isExhausted; // he can't get up before
    // The motion normally decides, but an exhausted fighter who lies down or rests in a tag battle
    // must recover too, or he would stay exhausted.
    if (!(motion & kMotionRegainsKi) && !restsInTag && !liesExhausted)
        return;
    // Recovery replaces the normal gain, and while a skill drains his ki he gains none at all.
    if (isExhausted)
        recoverKi(fighter);
    else if (!BtlChar_TestFlag(fighter, kFlagKiDrains))
        regainKi(fighter, isSecond);
}

static void updateBlast(BtlChar *fighter, u32 motion)
{
    if (!(motion & kMotionGainsBlast))
        return;
    BtlMember_AddBlast(fighter, BtlParam_GetBlastGainRate(fighter));
    BtlMember_AddBlast(fighter, practiceBonus(3333));
}

static void updateMomentum(BtlChar *fighter)
{
    constexpr i32 kLoss = 400, kPoweredFloor = BtlChar::kFullMomentum / 2;

    const i32 floor = BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredMomentum) ? kPoweredFloor : 0;
    // The highest of the three wins. From 1000, with floors of 0 and 700, he drops to 700 instead
    // of 600. A floor also lifts him if he is below it.
    fighter->chargeMomentum = std::max({fighter->chargeMomentum - kLoss, floor, fighter->momentumFloor});
}

static void updateSwitchGauge(BtlChar *fighter)
{
    constexpr i32 kFull = BtlChar::kFullSwitchGauge;

    if (!BattleSide_GetSwitchOption(fighter->actor))
        return;
    // The time is in seconds at 30 updates each: a time of 10 spreads the gauge over 300 updates.
    // The fraction is cut off, so it may take slightly longer.
    const i32 gain = static_cast<i32>(Real(kFull) / (BtlParam_GetSwitchGaugeTime(fighter) * 30.0_r));
    fighter->switchGauge = std::min(fighter->switchGauge + std::clamp(gain, 0, kFull) + practiceBonus(1111), kFull);
}

static void healActive(BtlChar *fighter)
{
    BtlMember_AddHealth(fighter, BtlAbility_Choose(fighter, {{kAbilityHeals2, 100}, {kAbilityHeals1, 50}}, 0));
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        BtlMember_AddHealth(fighter, BtlAbility_Choose(fighter, {{kAbilityWaterHeals, 100}}, 0));
}

// Who rests gets back what he has lost of his last bar.
static void restMember(BtlChar *fighter, i32 index)
{
    BtlGauge *gauge = BtlMember_GetGauge(fighter, index);
    // Health is rounded up to a whole bar, but not above his maximum. If a bar were 10000, he
    // could get from 23400 back to 30000, and at exactly 20000 he would gain nothing.
    const i32 most = std::min(BtlUtil_RoundUp(gauge->health, BtlGauge::kHealthBar), gauge->maxHealth);
    const i32 health = 100 + BtlAbility_ChooseOf(fighter, index, {{kAbilityReserveHeals, 200}}, 0);
    const i32 ki = 1000 + BtlAbility_ChooseOf(fighter, index, {{kAbilityReserveKi, 2000}}, 0);
    gauge->health = std::min(gauge->health + health, most);
    gauge->ki = std::min(gauge->ki + ki, gauge->maxKi);
}

static void restReserve(BtlChar *fighter)
{
    // The active member is left out because he has his own rates, and a member without health
    // isn't revived.
    for (i32 i = 0; i < fighter->memberCount; i++)
        if (i != fighter->activeMember && fighter->members[i].present && fighter->members[i].gauge.health > 0)
            restMember(fighter, i);
}

// True on one call in every kFramesPerSecond, and it moves the counter as it answers. So it is
// called once and the result handed on: a second call in the same frame would make the seconds too
// short.
static bool passesSecond(BtlChar *fighter)
{
    const bool isOver = fighter->regenTick >= kFramesPerSecond - 1;
    fighter->regenTick = isOver ? 0 : fighter->regenTick + 1;
    return isOver;
}

// While this holds, gauges neither drain nor fill, and the count of the second stands still too.
static bool standsStill(const BtlChar *fighter)
{
    return TagBattle_IsActorLoading(fighter->actor) || !BtlChar_TestFlag(fighter, kFlagFight) ||
           BtlChar_TestFlag(fighter, kFlagFreezesAll) || BtlChar_TestFlag(fighter, kFlagFreezesOthers) ||
           BtlChar_TestFlag(fighter, kFlagChangesForm);
}

void BtlAct_UpdateGauges(BtlChar *fighter)
{
    if (standsStill(fighter))
        return;
    drainMaxPower(fighter);
    drainKi(fighter);
    // The drains above still run for one without health, but nothing may fill or heal him from
    // here on.
    if (BtlChar_IsDead(fighter))
        return;
    const bool isSecond = passesSecond(fighter);
    const u32 motion = BtlAnim_GetFlags(fighter->animation);
    updateKi(fighter, motion, isSecond);
    updateBlast(fighter, motion);
    BtlStat_Update(fighter);
    BtlSkill_UpdateTimers(fighter);
    updateMomentum(fighter);
    updateSwitchGauge(fighter);
    // Not during a combo, so that the bonus doesn't undo the hits while they are still landing.
    if (!BtlChar_TestFlag(fighter, kFlagInCombo))
        BtlMember_AddHealth(fighter, practiceBonus(200));
    if (!isSecond)
        return;
    healActive(fighter);
    restReserve(fighter);
}
