// What the computer makes of the disc's rules.
#include "actions/ids.h"
#include "ai/commands/sequence.h"
#include "ai/pad.h"
#include "ai/rules/columns.h"
#include "ai/rules/conditions.h"
#include "ai/rules/rates.h"
#include "ai/rules/thinking.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/hits/responses.h"
#include "sys/random.h"
#include "tests/ai/computer_player.h"
#include "tests/disc/computer_play.h"

#include <numeric>

namespace {

using enum BtlAiSituation;

TEST_F(ComputerPlayer, ComesNearerAndStrikes)
{
    constexpr i32 kDashMotion = 24, kRushMotion = 55;

    // The choice is left to chance, so the stack is emptied and he thinks again until he picks the
    // approach.
    for (i32 i = 0; i < 200 && side->seq.top() != kCommandApproach; i++) {
        side->seq.depth = 0;
        think();
    }
    EXPECT_EQ(buttons(), button(kButtonCharge) | button(kButtonDash)); // at the target
    // No action runs here, so the test sets the motion that the command waits for.
    fighter->animation = kDashMotion;
    think();
    think();
    EXPECT_EQ(buttons(), 0u) << "on its way";

    fighter->animation = 0;
    stand(10);
    u32 pressed = 0;
    for (i32 i = 0; i < 200 && side->seq.top() != kCommandCombo; i++)
        think();
    // Mashing presses every other frame, so the buttons of two frames are put together.
    for (i32 i = 0; i < 2; i++, think())
        pressed |= buttons();
    EXPECT_EQ(pressed, kPadRush);
    fighter->animation = kRushMotion;
    think();
    think();
    EXPECT_EQ(side->seq.phase, BtlAiSeqState::kRun);
    EXPECT_EQ(side->atk.mashed, kPadRush);
}

TEST_F(ComputerPlayer, FiresOneKiBlastAfterTheOther)
{
    constexpr i32 kKiBlastMotion = 113, kBlasts = 8;

    // Whatever number is in the air, the rate for another one is 100, which takes chance out of
    // the count.
    for (auto &rates : reinterpret_cast<BtlAiFighterParam *>(parameters[0].computer)->rates)
        for (i32 flying = 0; flying < kBlasts; flying++)
            rates[BtlAiFighterParam::kBlasts + 2 * flying] = 100;
    BtlColl_AddActionBit(fighter, kActionKiBlast); // he may
    think();
    BtlAiSeq_Replace(side, kCommandBlasts);
    // Runs the command without thinking, so no other choice can come between.
    const auto countPresses = [this](i32 frames) {
        i32 presses = 0;
        for (i32 i = 0; i < frames; i++) {
            BtlAi_RunSeq(side);
            presses += buttons() == button(kButtonBlast);
        }
        return presses;
    };
    // Four frames hold two presses, one every other frame. Ten would hold five, and the check
    // below allows for one lost on the change of motion.
    EXPECT_EQ(countPresses(4), 2) << "for the first one";
    fighter->animation = kKiBlastMotion;
    EXPECT_GE(countPresses(10), 4) << "for those that follow";
}

// It goes on until its button is pressed anew.
TEST_F(ComputerPlayer, StopsAFastDashBeforeTheNextCommand)
{
    constexpr i32 kDashMotion = 25, kGuard = 20;

    gBtlAi->data->commands->motionClass[kDashMotion] = kClassFastDash;
    fighter->animation = kDashMotion;
    BtlAiSeq_Replace(side, kGuard);
    // The button has to come up for a frame, or the second press would be no new one for the dash.
    for (const u32 pressed : {button(kButtonDash), 0u, button(kButtonDash)}) {
        BtlAi_RunSeq(side);
        EXPECT_EQ(buttons(), pressed);
    }
}

TEST_F(ComputerPlayer, BeginnersWaitMoreOftenThanMasters)
{
    const auto countAttacks = [this](i32 level) {
        BtlAiMgr_SetLevel(0, level);
        i32 attacks = 0;
        stand(10);
        for (i32 frame = 0; frame < 3000; frame++) {
            think();
            if (side->seq.top() != kCommandCombo)
                continue;
            // Emptying the stack makes him choose again. Otherwise a combo that goes on would be
            // counted in each of its frames.
            attacks++;
            side->seq.depth = 0;
        }
        return attacks;
    };
    const i32 beginner = countAttacks(0), average = countAttacks(13), master = countAttacks(29);
    EXPECT_GE(beginner, 7) << "he seems to sleep";
    // Seven attacks of a beginner ask for at least 15 at the middle level and 31 from a master.
    EXPECT_LT(2 * beginner, average);
    EXPECT_LT(2 * average, master);
}

TEST_F(ComputerPlayer, ANegativeLevelOnlyAnswers)
{
    BtlAiMgr_SetLevel(0, -1);
    for (i32 i = 0; i < 100; i++) {
        think();
        ASSERT_EQ(side->seq.depth, 0);
    }
}

TEST_F(ComputerPlayer, DamagedRulesLeaveFightersWithoutComputer)
{
    const Bytes good = writeComputerPlay();
    Bytes longList = good, manyRules = good, hugeType = good;
    // This size is 15 short of the largest i32, so adding it to the others would overflow. A check
    // of the sum alone could be fooled by that.
    longList.set(4 + 7 * 4, i32{0x7FFFFFF0});
    hugeType.set(36, i32{100000});
    const i32 commandsSize = reinterpret_cast<const BtlAiData *>(good.data())->commandsSize;
    // The first list comes right after the commands and begins with its number of rules, which is
    // now far more than the block holds.
    manyRules.set(sizeof(BtlAiData) + static_cast<u32>(commandsSize), i16{30000});
    for (const Bytes &bad : {Bytes(), Bytes(good).cut(1000), longList, manyRules, hugeType}) {
        bind(bad);
        EXPECT_FALSE(gBtlAi->data);
        EXPECT_FALSE(side->param);
    }
    // A refused block must not spoil the next one.
    bind(good);
    EXPECT_TRUE(side->param);
}

TEST_F(ComputerPlayer, PlaysWithoutAListThatTheDiscLacks)
{
    constexpr i32 kWhenIdle = 4;
    const Bytes good = writeComputerPlay();
    const auto *head = reinterpret_cast<const BtlAiData *>(good.data());
    const u32 size = static_cast<u32>(head->listSizes[kWhenIdle]);
    // The sum starts with the size of the commands, so together with the header it gives the place
    // where list 4 begins.
    const i32 before = std::accumulate(head->listSizes, head->listSizes + kWhenIdle, head->commandsSize);
    const u32 place = static_cast<u32>(sizeof *head) + static_cast<u32>(before);
    Bytes lacking = Bytes().add(good.data(), place).add(good.data() + place + size, good.size() - place - size);
    // The bytes are cut out and the size set to 0 together; with one of the two alone, the lists
    // behind it would be looked for in the wrong place.
    lacking.set(4 + 4 * kWhenIdle, i32{0});
    bind(lacking);
    ASSERT_TRUE(side->param);
    for (i32 i = 0; i < 200 && side->seq.depth == 0; i++)
        think();
    EXPECT_GT(side->seq.depth, 0);
}

TEST_F(ComputerPlayer, TypesWithoutDataPlayLikeTheFirst)
{
    // Numbers inside and outside the table, even a negative one, all end at entry 0.
    for (const i32 type : {5, 31, 32, 1000, -1}) {
        BtlAiMgr_SetType(0, type);
        EXPECT_EQ(BtlAi_GetTypeParam(side), gBtlAi->data->types[0].get());
    }
}

// Numbers on the disc that lead nowhere.
TEST_F(ComputerPlayer, UnknownNumbersEndWhatTheyStandFor)
{
    BtlAiRule rule{};
    BtlAiRuleList list = {1, {}, &rule};
    // Rewrites the one rule of the list and puts stack and column back, so whatever changes comes
    // from this call.
    const auto evaluate = [&](std::initializer_list<u8> conditions, u8 command, u8 argument) {
        side->seq.depth = 0;
        side->think.column = 3;
        std::ranges::fill(rule.conditions, BtlAiRule::kNone);
        std::ranges::copy(conditions, rule.conditions);
        std::ranges::fill(rule.commands, BtlAiRule::kNone);
        rule.situation = kInFight;
        rule.commands[0] = command;
        rule.commandArguments[0] = argument;
        AiThink_EvalRules(side, &list);
    };
    think();
    // The code itself is found here, but the table sends it on to a condition that doesn't exist.
    gAiConditionOfCode[40] = 118;
    for (const u8 code : {40, 128, 200, 254, 255}) {
        evaluate({code}, 20, 127);
        EXPECT_EQ(side->seq.depth, 0) << "condition " << i32{code};
    }
    evaluate({1}, BtlAiRule::kSetsColumn, 127 + 6);
    // The argument stands for 6, which is no column, so the 3 from before remains.
    EXPECT_EQ(side->think.column, 3);
    evaluate({1}, 130, 127);
    EXPECT_EQ(side->seq.depth, 0);

    constexpr i32 kCommand = 20;
    BtlAiCmdTable *commands = gBtlAi->data->commands;
    // Now the command is known and gets chosen, but its picker is not. It must end at its first
    // run instead of staying on the stack.
    commands->picker[kCommand] = 16;
    evaluate({1}, kCommand, 127 + 20);
    BtlAi_RunSeq(side);
    EXPECT_EQ(side->seq.phase, BtlAiSeqState::kEnd);
    // The picker is put back, so the unknown test of the step is the one thing left to end the
    // command.
    commands->picker[kCommand] = 0;
    const_cast<BtlAiStepRec *>(BtlAi_GetStep(kCommand, 0))->test = 24;
    evaluate({1}, kCommand, 127 + 20);
    BtlAi_RunSeq(side);
    EXPECT_EQ(side->seq.phase, BtlAiSeqState::kEnd);
}

// Rules for one situation split a single roll by their weights.
TEST_F(ComputerPlayer, WeightsShareOneRoll)
{
    constexpr i32 kGroup = 0, kTries = 2000; // the group of kFreeClose
    constexpr u8 kFirstCode = 50;            // what no fighter lacks
    constexpr i32 kShares[] = {50, 20, 10};

    stand(10);
    think();
    auto *type = const_cast<BtlAiTypeParam *>(BtlAi_GetTypeParam(side));
    BtlAiRule rules[3]{};
    for (u8 i = 0; i < 3; i++) {
        // The three codes share one condition that holds, so the weights alone decide between the
        // rules.
        gAiConditionOfCode[kFirstCode + i] = 41;
        gAiKind0Choices[kGroup][i] = static_cast<u8>(kFirstCode + i - 40);
        type->rates[0][116 + i] = type->rates[1][116 + i] = static_cast<i8>(kShares[i]);
        rules[i] = {kFreeClose, {}, {static_cast<u8>(kFirstCode + i), 255}, {}, {static_cast<u8>(20 + i), 255}, {127}};
    }
    // The totals are sums of the rates, so they have to be built after the rates are changed and
    // before the first roll.
    AiThink_BuildTotals(side);
    const BtlAiRuleList list = {3, {}, rules};
    side->seq.listId = 1;
    side->think.column = 0;
    constexpr u32 kSeed = 1;
    Rand_SeedByArray(&kSeed, 1); // without one, the first numbers aren't spread evenly
    i32 taken[3] = {};
    for (i32 i = 0; i < kTries; i++) {
        side->seq.depth = 0;
        AiThink_EvalRules(side, &list);
        ASSERT_EQ(side->seq.depth, 1) << "the weights fill the whole range";
        // The rules give commands 20 to 22, which lead back to their index.
        taken[side->seq.top() - 20]++;
    }
    // The weights add up to 80, not 100, so the shares of 2000 tries are 1250, 500 and 250, each
    // give or take 80.
    for (i32 i = 0; i < 3; i++)
        EXPECT_NEAR(taken[i], kTries * kShares[i] / 80, kTries / 25);
}

TEST_F(ComputerPlayer, RatesGrowWithTheLevel)
{
    // The rate moves evenly from level 0 to 29: 58 over 29 levels is 2 for each, so level 10 gives
    // 10 + 20. Levels below 0 count as 0.
    EXPECT_EQ(BtlAi_ScaleByLevel(0, 10, 68), 10);
    EXPECT_EQ(BtlAi_ScaleByLevel(-3, 10, 68), 10);
    EXPECT_EQ(BtlAi_ScaleByLevel(10, 10, 68), 30);
    EXPECT_EQ(BtlAi_ScaleByLevel(29, 10, 68), 68);
    EXPECT_EQ(BtlAi_ScaleByLevel(29, 68, 10), 11); // the fraction is cut towards 0
}

TEST_F(ComputerPlayer, SeesDistancesAndWhoIsBehindWhom)
{
    const Real radius = BtlCharApi_GetRadius(0);
    side->ranges[1] = 20.0_r;
    side->ranges[2] = 100.0_r;
    const struct {
        Real distance;
        BtlAiSituation range;
    } kCases[] = {{19.0_r, kClose}, {20.0_r, kMiddle}, {99.0_r, kMiddle}, {100.0_r, kFar}};
    for (const auto &[distance, range] : kCases) {
        // Both radii are added because the ranges count from body to body, not from centre to
        // centre. A limit belongs to the range beyond it: 20 is already middle and 100 far.
        stand(static_cast<float>(distance + radius + radius));
        think();
        for (const BtlAiSituation other : {kClose, kMiddle, kFar})
            EXPECT_EQ(BtlAi_Sees(side, other), other == range) << static_cast<float>(distance);
    }
    EXPECT_FALSE(BtlAiSense_IsBehindOpponent(side));
    EXPECT_FALSE(BtlAiSense_IsOpponentBehind(side));
    // Standing face to face, nobody was behind anyone. Now the opponent turns his back, while the
    // places stay the same.
    other->pose.rotation.y = 0.0_r;
    EXPECT_TRUE(BtlAiSense_IsBehindOpponent(side));
}

} // namespace
