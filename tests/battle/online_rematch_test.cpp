/*
 * Checks that an online battle begins alike for all players, whatever each of them saw or did
 * before it. The fixture turns a computer battle into a network one with a fixed seed after it has
 * begun, so a test that depends on the seed or the first stage restarts it. Other tests carry a
 * press into the result or an open question into a new battle.
 */
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/tag.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/result.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "console/console.h"
#include "menus/quit_question.h"
#include "peer/tag/client.h"
#include "stages/navigation.h"
#include "stages/stage.h"
#include "sys/heap.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/battle/played_battle.h"

#include <array>
#include <vector>

namespace {

// The first has smoke places, the second no ways to find a path on. The tests rely on both.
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
            // Drawing moves the generators on as well, but by the same amount in each case, so the
            // lists can still be compared.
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
        // With 1, actors 0 and 1 aim at each other. With 3, actor 0 aims at 3 and actor 1 at 2.
        i32 target; // as a difference of the actors' bits
    } cases[] = {
        {"a short look", kSmoking, 10, 1},
        {"a long look", kSmoking, 333, 3},
        {"the last blow's stage loads", kOtherStage, 10, 1},
        {"the last blow's stage is there", kOtherStage, 600, 3},
    };
    ASSERT_TRUE(TagBattle_Network());
    // The fixture chose the stage after the battle had begun, so it takes effect here.
    Battle_Restart();
    ASSERT_TRUE(BtlStage_GetSmokePlaces());
    std::vector<std::array<u32, 3>> expected;
    for (const auto &each : cases) {
        if (each.nextStage != kSmoking) {
            ASSERT_TRUE(BtlLoad_RequestStageChange(each.nextStage));
        }
        // After a stage request, 10 frames are meant to end during the loading and 600 after it.
        run(each.frames);
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            sTagTargets[actor] = actor ^ each.target;
        Battle_Restart();
        const std::vector<std::array<u32, 3>> numbers = draw();
        // The first case supplies the numbers that the others have to repeat.
        if (expected.empty())
            expected = numbers;
        for (std::size_t i = 0; i < numbers.size(); i++)
            ASSERT_EQ(numbers[i], expected[i]) << each.name << ", frame " << i;
    }
}

TEST_F(OnlineRematch, HasWaysForTheComputerWhateverStageCameBefore)
{
    constexpr Vec4 kFrom = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

    Battle_Restart();
    ASSERT_TRUE(BtlLoad_RequestStageChange(kOtherStage)); // without any
    run(600);
    StgNavPath path;
    StgNav_FindPath(&kFrom, &kFrom, &path);
    EXPECT_EQ(path.count, 0);
    Battle_Restart();
    StgNav_FindPath(&kFrom, &kFrom, &path);
    // The first stage is back with its ways. Even a path from a point to itself then has two
    // entries.
    EXPECT_EQ(path.count, 2);
}

// The room sends nothing more then.
TEST_F(OnlineRematch, WhoPressedSomethingAsTheResultCameIsntHeardAgain)
{
    constexpr i32 kFightBegins = 100, kTargetPressed = 1;

    run(kFightBegins);
    // Takes the first fighter from the computer, so that the pad decides his target.
    BtlChar_SetAiDriven(fighter(0), 0);
    const i32 before = TagBattle_Target(0);
    sTagOnlinePads[0].target = kTargetPressed;
    run(1);
    const i32 chosen = TagBattle_Target(0);
    ASSERT_NE(chosen, before);
    // The press is still in the pad, as nothing here clears it. Heard again, it would move the
    // target on.
    sTagResultActive = 1;
    for (i32 i = 0; i < 3; i++) {
        TagOnline_Step();
        run(1);
        EXPECT_EQ(TagBattle_Target(0), chosen);
    }
}

// Only this copy would have it in its heap.
TEST_F(OnlineRematch, BeginsWithoutTheQuestionWhetherToClose)
{
    // The fixture's battle has to go first, or its blocks would be in the count.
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
    // Beginning the battle has closed the question, and the count below shows that its memory went
    // too.
    EXPECT_FALSE(PortQuit_Active());
    Battle_Term();
    EXPECT_EQ(Heap_CountUsedBlocks(0), used);
}

} // namespace
