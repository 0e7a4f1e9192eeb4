#include "hud/notices.h"

#include "hud/hud.h"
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

} // namespace
