/*
 * Sums up what skills, abilities and the stage do to a fighter's stats, and turns the resulting
 * levels into scales and amounts. The setters store modifiers by source in the fighter's stat
 * groups, so that each source can end without touching the others. Readers add them up anew at
 * each call, clamp the sum, add it to the active member's own level and look the result up on a
 * curve. BtlStat_Update has to run once a frame, as it counts down the timed modifiers and notices
 * when a technique has ended.
 */
#include "battle/fighter/stats.h"

#include "actions/action.h"
#include "actions/skills.h"
#include "battle/abilities.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "sys/disc_table.h"

#include <algorithm>

DISC_TABLE BtlStatCurve gBtlStatCurve[13];

namespace {

constexpr i32 kSkillSlots = 2;
constexpr i32 kLowest = -20, kHighest = 80, kHighestModifier = 20;

// These values index gBtlStatCurve, so their order has to stay that of its entries.
enum Curve : i32 {
    kCurveKiCharge,
    kCurveKiRegen,
    kCurveKiRecover,
    kCurveBlastGain,
    kCurveMeleeDamage,
    kCurveGuardKiCost,
    kCurveKiBlastDamage,
    kCurveDefence,
    kCurveSpeed,
    kCurveTechniqueDamage,
    kCurveUltimateDamage,
    kCurveMaxPowerCharge,
    kCurveMaxPowerExtraTime,
};

// The kinds of a skill's effect on the stats.
enum StatKind : i32 { kBase, kTimed, kTechniqueMods, kPowerMods, kDrainMods };

// An entry holds -128 to 127, and the value or sum has to fit. The limit of 20 is applied only
// when the total is read.
void write(i8 *entry, i32 value, i32 adds)
{
    *entry = static_cast<i8>(adds ? *entry + value : value);
}

using Pair = i8 (BtlStatGroup::*)[kSkillSlots];

void clearPairs(BtlChar *fighter, Pair pair)
{
    for (BtlStatGroup &group : fighter->stats) {
        for (i8 &entry : group.*pair)
            entry = 0;
    }
}

// Marks the skills of this kind as off in both slots; the modifiers themselves are cleared apart
// from this.
void clearSlots(BtlChar *fighter, StatKind kind)
{
    for (i32 slot = 0; slot < kSkillSlots; slot++)
        BtlStat_ClearSlotOn(fighter, slot, kind);
}

i32 sum(const i8 *pair)
{
    return pair[0] + pair[1];
}

i32 rageBonus(const BtlChar *fighter, i32 group)
{
    // Indexed by stat group, so the order has to be that of the groups.
    constexpr BtlAbility kRage[] = {kAbilityRageAttack, kAbilityRageDefence, kAbilityRageSpeed, kAbilityRageTechniques};
    if (!BtlMember_HasAbility(fighter, kRage[group]))
        return 0;
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // The division comes first and drops the rest, so only whole health bars lost count: two and a
    // half bars lost give 6.
    return 3 * ((gauge->maxHealth - gauge->health) / BtlGauge::kHealthBar);
}

// Each stage belongs to one ability, so at most one of the three bonuses counts in a fight.
BtlAbilityValue stageBonus(i32 stage)
{
    switch (stage) {
    case 2:
    case 3:
        return {kAbilityLikesStage2, 15};
    case 7:
    case 8:
    case 13:
    case 16:
    case 18:
    case 34:
        return {kAbilityLikesStage7, 10};
    default:
        return {kAbilityLikesOtherStages, 5};
    }
}

i32 levelOf(const BtlChar *fighter, i32 level, i32 group)
{
    // The modifier is already limited to 20 either way, then the sum is limited again: a level of
    // 75 with a modifier of 20 gives 80, not 95.
    const i32 sum = BtlMember_GetActive(fighter)->statLevels[level] + BtlStat_GetMod(fighter, group);
    return std::clamp(sum, kLowest, kHighest);
}

// Of an amount a second.
i32 perFrame(i32 level, Curve curve)
{
    // The fraction is dropped: 100 a second gives 3 a frame, and less than 30 gives nothing.
    return static_cast<i32>(BtlStat_EvalCurve(level, curve) / 30.0_r);
}

} // namespace

void BtlStat_SetBase(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].base[slot], value, adds);
}

void BtlStat_SetTimed(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds, i32 frames)
{
    write(&fighter->stats[group].timed[slot], value, adds);
    // The time is replaced even where the value is added to, so an added value shares the new time
    // with the old one.
    fighter->stats[group].durations[slot] = frames;
}

void BtlStat_SetTechniqueMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].techniqueMods[slot], value, adds);
}

void BtlStat_SetPowerMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].powerMods[slot], value, adds);
}

void BtlStat_SetDrainMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].drainMods[slot], value, adds);
}

void BtlStat_SetPenalty(BtlChar *fighter, i32 group, i32 slot, i32 value)
{
    write(&fighter->stats[group].penalty[slot], value, 0);
}

void BtlStat_SetFrameMod(BtlChar *fighter, i32 group, i32 value, i32 adds)
{
    write(&fighter->stats[group].frame, value, adds);
}

// Clears the values as well as the marks that say the skills are on, so that both agree
// afterwards.
void BtlStat_EndTechniqueMods(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::techniqueMods);
    fighter->skills.techniqueModsOn = 0;
    clearSlots(fighter, kTechniqueMods);
}

void BtlStat_EndPowerMods(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::powerMods);
    fighter->skills.powerModsOn = 0;
    clearSlots(fighter, kPowerMods);
}

void BtlStat_EndDrainMods(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::drainMods);
    clearSlots(fighter, kDrainMods);
}

void BtlStat_ClearSlotOn(BtlChar *fighter, i32 slot, i32 kind)
{
    if (BtlSkill_GetStatKind(fighter, slot) == kind)
        fighter->skills.slotOn[slot] = 0;
}

void BtlStat_ClearPenalty(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::penalty);
}

void BtlStat_ClearFrameMods(BtlChar *fighter)
{
    for (BtlStatGroup &group : fighter->stats)
        group.frame = 0;
}

void BtlStat_Reset(BtlChar *fighter)
{
    for (BtlStatGroup &group : fighter->stats)
        group = {};
}

void BtlStat_Update(BtlChar *fighter)
{
    for (BtlStatGroup &group : fighter->stats) {
        for (i32 slot = 0; slot < kSkillSlots; slot++) {
            // A duration of 3 is cleared by the third update. Entries without a time pass here too
            // and are put back to 0, so that they don't count on below zero.
            if (--group.durations[slot] > 0)
                continue;
            group.durations[slot] = 0;
            group.timed[slot] = 0;
            BtlStat_ClearSlotOn(fighter, slot, kTimed);
        }
    }

    // Only the step from a technique to another action counts as its end. One technique that
    // follows another keeps the modifiers, and so does a quick one when it ends.
    const bool techniqueEnded = !BtlAct_IsTechniqueId(fighter->action) && BtlAct_IsTechniqueId(fighter->prevAction);
    if (techniqueEnded && !BtlChar_TestPrevFlag(fighter, kFlagQuickTechnique))
        BtlStat_EndTechniqueMods(fighter);
}

// The parts are added in full and clamped once at the end, so a bonus beyond the limit still makes
// up for a loss: 30 and -15 give 15, not 5.
i32 BtlStat_GetMod(const BtlChar *fighter, i32 index)
{
    const BtlStatGroup &group = fighter->stats[index];
    i32 total =
        sum(group.base) + sum(group.timed) + sum(group.techniqueMods) + sum(group.powerMods) + sum(group.drainMods);
    // At max power the penalty is only passed over. It stays stored and counts again afterwards.
    if (!BtlChar_TestFlag(fighter, kFlagMaxPower))
        total += sum(group.penalty);
    total += group.frame + rageBonus(fighter, index);

    const BtlAbilityValue bonus = stageBonus(Battle_GetStage());
    if (BtlMember_HasAbility(fighter, bonus.ability))
        total += bonus.value;
    return std::clamp(total, -kHighestModifier, kHighestModifier);
}

i32 BtlStat_GetKiLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 0, 2);
}

i32 BtlStat_GetAttackLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 1, 0);
}

i32 BtlStat_GetDefenceLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 2, 1);
}

i32 BtlStat_GetSpeedLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 3, 2);
}

i32 BtlStat_GetBlastGainLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 4, 3);
}

i32 BtlStat_GetTechniqueLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 5, 3);
}

i32 BtlStat_GetUltimateLevel(const BtlChar *fighter)
{
    return levelOf(fighter, 6, 3);
}

// Each half has its own slope, and both meet at the middle value for level 0. With low 0.5, middle
// 1 and high 2, level 40 gives 1.5 and level -10 gives 0.75. Levels outside -20 to 80 would run on
// beyond the ends, so callers pass clamped ones.
Real BtlStat_EvalCurve(i32 level, i32 curve)
{
    const BtlStatCurve &values = gBtlStatCurve[curve];
    if (level >= 0)
        return values.middle + Real(level) / Real(kHighest) * (values.high - values.middle);
    return values.middle + Real(level) / Real(kLowest) * (values.low - values.middle);
}

i32 BtlStat_GetKiChargeBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetKiLevel(fighter), kCurveKiCharge);
}

i32 BtlStat_GetKiRegenBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetKiLevel(fighter), kCurveKiRegen);
}

i32 BtlStat_GetKiRecoverBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetKiLevel(fighter), kCurveKiRecover);
}

i32 BtlStat_GetBlastGainBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetBlastGainLevel(fighter), kCurveBlastGain);
}

Real BtlStat_GetMeleeDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetAttackLevel(fighter), kCurveMeleeDamage);
}

Real BtlStat_GetGuardKiCostScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetAttackLevel(fighter), kCurveGuardKiCost);
}

Real BtlStat_GetKiBlastDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetAttackLevel(fighter), kCurveKiBlastDamage);
}

Real BtlStat_GetDefenceScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetDefenceLevel(fighter), kCurveDefence);
}

Real BtlStat_GetSpeedScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetSpeedLevel(fighter), kCurveSpeed);
}

Real BtlStat_GetTechniqueDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetTechniqueLevel(fighter), kCurveTechniqueDamage);
}

Real BtlStat_GetUltimateDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetUltimateLevel(fighter), kCurveUltimateDamage);
}

// The ki level shares its modifiers with the speed level, so what raises speed also changes both
// max power values.
Real BtlStat_GetMaxPowerChargeScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetKiLevel(fighter), kCurveMaxPowerCharge);
}

Real BtlStat_GetMaxPowerExtraTime(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetKiLevel(fighter), kCurveMaxPowerExtraTime);
}
