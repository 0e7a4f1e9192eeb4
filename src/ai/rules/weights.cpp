/*
 * Holds the conditions that compete for one roll, and those that roll against a rate of their own.
 * The first kind work out a weight from the group, the column and the limits for the target, then
 * hand it to take, which adds it to the roll's running total. Moves and techniques are checked for
 * use before that, and the chosen one is left in think.skillSlot. Order matters throughout:
 * whatever can rule a condition out is tested before its weight is added.
 */
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "ai/rules/columns.h"
#include "ai/rules/conditions.h"
#include "ai/rules/rates.h"
#include "ai/rules/thinking.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/member.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "sys/random.h"

#include <iterator>

static i32 slotOf(const BtlAiSide *side)
{
    return BtlAi_GetConditionSlot(side->think.code);
}

// The weights lie end to end along the range. With a roll of 45, a weight of 30 fails, and a
// following 25 brings the total to 55 and wins. The total stays raised after a failure, so the
// order of the rules decides which rolls belong to whom. Once the roll is under the total, the
// next rule that gets here with the same condIndex wins as well, even if the first one failed on a
// later condition.
static bool take(BtlAiSide *side, i32 weight)
{
    BtlAiThinkState::Roll *roll = &side->think.rolls[side->think.condIndex];
    roll->total += weight;
    return roll->roll < roll->total;
}

i32 AiThink_TestBasic(BtlAiSide *side)
{
    constexpr i32 kFirstCode = 35;

    const BtlAiThinkState &think = side->think;
    const i32 column = AiThink_FindBasicColumn(think.group, think.code - kFirstCode);
    // Without a column nothing is added to the total, so the shares of the other rules stay where
    // they are.
    return column >= 0 && take(side, BtlAi_GetPairRate(side, think.group, column, BtlAiTypeParam::kBasic, false));
}

// What shouldn't be done to somebody large or steady.
static i32 limitWeight(const BtlAiSide *side, i32 weight)
{
    // Against giants, slots 51 and 94 lose their whole weight. Slots 49 and 81 keep half against
    // giants and armoured targets, so 25 becomes 12. Slots 95 and 96 keep half against giants
    // unless the technique has kChecksGiants.
    const i32 slot = slotOf(side), technique = side->think.skillSlot;
    const bool isGiant = BtlAi_Sees(side, BtlAiSituation::kTargetGiant);
    if (isGiant && (slot == 51 || slot == 94))
        return 0;
    const bool isSteady = isGiant || BtlAi_Sees(side, BtlAiSituation::kTargetArmoured);
    bool isHalved = isSteady && (slot == 49 || slot == 81);
    if (isGiant && (slot == 95 || slot == 96))
        isHalved = !(BtlCharApi_GetSkillTable(side->objId)->flags[technique] & BtlSuperBlock::kChecksGiants);
    return isHalved ? static_cast<i32>(Real(weight) * 0.5_r) : weight;
}

i32 AiThink_TestWeighted(BtlAiSide *side, i32 byGauge)
{
    constexpr i32 kDesperate = 93;

    const i32 column = AiThink_FindWeightColumn(side), slot = slotOf(side);
    // limitWeight looks up the technique's flags for slots 95 and 96 against giants, so a
    // skillSlot of -1 must not get that far.
    if (column < 0 ||
        (BtlAi_Sees(side, BtlAiSituation::kTargetGiant) && (slot == 95 || slot == 96) && side->think.skillSlot == -1))
        return 0;
    const i32 weight = limitWeight(side, AiThink_GetWeight(side, column, byGauge));
    const i32 bonus = slot == kDesperate && BtlCharApi_GetHp(side->objId) < BtlGauge::kHealthBar
                          ? BtlAi_GetTypeRate(side, BtlAiTypeParam::kLowHealthBonus)
                          : 0;
    // The bonus takes the place of the weight, limits included, and isn't added to it. A bonus of
    // 0 falls back to the weight.
    return take(side, bonus ? bonus : weight);
}

i32 AiThCond_Basic(BtlAiSide *side, i32)
{
    return AiThink_TestBasic(side);
}

i32 AiThCond_BasicUnpowered(BtlAiSide *side, i32)
{
    // The weight is tested last because that changes the shared total. If he is powered up or his
    // ki is draining, the roll is left untouched for the next rules.
    return !BtlSide_IsPoweredUp(side->objId) && !BtlCharApi_IsKiDraining(side->objId) && AiThink_TestBasic(side);
}

i32 AiThCond_Weighted(BtlAiSide *side, i32)
{
    return AiThink_TestWeighted(side, 0);
}

i32 AiThCond_WeightedIfStepsIn(BtlAiSide *side, i32)
{
    return BtlCharApi_GetFeats(side->objId) & BtlParamBlock::kFeatStepIn && AiThink_TestWeighted(side, 0);
}

i32 AiThCond_WeightedIfAbility(BtlAiSide *side, i32)
{
    const i32 slot = slotOf(side);
    const u32 ability = slot == 114   ? BtlParamBlock::kPoweredLongRush
                        : slot == 117 ? BtlParamBlock::kPoweredVanishDash
                                      : BtlParamBlock::kPoweredFullSmash;
    return BtlSide_IsPoweredUp(side->objId) && AiThink_HasAbility(side, ability) && AiThink_TestWeighted(side, 0);
}

// Attacks that need the target above him, or lying beside him.
i32 AiThCond_WeightedByHeight(BtlAiSide *side, i32)
{
    constexpr i32 kMiddleOnly = 84, kLying = 55;

    const i32 target = TagBattle_Target(side->objId);
    Vec4 own, its;
    BtlCharApi_GetPos(side->objId, &own);
    BtlCharApi_GetPos(target, &its);
    const Real height = BtlCharApi_GetHeight(side->objId);
    const i32 slot = slotOf(side);
    bool isPlaced;
    // The target has to lie on its back within reach, no further up or down than his own height,
    // and he must not stand behind it.
    if (slot == kLying)
        isPlaced = BtlCharApi_IsOnBack(target) &&
                   gBtlAi->sightDistance <= gBtlAi->radiusSum + BtlCharApi_GetRadius(side->objId) &&
                   Port_fabsf(its.y - own.y) <= height && !BtlAiSense_IsBehindOpponent(side);
    else
        isPlaced = its.y >= own.y - height && (BtlAi_Sees(side, BtlAiSituation::kMiddle) ||
                                               (slot != kMiddleOnly && BtlAi_Sees(side, BtlAiSituation::kClose)));
    return isPlaced && AiThink_TestWeighted(side, 0);
}

// A move's or technique's oppKind is added to these to get the code that asks for it, so a move of
// kind 5 answers to code 97.
constexpr i32 kFirstMoveCode = 92, kFirstSkillCode = 101;

static bool isMoveUseful(const BtlAiSide *side, const BtlSkillBlock *moves, i32 slot)
{
    constexpr i32 kWithoutMaxPower = 98, kOnce = 97, kAtTarget = 92;
    constexpr i32 kNeedsSight = 1, kStunFrames = 30;

    // Goes by the code and not by the slot, since the codes follow from the kinds of the moves.
    // Codes without a case have no further demand.
    switch (side->think.code) {
    case kWithoutMaxPower:
        return !BtlSide_IsPoweredUp(side->objId);
    case kOnce:
        return BtlCharApi_IsMoveStackable(side->objId, slot) || !BtlCharApi_IsMoveSlotActive(side->objId, slot);
    case kAtTarget: {
        const i32 target = TagBattle_Target(side->objId);
        return moves->skillId[slot] == kNeedsSight ? BtlCharApi_IsLockedOn(target)
                                                   : BtlCharApi_GetStunTimer(target) <= kStunFrames;
    }
    }
    return true;
}

static bool canUseMove(const BtlAiSide *side, const BtlSkillBlock *moves, i32 slot)
{
    constexpr i32 kCostsHealth = 23;

    // Code, cooldown, use, health and blast must all allow the move. The one that costs health is
    // barred below one health bar.
    return side->think.code == kFirstMoveCode + moves->oppKind[slot] && side->think.cooldown <= 0 &&
           isMoveUseful(side, moves, slot) &&
           (BtlCharApi_GetHp(side->objId) >= BtlGauge::kHealthBar || moves->skillId[slot] != kCostsHealth) &&
           BtlSide_GetBlast(side->objId) / BtlGauge::kBlastStock >= moves->blastCost[slot];
}

i32 AiThink_TestMove(BtlAiSide *side)
{
    const BtlSkillBlock *moves = BtlCharApi_GetMoveTable(side->objId);
    // Cleared before the weight is tested, so that a choice from an earlier condition doesn't
    // count there and none is left if this one fails.
    side->think.skillSlot = -1;
    const bool first = canUseMove(side, moves, 0), second = canUseMove(side, moves, 1);
    if ((!first && !second) || !AiThink_TestWeighted(side, 0))
        return 0;
    // If only one can be used, second is also its number: false for move 0 and true for move 1.
    side->think.skillSlot = first && second ? static_cast<i32>(Rand_Range(2)) : second;
    return 1;
}

i32 AiThCond_Move(BtlAiSide *side, i32)
{
    return AiThink_TestMove(side);
}

constexpr u32 kNoAnswer = 1 << 8; // of a technique's moreFlags: other techniques don't stop it
constexpr i32 kAnswerSlot = 106, kBeamSlot = 107;

// Another technique in answer to the target's.
static bool beats(const BtlAiSide *side, const BtlSuperBlock *own, i32 slot)
{
    const i32 theirs = BtlCharApi_GetOppSkillClass(side->objId) - BtlSuperBlock::kFirstSlot;
    // The opponent has no technique to compare with, so it is enough that his own can be answered
    // with.
    if (theirs < 0)
        return !(own->moreFlags[slot] & kNoAnswer);
    const BtlSuperBlock *its = BtlCharApi_GetSkillTable(TagBattle_Target(side->objId));
    // Against a technique with kNoAnswer, equal power is enough, and neither the shots nor the
    // flag of his own are looked at.
    if (its->moreFlags[theirs] & kNoAnswer)
        return own->power[slot] >= its->power[theirs];
    // Equal power is decided by the shots: with power 3 on both sides, 2 shots lose to 4, and 4
    // against 4 is enough.
    return !(own->moreFlags[slot] & kNoAnswer) &&
           (own->power[slot] > its->power[theirs] ||
            (own->power[slot] == its->power[theirs] && own->shots[slot] >= its->shots[theirs]));
}

static bool isWanted(const BtlAiSide *side, const BtlSuperBlock *own, i32 slot)
{
    const i32 kind = own->oppKind[slot];
    // The answer and beam slots choose by what the technique can do. For other slots its kind must
    // match the code exactly.
    switch (slotOf(side)) {
    case kAnswerSlot:
        return beats(side, own, slot);
    case kBeamSlot:
        return kind == 1 || kind == 2;
    }
    return side->think.code == kind + kFirstSkillCode;
}

static bool canUseSkill(const BtlAiSide *side, const BtlSuperBlock *own, i32 slot)
{
    constexpr i32 kNeedsGround = 5, kLastResort = 640;

    // On a stage with a ring, this kind needs both fighters over it.
    if (own->oppKind[slot] == kNeedsGround && BtlChar_IsRingStage() &&
        !(BtlCharApi_IsOverRing(side->objId, 1) && BtlCharApi_IsOverRing(TagBattle_Target(side->objId), 1)))
        return false;
    // Techniques that sacrifice him, and the one with this id, wait until he is down to one health
    // bar or less. The ki must cover the cost in either case.
    const bool isDesperate = own->flags[slot] & BtlSuperBlock::kSacrifice || own->id[slot] == kLastResort;
    return (!isDesperate || BtlCharApi_GetHp(side->objId) <= BtlGauge::kHealthBar) &&
           BtlCharApi_GetKi(side->objId) >= own->kiCost[slot];
}

static i32 chooseSkill(const BtlAiSide *side)
{
    constexpr i32 kUltimate = 2, kUltimatePercent = 50;

    const BtlSuperBlock *own = BtlCharApi_GetSkillTable(side->objId);
    i32 candidates[BtlSuperBlock::kSlots];
    i32 count = 0;
    // Goes from the highest slot down, so that the ultimate, if he can use it, is candidates[0] as
    // the test below expects. It is looked at only when he is powered up.
    for (i32 slot = BtlSide_IsPoweredUp(side->objId) ? kUltimate : kUltimate - 1; slot >= 0; slot--)
        if (isWanted(side, own, slot) && canUseSkill(side, own, slot))
            candidates[count++] = slot;
    if (!count)
        return -1;
    // Half the time the ultimate is taken at once, and otherwise it is still in the draw. Out of
    // three candidates it comes up in 50 + 50 / 3, or about 67 percent.
    if (count == 1 || (candidates[0] == kUltimate && BtlAi_Roll() < kUltimatePercent))
        return candidates[0];
    return candidates[Rand_Range(static_cast<u32>(count))];
}

i32 AiThink_TestSkill(BtlAiSide *side)
{
    constexpr i32 kNearSlot = 94, kLastCode = 107;

    const i32 slot = slotOf(side);
    if (BtlCharApi_GetTechCooldown(side->objId) ||
        (slot != kAnswerSlot && slot != kBeamSlot && !isBetween(side->think.code, kFirstSkillCode, kLastCode)))
        return 0;
    side->think.skillSlot = -1;
    if (slot == kNearSlot && side->ranges[0] * 1.5_r < gBtlAi->sightDistance)
        return 0;
    // Chosen before the weight is tested, because limitWeight reads the flags of this technique.
    side->think.skillSlot = chooseSkill(side);
    if (side->think.skillSlot >= 0 && AiThink_TestWeighted(side, BtlSide_IsPoweredUp(side->objId)))
        return 1;
    // The technique lost the roll or there was none, so no choice may stay behind for later
    // readers of skillSlot.
    side->think.skillSlot = -1;
    return 0;
}

i32 AiThCond_Skill(BtlAiSide *side, i32)
{
    return AiThink_TestSkill(side);
}

// What he may do now, by the condition's slot.
static bool mayFollow(const BtlAiSide *side, i32 slot)
{
    constexpr i32 kFirst = 56;
    // One entry for each slot from 56 to 75: slot 71 is entry 15 and asks for bit 19. A new entry
    // in the middle would shift the slots after it.
    constexpr i32 kBits[] = {7, 8, 28, 2, 4, 29, 7, 31, 3, 3, 33, 34, 1, 0, 5, 19, 6, 32, 36, 35};
    constexpr i32 kAtLaunched = 62, kFromSmash = 71;
    constexpr i32 kLaunched = 3, kCharges = 16; // classes

    if (!isBetween(slot - kFirst, 0, static_cast<i32>(std::size(kBits)) - 1) || !BtlAi_May(side, kBits[slot - kFirst]))
        return false;
    // Slot 62 asks for the same bit as slot 56 and differs only in that the target must be
    // launched.
    if (slot == kAtLaunched)
        return BtlAi_GetMotionClass(TagBattle_Target(side->objId)) == kLaunched;
    return slot != kFromSmash || BtlAi_GetMotionClass(side->objId) == kCharges;
}

i32 AiThCond_ActRateByFlags(BtlAiSide *side, i32)
{
    // Rolled before the permission is looked up, so one random number is used up either way.
    const i32 roll = BtlAi_Roll();
    return roll <= AiThink_GetActRate(side, side->think.code) && mayFollow(side, slotOf(side));
}

static i32 rollMisc(const BtlAiSide *side, i32 number)
{
    return BtlAi_Roll() < BtlAi_GetTypeRate(side, BtlAiTypeParam::kMisc + number);
}

i32 AiThCond_MiscRate0Or3(BtlAiSide *side, i32 argument)
{
    // Argument 1 takes rate 3 and others take rate 0, but arguments besides 0 and 1 are refused
    // below, after the roll.
    const bool holds = rollMisc(side, argument == 1 ? 3 : 0);
    return holds && isBetween(argument, 0, 1) &&
           (!BtlChar_IsRingStage() || BtlCharApi_IsOverRing(TagBattle_Target(side->objId), 1));
}

i32 AiThCond_MiscRate1(BtlAiSide *side, i32)
{
    return rollMisc(side, 1);
}

i32 AiThCond_MiscRate2(BtlAiSide *side, i32)
{
    return rollMisc(side, 2);
}

i32 AiThCond_MiscRate4(BtlAiSide *side, i32)
{
    return rollMisc(side, 4);
}

i32 AiThCond_AnswerDown(BtlAiSide *side, i32)
{
    // Noted before the roll, so the opponent counts as answered even if the roll fails.
    BtlAi_NoteOpponent(side, kAnsweredDown);
    return BtlAi_Roll() < BtlAi_GetTypeRate(side, BtlAiTypeParam::kDown);
}

i32 AiThCond_AnswerRecovery(BtlAiSide *side, i32)
{
    BtlAi_NoteOpponent(side, kAnsweredRecovery);
    return BtlAi_Roll() < BtlAi_GetTypeRate(side, BtlAiTypeParam::kRecovery);
}
