/*
 * Walks through the duel menu with simulated buttons: the choice of opponents, the kind of battle,
 * the rules and their reset. Every press is one whole frame of update, drawing and input, and the
 * result of a choice is kept in the fixture. Tests that depend on saved settings or on the last
 * kind of duel set them before opening the menu, which reads them then.
 */
#include "audio/netplay.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <span>

namespace {

using testing::ElementsAre;

class DuelMenu : public WithClips {
protected:
    void open()
    {
        constexpr i32 kSlot = 5, kArchive = 0;
        Screen_LoadArchive(kSlot, kArchive);
        DuelMenu_Init(1);
        while (!(gDuelMenu->player.flags & FlashPlayer::kPad))
            press(0);
    }

    void press(u32 buttons)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        // Set in each frame, so a test can pull out the second pad while the menu is open.
        gPad[1].status = padMissing ? PadState::kMissing : PadState::kConnected;
        DuelMenu_Update();
        DuelMenu_UpdateStart();
        DuelMenu_Draw();
        DuelMenu_UpdateReset();
        // While the guide speaks before the start, or the question about the reset is open, the
        // menu itself gets no buttons.
        if (!gDuelMenu->startState && !gDuelMenu->resetState)
            DuelMenu_Input(&result);
    }

    void press(std::initializer_list<u32> buttons)
    {
        for (const u32 button : buttons)
            press(button);
    }

    std::span<const i32> rules() const { return {DuelMenu_GetRules(), 6}; }

    bool padMissing = false;
    i32 result = 1;
};

TEST_F(DuelMenu, TwoPlayersNeedTwoPads)
{
    open();
    press(kGameDown);
    EXPECT_EQ(gDuelMenu->plate, kDuelAgainstPlayer);
    padMissing = true;
    press(kGameCross);
    EXPECT_EQ(gDuelMenu->level, kDuelLevelPlates);
    // Without the second pad the plate for two players is skipped in both directions: Down goes to
    // the computers and Up back to the first plate.
    press({kGameDown, kGameUp});
    EXPECT_EQ(gDuelMenu->plate, kDuelAgainstComputer);
    press(kGameDown);
    EXPECT_EQ(gDuelMenu->plate, kDuelComputers);
}

TEST_F(DuelMenu, LeavesForATeamBattleAfterItsLine)
{
    open();
    press({kGameCross, kGameDown, kGameCross});
    EXPECT_EQ(gDuelMenu->startState, kDuelStartSpeak);
    i32 frames = 0;
    for (; !(gDuelMenu->flags & kScreenLeaving) && frames < 600; frames++)
        press(0);
    EXPECT_GT(frames, 60) << "long enough to be read";
    EXPECT_EQ(gDuelMenu->kind, kDuelTeams);
    EXPECT_EQ(result, 1);
}

TEST_F(DuelMenu, TheTagTeamEntryForgetsItselfOnTheWayBack)
{
    gProgress->duelKind = kDuelPoints;
    open();
    const FlashClip *plate = FlashClipList_FindByName(gDuelMenu->player.clips, "mc_mode_4");
    press(kGameCross);
    // Where the unlit plate's timeline stands; any other position later means that it is lit.
    const u32 plain = plate->timeline.current;
    press(kGameDown);
    EXPECT_EQ(gDuelMenu->kind, kDuelTagTeam);
    EXPECT_NE(plate->timeline.current, plain) << "it is lit";
    // Merely passing over the tag team entry mustn't change the remembered kind, so going back
    // restores the points duel.
    press(kGameTriangle);
    EXPECT_EQ(gDuelMenu->kind, kDuelPoints);
    press({kGameCross, kGameDown, kGameCross});
    EXPECT_EQ(result, kDuelAgainstComputer + 2);
}

TEST_F(DuelMenu, WritesRulesOnlyWhenConfirmed)
{
    open();
    press({kGameUp, kGameCross});
    // Triangle drops the changed time, so the rules still have their defaults.
    press({kGameCross, kGameDown, kGameTriangle}); // time
    EXPECT_THAT(rules(), ElementsAre(3, 2, 2, 0, 0, 0));
    press({kGameCross, kGameDown, kGameCross});
    press({kGameDown, kGameDown, kGameCross, kGameUp, kGameCross});    // referee
    // Right goes over to the second side, so only the fifth number becomes 1 and the fourth stays
    // 0.
    press({kGameDown, kGameCross, kGameRight, kGameDown, kGameCross}); // transformation
    press({kGameDown, kGameCross, kGameDown, kGameCross});             // destruction
    EXPECT_THAT(rules(), ElementsAre(4, 2, 1, 0, 1, 1));
}

TEST_F(DuelMenu, RestoresTheRulesAfterAYes)
{
    gSaveData->ruleDuelTime = gSaveData->ruleStageDestruction = 1;
    open();
    const auto answer = [this](u32 choice) {
        press(kGameCross);
        // The question needs time to open before it takes an answer.
        for (i32 i = 0; i < 60; i++)
            press(0);
        press(choice);
        press(kGameCross);
        i32 frames = 0;
        for (; gDuelMenu->resetState && frames < 200; frames++)
            press(0);
        EXPECT_LT(frames, 200);
    };
    // Up from the first setting wraps round to the last entry, the one that restores the defaults.
    press({kGameUp, kGameCross, kGameUp});
    answer(0);
    EXPECT_THAT(rules(), ElementsAre(1, 2, 2, 0, 0, 1)) << "the cursor begins at No";
    answer(kGameLeft);
    EXPECT_THAT(rules(), ElementsAre(3, 2, 2, 0, 0, 0));
}

TEST_F(DuelMenu, OnlyTransformationIsAskedForEachSide)
{
    open();
    for (i32 setting = 0; setting < kDuelDefaults; setting++) {
        // The setting is chosen directly; one frame then shows or hides the labels of the two
        // sides.
        gDuelMenu->editedSetting = setting;
        press(0);
        const FlashClip &sides = *FlashClipList_FindByName(gDuelMenu->player.clips, "set_4_1p2p");
        EXPECT_EQ((sides.state & FlashClip::kVisible) != 0, setting == kDuelTransformation) << setting;
    }
}

} // namespace
