/*
 * Reads and changes the team members of one fighter and their gauges. Most functions go through
 * BtlMember_GetActive, so they work on whoever activeMember points to at the time of the call, and
 * changing that index redirects them all. The functions that add and take keep a gauge between
 * zero and its maximum. The last part picks the member who comes in next, skipping the active one
 * and those without health.
 */
#include "battle/member.h"

#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "net/session.h"

#include <algorithm>

BtlMember *BtlMember_Get(BtlChar *fighter, i32 index)
{
    // The index isn't checked; it must lie between 0 and kMembers - 1.
    return &fighter->members[index];
}

BtlMember *BtlMember_GetActive(BtlChar *fighter)
{
    return &fighter->members[fighter->activeMember];
}

const BtlMember *BtlMember_GetActive(const BtlChar *fighter)
{
    return &fighter->members[fighter->activeMember];
}

BtlGauge *BtlMember_GetGauge(BtlChar *fighter, i32 index)
{
    return &fighter->members[index].gauge;
}

BtlGauge *BtlMember_GetActiveGauge(BtlChar *fighter)
{
    return &BtlMember_GetActive(fighter)->gauge;
}

const BtlGauge *BtlMember_GetActiveGauge(const BtlChar *fighter)
{
    return &BtlMember_GetActive(fighter)->gauge;
}

i32 BtlMember_GetActiveIndex(const BtlChar *fighter)
{
    return fighter->activeMember;
}

void BtlMember_SetActiveIndex(BtlChar *fighter, i32 index)
{
    fighter->activeMember = index;
}

i32 BtlMember_GetChara(const BtlChar *fighter)
{
    return BtlMember_GetActive(fighter)->character;
}

i32 BtlMember_FindPresentIndex(const BtlChar *fighter, i32 character)
{
    // Looks through all kMembers places, not just memberCount. If a character is there twice, the
    // first place wins.
    for (i32 i = 0; i < BtlChar::kMembers; i++) {
        if (fighter->members[i].present && fighter->members[i].character == character)
            return i;
    }
    return -1;
}

BtlMember *BtlMember_FindPresent(BtlChar *fighter, i32 character)
{
    const i32 index = BtlMember_FindPresentIndex(fighter, character);
    return index < 0 ? nullptr : BtlMember_Get(fighter, index);
}

i32 BtlMember_FindIndex(const BtlChar *fighter, i32 character)
{
    // Doesn't ask for `present`, so it can find a place that BtlMember_FindPresentIndex passes
    // over.
    for (i32 i = 0; i < BtlChar::kMembers; i++) {
        if (fighter->members[i].character == character)
            return i;
    }
    return -1;
}

i32 BtlMember_CountAlive(const BtlChar *fighter)
{
    i32 count = 0;
    // Both conditions are needed: a member counts only if he is present and has health left. Each
    // such test adds 1.
    for (const BtlMember &member : fighter->members)
        count += member.present && member.gauge.health > 0;
    return count;
}

i32 BtlMember_HasAbility(const BtlChar *fighter, i32 ability)
{
    return BtlMember_HasAbilityOf(fighter, fighter->activeMember, ability);
}

i32 BtlMember_HasAbilityOf(const BtlChar *fighter, i32 index, i32 ability)
{
    // The abilities are bits, 32 to a word. Ability 37 is bit 5 of word 1. With four words, the
    // number must lie between 0 and 127.
    return static_cast<i32>(fighter->members[index].abilities[ability / 32] >> ability % 32 & 1);
}

i32 BtlMember_HasAnyListedAbility(const BtlChar *fighter)
{
    // Both ends are included, and every number between them is taken for a listed ability. One
    // inserted into that range of the enum would count, too.
    for (i32 ability = kAbilityAura0; ability <= kAbilityAura10; ability++) {
        if (BtlMember_HasAbility(fighter, ability))
            return 1;
    }
    return BtlMember_HasAbility(fighter, kAbilityAura7);
}

static Real ratio(i32 value, i32 maximum)
{
    // A maximum of zero, as in a gauge not yet filled, gives 0 instead of a division by zero.
    return maximum > 0 ? Real(value) / Real(maximum) : 0.0_r;
}

Real BtlMember_GetHealthRatio(const BtlChar *fighter)
{
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    return ratio(gauge->health, gauge->maxHealth);
}

Real BtlMember_GetKiRatio(const BtlChar *fighter)
{
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    return ratio(gauge->ki, gauge->maxKi);
}

Real BtlMember_GetTeamHealthRatio(const BtlChar *fighter)
{
    // Sums first and divides once, so members with more health weigh more. 5000 of 10000 and 30000
    // of 30000 give 35000 / 40000 = 0.875, not the mean of 0.75. Knocked out members still add
    // their maximum.
    i32 health = 0, maximum = 0;
    for (i32 i = 0; i < fighter->memberCount; i++) {
        health += fighter->members[i].gauge.health;
        maximum += fighter->members[i].gauge.maxHealth;
    }
    return ratio(health, maximum);
}

i32 BtlMember_HasHealth(const BtlChar *fighter, i32 amount)
{
    return BtlMember_GetActiveGauge(fighter)->health >= amount;
}

i32 BtlMember_HasKi(const BtlChar *fighter, i32 amount)
{
    return BtlMember_GetActiveGauge(fighter)->ki >= amount;
}

i32 BtlMember_HasBlast(const BtlChar *fighter, i32 amount)
{
    return BtlMember_GetActiveGauge(fighter)->blast >= amount;
}

i32 BtlMember_IsHealthFull(const BtlChar *fighter)
{
    return BtlMember_HasHealth(fighter, BtlMember_GetActiveGauge(fighter)->maxHealth);
}

i32 BtlMember_IsKiFull(const BtlChar *fighter)
{
    return BtlMember_HasKi(fighter, BtlMember_GetActiveGauge(fighter)->maxKi);
}

i32 BtlMember_IsMaxPowerFull(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->maxPower >= BtlGauge::kMaxPower;
}

i32 BtlMember_IsHealthEmpty(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->health <= 0;
}

i32 BtlMember_IsKiEmpty(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->ki <= 0;
}

i32 BtlMember_IsMaxPowerEmpty(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->maxPower <= 0;
}

void BtlMember_AddHealth(BtlChar *fighter, i32 amount)
{
    // A frozen rule blocks healing just as it blocks damage in BtlMember_Damage. Without a rule
    // the pointer is null and healing works as usual.
    const TagHealthRule *rule = TagBattle_HealthRule(fighter->actor);
    if (amount <= 0 || (rule && rule->isFrozen))
        return;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->health = std::min(gauge->health + amount, gauge->maxHealth);
}

i32 BtlMember_AddKi(BtlChar *fighter, i32 amount)
{
    if (amount <= 0)
        return 0;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // The sum is kept before the cap to find the excess: 90000 and 25000 make 115000, the gauge
    // stops at 100000 and 15000 is returned.
    const i32 sum = gauge->ki + amount;
    gauge->ki = std::min(sum, gauge->maxKi);
    return sum - gauge->ki;
}

i32 BtlMember_SpendKi(BtlChar *fighter, i32 amount, i32 forced)
{
    // Returns before the last lines, so max power isn't emptied either.
    if (!forced && BtlChar_TestFlag(fighter, kFlagMaxPower))
        return 0;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Noted before the gauge changes. With 3000 ki and a cost of 5000 the 3000 are still taken and
    // 1 is returned, so ask BtlMember_HasKi first if a move must not start on too little.
    const i32 isShort = gauge->ki < amount;
    gauge->ki = std::max(gauge->ki - amount, 0);
    gauge->maxPower = 0;
    return isShort;
}

i32 BtlMember_DrainKi(BtlChar *fighter, i32 amount)
{
    if (amount <= 0)
        return 0;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Unlike BtlMember_SpendKi it takes ki at max power, too, and returns the amount rather than
    // whether it was short. This is what lets an attacker gain just what the target lost.
    const i32 taken = std::min(gauge->ki, amount);
    gauge->ki -= taken;
    gauge->maxPower = 0;
    return taken;
}

void BtlMember_AddBlast(BtlChar *fighter, i32 amount)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->blast = std::min(gauge->blast + amount, gauge->maxBlast);
}

void BtlMember_SubBlast(BtlChar *fighter, i32 amount)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->blast = std::max(gauge->blast - amount, 0);
}

void BtlMember_AddMaxPower(BtlChar *fighter, i32 amount)
{
    // Goes through BtlMember_SetMaxPower, which clamps at both ends, so neither a large nor a
    // negative amount leaves the range.
    BtlMember_SetMaxPower(fighter, BtlMember_GetActiveGauge(fighter)->maxPower + amount);
}

void BtlMember_SubMaxPower(BtlChar *fighter, i32 amount)
{
    BtlMember_SetMaxPower(fighter, BtlMember_GetActiveGauge(fighter)->maxPower - amount);
}

void BtlMember_SetMaxPower(BtlChar *fighter, i32 amount)
{
    BtlMember_GetActiveGauge(fighter)->maxPower = std::clamp(amount, 0, BtlGauge::kMaxPower);
}

void Klx_SpendTransformKi(BtlChar *fighter, i32 cost)
{
    // At max power, the cost comes from that gauge and is about three tenths: 20000 becomes 10000
    // - 4000 = 6000. Both divisions drop their remainder. Otherwise the full cost is drained from
    // the ki, as far as there is any.
    if (BtlChar_TestFlag(fighter, kFlagMaxPower))
        BtlMember_SubMaxPower(fighter, cost / 2 - cost / 5);
    else
        BtlMember_DrainKi(fighter, cost);
}

// The first living member behind another, round the team and without the one who fights. The same one if there is none.
static i32 nextAlive(const BtlChar *fighter, i32 from, i32 step)
{
    const i32 count = fighter->memberCount;
    // Starts at 1 and stops before count, so each other place is tried once. With no more than one
    // member the loop doesn't run, and nothing is divided by zero.
    for (i32 i = 1; i < count; i++) {
        // Adding count keeps the sum from going negative for a step of -1. With five members, from
        // 0 backwards: 4 % 5 = 4, then 8 % 5 = 3.
        const i32 index = (from + (step + count) * i) % count;
        if (index != fighter->activeMember && fighter->members[index].gauge.health > 0)
            return index;
    }
    return from;
}

i32 BtlMember_GetSwitchTarget(BtlChar *fighter)
{
    // The stored target may have been knocked out or become the active member since it was chosen,
    // so it is checked again on each read. That can change switchTarget, which is why the fighter
    // isn't const.
    BtlMember_SetSwitchTarget(fighter, fighter->switchTarget);
    return fighter->switchTarget;
}

void BtlMember_NextSwitchTarget(BtlChar *fighter)
{
    fighter->switchTarget = nextAlive(fighter, fighter->switchTarget, 1);
}

void BtlMember_PrevSwitchTarget(BtlChar *fighter)
{
    fighter->switchTarget = nextAlive(fighter, fighter->switchTarget, -1);
}

i32 BtlMember_SetSwitchTarget(BtlChar *fighter, i32 index)
{
    const bool isPossible = index != fighter->activeMember && fighter->members[index].gauge.health > 0;
    // An index that can't come in gives way to the next one who can, searched forwards from it.
    fighter->switchTarget = isPossible ? index : nextAlive(fighter, index, 1);
    return fighter->switchTarget == index;
}

i32 Klx_HasRecoveryVariant(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->variant || BtlMember_HasAbility(fighter, kAbilityKeepsForm);
}

void Klx_MarkBeamClashLoss(i32 actor)
{
    // Ranked battles leave no mark.
    if (Port_RankedActive())
        return;
    BtlMember *member = BtlMember_GetActive(BtlChar_Get(actor));
    // Set to 1 rather than counted up, so a second loss changes nothing. A member without health
    // isn't marked.
    if (member->character == 76 && member->costume == 0 && member->gauge.health > 0)
        member->gauge.slotUses[0] = 1;
}
