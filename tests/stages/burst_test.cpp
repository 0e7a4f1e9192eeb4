/*
 * Plays the burst effect through the battle scene's updates and checks its length, its picture,
 * its memory and how many random numbers it draws. The fixture loads the effect's file and starts
 * the camera and scene layer before a test calls EftBurst_Start.
 */
#include "stages/effects/burst.h"

#include "battle/scene.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "console/console.h"
#include "stages/effects/burst/work.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class Burst : public ShotScene {
protected:
    Burst()
    {
        constexpr i32 kTransition = 443;
        DemoCam_Init();
        BtlScene_Init(kLayerBurst);
        gCommonRes->stageTransition = static_cast<u8 *>(File_LoadSync(kTransition, nullptr));
    }

    static void run(i32 frames)
    {
        for (i32 i = 0; i < frames; i++)
            BtlScene_Update();
    }
};

TEST_F(Burst, ShowsForFiveSecondsAndLeavesNothing)
{
    // Measured before the start, so the last check finds memory that is not given back.
    const i32 free = Heap_GetFreeSize();
    EftBurst_Start();
    run(60);
    EXPECT_TRUE(EftBurst_IsBusy());
    DemoCam_Update();
    EXPECT_GT(countLitPixels(draw()), 20000u);

    gBattleWork.flags |= BattleWork::kPaused;
    run(200);
    EXPECT_TRUE(EftBurst_IsBusy()) << "a pause holds it";
    // Widened before it is inverted, so the upper flags survive.
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    // With the 60 before the pause, 151 frames have run: five seconds of 30, and one more.
    run(91);
    EXPECT_FALSE(EftBurst_IsBusy());
    EXPECT_TRUE(DemoCam_IsInUse()) << "its last picture stays";

    EftBurst_End();
    run(2);
    EXPECT_FALSE(gEftBurst);
    EXPECT_FALSE(DemoCam_IsActive());
    EXPECT_EQ(Heap_GetFreeSize(), free);
}

// The fight goes on with the numbers after them.
TEST_F(Burst, AStreakDrawsAllThatDebrisDrawsToo)
{
    constexpr i32 kStreaks = 240, kOfDebris = 8, kOwn = 6, kOpening = 10;
    EftBurst_Start();
    do
        run(1);
    while (gEftBurst->frame < kOpening);
    // The same seed is set twice: once for the frame, once to count the steps to the state it
    // left. More than 240 * 14 = 3360 are expected.
    Port_Srand(1);
    run(1);
    const u64 last = gPortRandNext;
    Port_Srand(1);
    i32 draws = 0;
    for (; gPortRandNext != last; draws++)
        Port_Rand();
    EXPECT_GT(draws, kStreaks * (kOfDebris + kOwn));
}

} // namespace
