/*
 * Checks the HUD's banners by the primitives they emit and by the box of their mask. Drawing the
 * notices alone also steps them one frame, so a loop that only asks whether anything is seen
 * measures how long a banner lasts. The last test feeds the banner from a fighter's record instead
 * of showing it directly.
 */
#include "hud/notices.h"

#include "battle/work.h"
#include "hud/hud.h"
#include "hud/notices/record.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "sys/heap.h"
#include "tests/hud/hud_scene.h"

#include <gtest/gtest.h>

namespace {

TEST_F(HudScene, NoticesComeStayAndGo)
{
    struct Case {
        i32 notice, frames;
    };
    gSaveData = Heap_New<SaveData>();
    // The idle drawing is captured as the lambda is made, so this must come before the first
    // notice is shown.
    const auto isSeen = [idle = drawAlone(HudWork::kNotices)] { return drawAlone(HudWork::kNotices) != idle; };
    // Two of them wait for the last of their echoes.
    for (const auto &[notice, frames] :
         {Case{0, 63}, {1, 51}, {2, 62}, {3, 77}, {4, 62}, {5, 62}, {6, 99}, {7, 87}, {8, 77}}) {
        HudNotice_Show(notice);
        i32 seen = 0;
        // The limit of 200 ends the loop for a notice that never leaves.
        while (isSeen() && seen < 200)
            seen++;
        // For notice 0 anything from 61 to 65 frames passes.
        EXPECT_NEAR(seen, frames, 2) << notice;
    }
    HudNotice_Show(7);
    EXPECT_TRUE(isSeen());
    HudNotice_Reset();
    EXPECT_FALSE(isSeen());
}

// Whatever its height: the ready banner's window grows with it, the fight banner has the whole screen.
TEST_F(HudScene, BannersAreSeenThroughAWindow)
{
    constexpr i32 kReady = 0, kFight = 1;
    gSaveData = Heap_New<SaveData>();
    const auto heightAfter = [](i32 notice, i32 frames) {
        HudNotice_Show(notice);
        for (i32 i = 0; i < frames; i++)
            drawAlone(HudWork::kNotices);
        const HudBox &mask = HudNotice_GetSprite(kMask)->box;
        return mask.bottom - mask.top;
    };
    EXPECT_EQ(heightAfter(kFight, 5), 448);
    EXPECT_LT(heightAfter(kReady, 55), 200);
}

// His record says so for as long as he, or the whole battle, stands still.
TEST_F(HudScene, ADoneTaskIsAnnouncedOnce)
{
    constexpr i32 kTask = 5, kBannerFrames = 100;
    gSaveData = Heap_New<SaveData>();
    gProgress = Heap_New<ProgressRecord>();
    gProgress->lesson = kTask;
    Battle_GetSetup()->mode = kModeLesson;
    run();
    const std::vector<u64> idle = drawAlone(HudWork::kNotices);

    // The bit's number is the lesson's: 1 << 5 = 32.
    gBtlChars->fighters[0].frameBits = 1 << kTask;
    gBattleWork.flags |= BattleWork::kPaused;
    run(3);
    EXPECT_EQ(drawAlone(HudWork::kNotices), idle) << "a menu lies over it";
    // Widened before it is inverted, so the mask's upper half is ones and the other flags stay.
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    run(3);
    EXPECT_NE(drawAlone(HudWork::kNotices), idle);
    // The bit is still set here, yet the banner must not start again.
    run(kBannerFrames);
    EXPECT_EQ(drawAlone(HudWork::kNotices), idle);

    // Only a bit that was down for a while counts as a new success.
    gBtlChars->fighters[0].frameBits = 0;
    run();
    gBtlChars->fighters[0].frameBits = 1 << kTask;
    run(3);
    EXPECT_NE(drawAlone(HudWork::kNotices), idle) << "he has done it again";
}

} // namespace
