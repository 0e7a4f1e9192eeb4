/*
 * Plays the title screen from its opening over the press of Start to its plates, and leaves it
 * alone to see what it starts. Opening it sets the save flag first, because Title_Init chooses the
 * plates by it. Each press then is one frame that advances the animation, draws, and hands the
 * buttons to Title_Input. That writes the result and raises the flags for leaving.
 */
#include "menus/title/title.h"

#include "core/input/focus.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "net/match/match.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <set>

namespace {

class Title : public WithClips {
protected:
    void open(bool withSave)
    {
        gProgress->flags = withSave ? ProgressRecord::kSaveLoaded : 0;
        Title_Init(1);
    }

    // A frame in which these buttons are pressed.
    void press(u32 buttons)
    {
        Dma_ResetBuffers();
        Flash_Advance(&gTitle->player);
        Title_Draw();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        Title_Input(&result);
    }

    void goToPlates()
    {
        press(kGameStart); // skips the opening
        EXPECT_EQ(gTitle->phase, kTitlePressStart);
        press(0);
        press(kGameStart);
        ASSERT_EQ(gTitle->phase, kTitlePlates);
    }

    bool isLeaving() { return gTitle->flags & kScreenLeaving; }

    i32 result = -1;
};

TEST_F(Title, WithoutASaveThereIsOnlyANewGame)
{
    open(false);
    goToPlates();
    // The cursor can't leave 0 in either direction, as there is no second plate to go to.
    press(kGameDown);
    press(kGameUp);
    EXPECT_EQ(gTitle->cursor, 0);
    EXPECT_FALSE(isLeaving());
}

TEST_F(Title, WithASaveTheCursorIsOnContinue)
{
    open(true);
    goToPlates();
    EXPECT_EQ(gTitle->cursor, 1);
    // Down goes round from 1 to 0 and Up goes back to 1, so Cross falls on Continue.
    press(kGameDown);
    EXPECT_EQ(gTitle->cursor, 0);
    press(kGameUp);
    press(kGameCross);
    EXPECT_EQ(result, kTitleToMainMenu);
    EXPECT_TRUE(isLeaving());
}

TEST_F(Title, TheOverlayHoldsItUpOnlyOffline)
{
    open(false);
    gPortOverlayOpen = 1;
    press(kGameStart);
    EXPECT_EQ(gTitle->phase, kTitleOpening);
    sMode = kHost; // the other copy knows nothing of the overlay
    press(kGameStart);
    EXPECT_EQ(gTitle->phase, kTitlePressStart);
}

// Two battles, then the movie.
TEST_F(Title, LeftAloneItShowsSomething)
{
    open(false);
    // Skips the opening, so the waiting is counted from the phase that asks for Start.
    press(kGameStart);
    for (const TitleResult expected : {kTitleToBattle, kTitleToBattle, kTitleToMovie, kTitleToBattle}) {
        // Clears the decision, so that the same screen waits again and its place in the series of
        // battles and movie is kept.
        gTitle->flags &= ~(kScreenChosen | kScreenLeaving);
        // 1800 frames without a button are still too few; the next one makes the screen leave.
        for (i32 frame = 0; frame < 1800; frame++)
            press(0);
        ASSERT_FALSE(isLeaving());
        press(0);
        EXPECT_TRUE(isLeaving());
        EXPECT_EQ(result, expected);
    }
}

TEST_F(Title, NoAttractBattleFollowsItself)
{
    std::set<i32> seen;
    for (i32 i = 0; i < 100; i++) {
        // Read before the call, which overwrites lastAttract with its choice.
        const i32 last = gProgress->lastAttract;
        Demo_SetupBattle();
        EXPECT_NE(gProgress->lastAttract, last);
        seen.insert(gProgress->lastAttract);
    }
    // 100 turns are plenty for all nine battles to come up.
    EXPECT_EQ(seen.size(), 9u);
}

} // namespace
