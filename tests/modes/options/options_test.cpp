/*
 * Drives the options screen one pad frame at a time and checks what each choice leaves in the save
 * data, the stored settings and the screen's own state. The fixture loads the screen's archive and
 * runs empty frames until the opening is over, so the tests begin in the main menu. From there a
 * test walks the menus by button lists, where a 0 stands for a frame without buttons. Later steps
 * depend on where the earlier presses left the cursor.
 */
#include "audio/netplay.h"
#include "core/settings.h"
#include "hud/tag/places.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/options/hud_editor.h"
#include "modes/options/options.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

class Options : public WithClips {
protected:
    Options()
    {
        constexpr i32 kSlot = 10, kArchive = 5;
        gProgress->step = 62;
        Screen_LoadArchive(kSlot, kArchive);
        Option_Init(1);
        while (gOption->mode == kOptionOpening)
            press(0);
    }

    // Pressed and held buttons are given apart, so that a test can keep one button down while
    // another is newly pressed. Input runs before drawing, so the drawing already works with this
    // frame's input.
    void frame(u32 pressed, u32 held)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = pressed;
        gPad[0].gameHeld = held;
        Option_Input();
        Option_Draw();
    }

    void press(u32 buttons) { frame(buttons, buttons); }

    void press(std::initializer_list<u32> buttons)
    {
        for (const u32 button : buttons)
            press(button);
    }

    void wait(i32 frames)
    {
        for (i32 i = 0; i < frames; i++)
            press(0);
    }
};

TEST_F(Options, AButtonThatTakesAnActionGivesItsOwnAway)
{
    press({kGameUp, kGameUp, kGameCross, kGameCross, kGameDown, kGameRight, kGameCross, 0});
    ASSERT_EQ(gOption->mode, kOptionKeys);
    frame(kGameCross, kGameCross); // triangle's
    // Cross stays held from the frame before while Right is the only new press.
    frame(kGameRight, kGameCross | kGameRight);
    press(0);
    // The edited layout is row 2. Row 0 keeps the default until Triangle leaves the page, and then
    // equals row 2.
    EXPECT_THAT(gSaveData->buttonMap[2], ElementsAre(2, 1, 3, 0, 4, 5, 6, 7));
    EXPECT_THAT(gSaveData->buttonMap[0], ElementsAreArray(kDefaultLayout));
    press({kGameDown, kGameDown}); // square, and round to L2
    EXPECT_EQ(gOption->keyIndex, 5);
    press({kGameTriangle, kGameUp});
    EXPECT_THAT(gSaveData->buttonMap[0], ElementsAre(2, 1, 3, 0, 4, 5, 6, 7)) << "in force";
    EXPECT_TRUE(gOption->changed);
}

TEST_F(Options, DefaultsComeBackOnlyAfterAYes)
{
    // Both values differ from the defaults checked below, 0 and 9, so a reset can't go unnoticed.
    gSaveData->soundMono = 1;
    gSaveData->musicVolume = 3;
    press({kGameDown, kGameDown, kGameCross, kGameUp});
    // Opens the question, lets it settle, moves the cursor by the given button and confirms. With
    // 0 nothing moves, which confirms whatever the cursor starts on.
    const auto answer = [this](u32 choice) {
        press(kGameCross);
        wait(60);
        press({choice, kGameCross});
        wait(60);
        EXPECT_EQ(gOption->mode, kOptionSound);
    };
    answer(0);
    EXPECT_EQ(gSaveData->musicVolume, 3) << "the cursor begins at No";
    EXPECT_FALSE(gOption->changed);
    answer(kGameLeft);
    EXPECT_EQ(gSaveData->musicVolume, 9);
    EXPECT_EQ(gSaveData->soundMono, 0);
    EXPECT_TRUE(gOption->changed);
}

TEST_F(Options, TheGuideStaysWhileTheScreenTypeRollsOn)
{
    const auto guideX = [] {
        i32 x, y;
        const FlashClipRef guide = Clip_Find(&gOption->movie, nullptr, "mc_guide_1");
        Flash_ClipGetPos(&gOption->movie, &guide, &x, &y);
        return x;
    };
    press({kGameDown, kGameCross, kGameCross});
    ASSERT_EQ(gOption->mode, kOptionScreenType);
    const i32 place = guideX();
    for (const u32 button : {kGameLeft, kGameRight}) {
        press(button);
        wait(30);
        EXPECT_EQ(guideX(), place);
    }
}

TEST_F(Options, ASongIsHeardOnceItIsChosen)
{
    // Music is started first, so that the silence checked below can only come from the presses.
    Bgm_Play(2110);
    press({kGameDown, kGameDown, kGameCross, kGameDown, kGameDown, kGameCross});
    EXPECT_TRUE(Bgm_IsStopped());
    // Each round moves down before it confirms, so song 0 is entry 1 and stores 2071, and song 6
    // is entry 7 and stores 2077.
    for (i32 song = 0; song < 7; song++) {
        press({kGameDown, kGameCross});
        wait(3);
        EXPECT_FALSE(Bgm_IsStopped()) << song;
        EXPECT_EQ(Port_Setting("main_menu_bgm", 0), 2071 + song);
    }
    // With entry 7 on the bottom line, a first entry of 2 means that six lines, 2 to 7, are in
    // view.
    EXPECT_EQ(gOption->bgmFirst, 2) << "the last song is at the bottom";
    press({kGameDown, kGameTriangle});
    EXPECT_EQ(gOption->bgmIndex, 7);
}

TEST_F(Options, TheHudEditorKeepsWhatIsSaved)
{
    press({kGameDown, kGameCross, kGameDown, kGameDown, kGameDown, kGameCross});
    ASSERT_TRUE(TagHudEditor_IsOpen());
    // Passes no new press, so whatever moves here moves by the held state alone.
    const auto hold = [this](u32 button, i32 frames) {
        for (i32 i = 0; i < frames; i++)
            frame(0, button);
    };
    hold(kGameDpadLeft, 20);
    press({kGameR1, kGameR1, kGameUp, kGameCross});
    EXPECT_FALSE(TagHudEditor_IsOpen());
    EXPECT_EQ(Port_Setting("tag_hud_allies_x", 0), -6) << "it stops before the edge";
    EXPECT_EQ(Port_Setting("tag_hud_radar_y", 0), -2);

    // Select puts the places back, but only for the time being: Triangle drops that and the allies
    // stay 6 to the left, while Start in the next round keeps it.
    press({kGameCross, kGameSelect, kGameTriangle});
    EXPECT_EQ(TagHud_GetPlace(kTagHudAllies).x, TagHud_GetFirstPlace(kTagHudAllies).x - 6.0_r);
    press({kGameCross, kGameSelect, kGameStart});
    EXPECT_FALSE(TagHud_IsMoved(kTagHudAllies) || TagHud_IsMoved(kTagHudRadar));
}

} // namespace
