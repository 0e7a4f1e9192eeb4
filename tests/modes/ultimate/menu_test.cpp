/*
 * Steps through the ultimate menu with single button presses, once with survival closed and once
 * with it open. Each frame updates and draws before the buttons reach UbMenu_Input, which reports
 * the choice through result.
 */
#include "modes/ultimate/menu/menu.h"

#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

namespace {

class UltimateMenu : public WithClips {
protected:
    UltimateMenu() { Screen_LoadArchive(kSlotUltimate, kUbArchive); }

    void frame(u32 buttons = 0)
    {
        Dma_ResetBuffers();
        UbMenu_Update();
        UbMenu_UpdateVoice();
        UbMenu_Draw();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        if (!gUbMenu->screen.talk.step)
            UbMenu_Input(&result);
    }

    i32 result = 1;
};

TEST_F(UltimateMenu, LeavesOutSurvivalUntilItIsOpen)
{
    for (const u32 open : {0u, 1u}) {
        gSaveData->ubFlags = open;
        UbMenu_Init(1);
        while (!(gUbMenu->screen.flags & UbScreen::kInputBegun))
            frame();
        frame(); // the greeting's first step
        frame(kGameDown);
        frame(kGameDown);
        // The first press down reaches the missions. The second one goes on to survival or, while
        // that is closed, past it to disc fusion.
        EXPECT_EQ(gUbMenu->cursor, open ? kUbEntrySurvival : kUbEntryDiscFusion);
        frame(kGameUp);
        EXPECT_EQ(gUbMenu->cursor, kUbEntryMissions);
        frame(kGameCross);
        EXPECT_EQ(result, kUbEntryMissions + 1);
        UbMenu_Term();
        // Lets the second round start from the same entry as the first.
        gProgress->subMenu = 0;
    }
}

} // namespace
