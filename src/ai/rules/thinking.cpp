/*
 * Picks a fighter's next commands by going through lists of rules until one holds. AiThink_Think
 * tries the lists in order, and AiThink_EvalRules takes a rule through enterGroup, begin, holds
 * and follow. Rules of one situation form a run with one roll for each condition position, kept in
 * side->think. The condition tests read the group, sub, condIndex and code from there, so these
 * are set before a test is called.
 */
#include "ai/rules/thinking.h"

#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "ai/rules/columns.h"
#include "ai/rules/conditions.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

using enum BtlAiSituation;

enum RuleList : i32 { kChoosesColumn, kWhenIdle = 4, kAlways = 7 };

void AiThink_TickCooldown(BtlAiSide *side)
{
    if (side->think.cooldown > 0)
        side->think.cooldown--;
}

// Answers whether the sequence has commands now, not whether a rule held: a rule that ends the
// list or sets a column pushes none. listId is set first because getRange reads it.
static bool evaluate(BtlAiSide *side, i32 list)
{
    side->seq.listId = list;
    if (const BtlAiRuleList *rules = gBtlAi->data->lists[list])
        AiThink_EvalRules(side, rules);
    return side->seq.depth > 0;
}

void AiThink_Think(BtlAiSide *side)
{
    constexpr i32 kListOfColumn[kColumnKinds] = {1, 2, 3, 5, 6, 7};

    AiThink_TickCooldown(side);
    // Stays in force if no rule of the column list sets another.
    side->think.column = kAnswerKind;
    if (evaluate(side, kAlways) || side->level < 0 || evaluate(side, kWhenIdle))
        return;
    evaluate(side, kChoosesColumn);
    evaluate(side, kListOfColumn[side->think.column]);
}

// The wider the range is than the sum of the weights, the more often none of them wins: weights of
// 60 in a range of 80 leave 20 rolls that pick nothing. A stored range of 0 stands for the whole
// 100, and so does a missing group.
i32 AiThink_GetRollRange(const BtlAiSide *side, i32 kind)
{
    constexpr i32 kWhole = 100;
    constexpr i32 kBonusGroups[] = {8, 9, 13};
    const BtlAiThinkState &think = side->think;
    if (kind == 3) {
        const i32 range = isBetween(think.sub, 0, BtlAiThinkState::kSubGroups - 1) ? think.subRange[think.sub] : 0;
        return range ? range : kWhole;
    }
    const i32 range = think.group < BtlAiThinkState::kGroups ? think.ranges[kind][think.group] : 0;
    if (!range)
        return kWhole;
    // Widens the range by the same rate that AiThink_TestWeighted can take as a weight when health
    // is low.
    const bool hasBonus = kind == 1 && std::ranges::find(kBonusGroups, think.group) != std::end(kBonusGroups) &&
                          BtlCharApi_GetHp(side->objId) <= BtlGauge::kHealthBar;
    return range + (hasBonus ? BtlAi_GetTypeRate(side, BtlAiTypeParam::kLowHealthBonus) : 0);
}

i32 AiThink_GetLowKiRange(const BtlAiSide *side)
{
    constexpr i32 kWhole = 100;

    const Real factor = BtlAi_GetLowGaugeFactor(side);
    if (factor == 1.0_r || side->think.group == BtlAiThinkState::kGroups)
        return kWhole;
    const Real rate = Real(i32{side->think.basicRate[side->think.group]});
    // Moves the range by as much as the ki factor moves the basic rate: rate 30 and factor 1.5
    // give 45 - 30 + 100 = 115. The other weights so keep their number of rolls.
    return static_cast<i32>(factor * rate - rate) + kWhole;
}

static i32 getRange(const BtlAiSide *side, const BtlAiRule &rule)
{
    if (BtlAi_GetConditionSlot(rule.conditions[0]) == kSlotSparesKi)
        return AiThink_GetLowKiRange(side);
    const i32 list = side->seq.listId;
    if (isBetween(list, 1, 3))
        return AiThink_GetRollRange(side, list - 1);
    return list == kAlways ? AiThink_GetRollRange(side, 3) : 100;
}

// If the rates sum to 70, rolls of 70 to 99 give up, and the opponent is noted just as when a beam
// or kind 3 is answered in follow. Sub 2 has no note here, so it isn't refused.
i32 AiThink_RollGroupGate(BtlAiSide *side)
{
    constexpr u32 kAnswered[] = {kAnsweredSmash, kAnsweredBeam, 0, kAnsweredKind3};

    const i32 roll = BtlAi_Roll(), sub = side->think.sub;
    if (!isBetween(sub, 0, BtlAiThinkState::kSubGroups - 1) || !kAnswered[sub] ||
        roll < AiThink_SumRates(side, kAnswerKind, sub, false))
        return 0;
    BtlAi_NoteOpponent(side, kAnswered[sub]);
    return 1;
}

// Rules for the same situation that follow one another share their rolls.
struct RuleRun {
    BtlAiSituation situation = kNone;
    BtlAiSituation skipped = kNone;
    bool results[BtlAiRule::kConditions];
};

// Other situations leave sub as it was. The numbers are indices into kAnswered in
// AiThink_RollGroupGate and must stay in its order.
static void enterGroup(BtlAiThinkState *think, BtlAiSituation situation)
{
    think->group = AiThink_GetGroupClass(situation);
    switch (situation) {
    case kTargetChargesSmash:
        think->sub = 0;
        return;
    case kTargetBeam:
        think->sub = 1;
        return;
    case kTargetKind0:
        think->sub = 2;
        return;
    case kTargetKind3:
        think->sub = 3;
        return;
    default:
        return;
    }
}

static bool begin(BtlAiSide *side, const BtlAiRule &rule, RuleRun *run)
{
    const BtlAiSituation situation = rule.situation;
    const bool isGated = situation == kTargetChargesSmash || situation == kTargetBeam || situation == kTargetKind3;
    if (isGated && AiThink_RollGroupGate(side)) {
        // Lets the following rules of this situation be passed over, or each would roll the gate
        // anew.
        run->skipped = situation;
        return false;
    }
    const u32 range = static_cast<u32>(getRange(side, rule));
    for (i32 i = 0; i < BtlAiRule::kConditions; i++) {
        run->results[i] = false;
        side->think.rolls[i] = {static_cast<i32>(Rand_Range(range)), 0};
    }
    run->situation = situation;
    return true;
}

// The first condition that fails ends the test, so results behind it stay from earlier rules of
// the run, or false from begin. kAsBefore reads such a result without testing again, which could
// add a weight to the shared roll twice. A rule without a first condition doesn't hold.
static bool holds(BtlAiSide *side, const BtlAiRule &rule, RuleRun *run)
{
    for (i32 i = 0; i < BtlAiRule::kConditions; i++) {
        const u8 code = rule.conditions[i];
        if (code == BtlAiRule::kNone)
            return i > 0;
        if (code != BtlAiRule::kAsBefore) {
            side->think.condIndex = i;
            side->think.code = code;
            run->results[i] = BtlAi_TestCondition(side, code, rule.arguments[i]);
        }
        if (!run->results[i])
            return false;
    }
    return true;
}

static void follow(BtlAiSide *side, const BtlAiRule &rule)
{
    const u8 first = rule.commands[0];
    if (first == BtlAiRule::kEndsList)
        return;
    if (first == BtlAiRule::kSetsColumn) {
        const i32 column = rule.commandArguments[0] - BtlAiRule::kZero;
        if (isBetween(column, 0, kColumnKinds - 1))
            side->think.column = column;
        return;
    }
    if (rule.situation == kTargetBeam)
        BtlAi_NoteOpponent(side, kAnsweredBeam);
    else if (rule.situation == kTargetKind3)
        BtlAi_NoteOpponent(side, kAnsweredKind3);
    else if (rule.situation == kTargetKind0)
        BtlAi_NoteOpponent(side, kAnsweredKind0);
    BtlAiSeq_PushRule(side, &rule);
}

void AiThink_EvalRules(BtlAiSide *side, const BtlAiRuleList *list)
{
    RuleRun run;
    for (i32 i = 0; i < list->count; i++) {
        const BtlAiRule &rule = list->rules[i];
        const BtlAiSituation situation = rule.situation;
        // Rules for a situation he doesn't see don't end the run: if the earlier situation comes
        // up again after them, it goes on with the same rolls and totals.
        if (situation == run.skipped || !BtlAi_Sees(side, situation))
            continue;
        // Has to come before begin, whose gate and range read the group and sub.
        enterGroup(&side->think, situation);
        if (situation != run.situation && !begin(side, rule, &run))
            continue;
        if (holds(side, rule, &run))
            return follow(side, rule);
    }
}

i32 AiThink_RollActRate(const BtlAiSide *side, i32 code)
{
    const i32 roll = BtlAi_Roll();
    return roll < AiThink_GetActRate(side, code);
}

i32 AiThink_GetBlastStep(const BtlAiSide *side)
{
    constexpr i32 kFirstMotion = 60, kLastMotion = 63;

    if (BtlAi_GetMotionClass(side->objId) == kClassSmash)
        return 1;
    const i32 motion = BtlCharApi_GetMotion(side->objId);
    if (!isBetween(motion, kFirstMotion, kLastMotion))
        return 0;
    // Motion 60 gives step 1 and motion 63 gives 4. After a branch each counts one more, so 61
    // gives 3.
    return motion - kFirstMotion + (side->seq.flags & BtlAiSeqState::kBranched ? 2 : 1);
}
