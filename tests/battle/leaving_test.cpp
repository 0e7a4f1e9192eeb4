// A battle that ends or begins anew while something loads: the player leaves it from the pause menu.
#include "battle/battle.h"
#include "battle/fighter/change.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/work.h"
#include "core/memory_map.h"
#include "main/game_main.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/tasks/job.h"
#include "tests/battle/battle_setup.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The loading is broken off after 0 to 6 runs of the jobs, so that it is met in different states.
constexpr i32 kSteps = 7;

struct Loading {
    const char *name, *fighters;
    void (*begin)();
};

// The actor is a template argument because the table below takes plain function pointers, which
// can't carry a value.
template <i32 actor>
void transform()
{
    BtlChange_RequestChara(actor, kCook, 0, 0, kCook, kCook, kCook);
    BtlChange_Update();
    BtlLoad_PollCharaRequest();
}

constexpr Loading kLoadings[] = {
    {"Fighter", "2", transform<0>},
    {"Teammate", "4", transform<2>}, // his files are loaded beside the old ones
    {"Object", "2",
     [] {
         BtlChange_RequestObject(0, kCook, 0, 0, 0);
         BtlChange_Update();
         BtlLoad_PollObjectRequest();
     }},
    {"Stage", "2", [] { BtlLoad_RequestStageChange(kMole + 1); }},
};

class BattleLeaving : public testing::TestWithParam<Loading> {
protected:
    BattleLeaving()
    {
        // Both variables have to be set before the game starts up.
        setenv("KLW_GS", "none", 1);
        setenv("KLX_TAG_ACTOR_TEST", GetParam().fighters, 1);
        Game_Init();
    }

    static void start()
    {
        Battle_ClearWork();
        setUpDuel(kModeFree);
        Battle_Init();
    }

    static void load(i32 steps)
    {
        GetParam().begin();
        // A failure here leaves only this helper. The calling test goes on, and its heap numbers
        // then say nothing about loading.
        ASSERT_EQ(Job_GetCount(), 1);
        for (i32 i = 0; i < steps; i++) {
            Job_Run();
            BtlChange_SetReady(BtlChange_GetPlayer());
        }
    }
};

TEST_P(BattleLeaving, LeavesTheHeapAsItWas)
{
    // Taken with the game started but no battle, so it is the level to which each Battle_Term has
    // to return.
    const i32 used = Heap_GetUsedSize();
    for (i32 steps = 0; steps < kSteps; steps++) {
        start();
        const i32 usedInBattle = Heap_GetUsedSize();
        load(steps);
        Battle_Restart();
        EXPECT_EQ(Heap_GetUsedSize(), usedInBattle) << "began anew after step " << steps;
        load(steps);
        Battle_Term();
        EXPECT_FALSE(File_IsBusy());
        // Stops at the first loss, since the later passes compare with the same number and would
        // all fail too.
        ASSERT_EQ(Heap_GetUsedSize(), used) << "left after step " << steps;
    }
}

// Those beside the heap.
TEST_P(BattleLeaving, UsesItsLargeBlocksAgain)
{
    const auto leaveAtEachStep = [] {
        for (i32 steps = 0; steps < kSteps; steps++) {
            start();
            load(steps);
            Battle_Term();
        }
    };
    const auto takeNewBlock = [] {
        // A size that no freed block is expected to have, so that the request takes fresh memory.
        constexpr i32 kNobodysSize = 12345;
        return static_cast<u8 *>(Port_GameBigAlloc(kNobodysSize));
    };

    // The first round may take whatever large blocks the game needs. The second has to manage with
    // those.
    leaveAtEachStep();
    const u8 *first = takeNewBlock(), *second = takeNewBlock();
    leaveAtEachStep();
    // Two fresh blocks in a row give the usual distance. Had the second round taken more memory,
    // the third block would lie farther from the second than that.
    EXPECT_EQ(takeNewBlock() - second, second - first);
}

INSTANTIATE_TEST_SUITE_P(Loads, BattleLeaving, testing::ValuesIn(kLoadings),
                         [](const auto &info) { return std::string(info.param.name); });

} // namespace
