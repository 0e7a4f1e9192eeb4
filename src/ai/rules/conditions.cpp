/*
 * Tests one condition of a rule for the computer's player. BtlAi_TestCondition turns the code into
 * a slot through a table from the disc; low slots have a function each in kPlain, higher ones
 * share functions by range in kShared. Many conditions only look at the fight, but others draw a
 * random number, write notes, start waits or set the sub-group that later conditions read. So a
 * test can change the outcome of the next one, and neither the order of tests nor their number is
 * free to change.
 */
#include "ai/rules/conditions.h"

#include "actions/parameters.h"
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/member.h"
#include "battle/queries/blasts.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "sys/disc_table.h"

#include <algorithm>
#include <iterator>

DISC_TABLE i32 gAiConditionOfCode[kConditionCodes];

static i32 BtlAiCond_False(BtlAiSide *, i32)
{
    return 0;
}

static i32 BtlAiCond_True(BtlAiSide *, i32)
{
    return 1;
}

static i32 BtlAiCond_Percent(BtlAiSide *, i32 percent)
{
    return BtlAi_Roll() < percent;
}

static i32 BtlAiCond_Idle(BtlAiSide *side, i32)
{
    return side->seq.depth <= 0;
}

static i32 BtlAiCond_LevelAtLeast(BtlAiSide *side, i32 level)
{
    return side->level >= level;
}

static i32 BtlAiCond_LevelBelow(BtlAiSide *side, i32 level)
{
    return side->level < level;
}

static i32 BtlAiCond_Close(BtlAiSide *side, i32 isSo)
{
    return BtlAi_Sees(side, BtlAiSituation::kClose) == isSo;
}

static i32 BtlAiCond_Far(BtlAiSide *side, i32 isSo)
{
    return BtlAi_Sees(side, BtlAiSituation::kFar) == isSo;
}

// Divides as Real, since whole numbers would give 0 for anything short of full ki. Half a gauge
// gives 50 and passes for 50.
static i32 BtlAiCond_KiPercent(BtlAiSide *side, i32 percent)
{
    return Real(BtlCharApi_GetKi(side->objId)) / Real(BtlGauge::kMaxKi) * 100.0_r >= Real(percent);
}

// Only whole stocks matter: two and a half pass for 2 and fail for 3.
static i32 BtlAiCond_BlastStocks(BtlAiSide *side, i32 stocks)
{
    return BtlSide_GetBlast(side->objId) / BtlGauge::kBlastStock >= stocks;
}

static i32 BtlAiCond_PoweredUp(BtlAiSide *side, i32 isSo)
{
    return BtlSide_IsPoweredUp(side->objId) == isSo;
}

// On a stage without a ring the bracket is false, so the condition holds there for 0 and fails for
// 1.
static i32 BtlAiCond_OffRing(BtlAiSide *side, i32 isSo)
{
    return (BtlChar_IsRingStage() && !BtlCharApi_IsOverRing(side->objId, 1)) == isSo;
}

static i32 BtlAiCond_TargetUnguardable(BtlAiSide *side, i32 isSo)
{
    return BtlCharApi_TestOppSkillFlags(side->objId) == isSo;
}

// As in the other conditions with isSo, 1 asks for the fact and 0 for its opposite: with slot 2
// chosen, 1 holds and 0 fails.
static i32 BtlAiCond_ChoseUltimate(BtlAiSide *side, i32 isSo)
{
    constexpr i32 kUltimate = 2;

    return (side->think.skillSlot == kUltimate) == isSo;
}

static i32 hasKit(const BtlAiSide *side, u32 flag, i32 isSo)
{
    return ((side->kitFlags & flag) != 0) == isSo;
}

static i32 BtlAiCond_HasKind6(BtlAiSide *side, i32 isSo)
{
    return hasKit(side, BtlAiSide::kHasKind6, isSo);
}

static i32 BtlAiCond_HasKind7(BtlAiSide *side, i32 isSo)
{
    return hasKit(side, BtlAiSide::kHasKind7, isSo);
}

static i32 BtlAiCond_Artificial(BtlAiSide *side, i32 isSo)
{
    return hasKit(side, BtlAiSide::kIsArtificial, isSo);
}

static i32 BtlAiCond_SetSubGroup(BtlAiSide *side, i32 subGroup)
{
    side->think.sub = subGroup;
    return 1;
}

// With no command running this fails for 0 as well as for 1, so it isn't a plain opposite.
static i32 BtlAiCond_CommandSeen(BtlAiSide *side, i32 isSo)
{
    return side->seq.depth > 0 && BtlAiSeq_HasFlag(side->seq.top(), BtlAiCmdTable::kSeen) == isSo;
}

static i32 BtlAiCond_LevelBelowDummy(BtlAiSide *side, i32 isSo)
{
    return (side->level < -1) == isSo;
}

static i32 BtlAiCond_SeqReady(BtlAiSide *, i32 isSo)
{
    return (BtlSeq_GetState() == BtlSeqWork::kReady) == isSo;
}

static i32 BtlAiCond_RingStage(BtlAiSide *, i32 isSo)
{
    return (BtlChar_IsRingStage() != 0) == isSo;
}

static i32 BtlAiCond_HasKiBlasts(BtlAiSide *side, i32 isSo)
{
    return BtlCharApi_HasBlastLimit(side->objId) == isSo;
}

// Unlike its neighbours this never holds for 0; the blast is only looked for when the argument is
// 1.
static i32 BtlAiCond_BlastUnguardable(BtlAiSide *side, i32 isSo)
{
    constexpr i32 kUnguardable = 2;

    return isSo == 1 && BtlCharApi_FindIncomingBlast(side->objId, kIncomingBlastKind) == kUnguardable;
}

// By level.
using Thresholds = u8[kLevelRows];

// The roll comes from the caller, so several thresholds can be tried against a single draw. Levels
// below 0 have no row and never pass.
static bool rollsBelow(const BtlAiSide *side, i32 roll, const Thresholds &thresholds)
{
    return side->level >= 0 && roll < thresholds[BtlAi_GetLevelRow(side->level)];
}

static i32 BtlAiCond_GuardRoll(BtlAiSide *side)
{
    constexpr i32 kOpenPercent = 25;

    const i32 roll = BtlAi_Roll(), its = BtlAi_GetMotionClass(TagBattle_Target(side->objId));
    // Here a low roll fails: 24 gives up, 25 goes on. The target must also be in a hit class or in
    // class 22 or 23, with nothing blocking the sight.
    if (!(isHitClass(its) || isBetween(its, 22, 23)) || BtlAi_Sees(side, BtlAiSituation::kSightBlocked) ||
        roll < kOpenPercent)
        return 0;
    // Takes back the note that BtlAiCond_React made just before, so this prompt doesn't count as
    // answered. The failing paths above leave it in place.
    side->note &= ~kAnsweredPrompt;
    return 1;
}

static i32 answerRush(BtlAiSide *side, i32 roll)
{
    // A row for each blow, a column for each row of levels. The chance shrinks as the rush goes
    // on: in the last column it falls from 15 to 10 to 5.
    constexpr Thresholds kByBlow[] = {{0, 4, 8, 12, 15}, {0, 3, 5, 8, 10}, {0, 2, 3, 4, 5}};

    BtlAi_NoteOpponent(side, kSawBurst);
    const i32 blow = BtlAi_GetRushBlow(BtlCharApi_GetMotion(TagBattle_Target(side->objId)));
    if (isBetween(blow, 0, 2))
        return rollsBelow(side, roll, kByBlow[blow]);
    BtlAi_NoteOpponent(side, kNoteBurstPassed);
    return 0;
}

static i32 BtlAiCond_React(BtlAiSide *side, i32 kind)
{
    constexpr Thresholds kPrompts = {20, 40, 60, 80, 95}, kRecoveries = {10, 20, 30, 40, 50};
    constexpr i32 kBlastButton = 4;

    // Drawn before the case is known, so a prompt with the blast button uses two rolls, this one
    // and that of BtlAiCond_GuardRoll. Moving it would shift the rolls that follow.
    const i32 roll = BtlAi_Roll();
    switch (kind) {
    case 0:
        BtlAi_NoteOpponent(side, kAnsweredPrompt);
        if (BtlCharApi_GetPromptButtons(side->objId) & kBlastButton)
            return BtlAiCond_GuardRoll(side);
        [[fallthrough]];
    case 1:
        return rollsBelow(side, roll, kPrompts);
    case 2:
        BtlAi_NoteOpponent(side, kSawRecovery);
        return rollsBelow(side, roll, kRecoveries);
    case 3:
        return answerRush(side, roll);
    }
    return 0;
}

static i32 BtlAiCond_AnswerChance(BtlAiSide *side, i32)
{
    constexpr Thresholds kChances = {40, 55, 70, 85, 95};

    if (side->note & kAnsweredChance)
        return 0;
    // Noted before the roll, so a failed roll uses up the chance too, and further tests fail until
    // the note is gone.
    BtlAi_NoteOpponent(side, kAnsweredChance);
    return rollsBelow(side, BtlAi_Roll(), kChances);
}

// The number picks one of the fighter's own rates. The bonus is added to the rate and not to the
// roll, so a rate of 30 with a bonus of 20 passes for rolls below 50.
static bool rollsRate(const BtlAiSide *side, i32 number, i32 bonus = 0)
{
    return BtlAi_Roll() < BtlAi_GetFighterRate(side, BtlAiFighterParam::kRates + number) + bonus;
}

static i32 BtlAiCond_AnswerStrike(BtlAiSide *side, i32)
{
    // The answer is noted only if a strike was noticed, but the roll is made either way.
    if (side->note & kNoteStrike)
        BtlAi_NoteOpponent(side, kAnsweredStrike);
    return rollsRate(side, 0);
}

static i32 BtlAiCond_AnswerAttack(BtlAiSide *side, i32)
{
    if (BtlCharApi_GetOppSkillKind(side->objId) == -1)
        BtlAi_NoteOpponent(side, kAnsweredAttack);
    return rollsRate(side, 1);
}

static i32 BtlAiCond_AnswerEarly(BtlAiSide *side, i32)
{
    side->note |= kAnsweredEarly;
    return rollsRate(side, 2);
}

static i32 BtlAiCond_AnswerVanish(BtlAiSide *side, i32)
{
    // The note comes first, so deciding not to answer is an answer as well.
    BtlAi_NoteOpponent(side, kAnsweredVanish);
    return rollsRate(side, 4);
}

static i32 BtlAiCond_TurnBlast(BtlAiSide *side, i32)
{
    // The roll alone isn't enough: he must also be able to absorb or deflect. It is drawn first,
    // so fighters with neither use one up too.
    return rollsRate(side, 5) && (BtlCharApi_GetParamFlags(side->objId) & BtlParamBlock::kAbsorbs ||
                                  BtlCharApi_GetFeats(side->objId) & BtlParamBlock::kFeatDeflect);
}

static i32 BtlAiCond_AnswerTechnique(BtlAiSide *side, i32)
{
    BtlAi_NoteOpponent(side, kAnsweredTechnique);
    return rollsRate(side, 6);
}

constexpr i32 kChangePause = 90;

// The wait starts whatever the result, so a failed roll sets it as well. An argument other than 0
// or 1 starts neither wait and gets no bonus.
static i32 BtlAiCond_ChangeForm(BtlAiSide *side, i32 isFusion)
{
    constexpr i32 kFusionBonus = 20;

    if (isFusion == 1)
        side->fusionWait = kChangePause;
    else if (isFusion == 0)
        side->transformWait = kChangePause;
    // A story word decides by itself, and then no roll is drawn.
    return BtlCharApi_GetStoryWord(side->objId) || rollsRate(side, 8, isFusion == 1 ? kFusionBonus : 0);
}

static i32 BtlAiCond_TypeRateByOppAction(BtlAiSide *side, i32)
{
    const i32 roll = BtlAi_Roll();
    const i32 blow = BtlAi_GetRushBlow(BtlCharApi_GetMotion(TagBattle_Target(side->objId)));
    // A negative blow must stop here, or it would read a rate from before the ones against rushes.
    return blow >= 0 && roll < BtlAi_GetTypeRate(side, BtlAiTypeParam::kAgainstRush + blow);
}

static i32 BtlAiCond_TenPercent(BtlAiSide *side, i32)
{
    // Set even when the roll fails or he is powered up.
    side->switchWait = kChangePause;
    return BtlAi_Roll() < 10 && !BtlSide_IsPoweredUp(side->objId);
}

using Condition = i32 (*)(BtlAiSide *side, i32 argument);

// The slots of the conditions, from 0.
static constexpr Condition kPlain[] = {
    BtlAiCond_False,
    BtlAiCond_True,
    BtlAiCond_Percent,
    BtlAiCond_Idle,
    BtlAiCond_LevelAtLeast,
    BtlAiCond_LevelBelow,
    BtlAiCond_Close,
    BtlAiCond_KiPercent,
    BtlAiCond_BlastStocks,
    BtlAiCond_PoweredUp,
    BtlAiCond_Far,
    BtlAiCond_OffRing,
    BtlAiCond_TargetUnguardable,
    BtlAiCond_ChoseUltimate,
    BtlAiCond_HasKind6,
    BtlAiCond_HasKind7,
    BtlAiCond_Artificial,
    BtlAiCond_SetSubGroup,
    BtlAiCond_CommandSeen,
    BtlAiCond_LevelBelowDummy,
    BtlAiCond_React,
    BtlAiCond_SeqReady,
    BtlAiCond_RingStage,
    BtlAiCond_AnswerChance,
    BtlAiCond_HasKiBlasts,
    BtlAiCond_AnswerStrike,
    BtlAiCond_TurnBlast,
    BtlAiCond_BlastUnguardable,
    BtlAiCond_AnswerTechnique,
    BtlAiCond_AnswerAttack,
    BtlAiCond_AnswerVanish,
    BtlAiCond_TypeRateByOppAction,
    BtlAiCond_AnswerEarly,
    BtlAiCond_ChangeForm,
    BtlAiCond_TenPercent,
};

// Both ends belong to the range.
struct Slots {
    i32 first, last;
    Condition test;
};
// Starts at 35 because kPlain fills slots 0 to 34 and is asked first: one more entry there would
// hide slot 35 here. The ranges join without gaps up to 117.
static constexpr Slots kShared[] = {
    {35, 37, AiThCond_Basic},
    {38, 38, AiThCond_BasicUnpowered},
    {39, 39, AiThCond_Basic},
    {40, 40, AiThCond_WeightedIfStepsIn},
    {41, 53, AiThCond_Weighted},
    {54, 55, AiThCond_WeightedByHeight},
    {56, 76, AiThCond_ActRateByFlags},
    {77, 77, AiThCond_MiscRate0Or3},
    {78, 78, AiThCond_MiscRate1},
    {79, 79, AiThCond_MiscRate2},
    {80, 80, AiThCond_MiscRate4},
    {81, 82, AiThCond_Weighted},
    {83, 84, AiThCond_WeightedByHeight},
    {85, 93, AiThCond_Move},
    {94, 100, AiThCond_Skill},
    {101, 105, AiThCond_Weighted},
    {106, 107, AiThCond_Skill},
    {108, 108, AiThCond_AnswerDown},
    {109, 109, AiThCond_AnswerRecovery},
    {110, 113, AiThCond_Weighted},
    {114, 115, AiThCond_WeightedIfAbility},
    {116, 116, AiThCond_Weighted},
    {117, 117, AiThCond_WeightedIfAbility},
};

// A code outside the table gives -1, which fits neither list, so BtlAi_TestCondition answers 0 for
// it.
i32 BtlAi_GetConditionSlot(i32 code)
{
    return isBetween(code, 0, kConditionCodes - 1) ? gAiConditionOfCode[code] : -1;
}

i32 BtlAi_TestCondition(BtlAiSide *side, i32 code, i32 argument)
{
    const i32 slot = BtlAi_GetConditionSlot(code);
    if (isBetween(slot, 0, static_cast<i32>(std::size(kPlain)) - 1))
        return kPlain[slot](side, argument);
    const auto found =
        std::ranges::find_if(kShared, [=](const Slots &slots) { return isBetween(slot, slots.first, slots.last); });
    // A slot beyond the last range finds nothing and counts as a condition that doesn't hold.
    return found != std::end(kShared) && found->test(side, argument);
}
