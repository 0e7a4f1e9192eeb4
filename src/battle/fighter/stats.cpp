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
    kCurveBlast2Damage,
    kCurveUltimateDamage,
    kCurveMaxPowerCharge,
    kCurveMaxPowerExtraTime,
};

// The kinds of a skill's effect on the stats.
enum StatKind : i32 { kBase, kTimed, kKind2, kKind3, kKind4 };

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
    constexpr BtlAbility kRage[] = {kAbilityRage0, kAbilityRage1, kAbilityRage2, kAbilityRage3};
    if (!BtlMember_HasAbility(fighter, kRage[group]))
        return 0;
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    return 3 * ((gauge->maxHealth - gauge->health) / 10000);
}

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
    const i32 sum = BtlMember_GetActive(fighter)->statLevels[level] + BtlStat_GetMod(fighter, group);
    return std::clamp(sum, kLowest, kHighest);
}

// Of an amount a second.
i32 perFrame(i32 level, Curve curve)
{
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
    fighter->stats[group].durations[slot] = frames;
}

void BtlStat_SetKind2(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].kind2[slot], value, adds);
}

void BtlStat_SetKind3(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].kind3[slot], value, adds);
}

void BtlStat_SetKind4(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds)
{
    write(&fighter->stats[group].kind4[slot], value, adds);
}

void BtlStat_SetPenalty(BtlChar *fighter, i32 group, i32 slot, i32 value)
{
    write(&fighter->stats[group].penalty[slot], value, 0);
}

void BtlStat_SetFrameMod(BtlChar *fighter, i32 group, i32 value, i32 adds)
{
    write(&fighter->stats[group].frame, value, adds);
}

void BtlStat_EndKind2(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::kind2);
    fighter->skills.kind2On = 0;
    clearSlots(fighter, kKind2);
}

void BtlStat_EndKind3(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::kind3);
    fighter->skills.kind3On = 0;
    clearSlots(fighter, kKind3);
}

void BtlStat_EndKind4(BtlChar *fighter)
{
    clearPairs(fighter, &BtlStatGroup::kind4);
    clearSlots(fighter, kKind4);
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
            if (--group.durations[slot] > 0)
                continue;
            group.durations[slot] = 0;
            group.timed[slot] = 0;
            BtlStat_ClearSlotOn(fighter, slot, kTimed);
        }
    }

    const bool techniqueEnded = !BtlAct_IsTechniqueId(fighter->action) && BtlAct_IsTechniqueId(fighter->prevAction);
    if (techniqueEnded && !BtlChar_TestPrevFlag(fighter, kFlagQuickTechnique))
        BtlStat_EndKind2(fighter);
}

i32 BtlStat_GetMod(const BtlChar *fighter, i32 index)
{
    const BtlStatGroup &group = fighter->stats[index];
    i32 total = sum(group.base) + sum(group.timed) + sum(group.kind2) + sum(group.kind3) + sum(group.kind4);
    if (!BtlChar_TestFlag(fighter, kFlagMaxPower))
        total += sum(group.penalty);
    total += group.frame + rageBonus(fighter, index);

    const BtlAbilityValue bonus = stageBonus(Battle_GetStage());
    if (BtlMember_HasAbility(fighter, bonus.ability))
        total += bonus.value;
    return std::clamp(total, -kHighestModifier, kHighestModifier);
}

i32 BtlStat_GetLevel0(const BtlChar *fighter)
{
    return levelOf(fighter, 0, 2);
}

i32 BtlStat_GetLevel1(const BtlChar *fighter)
{
    return levelOf(fighter, 1, 0);
}

i32 BtlStat_GetLevel2(const BtlChar *fighter)
{
    return levelOf(fighter, 2, 1);
}

i32 BtlStat_GetLevel3(const BtlChar *fighter)
{
    return levelOf(fighter, 3, 2);
}

i32 BtlStat_GetLevel4(const BtlChar *fighter)
{
    return levelOf(fighter, 4, 3);
}

i32 BtlStat_GetLevel5(const BtlChar *fighter)
{
    return levelOf(fighter, 5, 3);
}

i32 BtlStat_GetLevel6(const BtlChar *fighter)
{
    return levelOf(fighter, 6, 3);
}

Real BtlStat_EvalCurve(i32 level, i32 curve)
{
    const BtlStatCurve &values = gBtlStatCurve[curve];
    if (level >= 0)
        return values.middle + Real(level) / Real(kHighest) * (values.high - values.middle);
    return values.middle + Real(level) / Real(kLowest) * (values.low - values.middle);
}

i32 BtlStat_GetKiChargeBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetLevel0(fighter), kCurveKiCharge);
}

i32 BtlStat_GetKiRegenBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetLevel0(fighter), kCurveKiRegen);
}

i32 BtlStat_GetKiRecoverBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetLevel0(fighter), kCurveKiRecover);
}

i32 BtlStat_GetBlastGainBonus(const BtlChar *fighter)
{
    return perFrame(BtlStat_GetLevel4(fighter), kCurveBlastGain);
}

Real BtlStat_GetMeleeDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel1(fighter), kCurveMeleeDamage);
}

Real BtlStat_GetGuardKiCostScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel1(fighter), kCurveGuardKiCost);
}

Real BtlStat_GetKiBlastDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel1(fighter), kCurveKiBlastDamage);
}

Real BtlStat_GetScale7(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel2(fighter), kCurveDefence);
}

Real BtlStat_GetSpeedScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel3(fighter), kCurveSpeed);
}

Real BtlStat_GetBlast2DamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel5(fighter), kCurveBlast2Damage);
}

Real BtlStat_GetUltimateDamageScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel6(fighter), kCurveUltimateDamage);
}

Real BtlStat_GetMaxPowerChargeScale(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel0(fighter), kCurveMaxPowerCharge);
}

Real BtlStat_GetMaxPowerExtraTime(const BtlChar *fighter)
{
    return BtlStat_EvalCurve(BtlStat_GetLevel0(fighter), kCurveMaxPowerExtraTime);
}
