// A run of the Sim from its menu to the record in the save. The player confirms whatever comes.
#include "battle/result.h"
#include "battle/setup.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "modes/sim/day.h"
#include "modes/ultimate/screens.h"
#include "sys/game_main.h"
#include "sys/heap.h"
#include "sys/progress.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

class SimPlay : public testing::Test {
protected:
    SimPlay()
    {
        PadTape pads;
        for (i32 i = 0; i < 6000; i++)
            pads.press(kPadCross).wait(12);
        setenv("KLW_GS", "none", 1);
        setenv("KLW_NOSOUND", "1", 1);
        setenv("KLW_SAVES", folder.path().c_str(), 1);
        setenv("KLW_PAD_PLAY", pads.write(folder / "pads").c_str(), 1);
        Game_Init();
    }

    static void endBattle(u32 outcome)
    {
        BattleResult_Clear();
        BattleResult_Set(outcome, BattleResult::kKo);
        BattleResult_GetPtr()->teamHealth[0] = 60.0_r;
    }

    TestFolder folder;
};

TEST_F(SimPlay, FromTheFirstDayToTheRecord)
{
    constexpr i32 kSim = 20, kSimResult = 23;
    gProgress->step = kSim;
    gProgress->subMenu = kUbEntrySim;
    const i32 free = Heap_GetFreeSize();
    ASSERT_EQ(Ub_Main(), 1);
    ASSERT_EQ(gProgress->step, kSimResult);
    EXPECT_EQ(Heap_GetFreeSize(), free);
    const SimProgress &sim = gProgress->sim;
    EXPECT_EQ(sim.simDay, 9);
    EXPECT_GT(sim.simAttack, 0);

    endBattle(BattleResult::kSide0Won);
    ASSERT_EQ(Ub_Main(), 1) << "the next ten days";
    EXPECT_EQ(sim.simDay, 19);
    EXPECT_GT(sim.simScore, 0);

    gProgress->sim.simDay = kSimLastDay;
    const i32 money = gSaveData->money;
    endBattle(BattleResult::kSide0Won);
    ASSERT_EQ(Ub_Main(), 1) << "a new run";
    const RankingEntry &best = gSaveData->ranking[0];
    EXPECT_GT(best.score, 0);
    EXPECT_EQ(best.flag, 1);
    EXPECT_EQ(best.value, gProgress->teams[0][0].fighter);
    EXPECT_EQ(gSaveData->money, money + best.score);
    EXPECT_EQ(gSaveData->simFlag, 1);

    endBattle(BattleResult::kSide1Won);
    ASSERT_EQ(Ub_Main(), 1);
    EXPECT_EQ(gSaveData->money, money + best.score) << "a lost battle ends the run without money";
}

} // namespace
