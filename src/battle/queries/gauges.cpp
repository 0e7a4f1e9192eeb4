/*
 * Answers what others ask about a fighter's gauges, team, parameters, blasts and techniques, and
 * picks the slots for changes of form. The short getters hand a field or a function to
 * BtlQuery_Object, which finds the fighter by his object's id, while the longer ones find him
 * themselves and combine several values. Questions about the opponent go from the fighter to his
 * target and check what that target is doing before they read a slot. The pickers take a side
 * instead of an id and draw random numbers, so two calls in a row can differ.
 */
#include "battle/queries/gauges.h"
#include "battle/abilities.h"

#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/input_ids.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/hits/hits.h"
#include "battle/queries/query.h"
#include "battle/sound_requests.h"
#include "objects/object.h"
#include "sys/random.h"

#include <algorithm>
#include <bit>
#include <iterator>

i32 BtlCharApi_GetHp(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::health);
}

i32 BtlCharApi_GetHpMax(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::maxHealth);
}

i32 BtlCharApi_IsHpEmpty(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlMember_IsHealthEmpty);
}

i32 BtlCharApi_GetKi(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::ki);
}

i32 BtlCharApi_GetBlast(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::blast);
}

i32 BtlCharApi_GetBlastMax(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::maxBlast);
}

i32 BtlCharApi_GetMaxPower(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::maxPower);
}

i32 BtlCharApi_GetVariant(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlGauge::variant);
}

i32 BtlCharApi_UsesCommonTables(i32 objectId)
{
    // The comparison turns whatever the field holds into 0 or 1.
    return BtlQuery_Object(objectId, &BtlGauge::commonTables) != 0;
}

i32 BtlCharApi_IsTargetBelowHalfHp(i32 objectId, i32 targetId)
{
    const i32 health = BtlCharApi_GetHp(targetId);
    // Both must still have health. The half is a whole number: of 101 it is 50, so a target with
    // 50 isn't below it yet.
    return BtlCharApi_GetHp(objectId) > 0 && health > 0 && health < BtlCharApi_GetHpMax(targetId) / 2;
}

i32 BtlCharApi_GetSwitchGauge(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::switchGauge);
}

i32 BtlCharApi_GetCostume(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlMember::costume);
}

i32 BtlCharApi_GetCpuLevel(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlMember::cpuLevel);
}

i32 BtlCharApi_GetAiType(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlMember::aiType);
}

i32 BtlCharApi_GetMemberCount(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::memberCount);
}

i32 BtlCharApi_GetActiveMember(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::activeMember);
}

i32 BtlCharApi_GetSwitchTarget(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlMember_GetSwitchTarget);
}

static i32 percent(i32 value, i32 most)
{
    // Also keeps the division from a maximum of 0.
    if (value <= 0 || most <= 0)
        return 0;
    // The product is taken in 64 bits, since large values times 100 wouldn't fit in 32. Anything
    // above 0 shows at least 1: 1 of 40000 would round down to 0 and look like a beaten member.
    return std::max(static_cast<i32>(i64{value} * 100 / most), 1);
}

i32 BtlCharApi_GetMemberHpPercent(i32 objectId, i32 member)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // A member without a gauge gives 0, the same as an empty one.
    const BtlGauge *gauge = fighter ? BtlMember_GetGauge(fighter, member) : nullptr;
    return gauge ? percent(gauge->health, gauge->maxHealth) : 0;
}

i32 BtlCharApi_GetMemberKiPercent(i32 objectId, i32 member)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    const BtlGauge *gauge = fighter ? BtlMember_GetGauge(fighter, member) : nullptr;
    return gauge ? percent(gauge->ki, gauge->maxKi) : 0;
}

i32 BtlCharApi_CanTransform(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // -1 stands both for no fighter and for no form to change into, so one test below covers the
    // two.
    const i32 slot = fighter ? BtlParam_GetTransformMode(fighter) : -1;
    return slot >= 0 && BtlAct_CanTransform(fighter, slot, 1, 1);
}

i32 BtlCharApi_CanFuse(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // One fusion that is possible now is enough. The fighter is tested in the loop's condition, so
    // without him it ends at once.
    for (i32 slot = 0; fighter && slot < BtlParamBlock::kFusions; slot++)
        if (BtlAct_CanFuse(fighter, slot, 1, 1, nullptr))
            return 1;
    return 0;
}

i32 BtlCharApi_CanSwitch(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlAct_CanSwitch, 1, 1);
}

i32 BtlCharApi_GetTransformCost(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter || !BtlParam_CountSlots(fighter))
        return 0;
    const i32 slot = BtlParam_GetTransformMode(fighter);
    // 0 means that there is no change to pay for, so it mustn't be read as a free one.
    return slot != -1 ? BtlParam_GetSlotCost(fighter, slot) : 0;
}

struct SlotList {
    // Adding doesn't check the room, so no caller may offer more than four slots.
    i32 slots[4];
    i32 count;

    void add(i32 slot) { slots[count++] = slot; }
};

// The number of the first limit that the draw lies below.
static i32 byChance(i32 draw, i32 first, i32 second)
{
    // The limits add up and aren't shares of their own: with 60 and 90, a draw of 75 gives 1 and
    // one of 95 gives 2.
    if (draw < first)
        return 0;
    return draw < second ? 1 : 2;
}

i32 BtlCharApi_PickTransformSlot(i32 side)
{
    constexpr i32 kSpecial = 3; // rarely taken while there are others

    // Drawn before any test, so the random sequence moves on even when the draw isn't used.
    const i32 draw = static_cast<i32>(Rand_Range(100));
    const BtlChar *fighter = BtlChar_FindBySide(side);
    if (!fighter)
        return 0;
    const i32 stock = BtlMember_GetActiveGauge(fighter)->blast;
    SlotList usual{};
    for (i32 slot = 0; slot < kSpecial; slot++) {
        const i32 cost = BtlParam_GetSlotCost(fighter, slot);
        // A cost of 0 marks a slot that isn't in use, so it must not pass as affordable.
        if (cost && cost <= stock)
            usual.add(slot);
    }
    const bool hasSpecial = BtlParam_GetSlotCost(fighter, kSpecial) <= stock;
    // Without a usual slot the special one is taken whatever the draw. -1 says that nothing can be
    // paid for.
    if (!usual.count)
        return hasSpecial ? kSpecial : -1;
    // Two draws in a hundred, 0 and 1, take the special slot. The choices below reuse the same
    // draw.
    if (hasSpecial && draw < 2)
        return kSpecial;
    switch (usual.count) {
    case 1:
        return usual.slots[0];
    case 2:
        // With the special slot in reach, draws 2 to 59 take the first and 60 to 99 the second.
        // Otherwise a fresh draw gives both the same chance.
        return usual.slots[hasSpecial ? i32{draw >= 60} : static_cast<i32>(Rand_Range(2))];
    default:
        // The three slots get 60, 30 and 10 draws in a hundred. The first loses two of them when
        // the special slot is in reach.
        return usual.slots[byChance(draw, 60, 90)];
    }
}

// Works like the choice of a transformation but without a rare slot. Here too, 0 is the answer for
// a missing fighter and -1 for no affordable slot.
i32 BtlCharApi_PickFusionSlot(i32 side)
{
    const i32 draw = static_cast<i32>(Rand_Range(100));
    const BtlChar *fighter = BtlChar_FindBySide(side);
    if (!fighter)
        return 0;
    const i32 stock = BtlMember_GetActiveGauge(fighter)->blast;
    SlotList slots{};
    for (i32 slot = 0; slot < BtlParamBlock::kFusions; slot++) {
        const i32 cost = BtlParam_GetFusionCost(fighter, slot);
        if (cost && cost <= stock)
            slots.add(slot);
    }
    switch (slots.count) {
    case 0:
        return -1;
    case 1:
        return slots.slots[0];
    case 2:
        return slots.slots[Rand_Range(2)];
    default:
        // Draws below 35 take the first slot, the next 20 the second and the remaining 45 the
        // third.
        return slots.slots[byChance(draw, 35, 55)];
    }
}

i32 BtlCharApi_IsArtificial(i32 objectId)
{
    // The mask leaves one bit of the traits, which the comparison turns into 0 or 1.
    return (BtlQuery_Object(objectId, BtlParam_GetTraits) & BtlParamBlock::kArtificial) != 0;
}

u32 BtlCharApi_GetFeats(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetFeats);
}

u32 BtlCharApi_GetParamFlags(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetFlags);
}

u32 BtlCharApi_GetPoweredFeats(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetPoweredFeats);
}

i32 BtlCharApi_GetBodyType(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetBodyType);
}

i32 BtlCharApi_GetRushOption(i32 objectId, i32 index)
{
    return BtlQuery_Object(objectId, BtlParam_GetRushOption, index);
}

i32 BtlCharApi_GetComboFinishOption(i32 objectId, i32 index)
{
    return BtlQuery_Object(objectId, BtlParam_GetComboFinishOption, index);
}

i32 BtlCharApi_GetStepInFinish(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetFinishOption, 0);
}

i32 BtlCharApi_GetSecondStepInFinish(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetFinishOption, 3);
}

const BtlSuperBlock *BtlCharApi_GetPlayerSuperData(i32 actor)
{
    // Goes by actor number and expects the fighter and his object to exist. With an object's id,
    // use BtlCharApi_GetSkillTable, which gives null when there is no fighter.
    return BtlChar_GetObj(BtlChar_Get(actor))->files.techniques;
}

const BtlSkillBlock *BtlCharApi_GetPlayerSkillData(i32 actor)
{
    return BtlChar_GetObj(BtlChar_Get(actor))->files.skills;
}

const BtlSuperBlock *BtlCharApi_GetSkillTable(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? BtlCharApi_GetPlayerSuperData(fighter->actor) : nullptr;
}

const BtlSkillBlock *BtlCharApi_GetMoveTable(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? BtlCharApi_GetPlayerSkillData(fighter->actor) : nullptr;
}

u32 BtlCharApi_GetAttackAttr(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    const i32 attack = fighter ? BtlAtk_GetId(fighter) : -1;
    // The flags are read only when the id names one of the attack records. No fighter counts as -1
    // and ends in 0 as well.
    return attack >= 0 && attack < BtlAtkRecord::kCount ? BtlAtk_GetFlags(fighter) : 0;
}

// Finds the first attack, in order of number, whose armour break reaches the steadiness that is
// needed. Attacks 0 and 1 both answer 0, and the later ones answer their number less 1: if only
// attack 3 is strong enough, the result is 2. 4 means that none is, or that there is no fighter.
i32 BtlCharApi_GetArmorBreakLevel(i32 objectId)
{
    constexpr i32 kNone = 4;

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return kNone;
    const i32 needed = BtlHit_GetSteadiness(fighter, BtlOpp_Get(fighter), kAbilitySteadyToBlows);
    // The needed value is copied into the test, so it is worked out once for all five attacks.
    const auto breaks = [=](i32 attack) { return BtlAtk_GetArmourBreakOf(fighter, attack) >= needed; };
    if (breaks(0))
        return 0;
    for (i32 attack = 1; attack <= 4; attack++)
        if (breaks(attack))
            return attack - 1;
    return kNone;
}

i32 BtlCharApi_GetBlastShots(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::blastsFired);
}

i32 BtlCharApi_HasBlastLimit(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlParam_GetMaxKiBlasts) > 0;
}

static i32 getBlastRoom(i32 objectId, i32 kind)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    i32 inAir = 0;
    // Called for the number of his blasts in the air, which it writes to the last argument. Its
    // own answer isn't used.
    BtlMove_CanFireBlast(fighter, kind, &inAir);
    const i32 volley = BtlParam_GetMaxKiBlasts(fighter);
    // The smaller of two rests: what the volley still allows and what may still be in the air.
    // With a volley of 10, 4 fired and 7 in the air, that is min(6, 3) = 3. Charged blasts have
    // their own limit in the air but share the volley. The result isn't held at 0.
    return std::min(volley - fighter->blastsFired, (kind ? BtlParam_GetMaxChargedKiBlasts(fighter) : volley) - inAir);
}

i32 BtlCharApi_GetBlastRoom(i32 objectId)
{
    return getBlastRoom(objectId, 0);
}

i32 BtlCharApi_GetChargedBlastRoom(i32 objectId)
{
    return getBlastRoom(objectId, 1);
}

i32 BtlCharApi_GetVanishesLeft(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    // A limit of 0 gives -1, which keeps it apart from a chain that is used up and gives 0.
    return fighter->vanishChainLimit ? fighter->vanishChainLimit - fighter->vanishChain : -1;
}

static Real ratio(i32 value, i32 most)
{
    // The maximum must not be 0, and both callers pass a constant. 2 uses of 3 give about 0.67,
    // and more uses than the maximum stay at 1.
    return std::clamp(Real(value) / Real(most), 0.0_r, 1.0_r);
}

Real BtlCharApi_GetStrengthenRatio(i32 objectId)
{
    return ratio(BtlQuery_Object(objectId, &BtlChar::strengthenUses), 3);
}

Real BtlCharApi_GetStackRatio(i32 objectId)
{
    return ratio(BtlQuery_Object(objectId, &BtlChar::stackCounter), 5);
}

i32 BtlCharApi_GetBeamClashCount(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::strugglePoints);
}

i32 BtlCharApi_GetBlowClashCount(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::clashCount);
}

i32 BtlCharApi_IsMoveSlotActive(i32 objectId, i32 slot)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // The slot comes from outside and is used as an index below, so it is held to the table first.
    if (!fighter || slot < 0 || slot >= BtlSkillBlock::kSlots)
        return 0;
    const BtlChar::Skills &skills = fighter->skills;
    const bool isTimed = skills.steadyTimer > 0 || skills.armourTimer > 0;
    // While either timer runs, the slot used last counts as active even if its own switch is off.
    // The other slots go by their switches.
    return isTimed && skills.lastSkillSlot == slot ? 1 : skills.slotOn[slot];
}

i32 BtlCharApi_IsMoveStackable(i32 objectId, i32 slot)
{
    constexpr u32 kStacks = 0x100;

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // The test of the slot must come before the flags are read with it. The chain of conditions
    // gives 0 or 1, not the bit itself.
    return fighter && slot >= 0 && slot < BtlSkillBlock::kSlots && BtlSkill_GetFlags(fighter, slot) & kStacks;
}

static bool usesTechnique(const BtlChar *fighter)
{
    // Accepts null, so callers can pass a target they haven't tested. The current class is a
    // technique's slot only while such an action runs, which is why it must be asked before the
    // slot is read.
    return fighter && BtlAct_IsTechniqueId(BtlAct_GetCurrent(fighter));
}

i32 BtlCharApi_CanTechniqueFinish(i32 objectId, i32 targetId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId), *target = BtlChar_FindByObjId(targetId);
    if (!usesTechnique(fighter) || !target)
        return 0;
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    // The technique must change its victim's form and not be a throw, and the target must still
    // have variant 0, so one that is already changed doesn't count.
    return BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kVictimChangesForm && !BtlSuper_IsThrow(fighter, slot) &&
           !BtlMember_GetActiveGauge(target)->variant;
}

i32 BtlCharApi_GetOppSkillClass(i32 objectId)
{
    const BtlChar *target = BtlQuery_Object(objectId, BtlOpp_Get);
    // Slot 0 is a valid answer, so -1 has to stand for no technique.
    return usesTechnique(target) ? BtlAct_GetCurrentClass(target) : -1;
}

i32 BtlCharApi_GetOppSkillKind(i32 objectId)
{
    const BtlChar *target = BtlQuery_Object(objectId, BtlOpp_Get);
    return usesTechnique(target) ? BtlSuper_GetOppKind(target, BtlAct_GetCurrentClass(target)) : -1;
}

i32 BtlCharApi_IsOppSkillAbsorbable(i32 objectId)
{
    const BtlChar *target = BtlQuery_Object(objectId, BtlOpp_Get);
    return usesTechnique(target) &&
           BtlSuper_GetFlags(target, BtlAct_GetCurrentClass(target)) & BtlSuperBlock::kCanBeAbsorbed;
}

i32 BtlCharApi_TestOppSkillFlags(i32 objectId)
{
    constexpr Real kAlmostFull = 0.9_r;

    const BtlChar *target = BtlQuery_Object(objectId, BtlOpp_Get);
    if (!usesTechnique(target))
        return 0;
    // From here on the target is known to use a technique, so his current class is a valid slot
    // for the flags and the type.
    const i32 slot = BtlAct_GetCurrentClass(target);
    const u32 flags = BtlSuper_GetFlags(target, slot);
    // Three ways lead to yes: a technique that can't be guarded at all, one for which that holds
    // only above 0.9 of the charge, and a long beam whatever its flags.
    return flags & BtlSuperBlock::kUnguardable ||
           (flags & BtlSuperBlock::kUnguardableCharged && BtlChar_FindByObjId(objectId)->techCharge > kAlmostFull) ||
           BtlSuper_GetType(target, slot) == BtlSuperBlock::kLongBeam;
}

i32 BtlCharApi_GetOppMoveKind(i32 objectId)
{
    const BtlChar *target = BtlQuery_Object(objectId, BtlOpp_Get);
    const i32 action = target ? BtlAct_GetCurrent(target) : 0;
    // The class names a skill's slot only while the action lies in the range of skills. A missing
    // target counts as action 0.
    return action >= kActionSkill && action <= kActionLastSkill
               ? BtlSkill_GetOppKind(target, BtlAct_GetCurrentClass(target))
               : -1;
}

i32 BtlCharApi_GetPromptButtons(i32 objectId)
{
    // Indexed by the direction in the prompt's row. Each value is 8 plus one bit of its own: 16,
    // 32, 64 or 128.
    constexpr i32 kByDirection[] = {24, 40, 72, 136};

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    const i32 slot = fighter ? fighter->livePromptSlot : -1;
    // A missing fighter has slot -1 and leaves by the first test, before his flags are read.
    if (slot < BtlSuperBlock::kFirstSlot || BtlChar_TestFlag(fighter, kFlagChargePrompt))
        return 0;
    // Comes before the row is looked up, as a repeated prompt has the same answer for every
    // direction.
    if (BtlChar_TestFlag(fighter, kFlagRepeatPrompt))
        return 4;
    const BtlPromptRow *row = BtlSuper_GetPromptRow(fighter, slot);
    // A technique may have no row, and a direction past the table is refused too. Both give 0, the
    // same as no prompt; direction 2 gives 72.
    return row && row->direction < std::size(kByDirection) ? kByDirection[row->direction] : 0;
}

i32 BtlCharApi_GetButtonIcon(const BtlChar *fighter, i32 button)
{
    constexpr i32 kDirectionIcons = 16;
    constexpr i32 kFirstBit = 12;
    constexpr i32 kIcons[] = {0, 2, 3, 1};

    // Directions skip the fighter's remapping and follow one another from 16 on, so the button up
    // gives 16 itself.
    if (button >= kButtonUp && button <= kButtonRight)
        return kDirectionIcons + button - kButtonUp;
    const u32 buttons = fighter->input.remap[button];
    // Turns the remapped button's bit into a place in the icon table, whose first entry belongs to
    // bit 12. Bit 13 gives place 1 and so icon 2.
    const i32 bit = std::countr_zero(buttons) - kFirstBit;
    // A button mapped to nothing or to several bits has no icon of its own and gives -1. The range
    // is tested before the table is read.
    return std::has_single_bit(buttons) && bit >= 0 && bit < static_cast<i32>(std::size(kIcons)) ? kIcons[bit] : -1;
}

void BtlCharApi_PlayTechniqueSound(i32 objectId, i32 number)
{
    constexpr i32 kFirst = 37, kSounds = 4;

    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    const i32 slot = fighter ? BtlAct_GetCurrentClass(fighter) : -1;
    // Only the first two slots have sounds of this kind, four each: slot 0 uses 37 to 40 and slot
    // 1 uses 41 to 44. Number 2 of slot 1 is 37 + 4 + 2 = 43. Other slots and numbers stay silent,
    // as does a missing fighter with his slot of -1.
    if ((slot == 0 || slot == 1) && number >= 0 && number < kSounds)
        BtlCharSnd_PlayOwn(fighter, kFirst + kSounds * slot + number);
}
