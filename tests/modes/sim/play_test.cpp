// A run of the Sim from its menu to the record in the save. The player confirms whatever comes.
#include "main/progress.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "modes/sim/day.h"
#include "modes/ultimate/screens.h"
#include "sys/heap.h"
#include "tests/modes/ultimate/played_modes.h"

namespace {

// Presses Cross 6000 times with a wait of 12 after each. The whole tape is made beforehand,
// because the base class takes it in its constructor.
PadTape confirmAll()
{
    PadTape pads;
    for (i32 i = 0; i < 6000; i++)
        pads.press(kPadCross).wait(12);
    return pads;
}

class SimPlay : public PlayedModes {
protected:
    SimPlay() : PlayedModes(confirmAll()) {}

    // Hides the base version and fixes its second argument, so the tests name only the outcome.
    static void endBattle(u32 outcome) { PlayedModes::endBattle(outcome, 60.0_r); }
};

TEST_F(SimPlay, FromTheFirstDayToTheRecord)
{
    constexpr i32 kSim = 20, kSimResult = 23;
    gProgress->step = kSim;
    gProgress->subMenu = kUbEntrySim;
    // Taken before the run, to show that a whole run gives back the memory it used.
    const i32 free = Heap_GetFreeSize();
    ASSERT_EQ(Ub_Main(), 1);
    ASSERT_EQ(gProgress->step, kSimResult);
    EXPECT_EQ(Heap_GetFreeSize(), free);
    // A reference, so the checks after each later Ub_Main see the new values.
    const SimProgress &sim = gProgress->sim;
    // Days count from 0, so the first battle comes on the tenth day and the next one ten days
    // later.
    EXPECT_EQ(sim.simDay, 9);
    EXPECT_GT(sim.simAttack, 0);

    endBattle(BattleResult::kSide0Won);
    ASSERT_EQ(Ub_Main(), 1) << "the next ten days";
    EXPECT_EQ(sim.simDay, 19);
    EXPECT_GT(sim.simScore, 0);

    // Jumps to the end, so that this victory closes the run and enters it in the ranking.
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

    // This ends the new run that the last call began, so neither the money nor the best score may
    // change.
    endBattle(BattleResult::kSide1Won);
    ASSERT_EQ(Ub_Main(), 1);
    EXPECT_EQ(gSaveData->money, money + best.score) << "a lost battle ends the run without money";
}

} // namespace
