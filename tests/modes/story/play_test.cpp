// The last chapter of a saga, from the main menu to the save.
#include "modes/story/result.h"
#include "modes/story/story.h"
#include "tests/modes/ultimate/played_modes.h"
#include "tests/run/played_game.h"

#include <gmock/gmock.h>

namespace {

// Every press and its pause go onto the caller's own tape, which comes back by reference so that
// calls can be chained. A count of zero leaves the tape as it was.
PadTape &pressOften(PadTape &tape, PadButton button, i32 times, i32 gap)
{
    for (i32 i = 0; i < times; i++)
        tape.press(button).wait(gap);
    return tape;
}

using StoryPlay = PlayedGame;

TEST_F(StoryPlay, WhatTheLastChapterBringsIsInTheSave)
{
    static SaveData save;
    // This first run has to come before the load, since the record edited below is the one it
    // leaves behind. store then puts it back for the second run to read.
    play(toMainMenu());
    load(&save);
    save.ballFlags |= kStoryVisited;
    // The episode numbers are masks with one bit for each chapter. 7 opens the first three and 3
    // marks the first two as cleared, so winning the third adds bit 2 and gives the 7 expected
    // below.
    save.sagas[0] = {kSagaOpen | kSagaGuideMet, {7, 3, 0}};
    store(&save);

    PadTape pads = toMainMenu();
    pads.press(kPadCross).wait(150);                                // the story
    pressOften(pads, kPadCross, 3, 60).wait(250);                   // its first saga
    pads.press(kPadDown).wait(30).press(kPadDown).wait(30);         // the third chapter
    pressOften(pads, kPadCross, 2, 40).wait(100).press(kPadStart);  // the introduction
    pressOften(pads.wait(900), kPadTriangle, 500, 4);               // the battle
    pressOften(pads, kPadCross, 70, 40).press(kPadStart).wait(400); // result, rewards, outro, save
    play(pads);

    load(&save);
    EXPECT_EQ(save.sagas[0].episodes[kCleared], 7u);
    EXPECT_TRUE(save.sagas[0].flags & kSagaCompleted);
    EXPECT_TRUE(save.sagas[0].flags & kSagaOutroSeen);
    EXPECT_EQ(save.money, 600);
    EXPECT_TRUE(save.itemFlags[7] & 1) << "the captain's hat";
}

TEST_F(StoryPlay, ALostChapterLeadsToItsResult)
{
    // The run needs variables of its own, so it is started directly. The exit code alone would not
    // say which chapter ended, so the printed line is checked for its saga, its episode and the
    // loss.
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", kSampleData},
                                                       {"KLW_SAVES", folder / "saves"},
                                                       {"KLW_SETTINGS", folder / "settings"},
                                                       {"KLW_PAD_PLAY", toMainMenu().write(folder / "pads")},
                                                       {"KLW_GS", "none"},
                                                       {"KLX_TEST_MODE", "6"},
                                                       {"KLX_RENDER_TEST", "1"},
                                                       {"KLX_STORY_SCENARIO_TEST", "1"},
                                                       {"KLX_STORY_LOSS_TEST", "1"}}});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    EXPECT_THAT(run.output, testing::HasSubstr("story-result PASS saga=0 episode=1 lost=1 frames=120"));
}

class StoryResult : public PlayedModes {
protected:
    // Static, because it runs as an argument for the base class, before this object is built.
    // pressOften returns a reference to the local tape, and returning by value copies it in time.
    static PadTape confirmAllTheTime()
    {
        PadTape tape;
        return pressOften(tape, kPadCross, 1000, 0);
    }

    StoryResult() : PlayedModes(confirmAllTheTime()) {}
};

TEST_F(StoryResult, IsLeftByWhoCannotWait)
{
    Screen_LoadArchive(kSlotStory, 12);
    // The money is the same for all three difficulties, so the 700 below does not depend on the
    // one in use.
    gProgress->rewards = {{700, 700, 700}, {7, -1, -1}, {-1, -1, -1}, {-1, -1, -1}, {-1, -1, -1}};
    endBattle(BattleResult::kSide0Won, 60.0_r);
    EXPECT_EQ(HistResult_Run(3), 1);
    EXPECT_EQ(gSaveData->money, 700);
}

} // namespace
