// How computers play: rules, commands, and percentages for each kind of character and each fighter.
#include "actions/parameter_pack.h"
#include "ai/data.h"
#include "ai/pad.h"
#include "ai/senses.h"
#include "menus/roster.h"
#include "tests/disc/computer_play.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <memory>
#include <span>

namespace {

using enum BtlAiSituation;

// Both numbers fix the sizes of the arrays below, and the first one also the number of rules in
// the larger lists.
constexpr i32 kGroups = 14, kAnswerGroups = 4;
// The position in this array is the row that drawList gives to getComputerChoice, so the order
// decides which condition codes a situation's rules get.
constexpr BtlAiSituation kSituations[kGroups] = {
    kFreeClose,     kFreeMiddle, kFreeFar,         kPoweredClose,  kPoweredMiddle,  kPoweredFar, kBehindTarget,
    kTargetStunned, kTargetHit,  kTargetFallsHard, kTargetDownFar, kTargetDownNear, kSteep,      kSightBlocked};
// Rows start again at 0 for these four, as drawList counts within the span that it is given.
constexpr BtlAiSituation kAnswered[kAnswerGroups] = {kTargetChargesSmash, kTargetBeam, kTargetKind0, kTargetKind3};

// Of a command's steps and of its picker, by their slots in the game.
enum Test : i8 {
    // The numbers go into the steps as they are, so the order is part of the data: a test put in
    // the middle would shift the ones after it.
    kReachesClass,
    kChargesKi,
    kUntilBlocked,
    kCountsDown,
    kBlockedOrCharged,
    kBlockedAndCharged,
    kNotHit,
    kCharged,
    kGuardsUntilSafe,
    kGuardsAWhile,
    kWithoutShots,
    kOneFrame,
    kFacesTarget,
    kHasSwitched,
    kClashes,
    kBeginsSkill,
    kWaitsNear,
    kFires,
    kMashesWhenHit,
    kMashesWhenStunned,
    kNothingToAbsorb,
    kMashesWhenExhausted,
    kReachesNear,
    kReachesFollowUp,
};
// Number 11 has no name here, so kPrompt restarts the count at 12 and kFrames ends it at 15.
enum Picker : i8 {
    kAny,
    kByArgument,
    kSeconds,
    kChargeFrames,
    kKi,
    kSkill,
    kDelay,
    kBranch,
    kFusion,
    kForm,
    kMember,
    kPrompt = 12,
    kGuard,
    kDirection,
    kFrames
};

// How to build a command and how rules may call it. The steps are those of the first stage and
// must not exceed kSteps, since drawCommand offers the rest of the places to a second stage.
struct Plan {
    Picker picker;
    Test test;
    i32 steps;
    i32 least, most; // the arguments that rules give it
};
// Commands from 8 to 80 take these in turn, by their number modulo 19. Command 41, for one, has 41
// % 19 = 3 and so eight steps and arguments from 0 to 30. A new row moves commands to other plans,
// but drawPlanned and drawComputers stay in step, because both divide by the size of this array.
constexpr Plan kPlans[] = {
    {kAny, kReachesClass, 1, 0, 0},
    {kAny, kReachesClass, 4, 0, 0},
    {kByArgument, kReachesClass, 5, 0, 4},
    {kDirection, kCountsDown, 8, 0, 30},
    {kDirection, kReachesClass, 4, 0, 0},
    {kSeconds, kCountsDown, 1, 10, 20},
    {kChargeFrames, kCharged, 5, 0, 99},
    {kDelay, kCountsDown, 1, 1, 2},
    {kBranch, kReachesClass, 3, 0, 1},
    {kGuard, kGuardsUntilSafe, 3, 1, 3},
    {kFrames, kGuardsAWhile, 1, 5, 60},
    {kAny, kUntilBlocked, 2, 0, 0},
    {kChargeFrames, kBlockedOrCharged, 5, 0, 99},
    {kChargeFrames, kBlockedAndCharged, 5, 0, 99},
    {kAny, kOneFrame, 3, 0, 0},
    {kAny, kWaitsNear, 2, 0, 0},
    {kAny, kReachesNear, 2, 0, 0},
    {kAny, kWithoutShots, 2, 0, 0},
    {kFrames, kCountsDown, 2, 1, 90},
};

constexpr u8 kCharges = 2, kFuses = 114, kTransforms = 115, kSwitches = 116, kAnswersPrompt = 117, kUsesSkill = 118,
             kFiresTechnique = 119, kFiresUltimate = 120;

// The game knows by these commands that a situation is answered already. Others are only answered at rest.
struct Answer {
    // With kNone the command gets its steps but no rule from drawAnswers. Other rules call it,
    // such as those that drawCommands makes for skills and techniques.
    BtlAiSituation situation;
    u8 command;
    Plan plan;
    // Chooses the rule's condition in drawAnswers: kAlways where it is set, kIsIdle where it is
    // not.
    bool isKnown = false;
};
constexpr Answer kAnswers[] = {
    {kTargetBehind, 6, {kAny, kFacesTarget, 2, 0, 0}, true},
    {kRushGuarded, 71, {kAny, kReachesClass, 2, 0, 0}, true},
    {kStaggers, 80, {kAny, kReachesClass, 1, 0, 0}, true},
    {kStunned, 81, {kAny, kMashesWhenStunned, 2, 0, 0}, true},
    {kExhausted, 82, {kAny, kMashesWhenExhausted, 2, 0, 0}, true},
    {kMayGetUp, 83, {kAny, kMashesWhenHit, 2, 0, 0}, true},
    {kFallen, 85, {kAny, kNotHit, 1, 0, 0}, true},
    {kMayBurst, 92, {kAny, kReachesClass, 1, 0, 0}, true},
    {kHit, 110, {kAny, kNotHit, 1, 0, 0}},
    {kClashesBlows, 111, {kFrames, kClashes, 4, 1, 1}},
    {kClashesBeams, 112, {kFrames, kClashes, 4, 2, 2}},
    {kMayAbsorb, 113, {kAny, kNothingToAbsorb, 1, 0, 0}},
    {kMayFuse, kFuses, {kFusion, kReachesClass, 4, 0, 0}},
    {kMayTransform, kTransforms, {kForm, kReachesClass, 4, 0, 0}},
    {kMaySwitch, kSwitches, {kMember, kHasSwitched, 1, 0, 0}},
    {kPrompted, kAnswersPrompt, {kPrompt, kOneFrame, 5, 0, 0}},
    {kNone, kCharges, {kKi, kChargesKi, 1, 0, 1}},
    {kNone, 67, {kAny, kReachesFollowUp, 2, 0, 0}},
    {kNone, kUsesSkill, {kSkill, kBeginsSkill, 2, 0, 0}},
    {kNone, kFiresTechnique, {kSkill, kFires, 2, 0, 0}},
    {kNone, kFiresUltimate, {kAny, kReachesClass, 1, 0, 0}},
};

// These are noticed once: by a condition's code and its argument.
constexpr struct {
    // Code 2 is kPercent, so the 50 beside it is a percentage; the other codes have small
    // arguments or 0.
    BtlAiSituation situation;
    u8 code, argument;
} kNoticed[] = {{kTargetStrikes, 25, 0},      {kTechniqueComes, 28, 0}, {kAttackComes, 29, 0}, {kMayVanish, 30, 0},
                {kMayCounter, 32, 0},         {kTargetBeam, 2, 50},     {kTargetKind3, 2, 50}, {kTargetKind0, 2, 50},
                {kTargetChargesSmash, 2, 50}, {kMayRecover, 20, 2},     {kMayGetUp, 115, 0},   {kMayRecoverAir, 116, 0},
                {kMayRecoverToTarget, 116, 0}};

// Commands that the game itself carries out, with the arguments that they know.
constexpr struct {
    u8 command;
    i32 least, most;
} kOwn[] = {{kCharges, 0, 3}, {3, 0, 2}, {7, 0, 24}, {25, 0, 0}, {26, 0, 0}, {54, 0, 0}, {61, 0, 0}};
// Both ends are included, which makes 73 commands.
constexpr u8 kFirstPlanned = 8, kLastPlanned = 80;

// Nothing checks kRules when a rule is added. The fullest lists have 14 situations with 8 choices
// and a fallback each, which is 126 rules; whoever adds situations or choices has to stay within
// 160.
constexpr i32 kSteps = 8, kRules = 160;

// Takes its full size in the data however few rules it has; head.count tells how many are in use.
struct RuleList {
    BtlAiRuleList head;
    BtlAiRule rules[kRules];
};

// The data in one piece; what a theme leaves out is a command without steps, or a rule that never holds.
struct ComputerPlay {
    // The members lie as in the sample's data: drawComputers finds the sample's command table
    // right behind its head, and writes this whole struct with one put.
    BtlAiData head;
    BtlAiCmdTable commands;
    // Each command owns eight places, whether it uses them or not, so its first step is at 8 times
    // its number.
    BtlAiStepRec steps[BtlAiCmdTable::kCommands][kSteps];
    RuleList lists[BtlAiData::kLists];
    BtlAiTypeParam types[BtlAiData::kTypes];
};

// Works on the classes copied from the sample: motions outside the two ranges and the three dashes
// keep what they had.
void drawMotions(ThemeDraw &d, BtlAiCmdTable *commands)
{
    constexpr i32 kFirstHit = 156, kLastHit = 210, kFirstTechnique = 261, kLastTechnique = 362;
    constexpr i32 kFastDashStarts = 24, kFastDash = 25, kStepsIn = 27;

    for (i32 motion = kFirstHit; motion <= kLastHit; motion++)
        d.set(&commands->motionClass[motion], d.between(1, 7));
    for (i32 motion = kFirstTechnique; motion <= kLastTechnique; motion++)
        d.set(&commands->motionClass[motion], d.between(22, 25));
    for (const i32 motion : {kFastDashStarts, kFastDash})
        d.set(&commands->motionClass[motion], kClassFastDash);
    d.set(&commands->motionClass[kStepsIn], kClassDash);
    // A second pass for the flags: about one technique in ten draws some, the others get 0.
    for (i32 motion = kFirstTechnique; motion <= kLastTechnique; motion++)
        d.set(&commands->motionFlags[motion],
              d.chance(10) ? d.flags(BtlAiCmdTable::kNoReactions | BtlAiCmdTable::kPassing) : 0);
}

u32 drawButtons(ThemeDraw &d)
{
    // Bits 0 to 13, of which the highest is kPadChange.
    constexpr u32 kButtons = 0x3FFF;
    // Each draw picks from what the one inside it has left, so that few buttons are down at once.
    return d.flags(d.flags(d.flags(kButtons)));
}

// What a step waits for must be able to come from what it presses. A charge, for one, needs its button alone.
BtlAiStepRec drawStep(ThemeDraw &d, Test test, i8 stage)
{
    constexpr i16 kNoClass = -1;
    constexpr i16 kClasses[] = {kClassDash,      12,          kClassRush, kClassAirRush,
                                kClassSmash,     16,          17,         kClassKiBlast,
                                kClassTechnique, kClassGuard, kClassClash};
    constexpr u32 kActing[] = {kPadGuard, kPadDash, kPadBlast, kPadRush};
    constexpr u32 kDirections[] = {0, kPadForward, kPadBackward, kPadToLeft, kPadToRight};

    switch (test) {
    case kCharged:
    case kBlockedOrCharged:
    case kBlockedAndCharged:
        // A charge may lean in one of four directions or in none, but presses nothing else.
        return {test, stage, {}, 0, kNoClass, kPadRush | d.any(kDirections), 0, 0};
    case kChargesKi:
        return {test, stage, {}, 0, kNoClass, kPadCharge, 0, 0};
    case kFacesTarget:
        return {test, stage, {}, 0, kNoClass, kPadForward, kPadDash, 0};
    case kWithoutShots: // whoever goes on firing never is
        return {test, stage, {}, 0, kClassDash, kPadForward, kPadDash, 0};
    default:
        break;
    }
    // Random buttons can come out empty, so one of the four acting ones is added to the second
    // set.
    BtlAiStepRec step{test,          stage, {}, 0, d.any(kClasses), drawButtons(d), drawButtons(d) | d.any(kActing),
                      drawButtons(d)};
    constexpr u16 kLatches = 3; // the others only choose the next member
    if (d.chance(3))
        step.padType = kLatches;
    return step;
}

// Writes a command's steps and then the table entries that lead to them. A second call for the
// same number replaces the first; steps past the new count may stay behind, but stepCount leaves
// them out.
void drawCommand(ThemeDraw &d, ComputerPlay *play, u8 command, const Plan &plan)
{
    constexpr u32 kFlags = BtlAiCmdTable::kEndsWhenHit | BtlAiCmdTable::kWaitsUntilFree | BtlAiCmdTable::kSeen |
                           BtlAiCmdTable::kEndsInClash | BtlAiCmdTable::kEndsAtTechnique;

    BtlAiCmdTable &table = play->commands;
    // At most what the plan leaves free: after 3 steps up to 5 more, after 8 none.
    const i32 more = d.chance(50) ? d.between(0, kSteps - plan.steps) : 0; // in a second stage
    for (i32 i = 0; i < plan.steps; i++)
        play->steps[command][i] = drawStep(d, plan.test, 0);
    // These wait for a class whatever the first stage tests, since the plan speaks for stage 0
    // alone.
    for (i32 i = plan.steps; i < plan.steps + more; i++)
        play->steps[command][i] = drawStep(d, kReachesClass, 1);
    table.firstStep[command] = static_cast<u16>(kSteps * command);
    table.picker[command] = plan.picker;
    table.timeLimit[command] = static_cast<i8>(d.between(1, 5));
    d.set(&table.flags[command], d.flags(kFlags));
    d.set(&table.stepCount[command], plan.steps + more);
}

// What the game's pickers choose: for each choice a step with the buttons that it needs.
constexpr u32 kPadChange = 1 << 13, kPadSwitch = kPadCharge | 1 << 10; // the second only works with the first
// The choice is the step's place within the command, so it must stay below the steps of the
// command's plan: kTransforms has four, for the choices 0 to 3.
constexpr struct {
    u8 command, choice;
    Test test;
    u32 held, mashed;
} kChosenSteps[] = {
    {kFuses, 0, kReachesClass, kPadChange | kPadToLeft, 0},
    {kFuses, 1, kReachesClass, kPadChange | kPadForward, 0},
    {kFuses, 2, kReachesClass, kPadChange | kPadToRight, 0},
    {kTransforms, 0, kReachesClass, kPadToLeft, kPadChange},
    {kTransforms, 1, kReachesClass, kPadForward, kPadChange},
    {kTransforms, 2, kReachesClass, kPadToRight, kPadChange},
    {kTransforms, 3, kReachesClass, kPadBackward, kPadChange},
    {kAnswersPrompt, 0, kOneFrame, 0, kPadForward},
    {kAnswersPrompt, 1, kOneFrame, 0, kPadBackward},
    {kAnswersPrompt, 2, kOneFrame, 0, kPadToLeft},
    {kAnswersPrompt, 3, kOneFrame, 0, kPadToRight},
    {kAnswersPrompt, 4, kOneFrame, 0, kPadBlast},
    {kUsesSkill, 0, kBeginsSkill, kPadCharge, kPadGuard},
    {kUsesSkill, 1, kBeginsSkill, kPadCharge | kPadForward, kPadGuard},
    {kFiresTechnique, 0, kFires, kPadCharge, kPadBlast},
    {kFiresTechnique, 1, kFires, kPadCharge | kPadForward, kPadBlast},
    {kFiresUltimate, 0, kReachesClass, kPadCharge | kPadBackward, kPadBlast},
};

// Has to run after drawCommand, which fills the same places with random steps. Steps without a row
// in kChosenSteps stay as drawn, such as the fourth one of kFuses.
void setChoices(ComputerPlay *play)
{
    constexpr u16 kNextMember = 2;
    constexpr i16 kNoClass = -1;

    for (const auto &[command, choice, test, held, mashed] : kChosenSteps)
        play->steps[command][choice] = {test, 0, {}, 0, kClassTechnique, held, mashed, 0};
    // Two stages in a row: the first presses nothing, the second holds kPadSwitch and mashes
    // kPadChange. The plan of kSwitches has a single step, so the count must be raised to 2 here.
    play->steps[kSwitches][0] = {kHasSwitched, 0, {}, kNextMember, kNoClass, 0, 0, 0};
    play->steps[kSwitches][1] = {kOneFrame, 1, {}, 0, kNoClass, kPadSwitch, kPadChange, 0};
    play->commands.stepCount[kSwitches] = 2;
    play->commands.timeLimit[kFuses] = 1; // he may choose a fusion without a partner, and then another one
}

// Conditions that any rule may have, by their codes, and the highest argument that means something.
constexpr struct {
    u8 code, most;
} kConditions[] = {{1, 0},  {2, 100}, {4, 29}, {5, 29}, {6, 1},  {7, 200}, {8, 5},  {9, 1},  {10, 1}, {11, 1},
                   {12, 1}, {13, 1},  {14, 1}, {15, 1}, {16, 1}, {18, 1},  {20, 3}, {21, 1}, {22, 1}, {23, 0},
                   {24, 1}, {25, 0},  {26, 0}, {27, 1}, {28, 0}, {29, 0},  {30, 0}, {31, 0}, {32, 0}, {34, 0}};
constexpr u8 kAlways = 1, kPercent = 2, kIsIdle = 3, kIsPoweredUp = 9, kChoseUltimate = 13, kIsArtificial = 16;

// Choices share a roll: each has a condition, whose code is so much higher.
constexpr u8 kFirstBasicCode = 35, kBasicChoices = 5, kFirstCode = 40;
// Codes 92 to 100 lead to a skill and 101 to 114 to a technique or an ultimate; drawCommands parts
// them at kFirstTechniqueCode.
constexpr u8 kFirstSkillCode = 92, kFirstTechniqueCode = 101, kLastTechniqueCode = 114;

// Arguments are stored with kZero added, and the sum has to fit into a byte. Writing
// commandArguments without this would put them off by kZero.
void setCommand(BtlAiRule *rule, i32 place, u8 command, i32 argument)
{
    rule->commands[place] = command;
    rule->commandArguments[place] = static_cast<u8>(BtlAiRule::kZero + argument);
}

// Finds the plan by the same modulo as drawComputers and takes the argument from that plan's
// range. Replaces what stood in this place of the rule.
void drawPlanned(ThemeDraw &d, BtlAiRule *rule, i32 place)
{
    const auto command = static_cast<u8>(d.between(kFirstPlanned, kLastPlanned));
    const Plan &plan = kPlans[command % std::size(kPlans)];
    setCommand(rule, place, command, d.between(plan.least, plan.most));
}

// Has to come after the conditions are drawn: for skills and techniques it replaces the second and
// the third.
void drawCommands(ThemeDraw &d, u8 code, BtlAiRule *rule)
{
    if (kFirstSkillCode <= code && code <= kLastTechniqueCode) {
        // A technique code becomes an ultimate in three of ten draws and then also demands
        // kChoseUltimate with argument 1. For a skill code there is no roll at all.
        const bool isSkill = code < kFirstTechniqueCode, isUltimate = !isSkill && d.chance(30);
        rule->conditions[1] = isUltimate ? kChoseUltimate : BtlAiRule::kNone;
        rule->arguments[1] = 1;
        rule->conditions[2] = BtlAiRule::kNone;
        return setCommand(rule, 0, isSkill ? kUsesSkill : isUltimate ? kFiresUltimate : kFiresTechnique, 0);
    }
    // The first place is filled without a roll. The loop stops at the first roll that fails, so
    // the commands have no gaps between them and the rest stay kNone from drawRule.
    for (i32 place = 0; place < BtlAiRule::kCommands && (place == 0 || d.chance(40)); place++) {
        const auto &own = d.any(kOwn);
        if (d.chance(30))
            setCommand(rule, place, own.command, d.between(own.least, own.most));
        else
            drawPlanned(d, rule, place);
    }
}

// The caller chooses the first condition. Each further one needs another roll of 25, so a second
// comes in a quarter of the draws and a third in about one of sixteen. The commands come last, as
// they may replace conditions.
BtlAiRule drawRule(ThemeDraw &d, BtlAiSituation situation, u8 code, u8 argument = 0)
{
    BtlAiRule rule{};
    rule.situation = situation;
    std::ranges::fill(rule.conditions, BtlAiRule::kNone);
    std::ranges::fill(rule.commands, BtlAiRule::kNone);
    rule.conditions[0] = code;
    rule.arguments[0] = argument;
    for (i32 i = 1; i < BtlAiRule::kConditions && d.chance(25); i++) {
        const auto &condition = d.any(kConditions);
        rule.conditions[i] = condition.code;
        rule.arguments[i] = static_cast<u8>(d.between(0, condition.most));
    }
    drawCommands(d, code, &rule);
    return rule;
}

// The count grows even when d.set leaves the rule out; its zeroed place then stays in the list as
// a rule that never holds.
void add(ThemeDraw &d, RuleList *list, const BtlAiRule &rule)
{
    d.set(&list->rules[list->head.count++], rule);
}

// Which of the next lists comes.
void drawColumns(ThemeDraw &d, RuleList *list)
{
    constexpr i32 kColumns = 5;

    // A column rule does one thing, so the second condition and the second command that drawRule
    // may have drawn are taken out again.
    const auto addColumn = [&](BtlAiSituation situation, u8 code) {
        BtlAiRule rule = drawRule(d, situation, code);
        rule.conditions[1] = rule.commands[1] = BtlAiRule::kNone;
        setCommand(&rule, 0, BtlAiRule::kSetsColumn, d.between(0, kColumns - 1));
        add(d, list, rule);
    };
    // Codes 35 to 39 for each of the 14 situations, then one rule for the whole fight: 71 in all.
    for (const BtlAiSituation situation : kSituations) {
        for (u8 choice = 0; choice < kBasicChoices; choice++)
            addColumn(situation, kFirstBasicCode + choice);
    }
    addColumn(kInFight, kAlways);
}

// For each of the situations its choices, and something that he does without them.
void drawList(ThemeDraw &d, RuleList *list, std::span<const BtlAiSituation> situations, i32 choices)
{
    // The row rises once per situation, not per rule. With 8 choices a situation adds nine rules,
    // of which the last goes by a percentage instead of a choice.
    for (i32 row = 0; const BtlAiSituation situation : situations) {
        for (i32 i = 0; i < choices; i++)
            add(d, list, drawRule(d, situation, kFirstCode + getComputerChoice(row, i)));
        BtlAiRule rule = drawRule(d, situation, kPercent, static_cast<u8>(d.between(5, 100)));
        rule.conditions[1] = BtlAiRule::kNone; // or he might stand there for ever
        // Replaces the first command, which drawRule may have taken from those in kOwn; later
        // commands stay as drawn.
        drawPlanned(d, &rule, 0);
        add(d, list, rule);
        row++;
    }
}

// Adds to a list that drawList has begun: 13 rules for what is noticed, then 16 for the answers
// that have a situation.
void drawAnswers(ThemeDraw &d, RuleList *list)
{
    for (const auto &[situation, code, argument] : kNoticed)
        add(d, list, drawRule(d, situation, code, argument));
    for (const Answer &answer : kAnswers) {
        if (answer.situation == kNone)
            continue;
        BtlAiRule rule = drawRule(d, answer.situation, answer.isKnown ? kAlways : kIsIdle);
        rule.commands[1] = BtlAiRule::kNone;
        // The lowest argument serves for every answer. For the two clashes it is also the highest:
        // 1 for blows and 2 for beams.
        setCommand(&rule, 0, answer.command, answer.plan.least);
        add(d, list, rule);
    }
}

// Techniques need ki, which some can't gather.
void drawCharges(ThemeDraw &d, RuleList *list)
{
    for (const BtlAiSituation situation : {kKiLow, kKiMiddle, kKiHigh}) {
        BtlAiRule rule = drawRule(d, situation, kPercent, static_cast<u8>(d.between(10, 80)));
        // Needs room for four conditions: the percentage stays in place 0, and these go to places
        // 1 to 3.
        std::ranges::copy(std::to_array<u8>({kIsPoweredUp, kIsArtificial, BtlAiRule::kNone}), rule.conditions + 1);
        // drawRule may have left arguments for other conditions here, so both must be set again.
        rule.arguments[1] = rule.arguments[2] = 0;
        rule.commands[1] = BtlAiRule::kNone;
        setCommand(&rule, 0, kCharges, d.between(0, 3));
        add(d, list, rule);
    }
}

// The choices of a row have 100 percent together, or less.
template <i32 size>
void drawRates(ThemeDraw &d, i8 (&rates)[2][size], i32 first, i32 count, i32 most)
{
    // Both levels get the same ranges but draws of their own.
    for (auto &level : rates) {
        for (i32 i = first; i < first + count; i++)
            d.set(&level[i], d.between(0, most));
    }
}

void drawType(ThemeDraw &d, BtlAiTypeParam *type)
{
    // Eight choices of at most 12 make 96, which keeps a row within 100.
    constexpr i32 kRow = 12, kWhole = 100;
    using Type = BtlAiTypeParam;

    // Each count is the distance to the start of the next group, so the ranges follow when a group
    // grows.
    drawRates(d, type->rates, Type::kBasic, Type::kActs - Type::kBasic, kRow);
    drawRates(d, type->rates, Type::kActs, Type::kBranches - Type::kActs, kWhole);
    drawRates(d, type->rates, Type::kBranches, Type::kAgainstRush - Type::kBranches, kRow);
    drawRates(d, type->rates, Type::kAgainstRush, Type::kLowKi - Type::kAgainstRush, kWhole);
    drawRates(d, type->rates, Type::kLowKi, 2, 10); // in tenths
    drawRates(d, type->rates, Type::kMisc, Type::kSize - Type::kMisc, kWhole);
}

void drawFighter(ThemeDraw &d, BtlAiFighterParam *fighter)
{
    constexpr i32 kRow = 12, kWhole = 100;
    using Type = BtlAiFighterParam;

    // Entry 0 has a small range of its own; the percentages start at kRates.
    for (auto &rates : fighter->rates)
        d.set(&rates[0], d.between(0, 3));
    drawRates(d, fighter->rates, Type::kRates, Type::kRushOptions - Type::kRates, kWhole);
    drawRates(d, fighter->rates, Type::kRushOptions, Type::kBlasts - Type::kRushOptions, kRow);
    drawRates(d, fighter->rates, Type::kBlasts, Type::kSize - Type::kBlasts, kWhole);
}

void drawRules(ThemeDraw &d, RuleList *lists)
{
    // Lists 1 and 2 get 14 * 9 = 126 rules, 3 and 6 get 14 * 5 = 70. Those with 0 here are filled
    // by the calls around the loop.
    constexpr i32 kChoices[BtlAiData::kLists] = {0, 8, 8, 4, 0, 0, 4, 0}; // of lists for situations
    constexpr i32 kWhenIdle = 4, kWhenAnswering = 5, kAnswers = 7, kAnswerChoices = 8;

    drawColumns(d, &lists[0]);
    for (i32 list = 0; list < BtlAiData::kLists; list++) {
        if (kChoices[list])
            drawList(d, &lists[list], kSituations, kChoices[list]);
    }
    // Four situations with nine rules each make 36; list 7 gets the 29 of drawAnswers on top.
    for (const i32 list : {kWhenAnswering, kAnswers})
        drawList(d, &lists[list], kAnswered, kAnswerChoices);
    drawCharges(d, &lists[kWhenIdle]);
    drawAnswers(d, &lists[kAnswers]);
}

// Builds new play data, puts it at the end of the battle pack and turns the pack's entry to it,
// then changes percentages and types in place. The sample's classes must be read while the entry
// still leads to the old data.
void drawComputers(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kBattlePack = 2, kEntry = 4, kCharacterPacks = 4150, kParameters = 2;
    constexpr i32 kRosterPack = 4, kCharacterTable = 1, kCharacters = 250;

    // make_unique zeroes the memory, on which add relies for its counts and drawMotions for the
    // flags.
    auto play = std::make_unique<ComputerPlay>();
    // The steps count as part of the command table.
    play->head.commandsSize = sizeof play->commands + sizeof play->steps;
    std::ranges::fill(play->head.listSizes, i32{sizeof(RuleList)});
    std::ranges::fill(play->head.typeSizes, i32{sizeof(BtlAiTypeParam)});
    const auto *sample = reinterpret_cast<const BtlAiCmdTable *>(disc.record<BtlAiData>(kBattlePack, kEntry) + 1);
    std::ranges::copy(sample->motionClass, play->commands.motionClass);
    drawMotions(d, &play->commands);
    // These come first: 67, 71 and 80 are in kAnswers too and get their final steps from the next
    // loop.
    for (u8 command = kFirstPlanned; command <= kLastPlanned; command++)
        drawCommand(d, play.get(), command, kPlans[command % std::size(kPlans)]);
    for (const Answer &answer : kAnswers)
        drawCommand(d, play.get(), answer.command, answer.plan);
    setChoices(play.get());
    drawRules(d, play->lists);
    for (BtlAiTypeParam &type : play->types)
        drawType(d, &type);
    Bytes &pack = disc.file(kBattlePack);
    // The place is the size after aligning and before put, which moves the end.
    const u32 place = pack.align(16).size();
    // The pack begins with a table of u32 offsets, so entry 4 is at byte 16. The old data stays in
    // the pack, but this entry no longer leads to it.
    pack.put(*play).set(sizeof(u32) * kEntry, place);

    for (const Fighter &fighter : sampleFighters()) {
        auto *parameters = disc.record<BtlParamPack>(kCharacterPacks + fighter.character, kParameters);
        drawFighter(d, reinterpret_cast<BtlAiFighterParam *>(parameters->computer));
    }
    auto *characters = disc.record<ChrTblEntry>(kRosterPack, kCharacterTable);
    // Types run from 0 to kTypes - 1, as in play->types, so that each number has its entry.
    for (i32 i = 0; i < kCharacters; i++)
        d.set(&characters[i].aiType, d.between(0, BtlAiData::kTypes - 1));
}

const DiscTheme computers("computers", drawComputers);

} // namespace
