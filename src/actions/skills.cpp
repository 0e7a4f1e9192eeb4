/*
 * Reads a fighter's two skills from the skill block among his object's files and carries out what
 * they do. The getters turn raw fields into frames, speeds and gauge amounts, with exceptions for
 * a few characters. BtlSkill_Apply gathers these numbers in one Effect, lets special ids and max
 * power alter it, and hands it to the helpers for timers, gauges, stats and charging before it
 * takes the blast stock. BtlSkill_UpdateTimers later runs down what was started, one step a call.
 * The slot indexes the block's arrays unchecked, so it must be 0 or 1.
 */
#include "actions/skills.h"

#include "actions/balance.h"
#include "actions/units.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "objects/object.h"

#include <algorithm>

// Skills with rules of their own.
namespace {

// Ids missing here need no code: applyOwnRules passes them by, and the numbers of the block alone
// decide what they do.
enum SkillId : i32 {
    kDodges = 12,
    kBurns = 23,
    kRage = 24,
    kDodgesToo = 50,
    kAvoidsAll = 51,
    kCounters = 55,
    kStrengthens = 65,
};

// Handed out without a test, so the getters below need a fighter whose skill block is in place.
const BtlSkillBlock *skillsOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->files.skills;
}

i32 characterOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->character;
}

} // namespace

u32 BtlSkill_GetMoreFlags(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->moreFlags[slot];
}

// Character 225 loses kBreaksOut while the slot holds the countering skill; other bits pass
// unchanged. Code that reads the raw field misses this exception.
u32 BtlSkill_GetFlags(const BtlChar *fighter, i32 slot)
{
    const u32 flags = skillsOf(fighter)->flags[slot];
    const bool staysIn = characterOf(fighter) == 225 && BtlSkill_GetId(fighter, slot) == kCounters;
    return staysIn ? flags & ~BtlSkillBlock::kBreaksOut : flags;
}

i32 BtlSkill_GetId(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->skillId[slot];
}

i32 BtlSkill_GetPower(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->skillPower[slot];
}

i32 BtlSkill_GetHitKind(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->hitsKind[slot];
}

i32 BtlSkill_GetOppKind(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->oppKind[slot];
}

i32 BtlSkill_GetSequence(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->sequence[slot];
}

// Later rules override earlier ones: the block's cost, the exception for character 207, a balance
// rule other than 0, then the ability's discount. A block cost of 3 with a balance rule of 2 and
// the ability gives 1 stock. A cost of 1 with the ability would give 0 and is raised to 1 again,
// so no skill is free. The result is in gauge units, not stocks.
i32 BtlSkill_GetBlastCost(const BtlChar *fighter, i32 slot)
{
    const i32 balanced = KlxBalance_RuleOf(fighter)->skillStocks[slot];
    i32 stocks = skillsOf(fighter)->blastCost[slot];
    if (characterOf(fighter) == 207 && slot == 1 && BtlSkill_GetId(fighter, slot) == 38)
        stocks = 3;
    if (balanced)
        stocks = balanced;
    if (BtlMember_HasAbility(fighter, kAbilityCheapSkills))
        stocks--;
    return std::max(stocks, 1) * BtlGauge::kBlastStock;
}

i32 BtlSkill_GetStatKind(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->statKind[slot];
}

i32 BtlSkill_GetAttackLevel(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->attackLevel[slot];
}

i32 BtlSkill_GetDefenceLevel(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->defenceLevel[slot];
}

i32 BtlSkill_GetSpeedLevel(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->speedLevel[slot];
}

i32 BtlSkill_GetTechniqueLevel(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->techniqueLevel[slot];
}

i32 BtlSkill_GetFrames(const BtlChar *fighter, i32 slot)
{
    return Unit_Frames(skillsOf(fighter)->duration[slot]);
}

// Healing is a share of the healing maximum, while a loss is a share of the health he has now. At
// 5000 health, -20 percent gives -1000. The division drops fractions, so -1 percent of 50 health
// is 0.
i32 BtlSkill_GetHealthChange(const BtlChar *fighter, i32 slot)
{
    // Held in 64 bits so that the product with the health can't overflow before it is divided by
    // 100.
    const i64 percent = skillsOf(fighter)->healthPct[slot];
    const i32 whole = percent > 0 ? BtlMember_HealingMaximum(fighter, fighter->activeMember)
                                  : BtlMember_GetActiveGauge(fighter)->health;
    return static_cast<i32>(whole * percent / 100);
}

// Slot 1 of character 1 gives 60000 whatever the block says.
i32 BtlSkill_GetKiChange(const BtlChar *fighter, i32 slot)
{
    return characterOf(fighter) == 1 && slot == 1 ? 60000 : skillsOf(fighter)->kiChange[slot];
}

i32 BtlSkill_GetMomentumFloor(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->momentumFloor[slot];
}

i32 BtlSkill_GetKiChargeBonus(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->kiChargeBonus[slot];
}

i32 BtlSkill_GetShotTime(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->shotTime[slot];
}

Real BtlSkill_GetShotSpeed(const BtlChar *fighter, i32 slot)
{
    return Unit_Speed(skillsOf(fighter)->shotSpeed[slot]);
}

Real BtlSkill_GetShotTurnRate(const BtlChar *fighter, i32 slot)
{
    return Unit_RadiansPerFrame(skillsOf(fighter)->shotTurnRate[slot]);
}

i32 BtlSkill_GetShotSizeBits(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->sizeBits[slot];
}

// An empty field counts as one shot, which also keeps the hit count from becoming 0.
i32 BtlSkill_GetShots(const BtlChar *fighter, i32 slot)
{
    return std::max<i32>(skillsOf(fighter)->shots[slot], 1);
}

i32 BtlSkill_GetHitsPerShot(const BtlChar *fighter, i32 slot)
{
    return std::max<i32>(skillsOf(fighter)->hitsPerShot[slot], 1);
}

// The field counts only the hits after the first, so 0 means that each hits once.
i32 BtlSkill_GetRepeatsPerHit(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->extraHits[slot] + 1;
}

// 2 shots of 3 hits with 1 extra hit each make 2 * 3 * 2 = 12. Damage and push are divided by this
// number, so the last max keeps it at 1 or more even if extraHits is -1.
i32 BtlSkill_GetHitCount(const BtlChar *fighter, i32 slot)
{
    const i32 hits = BtlSkill_GetShots(fighter, slot) * BtlSkill_GetHitsPerShot(fighter, slot);
    return std::max(hits * BtlSkill_GetRepeatsPerHit(fighter, slot), 1);
}

i32 BtlSkill_GetHitDirKind(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->hitDirKind[slot];
}

i32 BtlSkill_GetReact(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->react[slot];
}

// Zero or less means that there is no special reaction for somebody who is down, and the ordinary
// one serves.
i32 BtlSkill_GetReactDown(const BtlChar *fighter, i32 slot)
{
    const i32 reaction = skillsOf(fighter)->reactDown[slot];
    return reaction > 0 ? reaction : BtlSkill_GetReact(fighter, slot);
}

i32 BtlSkill_GetHitSound(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->hitSound[slot];
}

// The block holds the push of the whole skill; each hit gets an equal part, so that more hits
// don't push farther in sum.
Real BtlSkill_GetPush(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->hitPush[slot] / Real(BtlSkill_GetHitCount(fighter, slot));
}

Real BtlSkill_GetGuardPush(const BtlChar *fighter, i32 slot)
{
    return skillsOf(fighter)->guardPush[slot] / Real(BtlSkill_GetHitCount(fighter, slot));
}

// Without whole, this is the share of one hit, rounded toward zero. 1000 damage over 3 hits gives
// 333 each, so the shares can add up to a little less than the whole.
i32 BtlSkill_GetDamage(const BtlChar *fighter, i32 slot, i32 whole)
{
    const i32 damage = skillsOf(fighter)->damage[slot];
    return whole ? damage : damage / BtlSkill_GetHitCount(fighter, slot);
}

i32 BtlSkill_GetGuardDamage(const BtlChar *fighter, i32 slot, i32 whole)
{
    const i32 damage = skillsOf(fighter)->guardDamage[slot];
    return whole ? damage : damage / BtlSkill_GetHitCount(fighter, slot);
}

// What a skill shows, by its slot.

void BtlSkill_PlayAnim(BtlChar *fighter, i32 slot)
{
    // Any slot but 1 is taken as the first one, here and in the two functions below.
    BtlAnim_Play(fighter, slot == 1 ? 260 : 259, kBlend);
}

void BtlSkill_SetFxBit(BtlChar *fighter, i32 slot)
{
    BtlChar_SetFxBit(fighter, slot == 1 ? 61 : 60);
}

void BtlSkill_SetFlag(BtlChar *fighter, i32 slot)
{
    BtlChar_SetFlag(fighter, slot == 1 ? kFlagSlotCaption + 1 : kFlagSlotCaption);
}

// What it does.

namespace {

// A working copy of the skill's numbers. Health and ki carry a sign: above 0 they are given, below
// 0 taken. Nothing reaches the gauges until changeGauges, so earlier steps may still replace them.
struct Effect {
    i32 slot;
    u32 flags;
    i32 health, ki;
    i32 frames;
    i32 statKind;
};

// A stacking skill adds one to what is left, up to 3: 2 becomes 3, and 3 stays. Without kStacks
// the count starts again at 1, even if more were left.
i32 stacked(const Effect &effect, i32 before)
{
    constexpr i32 kMost = 3;
    return effect.flags & BtlSkillBlock::kStacks ? std::min(before + 1, kMost) : 1;
}

// Changes the effect, too.
void applyOwnRules(BtlChar *fighter, i32 id, Effect *effect)
{
    BtlChar::Skills &skills = fighter->skills;
    switch (id) {
    case kDodges:
    case kDodgesToo:
        skills.dodgesLeft = stacked(*effect, skills.dodgesLeft);
        skills.lastSkillSlot = effect->slot;
        break;
    case kCounters:
        skills.counterDodgesLeft = stacked(*effect, skills.counterDodgesLeft);
        skills.lastSkillSlot = effect->slot;
        break;
    case kAvoidsAll:
        skills.autoDodgeTimer = effect->frames;
        skills.lastSkillSlot = effect->slot;
        break;
    case kBurns:
        // A fixed loss in place of the block's percentage; changeGauges turns it into damage.
        effect->health = -3000;
        break;
    case kRage: // fills his ki, which then drains away
        BtlChar_SetHeldFlag(fighter, kFlagKiDrains);
        BtlChar_SetFlag(fighter, kFlagKiDrainPauses);
        effect->ki = BtlMember_GetActiveGauge(fighter)->maxKi;
        // Guards the division. 60000 ki over 600 frames drains 100 a frame; without a duration the
        // former rate stays.
        if (effect->frames > 0)
            skills.kiDrainPerFrame = effect->ki / effect->frames;
        break;
    case kStrengthens:
        fighter->strengthenUses = std::clamp(fighter->strengthenUses + 1, 0, 3);
        break;
    default:
        break;
    }
}

// Asks for a full gauge of ki by replacing the effect's amount, so it has to run before
// changeGauges. It also replaces any ki set by applyOwnRules.
void startMaxPower(BtlChar *fighter, Effect *effect)
{
    effect->ki = BtlMember_GetActiveGauge(fighter)->maxKi;
    BtlMember_AddMaxPower(fighter, BtlGauge::kMaxPower);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    BtlChar_SetFlag(fighter, kFlagKeepsMaxPower);
}

// Armour needs only its own flag; the stat part needs kKeepsStatTimer as well. Kind 1 gets a real
// timer, while kinds 2 and 3 merely switch their mods on, and BtlSkill_UpdateTimers then holds
// steadyTimer at 1 for them.
void startTimers(BtlChar *fighter, const Effect &effect)
{
    BtlChar::Skills &skills = fighter->skills;
    if (effect.flags & BtlSkillBlock::kArmour)
        skills.armourTimer = effect.frames;
    if (!(effect.flags & BtlSkillBlock::kKeepsStatTimer))
        return;
    if (effect.statKind == 1)
        skills.steadyTimer = effect.frames;
    if (effect.statKind == 2)
        skills.techniqueModsOn = 1;
    if (effect.statKind == 3)
        skills.powerModsOn = 1;
}

// The called functions take amounts above 0, so losses are negated here. A change of 0 calls
// nothing.
void changeGauges(BtlChar *fighter, const Effect &effect)
{
    constexpr u32 kPrice = kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageNoCombo | kDamageSpares;
    if (effect.health > 0)
        BtlMember_AddHealth(fighter, effect.health);
    if (effect.health < 0)
        BtlMember_Damage(fighter, -effect.health, kPrice);
    if (effect.ki > 0)
        BtlMember_AddKi(fighter, effect.ki);
    if (effect.ki < 0)
        BtlMember_SpendKi(fighter, -effect.ki, 1);
}

void changeStats(BtlChar *fighter, const Effect &effect)
{
    const i32 slot = effect.slot == 1, stacks = (effect.flags & BtlSkillBlock::kStacks) != 0;
    // The order is the group number: 0 attack, 1 defence, 2 speed, 3 technique. kSpeedGroup in
    // BtlSkill_Apply relies on speed being 2.
    const i32 levels[] = {BtlSkill_GetAttackLevel(fighter, effect.slot), BtlSkill_GetDefenceLevel(fighter, effect.slot),
                          BtlSkill_GetSpeedLevel(fighter, effect.slot),
                          BtlSkill_GetTechniqueLevel(fighter, effect.slot)};
    for (i32 group = 0; group < 4; group++) {
        // The kind decides which layer of the stats takes the level, and only kind 1 is given the
        // frames. A kind outside 0 to 4 changes no stat.
        switch (effect.statKind) {
        case 0:
            BtlStat_SetBase(fighter, group, slot, levels[group], stacks);
            break;
        case 1:
            BtlStat_SetTimed(fighter, group, slot, levels[group], stacks, effect.frames);
            break;
        case 2:
            BtlStat_SetTechniqueMod(fighter, group, slot, levels[group], stacks);
            break;
        case 3:
            BtlStat_SetPowerMod(fighter, group, slot, levels[group], stacks);
            break;
        case 4:
            BtlStat_SetDrainMod(fighter, group, slot, levels[group], stacks);
            break;
        default:
            break;
        }
    }
}

// A value of 0 or less leaves alone what runs already, so a skill without a floor or bonus doesn't
// end the one that another skill started.
void changeCharging(BtlChar *fighter, const Effect &effect)
{
    const i32 floor = BtlSkill_GetMomentumFloor(fighter, effect.slot),
              bonus = BtlSkill_GetKiChargeBonus(fighter, effect.slot);
    if (floor > 0) {
        fighter->momentumFloor = floor;
        fighter->momentumFloorTimer = effect.frames;
    }
    if (bonus > 0) {
        fighter->chargeBonus = bonus;
        fighter->chargeBonusTimer = effect.frames;
    }
}

} // namespace

void BtlSkill_Apply(BtlChar *fighter, i32 slot)
{
    constexpr i32 kSpeedGroup = 2, kPenalty = -10;
    // All numbers are read before anything changes, so a loss in percent is reckoned from the
    // health he had before the skill.
    Effect effect = {
        .slot = slot,
        .flags = BtlSkill_GetFlags(fighter, slot),
        .health = BtlSkill_GetHealthChange(fighter, slot),
        .ki = BtlSkill_GetKiChange(fighter, slot),
        .frames = BtlSkill_GetFrames(fighter, slot),
        .statKind = BtlSkill_GetStatKind(fighter, slot),
    };
    // Must come before the helpers below, since it may replace the health and ki that they use.
    applyOwnRules(fighter, BtlSkill_GetId(fighter, slot), &effect);
    if (effect.flags & BtlSkillBlock::kMaxPower)
        startMaxPower(fighter, &effect);
    if (effect.flags & BtlSkillBlock::kStatPenalty)
        BtlStat_SetPenalty(fighter, kSpeedGroup, slot == 1, kPenalty);
    startTimers(fighter, effect);
    changeGauges(fighter, effect);
    changeStats(fighter, effect);
    changeCharging(fighter, effect);

    BtlMember_GetActiveGauge(fighter)->slotUses[slot]++;
    // Kind 0 sets base levels and leaves the slot's mark as it was; the other kinds mark it as on.
    if (effect.statKind)
        fighter->skills.slotOn[slot] = 1;
    BtlMember_SubBlast(fighter, BtlSkill_GetBlastCost(fighter, slot));
}

namespace {

void countDown(i32 *timer)
{
    *timer = std::max(*timer - 1, 0);
}

// The value goes with the frame in which its time is over.
void countDownValue(i32 *timer, i32 *value)
{
    // The value outlives the step from 1 to 0 and is cleared by the next call. A timer of 2
    // therefore keeps its value through two calls, and the third removes it.
    if (*timer > 0) {
        (*timer)--;
        return;
    }
    *timer = *value = 0;
}

} // namespace

void BtlSkill_UpdateTimers(BtlChar *fighter)
{
    // Loading uses up none of a skill's time, as all timers stand still until the actor is there.
    if (TagBattle_IsActorLoading(fighter->actor))
        return;

    countDownValue(&fighter->momentumFloorTimer, &fighter->momentumFloor);
    countDownValue(&fighter->chargeBonusTimer, &fighter->chargeBonus);

    BtlChar::Skills &skills = fighter->skills;
    // While either set of mods is on, the timer is put back to 1 each time and can't run out. Once
    // both are off, the next call takes it to 0.
    if (skills.techniqueModsOn || skills.powerModsOn)
        skills.steadyTimer = 1;
    else
        countDown(&skills.steadyTimer);
    countDown(&skills.armourTimer);
    // The flag is raised again on each call while time is left, the one from 1 to 0 included, so
    // 30 frames raise it 30 times.
    if (skills.autoDodgeTimer > 0) {
        skills.autoDodgeTimer--;
        BtlChar_SetFlag(fighter, kFlagAutoDodges);
    }
}
