/*
 * Opens a dialog from sample files, then sends it buttons and inspects the words that it writes to
 * the DMA buffer. Drawing also moves the window's opening and closing along, so a test draws a few
 * times after Dialog_Start before it expects the new state. The dialog, the pads and the progress
 * record are globals that the fixture's Game_Init sets up for each test.
 */
#include "sys/screen/dialog.h"

#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "gs/registers.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/disc/archive.h"
#include "tests/disc/dialog.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <span>

namespace {

class Dialogs : public testing::Test {
protected:
    Dialogs()
    {
        // Must be set before Game_Init, which would otherwise start with another setting.
        setenv("KLW_GS", "none", 1);
        Game_Init();
        messages = loadSample(writeTextTable({u"Save?", u"one\ntwo\nthree", u"1\n2\n3\n4\n5\n6\n7"}));
        open(0);
    }

    void open(i32 size)
    {
        Dialog_Init(loadSample(writeDialogArchive({u"Title", u"Body"})), static_cast<TextTable *>(messages), size);
        Dialog_SetChoices(1);
        Dialog_SetMsg(0);
        Dialog_Start(kDialogOpen);
        draw();
    }

    static void draw()
    {
        // Three draws are enough for the window to finish opening or closing.
        for (i32 i = 0; i < 3; i++)
            Dialog_Draw(1);
    }

    static i32 input(u32 pressed, i32 allowCancel = 0)
    {
        // Sets presses and repeats alike, so it doesn't matter which of them the dialog reads for
        // a button.
        gPad[0].gamePressed = gPad[0].gameRepeat = pressed;
        return Dialog_Input(allowCancel);
    }

    static std::span<const u64> drawn()
    {
        // Starts at the front of the buffer so that the span holds this draw alone. The span
        // points into that buffer and lasts only until the buffer is written again.
        Dma_ResetBuffers();
        const auto *start = reinterpret_cast<const u64 *>(gDmaCur.get());
        Dialog_Draw(1);
        return {start, reinterpret_cast<const u64 *>(gDmaCur.get())};
    }

    // The window, its two plates, and the plates' own words.
    static i64 countPictures()
    {
        constexpr u64 kPicture = 0x154;
        return std::ranges::count(drawn(), kPicture);
    }

    void *messages;
};

TEST_F(Dialogs, MoveBetweenTwoChoicesAndConfirm)
{
    ASSERT_TRUE(Dialog_IsOpen());
    // 1 confirms the first choice, -2 the second and -1 cancels; 0 means no decision. Triangle
    // cancels only if the caller allows it.
    EXPECT_EQ(input(kGameCross), 1);
    EXPECT_EQ(input(kGameLeft), 0);
    EXPECT_EQ(gDialog->cursor, 1);
    EXPECT_EQ(input(kGameCross), -2);
    EXPECT_EQ(input(kGameRight), 0);
    EXPECT_EQ(gDialog->cursor, 0);
    EXPECT_EQ(input(kGameTriangle), 0);
    EXPECT_EQ(input(kGameTriangle, 1), -1);

    Dialog_SetChoices(0);
    EXPECT_EQ(input(kGameCross), 0);
    Dialog_SetChoices(1);
    // While this flag is set, even a confirming press is ignored.
    gProgress->flags |= ProgressRecord::kInputHeld;
    EXPECT_EQ(input(kGameCross), 0);
}

TEST_F(Dialogs, AreClosedOnceTheirWindowIsGone)
{
    Dialog_SetCursor(1);
    Dialog_Start(kDialogClose);
    EXPECT_EQ(Dialog_IsClosed(), 0);
    draw();
    EXPECT_EQ(Dialog_IsClosed(), 1);
    EXPECT_EQ(input(kGameCross), 0);
    Dialog_Start(kDialogReopen);
    draw();
    EXPECT_EQ(Dialog_IsClosed(), 0);
    // Closing and reopening keeps the cursor that was set before.
    EXPECT_EQ(gDialog->cursor, 1);
    Dialog_Term();
    EXPECT_EQ(gDialog, nullptr);
}

TEST_F(Dialogs, ALabelTakesThePlaceOfThePlatesOwnWord)
{
    // The window, two plates and two words make 5. A label replaces one word with text, leaving 4,
    // and without choices only the window remains.
    EXPECT_EQ(countPictures(), 5);
    Dialog_SetChoiceLabels(nullptr, u"Maybe");
    EXPECT_EQ(countPictures(), 4);
    Dialog_SetChoices(0);
    EXPECT_EQ(countPictures(), 1);
}

// On a wide picture a text that is placed by other rules is wider than its window.
TEST_F(Dialogs, TheirTextsArePlacedWithTheWindow)
{
    constexpr u64 kText = 0x156;
    gPortMenuMode = 1;
    const std::span<const u64> list = drawn();
    const auto text = std::ranges::find(list, kText);
    ASSERT_NE(text, list.end());
    // Searches backwards from the text, which finds the last marker in force before it.
    const auto marker = std::find(std::reverse_iterator(text), list.rend(), u64{kGsMarker});
    ASSERT_NE(marker, list.rend());
    // The iterator runs backwards, so [1] is the word before the marker in memory: a register's
    // value is stored ahead of its address.
    EXPECT_EQ(marker[1], kMarkerPanel);
}

} // namespace
