#include "tests/disc/computer_play.h"

#include "ai/data.h"
#include "ai/pad.h"
#include "ai/senses.h"

#include <algorithm>

namespace {

using BtlAiSituation::kClose, BtlAiSituation::kFar, BtlAiSituation::kInFight, BtlAiSituation::kKiLow,
    BtlAiSituation::kMayFollowUp, BtlAiSituation::kMiddle, BtlAiSituation::kPoweredMiddle,
    BtlAiSituation::kTargetStrikes;

// Conditions by their codes, which are their slots here.
enum Condition : u8 { kAlways = 1, kPercent = 2, kLevelBelow = 5, kKi = 7, kAnswersStrike = 25 };

// The game knows some by their numbers: 10 is the way to the target, 25 a combo, and 21 a move that is given up above
// the void of two stages.
enum Command : u8 {
    kChoosesColumn = 4,
    kDashes = 10,
    kGuards = 20,
    kShoots = 22,
    kFiresBeam,
    kWaits,
    kCombo,
    kFollowUp,
    kShootsDashing = 30,
    kStepsIn,
    kDashSmashes,
    kChases = 35,
    kThrows = 37,
    kCharges = 39,
    kRushes,
    kFiresUltimate = 47,
    kVanishDashes,
};

struct Rule {
    BtlAiSituation situation;
    std::vector<std::pair<u8, u8>> conditions; // with their arguments
    u8 command;
    u8 argument = 0;
    u8 then = BtlAiRule::kNone; // another command
};

// Always when there is something to answer.
const std::vector<Rule> kAnswers = {{kTargetStrikes, {{kAnswersStrike, 0}}, kGuards, 20}};

const std::vector<Rule> kColumns = {{kInFight, {{kAlways, 0}}, kChoosesColumn}};

// Beginners often stand and wait.
const std::vector<Rule> kFights = {
    {kClose, {{kLevelBelow, 8}, {kPercent, 75}}, kWaits, 45},
    {kClose, {{kLevelBelow, 18}, {kPercent, 40}}, kWaits, 20},
    {kMayFollowUp, {{kPercent, 50}}, kChases, 12},
    {kClose, {{kPercent, 10}}, kStepsIn, 0, kFollowUp},
    {kClose, {{kPercent, 8}}, kThrows, 12},
    {kClose, {{kPercent, 75}}, kCombo},
    {kClose, {{kAlways, 0}}, kGuards, 20},
    {kPoweredMiddle, {{kKi, 60}, {kPercent, 40}}, kFiresUltimate},
    {kPoweredMiddle, {{kPercent, 25}}, kVanishDashes, 12},
    {kMiddle, {{kLevelBelow, 8}, {kPercent, 60}}, kWaits, 60},
    {kMiddle, {{kKi, 45}, {kPercent, 30}}, kFiresBeam},
    {kMiddle, {{kKi, 45}, {kPercent, 30}}, kRushes},
    {kMiddle, {{kPercent, 15}}, kShootsDashing},
    {kMiddle, {{kPercent, 25}}, kDashSmashes, 24},
    {kMiddle, {{kPercent, 60}}, kDashes},
    {kMiddle, {{kAlways, 0}}, kShoots},
    {kKiLow, {{kPercent, 70}}, kCharges, 60},
    {kFar, {{kKi, 45}, {kPercent, 20}}, kFiresBeam},
    {kFar, {{kPercent, 15}}, kCharges, 90},
    {kFar, {{kAlways, 0}}, kDashes},
};

struct Step {
    i8 test, stage;
    i16 motionClass;
    u32 held, once, mashed = 0;
};
enum Test : i8 { kMotionCame, kNearTarget = 2, kTimeIsUp };
constexpr Step kSteps[] = {
    {kTimeIsUp, 0, 0, kPadGuard, 0},
    {kMotionCame, 0, 12, kPadCharge, kPadDash},
    {kNearTarget, 1, 12, 0, 0},
    {kMotionCame, 0, kClassKiBlast, 0, kPadBlast},
    {kMotionCame, 0, kClassTechnique, kPadCharge, kPadBlast},
    {kTimeIsUp, 0, 0, 0, 0},
    {kMotionCame, 0, kClassDash, kPadForward | kPadDash, 0}, // 6: shoots out of a dash
    {kMotionCame, 1, kClassKiBlast, kPadForward | kPadDash, 0, kPadBlast},
    {kMotionCame, 0, 12, kPadForward, kPadDash}, // 8: steps in
    {kMotionCame, 0, 12, kPadCharge, kPadDash},  // 9: strikes out of a fast dash
    {kTimeIsUp, 1, 0, kPadRush, 0},
    {kTimeIsUp, 0, 0, 0, 0, kPadDash}, // 11: chases, and throws who is near
    {kTimeIsUp, 0, 0, kPadCharge, 0},
    {kMotionCame, 0, kClassTechnique, kPadCharge | kPadForward, kPadBlast},
    {kMotionCame, 0, kClassTechnique, kPadCharge | kPadBackward, kPadBlast},
    {kTimeIsUp, 0, 0, kPadForward, kPadGuard},
};

static_assert(std::size(kSteps) == kComputerSteps);

struct CommandRow {
    Command command;
    u16 firstStep;
    u8 steps;
    i8 picker; // 0 any, 15 the argument is a time
    i8 seconds;
    u16 flags;
};
constexpr u16 kFromRest = BtlAiCmdTable::kEndsWhenHit | BtlAiCmdTable::kWaitsUntilFree;
constexpr CommandRow kCommands[] = {
    {kGuards, 0, 1, 15, 0, kFromRest},
    {kDashes, 1, 2, 0, 2, kFromRest},
    {kShoots, 3, 1, 0, 2, kFromRest},
    {kFiresBeam, 4, 1, 0, 2, kFromRest},
    {kWaits, 5, 1, 15, 0, kFromRest},
    {kCombo, 0, 0, 0, 0, BtlAiCmdTable::kEndsWhenHit},
    {kFollowUp, 0, 0, 0, 0, BtlAiCmdTable::kEndsWhenHit},
    {kShootsDashing, 6, 2, 0, 2, kFromRest},
    {kStepsIn, 8, 1, 0, 1, kFromRest},
    {kDashSmashes, 9, 2, 15, 2, kFromRest},
    {kChases, 11, 1, 15, 0, BtlAiCmdTable::kEndsWhenHit},
    {kThrows, 11, 1, 15, 0, kFromRest},
    {kCharges, 12, 1, 15, 0, kFromRest},
    {kRushes, 13, 1, 0, 2, kFromRest},
    {kFiresUltimate, 14, 1, 0, 2, kFromRest},
    {kVanishDashes, 15, 1, 15, 0, kFromRest},
};

struct MotionRow {
    i32 first, last;
    i8 motionClass;
};
constexpr MotionRow kMotions[] = {
    {12, 13, kClassDash},      {24, 27, 12},
    {55, 59, kClassRush},      {60, 64, kClassAirRush},
    {113, 143, kClassKiBlast}, {156, 225, 1}, // hits
    {239, 244, kClassGuard},   {261, 362, kClassTechnique},
};

Bytes writeCommands()
{
    BtlAiCmdTable table{};
    for (const CommandRow &row : kCommands) {
        table.firstStep[row.command] = row.firstStep;
        table.stepCount[row.command] = row.steps;
        table.picker[row.command] = row.picker;
        table.timeLimit[row.command] = row.seconds;
        table.flags[row.command] = row.flags;
    }
    for (const MotionRow &row : kMotions)
        std::fill(table.motionClass + row.first, table.motionClass + row.last + 1, row.motionClass);
    Bytes section;
    section.put(table);
    for (const Step &step : kSteps)
        section.put(BtlAiStepRec{step.test, step.stage, {}, 0, step.motionClass, step.held, step.mashed, step.once});
    return section;
}

Bytes writeRules(const std::vector<Rule> &rules)
{
    Bytes list;
    list.put(BtlAiRuleList{static_cast<i16>(rules.size()), {}, {}});
    for (const Rule &from : rules) {
        BtlAiRule rule{};
        rule.situation = from.situation;
        std::ranges::fill(rule.conditions, BtlAiRule::kNone);
        std::ranges::fill(rule.commands, BtlAiRule::kNone);
        for (std::size_t i = 0; i < from.conditions.size(); i++) {
            rule.conditions[i] = from.conditions[i].first;
            rule.arguments[i] = from.conditions[i].second;
        }
        rule.commands[0] = from.command;
        rule.commands[1] = from.then;
        rule.commandArguments[0] = static_cast<u8>(BtlAiRule::kZero + from.argument);
        list.put(rule);
    }
    return list;
}

} // namespace

Bytes writeComputerPlay()
{
    BtlAiData head{};
    Bytes sections = writeCommands();
    head.commandsSize = static_cast<i32>(sections.size());
    const std::vector<Rule> lists[BtlAiData::kLists] = {kColumns, kFights, {}, {}, {}, {}, {}, kAnswers};
    for (i32 i = 0; i < BtlAiData::kLists; i++) {
        const Bytes list = writeRules(lists[i]);
        head.listSizes[i] = static_cast<i32>(list.size());
        sections.add(list);
    }
    head.typeSizes[0] = sizeof(BtlAiTypeParam);
    return Bytes().put(head).add(sections).zeros(sizeof(BtlAiTypeParam));
}
