#include "battle/battle.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/tag.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "console/console.h"
#include "menus/quit_question.h"
#include "peer/tag/client.h"
#include "stages/stage.h"
#include "sys/heap.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/battle/played_battle.h"

#include <array>
#include <vector>

namespace {

constexpr i32 kSmoking = 2, kOtherStage = 4;

class OnlineRematch : public PlayedBattle {
protected:
    OnlineRematch() : PlayedBattle(kModeDemo, "4")
    {
        sTagClient.isNetwork = true;
        sTagClient.room.seed = 7;
        TagClient_Show();
        Battle_GetSetup()->startStage = kSmoking;
    }

    // From all sources, while the battle begins.
    static std::vector<std::array<u32, 3>> draw()
    {
        constexpr i32 kFrames = 200;
        std::vector<std::array<u32, 3>> numbers;
        for (i32 i = 0; i < kFrames; i++) {
            run(1);
            numbers.push_back({static_cast<u32>(Port_Rand()), Rand_Next(), Rand_FloatRange(0.0_r, 1.0_r).bits()});
        }
        return numbers;
    }
};

TEST_F(OnlineRematch, DrawsTheSameNumbersHoweverLongOneLookedAtTheResult)
{
    const struct {
        const char *name;
        i32 nextStage, frames;
    } cases[] = {
        {"a short look", kSmoking, 10},
        {"a long look", kSmoking, 333},
        {"the last blow's stage loads", kOtherStage, 10},
        {"the last blow's stage is there", kOtherStage, 600},
    };
    ASSERT_TRUE(TagBattle_Network());
    Battle_Restart();
    ASSERT_TRUE(BtlStage_GetSmokePlaces());
    std::vector<std::array<u32, 3>> expected;
    for (const auto &each : cases) {
        if (each.nextStage != kSmoking) {
            ASSERT_TRUE(BtlLoad_RequestStageChange(each.nextStage));
        }
        run(each.frames);
        Battle_Restart();
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            TagBattle_SetTarget(actor, actor ^ 1); // while a result shows nobody chooses another one
        const std::vector<std::array<u32, 3>> numbers = draw();
        if (expected.empty())
            expected = numbers;
        for (std::size_t i = 0; i < numbers.size(); i++)
            ASSERT_EQ(numbers[i], expected[i]) << each.name << ", frame " << i;
    }
}

// Only this copy would have it in its heap.
TEST_F(OnlineRematch, BeginsWithoutTheQuestionWhetherToClose)
{
    Battle_Term();
    const i32 used = Heap_CountUsedBlocks(0);
    sTagClient.isNetwork = false;
    TagClient_Show();
    PortQuit_Request();
    PortQuit_Draw(1);
    ASSERT_TRUE(PortQuit_Active());

    sTagLocal = 1;
    sTagClient.isNetwork = true;
    TagClient_Show();
    Battle_Init();
    EXPECT_FALSE(PortQuit_Active());
    Battle_Term();
    EXPECT_EQ(Heap_CountUsedBlocks(0), used);
}

} // namespace
