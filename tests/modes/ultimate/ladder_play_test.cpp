// The ultimate modes from their menus to what is saved. The player confirms whatever comes, and wins every battle.
#include "battle/setup.h"
#include "main/progress.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/screens.h"
#include "sys/heap.h"
#include "tests/modes/ultimate/played_modes.h"

namespace {

// On the ladder, only going up leads into a battle.
PadTape confirmAndGoUp()
{
    PadTape pads;
    // The 60 plain confirmations come first and get through menus and talks; 1000 pairs of up and
    // cross follow, because on the ladder a cross alone leaves the player on his own place.
    for (i32 i = 0; i < 60; i++)
        pads.press(kPadCross).wait(20);
    for (i32 i = 0; i < 1000; i++)
        pads.press(kPadUp).wait(12).press(kPadCross).wait(12);
    return pads;
}

class UltimatePlay : public PlayedModes {
protected:
    // The finished tape goes to the base class, which writes it to disk before the game starts.
    UltimatePlay() : PlayedModes(confirmAndGoUp()) {}

    // Stands in for the fight: called between two calls of Ub_Main, so that the second one finds a
    // battle won with full health.
    static void winBattle() { endBattle(BattleResult::kSide0Won, 100.0_r); }
};

TEST_F(UltimatePlay, ThePlayerClimbsTheLadder)
{
    constexpr i32 kMenu = 13, kLadderResult = 27;
    gProgress->step = kMenu;
    gProgress->subMenu = kUbEntryDiscFusion;
    // Both are read before Ub_Main runs, since the win is expected to change them.
    const i32 place = gSaveData->ubRank, money = gSaveData->money;
    ASSERT_EQ(Ub_Main(), 1);
    ASSERT_EQ(gProgress->step, kLadderResult);
    // The place fought for is kept in the progress. The saved rank is compared only after the win
    // has been taken in by the next Ub_Main.
    EXPECT_EQ(gProgress->ub.place, place - 1);
    EXPECT_EQ(Battle_GetMode(), kModeRanking);

    winBattle();
    ASSERT_EQ(Ub_Main(), 1) << "the next battle";
    EXPECT_EQ(gSaveData->ubRank, place - 1);
    EXPECT_GT(gSaveData->money, money);
}

TEST_F(UltimatePlay, ACourseIsSaved)
{
    constexpr i32 kCourses = 28, kCourseResult = 30;
    gProgress->step = kCourses;
    // The position is no index into the records: with 1 here, the result is expected in
    // courses[0].
    gProgress->subMenuPosition = 1;
    ASSERT_EQ(Ub_Main(), 1);
    ASSERT_EQ(gProgress->step, kCourseResult);
    EXPECT_EQ(Battle_GetMode(), kModePool);
    EXPECT_EQ(BattleSide_GetMemberCount(0), 1);

    winBattle();
    ASSERT_EQ(Ub_Main(), 1);
    const CourseRecord &course = gSaveData->courses[0];
    EXPECT_EQ(course.cleared, 1);
    EXPECT_GT(course.bestScore, 0);
    EXPECT_EQ(course.best[0], 1) << "the rank";
}

TEST_F(UltimatePlay, NothingStaysInMemoryWhenABattleBegins)
{
    constexpr struct {
        i32 select, result;
    } kModes[] = {{14, 16}, {17, 19}, {28, 30}};
    // Measured before the first mode, so that anything a later mode or round leaves on the heap
    // shows up as well.
    const i32 free = Heap_GetFreeSize();
    for (const auto &[select, result] : kModes) {
        gProgress->step = select;
        // The first round goes from the selection to a battle. The second starts at the result
        // step, so it also passes the result screen before the next battle.
        for (i32 battle = 0; battle < 2; battle++) {
            ASSERT_EQ(Ub_Main(), 1) << select;
            EXPECT_EQ(gProgress->step, result);
            EXPECT_EQ(Heap_GetFreeSize(), free) << select << ", battle " << battle;
            winBattle();
        }
    }
    EXPECT_EQ(gSaveData->missions[0].cleared, 1);
    EXPECT_GT(gSaveData->survivalBest[0].bestScore, 0);
}

} // namespace
