#include "menus/main_menu/main_menu.h"

#include "audio/netplay.h"
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/main_menu/parts.h"
#include "menus/screen.h"
#include "menus/text_box.h"
#include "menus/voice.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"
#include "tests/run/folder.h"
#include "tests/sys/drawn.h"
#include "text/catalogues/translations.h"
#include "ui/overlay.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <string>

namespace {

using testing::ElementsAre;

class MainMenu : public WithClips {
protected:
    void open()
    {
        MainMenu_Init(2);
        while (!(gMainMenu->player.flags & FlashPlayer::kPad))
            frame(0);
    }

    void frame(u32 buttons)
    {
        Dma_ResetBuffers();
        MainMenu_Update();
        MainMenu_Draw();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        MainMenu_Input(&result);
    }

    std::vector<i32> move(u32 button, i32 times)
    {
        std::vector<i32> seen;
        for (i32 i = 0; i < times; i++) {
            frame(button);
            seen.push_back(MainMenu_GetHighlighted());
        }
        return seen;
    }

    i32 result = 1;
};

TEST_F(MainMenu, GoesRoundThroughAllEntries)
{
    open();
    EXPECT_EQ(MainMenu_GetHighlighted(), kEntryStory);
    EXPECT_THAT(move(kGameDown, 12), ElementsAre(1, 2, 3, 4, 11, 5, 6, 7, 8, 9, 0, 1));
    EXPECT_THAT(move(kGameUp, 5), ElementsAre(0, 9, 8, 7, 6));
}

TEST_F(MainMenu, TheSeventhPlateShowsWhatAScrollPushesOut)
{
    open();
    const i32 top = gMainMenu->first, bottom = (top + 5) % 11;
    frame(kGameUp);
    EXPECT_EQ(gMainMenu->outgoing, bottom);
    move(kGameDown, 3);
    EXPECT_EQ(gMainMenu->outgoing, bottom);
    const i32 newTop = gMainMenu->first;
    frame(kGameDown);
    EXPECT_EQ(gMainMenu->outgoing, newTop);
}

TEST_F(MainMenu, HasTheWishEntryForAllBalls)
{
    gSaveData->ballFlags = 0x7F;
    open();
    EXPECT_THAT(move(kGameUp, 2), ElementsAre(kEntryWish, kEntryOptions));
}

TEST_F(MainMenu, OnlyEntriesOfTheGameAreReadOut)
{
    open();
    frame(kGameDown);
    EXPECT_EQ(gMainMenu->voice, 20 + gMainMenu->guide);
    move(kGameDown, 3);
    EXPECT_EQ(gMainMenu->voice, MainMenuWork::kNoVoice);
}

TEST_F(MainMenu, TheDescriptionFollowsTheGreeting)
{
    constexpr i32 kGreeting = 12;
    open();
    gMainMenu->flags |= MainMenuWork::kGreeted;
    gMainMenu->voice = kGreeting;
    Voice_PlayWithSubtitle(gMainMenu->lipTable, kFrontEndVoices, kGreeting);
    i32 frames = 0;
    for (; gMainMenu->voice == kGreeting && frames < 600; frames++) {
        Port_AdxTick();
        frame(0);
    }
    EXPECT_GT(frames, 60) << "long enough to be read";
    EXPECT_EQ(gMainMenu->voice, 16 + gMainMenu->guide);
}

TEST_F(MainMenu, LeadsToTheModesAndBackToTheEntry)
{
    struct Case {
        i32 entry, step;
    };
    const Case cases[] = {{kEntryStory, 6},       {kEntryUltimate, 13},   {kEntryTournament, 33}, {kEntryDuel, 38},
                          {kEntryTagTeam, 80},    {kEntryOnline, 80},     {kEntryCustomise, 48},  {kEntryTraining, 44},
                          {kEntryDataCenter, 53}, {kEntryCharacters, 60}, {kEntryOptions, 62}};
    gSaveData->tourClock = 20;
    for (const Case &c : cases) {
        gProgress->mainMenuEntry = c.entry;
        open();
        EXPECT_EQ(MainMenu_GetHighlighted(), c.entry);
        EXPECT_EQ(gMainMenu->cursor, 0);
        frame(kGameCross);
        EXPECT_EQ(gProgress->step, c.step);
        EXPECT_TRUE(gMainMenu->flags & kScreenLeaving);
        MainMenu_Term();
    }
    EXPECT_EQ(gSaveData->tourClock, (20 + 11) % 24);
    EXPECT_EQ(result, 1);
}

TEST_F(MainMenu, ListsTheOverlaysOnlineWindowForWhoeverWantsIt)
{
    open();
    const i32 usual = gMainMenu->entryCount;
    MainMenu_Term();
    Port_SettingSave("net_znb_menu", 1);
    gProgress->mainMenuEntry = kEntryNetBattle;
    open();
    EXPECT_EQ(gMainMenu->entryCount, usual + 1);
    gPortNetMenuRequest = 0;
    frame(kGameCross);
    EXPECT_EQ(gPortNetMenuRequest, 1);
    EXPECT_FALSE(gMainMenu->flags & kScreenLeaving) << "the menu stays behind it";
    MainMenu_Term();
}

TEST_F(MainMenu, TheTagTeamsTextFitsItsWindow)
{
    std::string text;
    for (const char16_t *at = MainMenu_GetTagText() + 1; *at; at++)
        text += static_cast<char>(*at);
    EXPECT_EQ(text, "Build two teams for\nsimultaneous battles with\nplayers and CPU fighters.");
}

TEST_F(MainMenu, DescribesTheOnlineModeInThePlayersLanguage)
{
    const TestFolder folder;
    setenv("KLW_MENU_FONT", folder.path().c_str(), 1);
    setenv("KLW_MENU_LANG", "es", 1);
    ASSERT_TRUE(MenuTranslation_Ensure());
    open();
    const std::u16string_view text = TextTable_GetLine(gMainMenu->messages, kOnlineMessages + 3);
    EXPECT_TRUE(text == u"\uFEFFCompite con jugadores\nde todo el mundo.\n¡Increíble!");
}

// Wider pictures have larger letters on plates that stay as they are. This name is the longest.
TEST_F(MainMenu, TheOnlineModesNameNeverOutgrowsItsPlate)
{
    const auto measure = [](i32 aspect) {
        constexpr u64 kAtlas = 0x6A8504001, kAtlasBits = 0x7FFFFFFFF;
        Port_SetAspectMilli(aspect);
        Port_MenuPage(kPageMainMenu);
        FlashDrawState clip = {};
        clip.colour.multiply[3] = 1.0_r;
        clip.matrix.a = clip.matrix.d = Port_MenuLabelScale("mc_menu_text_on");
        const std::vector<u64> drawn = drawnBy([&] { PortMainMenu_OnlineLabel(nullptr, &clip); });
        Port_MenuPage(0);
        const auto sprite = std::ranges::find(drawn, kAtlas, [](u64 word) { return word & kAtlasBits; });
        const i32 left = sprite[3] & 0xFFFF, right = sprite[5] & 0xFFFF;
        return (right - left) * aspect / 1000; // the picture is stretched to its shape
    };
    const i32 usual = measure(1333);
    EXPECT_GT(usual, 1000);
    for (const i32 aspect : {1778, 2000, 2333})
        EXPECT_NEAR(measure(aspect), usual, 40) << aspect;
}

// Their clips bear names that only the animation knows.
TEST_F(MainMenu, AllGuidesBlinkAndOneOfThemTalks)
{
    constexpr i32 kEyesShut = 40, kShut = 1; // the frame of a blink; the picture
    open();
    std::ranges::fill(gMainMenu->blinks, kEyesShut);
    frame(0);
    const FlashClipList &clips = *gMainMenu->player.clips;
    const auto countShut = [&](const char *part) {
        return std::ranges::count_if(std::span(clips.clips.get(), static_cast<u32>(clips.count)),
                                     [=](const auto &clip) {
                                         return std::string_view(clip.name).ends_with(part) &&
                                                clip.state & FlashClip::kVisible && clip.draw.textureRecord == kShut;
                                     });
    };
    EXPECT_EQ(countShut("_eye"), kGuides);
    EXPECT_GE(countShut("_mouth"), kGuides - 1);
}

} // namespace
