/*
 * Goes through the training menus frame by frame, from choosing a class to the end of a lesson.
 * press plays one frame in a fixed order: sound tick, pad, update, drawing, input. Everything else
 * is built from it, and waitFor adds a limit so that a level that never comes fails instead of
 * hanging. The lesson with a battle is opened twice, since only gProgress and gSaveData carry its
 * state across Train_Term.
 */
#include "modes/training/training.h"

#include "audio/netplay.h"
#include "battle/setup.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/training/parts.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

namespace {

// The first class of the sample: moving, searching, attacks. Only the last lesson has a battle.
class Training : public WithClips {
protected:
    void open()
    {
        constexpr i32 kSlot = 6, kArchive = 13;
        Screen_LoadArchive(kSlot, kArchive);
        Train_Init(1);
        for (i32 i = 0; i < 30; i++)
            press(0);
    }

    void press(u32 buttons)
    {
        Dma_ResetBuffers();
        Port_AdxTick();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        Train_Update();
        Train_Draw();
        Train_Input();
    }

    void press(std::initializer_list<u32> buttons)
    {
        for (const u32 button : buttons)
            press(button);
    }

    // Through the greeting and both pages.
    void read() { press({kGameCross, kGameCross, kGameCross, kGameCross}); }

    void waitFor(i32 level)
    {
        for (i32 i = 0; i < 3000 && gTrain->level != level; i++)
            press(0);
        EXPECT_EQ(gTrain->level, level);
    }
};

TEST_F(Training, ALessonWithoutABattleIsClearedByReading)
{
    open();
    press({kGameDown, kGameCross, kGameCross});
    read();
    EXPECT_EQ(gTrain->level, kTrainLevelCleared);
    waitFor(kTrainLevelLessons);
    EXPECT_EQ(gSaveData->trainCleared[0], 1u);
    // No direction was pressed in the list of lessons, so the cursor has moved on from the cleared
    // row 0 by itself.
    EXPECT_EQ(Train_GetRow(), 1);
}

TEST_F(Training, ALessonsBattleLeadsBackToItsEnd)
{
    // Each number has one bit for each lesson: 3 leaves only the third lesson of the first class
    // open, and 7 completes the others. Finishing that lesson therefore clears everything.
    gSaveData->trainCleared[0] = 3;
    gSaveData->trainCleared[1] = gSaveData->trainCleared[2] = 7;
    open();
    press({kGameDown, kGameCross, kGameCross, kGameDown, kGameDown});
    read();
    EXPECT_EQ(gTrain->level, kTrainLevelPages) << "it asks first";
    press(kGameCross);
    ASSERT_EQ(gTrain->result, kTrainBattle);
    Train_Leave(gTrain->result);
    EXPECT_EQ(Battle_GetMode(), kModeLesson);
    EXPECT_EQ(gProgress->lesson, 5);
    Train_Term();

    open();
    EXPECT_EQ(gTrain->level, kTrainLevelCleared);
    EXPECT_EQ(gTrain->chosenRow, 2);
    std::vector<i32> lines;
    for (i32 i = 0; i < 3000 && gTrain->level == kTrainLevelCleared; i++) {
        // A line stays for many frames, so it is noted only when it changes.
        if (lines.empty() || lines.back() != gTrain->line)
            lines.push_back(gTrain->line);
        press(0);
    }
    EXPECT_EQ(lines, (std::vector<i32>{57, 58, 61, 62}));
    EXPECT_TRUE(Train_IsAllCleared());
}

TEST_F(Training, TheListOfLessonsIsLeftWithADirectionHeld)
{
    open();
    press({kGameDown, kGameCross, kGameCross, kGameDown | kGameTriangle});
    EXPECT_EQ(gTrain->level, kTrainLevelClasses);
    EXPECT_EQ(gTrain->savedRows[0], 1);
}

} // namespace
