// How fights end, and who has won them.
#include "battle/events.h"
#include "battle/result.h"
#include "battle/sequence.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "tests/battle/played_battle.h"
#include "tests/battle/played_fight.h"

#include <functional>
#include <vector>

namespace {

constexpr i32 kHalfMinute = 5; // of the time limits

class Endings : public PlayedFight {
protected:
    // He has hardly any health left and takes a blow of the other.
    void knockOut(i32 loser)
    {
        // With one point left, any blow that lands is enough.
        gauge(loser).health = 1;
        standApart(8);
        for (i32 i = 0; i < 90 && gauge(loser).health > 0; i++) {
            // Square is down for two frames of eight, so each strike is a new press. The pad goes
            // to the player who isn't the loser.
            const Pad strikes = i % 8 < 2 ? kPadSquare : 0;
            play(1, loser ? strikes : Pad(), loser ? Pad() : strikes);
        }
    }
    // The flag is a held one: it is still set when the end of the battle is checked in a later
    // frame.
    static void leaveRing(i32 actor) { BtlChar_SetHeldFlag(fighter(actor), kFlagRingOut); }

    // From two seconds before the limit on.
    void playToEnd()
    {
        // The limit is 30 seconds, so two are left, or 60 frames. The loop allows ten more and
        // stops as soon as the fight is over.
        BtlSeq_GetClock()->seconds = 28;
        for (i32 frame = 0; frame < 70 && BtlSeq_IsFighting(); frame++)
            play(1);
    }
};

TEST_F(Endings, NameTheWinner)
{
    using Result = BattleResult;
    constexpr u32 kFirst = Result::kSide0Won, kSecond = Result::kSide1Won, kGoesOn = 0;
    // `happen` runs once the fight has begun. A result of 0 means that nobody has won and the
    // fight goes on past the 30 seconds.
    const struct {
        const char *name;
        Rules rules;
        std::function<void()> happen;
        u32 result, reason;
    } cases[] = {
        {"the second falls", {}, [&] { knockOut(1); }, kFirst, Result::kKo},
        {"the first falls", {}, [&] { knockOut(0); }, kSecond, Result::kKo},
        {"both fall in a mission",
         {.mode = kModeMission},
         [] { gauge(0).health = gauge(1).health = 0; },
         kSecond,
         Result::kKo},
        {"the first falls in training", {.mode = kModeTraining}, [&] { knockOut(0); }, kGoesOn, 0},
        {"the second falls in a story", {.mode = kModeStory}, [&] { knockOut(1); }, kGoesOn, 0},

        {"the second leaves the ring", {}, [&] { leaveRing(1); }, kFirst, Result::kRingOut},
        {"the first leaves it when the second falls",
         {},
         [&] {
             // Both reasons come in the same frame, and leaving the ring counts: the first loses
             // although the other has no health left.
             leaveRing(0);
             gauge(1).health = 0;
         },
         kSecond,
         Result::kRingOut},

        {"time is up, the first is weaker",
         {.time = kHalfMinute},
         [&] { gauge(0).health -= 10; },
         kSecond,
         Result::kTimeUp},
        {"time is up, the first team is weaker",
         {.time = kHalfMinute, .first = {kSailor, kCook}},
         [&] {
             fighter(0)->members[1].gauge.health = 4000;
             gauge(1).health = 30000;
         },
         kSecond,
         Result::kTimeUp},
        {"time is up, both are alike", {.time = kHalfMinute}, [] {}, Result::kDraw, Result::kTimeUp},
        {"time is up, the second has hit first",
         {.time = kHalfMinute},
         [] { BtlEvent_Raise(1, kEventFirstHit); },
         kSecond,
         Result::kTimeUp},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        begin(each.rules);
        each.happen();
        playToEnd();
        EXPECT_EQ(BattleResult_GetFlags(), each.result);
        EXPECT_EQ(BattleResult_GetReason(), each.reason);
        // Checks the clock in both directions. A fall or a ring-out has to end the fight before
        // the limit, while a draw, a win on time and a fight that goes on have to reach it.
        EXPECT_EQ(BtlSeq_GetClock()->seconds >= 30, !each.result || each.reason == Result::kTimeUp);
    }
}

// The next ones come until nobody is left. In survival the player recovers a little.
TEST_F(Endings, ComeWithTheLastOpponent)
{
    constexpr i32 kLeft = 7890;
    // Neighbours differ, so each change of opponent can be seen by his character.
    const std::vector<i32> opponents = {kCook, kSailor, kCook};
    const struct {
        Rules rules;
        i32 recovery;
    } cases[] = {{{.second = opponents}, 0}, {{.mode = kModePool, .pool = opponents}, 10000}};
    // The same three opponents come once as a team and once as a pool. Only the pool gives health
    // back: 7890, then 17890, then 27890 at the start of the third fight.
    for (const auto &each : cases) {
        SCOPED_TRACE(each.rules.mode);
        begin(each.rules);
        i32 health = gauge(0).health = kLeft;
        for (const i32 opponent : opponents) {
            EXPECT_TRUE(BtlSeq_IsFighting());
            EXPECT_EQ(BtlMember_GetChara(fighter(1)), opponent);
            EXPECT_EQ(gauge(1).health, gauge(1).maxHealth);
            EXPECT_EQ(gauge(0).health, health);
            knockOut(1);
            // Time for the beaten one to leave and for the next to take his place.
            play(200);
            health += each.recovery;
        }
        EXPECT_EQ(BattleResult_GetFlags(), BattleResult::kSide0Won);
        EXPECT_EQ(BattleResult_GetPtr()->knockOuts, 3);
    }
}

TEST_F(Endings, WaitWhileThePauseMenuIsOpen)
{
    begin();
    // He is moving when the menu opens, so a fight that ran on would show in his position as well
    // as in the clock.
    play(20, kPadUp);
    press(kPadStart);
    const i32 ticks = BtlSeq_GetClock()->ticks;
    const Vec4 place = fighter(0)->pose.position;
    // Both pads are held, since neither player may move anything behind the menu.
    play(100, kPadRight, kPadRight);
    EXPECT_EQ(BtlSeq_GetClock()->ticks, ticks);
    EXPECT_EQ(fighter(0)->pose.position.x, place.x);
    EXPECT_EQ(fighter(0)->pose.position.z, place.z);
    EXPECT_TRUE(BtlSeq_IsFighting());

    play(2);
    press(kPadStart, 60);
    // One tick a frame again. The few frames of opening and closing are allowed for.
    EXPECT_NEAR(BtlSeq_GetClock()->ticks, ticks + 60, 5);
}

// Nor does it take anything from the other player: online, he goes on fighting behind the menu.
TEST_F(Endings, TheButtonThatHidesTheHudDoesNotDash)
{
    constexpr i32 kPress = 12; // frames
    begin();
    standApart(100);
    press(kPadStart, 20);
    press(kPadDown, 2);
    press(kPadDown, 2);
    // The cross that picks the menu entry stays down into the fight, which has to be running again
    // before the check below means anything.
    play(2, kPadCross, kPadCross);
    ASSERT_FALSE(gBattleWork.flags & BattleWork::kPaused);
    const Vec4 place = fighter(0)->pose.position, others = fighter(1)->pose.position;
    // The same cross, still held by both. The first player, who chose with it, stays where he is,
    // while the second one dashes.
    play(kPress, kPadCross, kPadCross);
    play(30);
    EXPECT_EQ(fighter(0)->pose.position.z, place.z);
    EXPECT_NE(fighter(1)->pose.position.z, others.z);
    // After a release the button works for him again, so it was only that one press that was
    // swallowed.
    play(kPress, kPadCross);
    play(30);
    EXPECT_NE(fighter(0)->pose.position.z, place.z);
}

// Only after a free battle somebody has to choose what comes next.
TEST_F(Endings, LeadOutOfTheBattleAsTheModeSays)
{
    using Seq = BtlSeqWork;
    // `states` lists what follows the fight, each state once in its order. `isOver` is what the
    // battle returns at last; it stays 0 after a free battle, which waits for a choice.
    const struct {
        BattleMode mode;
        bool isWon;
        std::vector<i32> states;
        i32 isOver;
    } cases[] = {
        {kModeFree, true, {Seq::kFinish, Seq::kWinTalk, Seq::kOver}, 0},
        {kModeFree, false, {Seq::kFinish, Seq::kOver}, 0},
        {kModeRanking, true, {Seq::kFinish, Seq::kWinTalk, Seq::kOver}, 1},
        {kModeMission, true, {Seq::kFinish, Seq::kOver}, 1},
        {kModeDemo, true, {Seq::kOver}, 1},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.mode);
        begin({.mode = each.mode, .time = kHalfMinute});
        // Without this both are alike when time runs out: a draw, and so nobody talks as the
        // winner.
        if (each.isWon)
            gauge(1).health = 0;
        playToEnd();
        std::vector<i32> states = {BtlSeq_GetState()};
        i32 isOver = 0;
        // A free battle runs through all 900 frames, which shows that it doesn't end by itself.
        for (i32 frame = 0; frame < 900 && !isOver; frame++) {
            isOver = play(1);
            if (!isOver && BtlSeq_GetState() != states.back())
                states.push_back(BtlSeq_GetState());
        }
        EXPECT_EQ(states, each.states);
        EXPECT_EQ(isOver, each.isOver);
    }
}

TEST_F(Endings, WhoGivesUpHasLost)
{
    for (const i32 loser : {0, 1}) {
        begin({.mode = kModeTournament, .split = 1});
        // Gives the button to one player only and releases it for 30 frames, so that the menu sees
        // separate presses.
        const auto pressAs = [&](i32 player, u32 button) {
            play(2, player ? 0 : button, player ? button : 0);
            play(30);
        };
        pressAs(loser, kPadStart);
        pressAs(loser, kPadUp);
        pressAs(loser, kPadUp);
        pressAs(1 - loser, kPadCross); // isn't asked
        pressAs(loser, kPadCross);
        pressAs(loser, kPadUp);
        // Choosing the entry isn't enough. The loser has to move to the other answer and confirm
        // it, and until then the fight goes on.
        EXPECT_TRUE(BtlSeq_IsFighting());
        pressAs(loser, kPadCross);
        EXPECT_TRUE(play(60));
        end();
        EXPECT_EQ(BattleResult_GetWinnerSide(), 1 - loser);
        EXPECT_TRUE(BattleResult_HasWinner());
    }
}

class TeamEndings : public PlayedBattle {
protected:
    TeamEndings() : PlayedBattle(kModeDemo, "4") {}
};

TEST_F(TeamEndings, GoToTheHealthierTeamOrToOneFighter)
{
    constexpr u32 kFirst = BattleResult::kSide0Won, kSecond = BattleResult::kSide1Won, kNobody = BattleResult::kDraw;
    // With teams, health is added up when time is up: 40000 loses to 25000 + 20000 and is level
    // with 20000 + 20000. In a free-for-all each stands alone: the fight goes on while two are
    // left, and two equal bests at the limit make it a draw.
    const struct {
        bool isFreeForAll, isTimeUp;
        i32 healths[4]; // of the first, then of the second team
        u32 result;
        i32 winner = -1;
    } cases[] = {
        {false, false, {0, 10, 0, 0}, kFirst},
        {false, true, {0, 40000, 25000, 20000}, kSecond},
        {false, true, {0, 40000, 20000, 20000}, kNobody},
        {true, false, {0, 10, 10, 0}, 0},
        {true, false, {0, 0, 0, 10}, kSecond, 3},
        {true, true, {30000, 40000, 0, 10}, kFirst, 1},
        {true, true, {10, 40000, 40000, 0}, kNobody},
    };
    run(1);
    Battle_GetSetup()->timeLimit = kHalfMinute;
    for (const auto &each : cases) {
        SCOPED_TRACE(&each - cases);
        sTagFreeForAll = each.isFreeForAll;
        // Turns an actor into his column of `healths`, as actors needn't be numbered by team.
        // Actor numbers of winners go through it too.
        const auto placeOf = [](i32 actor) { return 2 * TagBattle_Team(actor) + TagBattle_TeamIndex(actor); };
        for (i32 actor = 0; actor < 4; actor++)
            fighter(actor)->members[0].gauge.health = each.healths[placeOf(actor)];
        // One battle serves all rows, so the result, the clock and the winner of the row before
        // are cleared by hand.
        BattleResult_Clear();
        BtlSeq_GetClock()->seconds = each.isTimeUp ? 30 : 0;
        TagBattle_SetWinningActor(-1);
        EXPECT_EQ(BtlSeq_CheckBattleEnd(), each.result != 0);
        EXPECT_EQ(BattleResult_GetFlags(), each.result);
        const i32 winner = TagBattle_WinningActor();
        EXPECT_EQ(winner < 0 ? -1 : placeOf(winner), each.winner);
    }
}

} // namespace
