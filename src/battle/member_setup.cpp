// Members as they enter the battle.
#include "battle/member.h"

#include "actions/balance.h"
#include "battle/abilities.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"

#include <algorithm>
#include <iterator>

namespace {

// A value that the balance gives replaces the disc's.
i32 balanced(i32 balance, i32 value)
{
    // Zero stands for no entry, so the balance can't set a value to zero.
    return balance ? balance : value;
}

i32 usualMaximum(const BtlChar *fighter, i32 index)
{
    constexpr i32 kWeak = 195; // character

    const i32 character = fighter->members[index].character;
    const i32 more = BtlAbility_ChooseOf(
        fighter, index, {{kAbilityHealth3, 30000}, {kAbilityHealth2, 20000}, {kAbilityHealth1, 10000}}, 0);
    const i32 less = BtlAbility_ChooseOf(
        fighter, index, {{kAbilityLessHealth3, 30000}, {kAbilityLessHealth2, 20000}, {kAbilityLessHealth1, 10000}}, 0);
    // The balance counts in steps of 10000 and can be negative: 40000 on the disc with -1 gives
    // 30000, and with 10000 more by an ability 40000 again. However much is taken off, one health
    // bar of 10000 remains.
    const i32 health = BtlMember_GetRow(character).health + KlxBalance_Rule(character)->health * 10000;
    return std::max(health - (character == kWeak ? 10000 : 0) + more - less, 10000);
}

i32 maximumByRule(const TagHealthRule &rule, i32 usual)
{
    constexpr i64 kMost = 9999999;
    // A fixed maximum wins over the multiplier and isn't capped by kMost.
    if (rule.maximum > 0)
        return rule.maximum;
    // Multiplied in 64 bits, so a large multiplier can't overflow before the cap: 40000 times 300
    // is 12000000 and becomes 9999999. A multiplier below 1 counts as 1.
    return static_cast<i32>(std::min(i64{usual} * std::max(rule.multiplier, 1), kMost));
}

i32 startHealth(const BtlGauge &gauge, const TagHealthRule *rule, Real strength)
{
    // Each later step replaces the one before. With a maximum of 40000, a strength of 50 gives
    // 20000, a startPercent of 25 makes it 10000, and a start of 60000 makes it 40000. A
    // startPercent of 100 leaves the strength in force.
    i32 health = static_cast<i32>(Real(gauge.maxHealth) * strength / 100.0_r);
    if (rule && rule->startPercent > 0 && rule->startPercent != 100)
        health = static_cast<i32>(i64{gauge.maxHealth} * rule->startPercent / 100);
    if (rule && rule->start > 0)
        health = std::min(rule->start, gauge.maxHealth);
    // Nobody enters knocked out.
    return std::max(health, 1);
}

i32 startKi(const BtlChar *fighter, i32 index)
{
    const i32 character = fighter->members[index].character;
    const i32 usual =
        balanced(KlxBalance_Rule(character)->startKiBars * BtlGauge::kKiBar, BtlMember_GetRow(character).ki);
    const i32 ki = BtlAbility_ChooseOf(fighter, index,
                                       {{kAbilityStartNoKi, 0},
                                        {kAbilityStartFullKi, BtlGauge::kMaxKi},
                                        {kAbilityStartKi2, usual + 40000},
                                        {kAbilityStartKi1, usual + 20000}},
                                       usual);
    // The bonuses can go beyond the gauge: 80000 and 40000 more end at 100000.
    return std::min(ki, BtlGauge::kMaxKi);
}

void copyBonus(BtlMember *member, const BattleSetupMember *setup)
{
    // The setup's first entry is skipped, so level 0 here is bonus 1 there.
    std::copy_n(setup->statBonuses + 1, std::size(member->statLevels), member->statLevels);
}

void copyAbility(BtlMember *member, const BattleSetupMember *setup)
{
    std::copy_n(setup->abilities, std::size(member->abilities), member->abilities);
}

} // namespace

const BtlGaugeRow &BtlMember_GetRow(i32 character)
{
    // Static, because a reference to it is returned. While no rows are loaded, each character
    // reads as all zeros. The index itself isn't checked.
    static constexpr BtlGaugeRow kNone{};
    const BtlGaugeRow *rows = gBtlChars->gaugeRows;
    return rows ? rows[character] : kNone;
}

void BtlMember_LoadParams(BtlChar *fighter, i32 index, i32 initial, Real strength, i32 variant)
{
    BtlMember *member = BtlMember_Get(fighter, index);
    BtlGauge *gauge = &member->gauge;
    const TagHealthRule *rule = TagBattle_HealthRule(fighter->actor);
    if (initial)
        gauge->commonTables = gauge->fused = 0;
    // A later load leaves the maximum alone if a rule set it or the member is fused; the usual
    // value would undo that.
    if (initial || (!rule && !gauge->fused))
        gauge->maxHealth = usualMaximum(fighter, index);
    // Builds on the usual maximum just stored. It is done only initially, or each load would
    // multiply the result again.
    if (initial && rule)
        gauge->maxHealth = maximumByRule(*rule, gauge->maxHealth);

    gauge->maxKi = BtlGauge::kMaxKi;
    const i32 stocks =
        balanced(KlxBalance_Rule(member->character)->blastStocks, BtlMember_GetRow(member->character).blastStocks);
    gauge->maxBlast = stocks * BtlGauge::kBlastStock;
    // From here on the current values are set, which a later load must not refill.
    if (!initial)
        return;

    gauge->health = startHealth(*gauge, rule, strength);
    // A strength over 100 raises the maximum, too: 150 percent of 40000 makes both 60000.
    gauge->maxHealth = std::max(gauge->maxHealth, gauge->health);
    gauge->ki = startKi(fighter, index);
    // With this ability the member starts with full blast stocks, otherwise with none. Needs
    // maxBlast from above.
    gauge->blast = BtlMember_HasAbilityOf(fighter, index, kAbilityHalfBlastGain) ? gauge->maxBlast : 0;
    gauge->variant = variant;
    gauge->maxPower = 0;
}

i32 BtlMember_HealingMaximum(const BtlChar *fighter, i32 index)
{
    const i32 maximum = fighter->members[index].gauge.maxHealth;
    // Health that a rule adds on top can't be healed back: with a maximum of 400000 and a usual
    // one of 40000, healing ends at 40000.
    return TagBattle_HealthRule(fighter->actor) ? std::min(maximum, usualMaximum(fighter, index)) : maximum;
}

static i32 findFreeSlot(const BtlChar *fighter)
{
    for (i32 i = 0; i < BtlChar::kMembers; i++) {
        // Places beyond memberCount are looked at as well, so one that was never filled and has no
        // health can be taken.
        if (i != fighter->activeMember && fighter->members[i].gauge.health <= 0)
            return i;
    }
    return -1;
}

i32 BtlMember_Replace(BtlChar *fighter, const BattleSetupMember *newMember)
{
    const i32 slot = findFreeSlot(fighter);
    if (slot < 0)
        return -1;
    // Grows only when the place lies beyond the team: slot 3 in a team of three makes it four.
    fighter->memberCount = std::max(fighter->memberCount, slot + 1);

    BtlMember *member = BtlMember_Get(fighter, slot);
    *member = {};
    member->character = newMember->character;
    member->costume = newMember->costume;
    member->present = 1;
    member->cpuLevel = newMember->cpuLevel;
    member->aiType = newMember->aiType;
    // Abilities must be in place before BtlMember_LoadParams, which derives health, ki and blast
    // from them and from the character.
    copyAbility(member, newMember);
    copyBonus(member, newMember);
    BtlMember_LoadParams(fighter, slot, 1, newMember->startHealth, newMember->alternateForm);
    return slot;
}

void BtlChar_CopyMemberBonus(BtlChar *fighter, i32 index)
{
    // The index means the same place in the team and in the side's setup.
    copyBonus(BtlMember_Get(fighter, index), BattleSide_GetMember(fighter->side, index));
}

void BtlChar_CopyAllBonus(BtlChar *fighter)
{
    for (i32 i = 0; i < fighter->memberCount; i++)
        BtlChar_CopyMemberBonus(fighter, i);
}

void BtlChar_CopyMemberAbility(BtlChar *fighter, i32 index)
{
    copyAbility(BtlMember_Get(fighter, index), BattleSide_GetMember(fighter->side, index));
}

void BtlChar_CopyAllAbility(BtlChar *fighter)
{
    // The gauges aren't touched: maxHealth can reflect the new abilities only after another
    // BtlMember_LoadParams.
    for (i32 i = 0; i < fighter->memberCount; i++)
        BtlChar_CopyMemberAbility(fighter, i);
}
