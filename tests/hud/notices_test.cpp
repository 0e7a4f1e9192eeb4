#include "hud/notices.h"

#include "hud/hud.h"
#include "hud/notices/record.h"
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
    const auto isSeen = [idle = drawAlone(HudWork::kNotices)] { return drawAlone(HudWork::kNotices) != idle; };
    // Two of them wait for the last of their echoes.
    for (const auto &[notice, frames] :
         {Case{0, 63}, {1, 51}, {2, 62}, {3, 77}, {4, 62}, {5, 62}, {6, 99}, {7, 87}, {8, 77}}) {
        HudNotice_Show(notice);
        i32 seen = 0;
        while (isSeen() && seen < 200)
            seen++;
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

} // namespace
