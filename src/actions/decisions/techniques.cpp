// Techniques and skills.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"

#include <iterator>

// The type picks the action for the first slot, and the slot's distance from it is added. With 2
// as the first slot, type 4 in slot 3 gives kActionRushSuperDash + 1. A type beyond the table is
// treated as a beam.
i32 BtlAct_GetTechniqueAction(const BtlChar *fighter, i32 slot)
{
    // Indexed by the technique's type, so the order is fixed. Types may share an action, as 4 and
    // 5 do.
    constexpr i32 kFirst[] = {kActionBeam,          kActionLongBeam,      kActionChargeSuper,       kActionRepeatSuper,
                              kActionRushSuperDash, kActionRushSuperDash, kActionRushSuperStraight, kActionBeam,
                              kActionRushSuperFly,  kActionWarpBeam,      kActionRushSuperStrike};

    const u32 type = BtlSuper_GetType(fighter, slot);
    return kFirst[type < std::size(kFirst) ? type : 0] + slot - BtlSuperBlock::kFirstSlot;
}

// A technique that costs the fighter himself can be used once, but for practice.
static bool isSacrificeLeft(const BtlChar *fighter, i32 slot)
{
    const i32 mode = Battle_GetMode();
    // The count is kept by the gauge of the active member, so each member of a team has his own.
    return mode == kModeLesson || mode == kModeTraining ||
           (mode == kModeStory && BtlChar_TestFlag(fighter, kFlagSuperUsed)) ||
           BtlMember_GetActiveGauge(fighter)->sacrifices[slot - BtlSuperBlock::kFirstSlot] <= 0;
}

// Says whether the technique is open to him at all: slot, lock-on, power and ki. Cooldown and
// whether he is free to act are left to BtlAct_CanQueueTechnique.
i32 BtlAct_CanUseTechnique(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kFirst = BtlSuperBlock::kFirstSlot;

    // The range comes first, because the slot later becomes an index into the sacrifices. It also
    // turns away the -1 that stands for no choice.
    if (slot < kFirst || slot >= kFirst + BtlSuperBlock::kSlots || BtlChar_UsesCommonTables(fighter) ||
        !BtlChar_TestFlag(fighter, kFlagLockedOn) ||
        (slot == BtlSuperBlock::kUltimate && !BtlChar_TestFlag(fighter, kFlagMaxPower)))
        return 0;
    const bool isSacrifice = BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kSacrifice;
    return BtlMember_HasKi(fighter, BtlSuper_GetKiCost(fighter, slot)) &&
           (!isSacrifice || isSacrificeLeft(fighter, slot));
}

i32 BtlAct_CanQueueTechnique(const BtlChar *fighter, i32 slot)
{
    return fighter->techCooldown <= 0 && BtlAct_CanUseTechnique(fighter, slot) && BtlChar_IsFree(fighter);
}

// Gives him room before a technique at close range, except for rush strikes and those whose flags
// forbid the step.
static bool stepsBack(const BtlChar *fighter, i32 slot)
{
    return BtlChar_TestFlag(fighter, kFlagTargetClose) &&
           BtlSuper_GetType(fighter, slot) != BtlSuperBlock::kRushStrike &&
           !(BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kNoStepBefore);
}

// Queues one to three actions, in the order in which they are to be played. An ultimate at close
// range gives three: the step back, the start and the technique itself. Returns 0 and leaves the
// queue alone if he can't use it now.
i32 BtlAct_QueueTechnique(BtlChar *fighter, i32 slot)
{
    if (!BtlAct_CanQueueTechnique(fighter, slot))
        return 0;
    i32 count = 0;
    if (stepsBack(fighter, slot))
        BtlAct_SetQueue(fighter, count++, kActionStepBack);
    if (slot == BtlSuperBlock::kUltimate)
        BtlAct_SetQueue(fighter, count++, kActionUltimateStart);
    BtlAct_SetQueue(fighter, count++, BtlAct_GetTechniqueAction(fighter, slot));
    return count;
}

i32 BtlAct_CheckTechniqueInput(BtlChar *fighter)
{
    // Stands before the questions, since asking takes up demands that would otherwise be lost
    // during the cooldown.
    if (fighter->techCooldown > 0)
        return 0;
    // If several are asked for at once, the last in the list wins, so the ultimate goes before the
    // other two.
    return BtlAct_QueueTechnique(
        fighter, BtlDecide_ChooseSlot(fighter, {{kAskTechnique, 2}, {kAskSecondTechnique, 3}, {kAskUltimate, 4}}));
}

// Each sequence has two neighbouring actions, one for each slot: sequence 1 in slot 1 gives
// kActionSkill + 3. An unknown sequence is played as 0.
i32 BtlAct_GetSkillAction(const BtlChar *fighter, i32 slot)
{
    const i32 sequence = BtlSkill_GetSequence(fighter, slot);
    const bool isKnown = sequence >= BtlSkillBlock::kBasic && sequence <= BtlSkillBlock::kInstant;
    return kActionSkill + 2 * (isKnown ? sequence : 0) + slot;
}

// Some skills last for a number of hits, and can't be renewed before.
static bool isUsedUp(const BtlChar *fighter, i32 slot, u32 flags)
{
    constexpr i32 kMostStacked = 2, kMostDamageUses = 2;

    // A skill that doesn't stack must have run out before it is used again. One that stacks can be
    // renewed with 2 hits left, but not with 3.
    const i32 most = flags & BtlSkillBlock::kStacks ? kMostStacked : 0;
    switch (BtlSkill_GetId(fighter, slot)) {
    case 12:
    case 50:
        return fighter->skills.dodgesLeft > most;
    case 55:
        return fighter->skills.counterDodgesLeft > most;
    case 65:
        return fighter->strengthenUses > kMostDamageUses;
    }
    return false;
}

i32 BtlAct_CanUseSkill(const BtlChar *fighter, i32 slot)
{
    // The cast lets one comparison reject both slots that are too high and the -1 for no choice,
    // before the slot is used as an index.
    if (static_cast<u32>(slot) >= BtlSkillBlock::kSlots || BtlChar_UsesCommonTables(fighter))
        return 0;
    const u32 flags = BtlSkill_GetFlags(fighter, slot);
    const bool isOver = flags & BtlSkillBlock::kOncePerBattle && BtlMember_GetActiveGauge(fighter)->slotUses[slot] > 0;
    return (!(flags & BtlSkillBlock::kNeedsLockOn) || BtlChar_TestFlag(fighter, kFlagLockedOn)) &&
           BtlMember_HasBlast(fighter, BtlSkill_GetBlastCost(fighter, slot)) && !isOver &&
           !isUsedUp(fighter, slot, flags);
}

i32 BtlAct_CheckSkillInput(BtlChar *fighter)
{
    const i32 slot = BtlDecide_ChooseSlot(fighter, {{kAskSkill, 0}, {kAskSecondSkill, 1}});
    if (!BtlAct_CanUseSkill(fighter, slot) || !BtlChar_IsFree(fighter))
        return 0;
    // In a staggering motion only skills that break out are let through. The slot is known to be
    // valid by now.
    const bool staggers = BtlAnim_GetFlags(fighter->animation) & kMotionStagger;
    if (staggers && !(BtlSkill_GetFlags(fighter, slot) & BtlSkillBlock::kBreaksOut))
        return 0;
    return BtlDecide_Queue(fighter, {BtlAct_GetSkillAction(fighter, slot)});
}
