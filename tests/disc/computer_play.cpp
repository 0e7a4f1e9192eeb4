/*
 * Builds the binary data by which the computer fights, from tables kept here in readable form. A
 * rule ties a situation and its conditions to a command, and the command's row says which pad
 * buttons to use, step by step, and what ends each step. writeCommands and writeRules turn these
 * tables into the game's records, and writeComputerPlay joins the results behind a head that holds
 * their sizes. Apart from that, getComputerChoice spreads a fixed set of values over a grid, which
 * writeComputerChoices writes out.
 */
#include "tests/disc/computer_play.h"

#include "ai/data.h"
#include "ai/pad.h"
#include "ai/senses.h"

#include <algorithm>
#include <iterator>

namespace {

using BtlAiSituation::kFreeClose, BtlAiSituation::kFreeFar, BtlAiSituation::kFreeMiddle, BtlAiSituation::kInFight,
    BtlAiSituation::kKiLow, BtlAiSituation::kMayFollowUp, BtlAiSituation::kMayGetUp, BtlAiSituation::kPoweredClose,
    BtlAiSituation::kPoweredMiddle, BtlAiSituation::kSightBlocked, BtlAiSituation::kTargetDownFar,
    BtlAiSituation::kTargetDownNear, BtlAiSituation::kTargetStrikes;

// Conditions by their codes, which are their slots here.
enum Condition : u8 {
    kAlways = 1,
    kPercent = 2,
    kLevelBelow = 5,
    kKi = 7,
    kIsOffRing = 11,
    kIsArtificial = 16, // and gathers no ki
    kTakesChance = 23,
    kAnswersStrike = 25
};

// The game knows some by their numbers: 7 goes somewhere along the stage's ways, 10 is the way to the target, 25 a
// combo, and 21 a move that is given up above the void of two stages.
enum Command : u8 {
    kChoosesColumn = 4,
    kMoves = 7,
    kDashes = 10,
    kGuards = 20,
    kShoots = 22,
    // Names without a number count on from the one before: this is 23, kWaits 24 and kCombo 25. A
    // name put into such a run would shift the codes after it, and these codes are the slots that
    // writeCommands fills.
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
    kPowersUp = 55,
    kSmashes,
    kVanishesInRush,
    kStepsInAndBack,
    kBlastsAhead, // grabs, or goes on after a finisher
    kShootsRising,
    kSmashesLate,
    kSmashesFully,
    kSmashesFullyUp,
    kSmashesFullyDown,
    kSmashesFullyLeft,
    kSmashesFullyRight,
    kMashesFree = 83, // the game knows it
};

struct Rule {
    BtlAiSituation situation;
    std::vector<std::pair<u8, u8>> conditions; // with their arguments
    u8 command;
    u8 argument = 0;
    u8 then = BtlAiRule::kNone; // another command
};

// Always when there is something to answer.
const std::vector<Rule> kAnswers = {{kTargetStrikes, {{kAnswersStrike, 0}}, kGuards, 20},
                                    {kMayGetUp, {{kTakesChance, 0}, {kPercent, 30}}, kMashesFree}};

const std::vector<Rule> kColumns = {{kInFight, {{kAlways, 0}}, kChoosesColumn}};

// Beginners often stand and wait.
const std::vector<Rule> kFights = {
    {kSightBlocked, {{kPercent, 60}}, kMoves, 11}, // to the target, on the ground
    {kFreeMiddle, {{kIsOffRing, 1}}, kMoves, 0},   // some can't fly, and don't get away from there otherwise
    {kFreeFar, {{kIsOffRing, 1}}, kMoves, 0},
    {kFreeClose, {{kLevelBelow, 8}, {kPercent, 55}}, kWaits, 45},
    {kFreeClose, {{kLevelBelow, 18}, {kPercent, 40}}, kWaits, 30},
    {kMayFollowUp, {{kPercent, 40}}, kBlastsAhead, 12},
    {kMayFollowUp, {{kPercent, 50}}, kChases, 12},
    {kTargetDownNear, {{kKi, 50}, {kPercent, 30}}, kPowersUp, 1},
    {kTargetDownFar, {{kKi, 50}, {kPercent, 30}}, kPowersUp, 1},
    {kPoweredClose, {{kPercent, 15}}, kSmashesLate, 29},
    {kPoweredClose, {{kPercent, 12}}, kSmashesFully, 3}, // as often as each of the next
    {kPoweredClose, {{kPercent, 14}}, kSmashesFullyUp, 3},
    {kPoweredClose, {{kPercent, 16}}, kSmashesFullyDown, 3},
    {kPoweredClose, {{kPercent, 19}}, kSmashesFullyLeft, 3},
    {kPoweredClose, {{kPercent, 24}}, kSmashesFullyRight, 3},
    {kFreeClose, {{kPercent, 10}}, kStepsIn, 0, kFollowUp},
    {kFreeClose, {{kPercent, 8}}, kThrows, 12},
    {kFreeClose, {{kPercent, 6}}, kBlastsAhead, 12},
    {kFreeClose, {{kPercent, 5}}, kStepsInAndBack, 10},
    {kFreeClose, {{kPercent, 5}}, kVanishesInRush},
    {kFreeClose, {{kPercent, 4}}, kSmashes, 19},
    {kFreeClose, {{kPercent, 5}}, kSmashesLate, 19},
    {kFreeClose, {{kPercent, 3}}, kShootsRising},
    {kFreeClose, {{kPercent, 75}}, kCombo},
    {kFreeClose, {{kAlways, 0}}, kGuards, 20},
    {kPoweredMiddle, {{kKi, 60}, {kPercent, 40}}, kFiresUltimate},
    {kPoweredMiddle, {{kPercent, 25}}, kVanishDashes, 12},
    {kPoweredMiddle, {{kPercent, 60}}, kDashes},
    {kKiLow, {{kIsArtificial, 1}, {kPercent, 50}}, kMoves, 0}, // without ki he can neither dash nor shoot
    {kKiLow, {{kIsArtificial, 0}, {kPercent, 25}}, kCharges, 60},
    {kFreeMiddle, {{kLevelBelow, 8}, {kPercent, 60}}, kWaits, 60},
    {kFreeMiddle, {{kKi, 80}, {kPercent, 30}}, kPowersUp, 1},
    {kFreeMiddle, {{kKi, 45}, {kPercent, 30}}, kFiresBeam},
    {kFreeMiddle, {{kKi, 45}, {kPercent, 30}}, kRushes},
    {kFreeMiddle, {{kPercent, 15}}, kShootsDashing},
    {kFreeMiddle, {{kPercent, 25}}, kDashSmashes, 24},
    {kFreeMiddle, {{kPercent, 60}}, kDashes},
    {kFreeMiddle, {{kAlways, 0}}, kShoots},
    {kKiLow, {{kPercent, 70}}, kCharges, 60},
    {kFreeFar, {{kKi, 60}, {kPercent, 40}}, kPowersUp, 1},
    {kFreeFar, {{kKi, 45}, {kPercent, 20}}, kFiresBeam},
    {kFreeFar, {{kPercent, 15}}, kCharges, 90},
    {kFreeFar, {{kAlways, 0}}, kDashes},
};

enum Test : i8 { kMotionCame, kHasKi, kNearTarget, kTimeIsUp, kIsFree = 6, kIsCharged };
struct Step {
    Test test;
    i8 stage; // of several steps in one, the picker chooses
    i16 motionClass;
    // Masks of pad buttons, which may be joined with |. The record in the game's data has them in
    // another order, see writeCommands.
    u32 held, once, mashed = 0;
};

// What the argument means: nothing, seconds in its tens (with 9, any of the steps), 1 for max power, 3 for a whole
// charge, or frames.
enum Picker : i8 { kAnyStep, kSeconds = 2, kKiTarget = 4, kCharge = 13, kFrames = 15 };

constexpr i8 kNoClass = -1, kClassHit = 1, kClassDown = 2, kClassShortDash = 12;
// kMotions gives these to motions 43 and 246, and the first steps of kShootsRising and the later
// ones of kVanishesInRush wait for them. A number changed here changes both sides together.
constexpr i8 kClassRise = 34, kClassVanish = 35; // that only the sample tells apart

// Steps with the same stage are alternatives, and a higher stage follows a lower one.
// kShootsDashing first dashes in stage 0 and then has two ways to shoot in stage 1, while the five
// steps of kSmashes all share stage 0 and differ by direction. Rows may stand in any order, as
// they are stored by their command, and kMoves, kCombo and kFollowUp have no steps.
struct CommandRow {
    Command command;
    struct {
        Picker picker;
        i8 seconds; // at most, unless the motion comes
        u16 flags;
    } way;
    std::vector<Step> steps;
};
// kAnyTime suits what goes on from a running move, such as kChases and kBlastsAhead; kFromRest
// also waits until the fighter is free. kMashesFree takes neither flag.
constexpr u16 kAnyTime = BtlAiCmdTable::kEndsWhenHit, kFromRest = kAnyTime | BtlAiCmdTable::kWaitsUntilFree;
const std::vector<CommandRow> kCommands = {
    {kMoves, {kAnyStep, 0, kAnyTime}, {}},
    {kGuards, {kFrames, 0, kFromRest}, {{kTimeIsUp, 0, 0, kPadGuard, 0}}},
    {kDashes,
     {kAnyStep, 2, kFromRest},
     {{kMotionCame, 0, kClassShortDash, kPadCharge, kPadDash}, {kNearTarget, 1, kClassShortDash, 0, 0}}},
    {kShoots, {kAnyStep, 2, kFromRest}, {{kMotionCame, 0, kClassKiBlast, 0, kPadBlast}}},
    {kFiresBeam, {kAnyStep, 2, kFromRest}, {{kMotionCame, 0, kClassTechnique, kPadCharge, kPadBlast}}},
    {kWaits, {kFrames, 0, kFromRest}, {{kTimeIsUp, 0, 0, 0, 0}}},
    {kCombo, {kAnyStep, 0, kAnyTime}, {}},
    {kFollowUp, {kAnyStep, 0, kAnyTime}, {}},
    {kShootsDashing,
     {kAnyStep, 2, kFromRest},
     {{kMotionCame, 0, kClassDash, kPadForward | kPadDash, 0},
      {kMotionCame, 1, kClassKiBlast, kPadForward | kPadDash, 0, kPadBlast},
      {kMotionCame, 1, kClassKiBlast, kPadForward | kPadDash | kPadBlast, 0}}}, // charged
    {kShootsRising,
     {kAnyStep, 1, kFromRest},
     {{kMotionCame, 0, kClassRise, kPadRise, 0},
      {kMotionCame, 1, kClassKiBlast, kPadRise, 0, kPadBlast},
      {kMotionCame, 1, kClassKiBlast, kPadRise | kPadBlast, 0}}},
    {kStepsIn, {kAnyStep, 1, kFromRest}, {{kMotionCame, 0, kClassShortDash, kPadForward, kPadDash}}},
    {kStepsInAndBack,
     {kFrames, 1, kFromRest},
     {{kMotionCame, 0, kClassShortDash, kPadForward, kPadDash}, {kTimeIsUp, 1, 0, 0, 0, kPadGuard}}},
    {kDashSmashes,
     {kFrames, 2, kFromRest},
     {{kMotionCame, 0, kClassShortDash, kPadCharge, kPadDash}, {kTimeIsUp, 1, 0, kPadRush, 0}}},
    {kSmashes,
     {kSeconds, 0, kFromRest},
     {{kTimeIsUp, 0, 0, kPadRush, 0},
      {kTimeIsUp, 0, 0, kPadRush | kPadForward, 0},
      {kTimeIsUp, 0, 0, kPadRush | kPadBackward, 0},
      {kTimeIsUp, 0, 0, kPadRush | kPadToLeft, 0},
      {kTimeIsUp, 0, 0, kPadRush | kPadToRight, 0}}},
    {kSmashesFully, {kCharge, 3, kFromRest}, {{kIsCharged, 0, kNoClass, kPadRush, 0}}},
    {kSmashesFullyUp, {kCharge, 3, kFromRest}, {{kIsCharged, 0, kNoClass, kPadRush | kPadForward, 0}}},
    {kSmashesFullyDown, {kCharge, 3, kFromRest}, {{kIsCharged, 0, kNoClass, kPadRush | kPadBackward, 0}}},
    {kSmashesFullyLeft, {kCharge, 3, kFromRest}, {{kIsCharged, 0, kNoClass, kPadRush | kPadToLeft, 0}}},
    {kSmashesFullyRight, {kCharge, 3, kFromRest}, {{kIsCharged, 0, kNoClass, kPadRush | kPadToRight, 0}}},
    {kSmashesLate, // in a rush that a finisher hasn't ended
     {kSeconds, 1, kFromRest},
     {{kMotionCame, 0, kClassRush, 0, 0, kPadRush},
      {kMotionCame, 1, kClassSmash, 0, 0, kPadBlast},
      {kMotionCame, 2, kClassAirRush, 0, 0, kPadRush},
      {kTimeIsUp, 3, kClassSmash, kPadRush, 0}}},
    {kVanishesInRush,
     {kAnyStep, 1, kFromRest},
     {{kMotionCame, 0, kClassRush, 0, 0, kPadRush},
      {kMotionCame, 1, kClassVanish, kPadForward, 0, kPadGuard},
      {kMotionCame, 1, kClassVanish, kPadBackward, 0, kPadGuard}}},
    {kChases, {kFrames, 0, kAnyTime}, {{kTimeIsUp, 0, 0, 0, 0, kPadDash}}},
    {kThrows, {kFrames, 0, kFromRest}, {{kTimeIsUp, 0, 0, 0, 0, kPadDash}}},
    {kBlastsAhead, {kFrames, 0, kAnyTime}, {{kTimeIsUp, 0, 0, kPadForward, 0, kPadBlast}}},
    {kCharges, {kFrames, 0, kFromRest}, {{kTimeIsUp, 0, 0, kPadCharge, 0}}},
    {kPowersUp, {kKiTarget, 5, kFromRest}, {{kHasKi, 0, kNoClass, kPadCharge, 0}}},
    {kRushes, {kAnyStep, 2, kFromRest}, {{kMotionCame, 0, kClassTechnique, kPadCharge | kPadForward, kPadBlast}}},
    {kFiresUltimate,
     {kAnyStep, 2, kFromRest},
     {{kMotionCame, 0, kClassTechnique, kPadCharge | kPadBackward, kPadBlast}}},
    {kVanishDashes, {kFrames, 0, kFromRest}, {{kTimeIsUp, 0, 0, kPadForward, kPadGuard}}},
    {kMashesFree, {kAnyStep, 0, 0}, {{kIsFree, 0, 0, 0, 0, kPadGuard}}},
};

struct MotionRow {
    i32 first, last;
    i8 motionClass;
};
// Both ends belong to the range. Later rows overwrite earlier ones, so 213 to 216 have to stay
// after 156 to 225, which would otherwise turn them back into kClassHit. Motions in no row keep
// class 0.
constexpr MotionRow kMotions[] = {
    {12, 13, kClassDash},        {24, 27, kClassShortDash}, {43, 43, kClassRise},      {55, 59, kClassRush},
    {60, 64, kClassAirRush},     {65, 112, kClassSmash},    {113, 143, kClassKiBlast}, {144, 146, kClassSmash},
    {156, 225, kClassHit},       {213, 216, kClassDown},    {239, 244, kClassGuard},   {246, 246, kClassVanish},
    {261, 362, kClassTechnique},
};

Bytes writeCommands()
{
    BtlAiCmdTable table{};
    Bytes steps;
    // All steps lie in one run after the table, and `first` counts those written so far. kMoves
    // has none, so kGuards begins at 0 with one step, kDashes at 1 with two and kShoots at 3. The
    // steps must be added in the same order as the rows are counted.
    for (u16 first = 0; const CommandRow &row : kCommands) {
        table.firstStep[row.command] = first;
        table.stepCount[row.command] = static_cast<u8>(row.steps.size());
        table.picker[row.command] = row.way.picker;
        table.timeLimit[row.command] = row.way.seconds;
        table.flags[row.command] = row.way.flags;
        first += table.stepCount[row.command];
        // Here `mashed` comes before `once`, unlike in Step. Both are masks of the same type, so
        // the compiler would not notice a swap.
        for (const Step &step : row.steps)
            steps.put(BtlAiStepRec{step.test, step.stage, {}, 0, step.motionClass, step.held, step.mashed, step.once});
    }
    for (const MotionRow &row : kMotions)
        std::fill(table.motionClass + row.first, table.motionClass + row.last + 1, row.motionClass);
    return Bytes().put(table).add(steps);
}

Bytes writeRules(const std::vector<Rule> &rules)
{
    Bytes list;
    list.put(BtlAiRuleList{static_cast<i16>(rules.size()), {}, {}});
    for (const Rule &from : rules) {
        BtlAiRule rule{};
        rule.situation = from.situation;
        // Slots that a rule does not use must hold kNone, so they are all filled before the used
        // ones are written over them. A rule may have no more conditions than the record has
        // slots.
        std::ranges::fill(rule.conditions, BtlAiRule::kNone);
        std::ranges::fill(rule.commands, BtlAiRule::kNone);
        for (std::size_t i = 0; i < from.conditions.size(); i++) {
            rule.conditions[i] = from.conditions[i].first;
            rule.arguments[i] = from.conditions[i].second;
        }
        rule.commands[0] = from.command;
        rule.commands[1] = from.then;
        // Arguments of commands are stored counted from kZero, so 0 goes in as kZero itself, and
        // the sum has to fit a byte. Arguments of conditions go in as they are.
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
    // The place in this array is the number of the list. An empty list still writes its head with
    // a count of 0, so its size is not 0. Sizes and sections are filled in the same loop, which
    // keeps them in the same order.
    const std::vector<Rule> lists[BtlAiData::kLists] = {kColumns, kFights, {}, {}, {}, {}, {}, kAnswers};
    for (i32 i = 0; i < BtlAiData::kLists; i++) {
        const Bytes list = writeRules(lists[i]);
        head.listSizes[i] = static_cast<i32>(list.size());
        sections.add(list);
    }
    head.typeSizes[0] = sizeof(BtlAiTypeParam);
    // put copies the head as it stands, so this comes after all sizes are set. The only type has a
    // record of zeros at the end, of the size given in typeSizes[0].
    return Bytes().put(head).add(sections).zeros(sizeof(BtlAiTypeParam));
}

u8 getComputerChoice(i32 row, i32 column)
{
    constexpr i32 kNextRow = 7, kNextColumn = 13; // every row has choices of all kinds
    constexpr u8 kChoices[] = {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15,
                               41, 42, 43, 44, 52, 53, 54, 55, 56, 57, 58, 59, 60, 61, 62, 63,
                               64, 65, 66, 67, 73, 74, 77, 78, 79, 80, 82, 83, 84, 85};
    // Row 3 and column 1 give 21 + 13 = 34, which picks 66. There are 46 choices, and neither 7
    // nor 13 shares a factor with 46, so 46 neighbouring columns, or rows, go through every choice
    // once. A count divisible by 7 or 13 would lose that.
    return kChoices[static_cast<std::size_t>(kNextRow * row + kNextColumn * column) % std::size(kChoices)];
}

Bytes writeComputerChoices(i32 rows, i32 columns)
{
    Bytes table;
    for (i32 row = 0; row < rows; row++) {
        // One byte for each cell, row after row, so a cell lies at row * columns + column.
        for (i32 column = 0; column < columns; column++)
            table.put(getComputerChoice(row, column));
    }
    return table;
}
