/*
 * Checks pieces of the story mode without playing a battle: the numbering of scripts, the rewards
 * for a win, the chapter and saga menus, and the telling of long texts. The screen tests first
 * write into gProgress and gSaveData how far the player has come, then open one screen with its
 * Init function and read its work structure until Term closes it. The chapter menu is driven by
 * hand, with an update before each input, and takes part in the checks only once its clip has set
 * the pad flag.
 */
#include "modes/story/story.h"

#include "audio/netplay.h"
#include "battle/result.h"
#include "main/progress.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/narration.h"
#include "modes/story/result.h"
#include "modes/story/saga_select.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/disc/archive.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using testing::ElementsAre;

// Each script number is taken apart again and has to give back the saga and chapter it came from,
// so the two directions of the mapping cannot drift apart.
TEST(StoryScripts, BelongToOneChapterEach)
{
    std::set<i32> scripts;
    for (i32 saga = 0; saga < kSagas; saga++) {
        for (i32 chapter = 0; chapter < kStorySagas[saga].chapters; chapter++) {
            const i32 script = ModeMenu_GetLine(saga, chapter);
            scripts.insert(script);
            i32 found[2];
            HistResult_SplitEpisode(script, &found[0], &found[1]);
            EXPECT_THAT(found, ElementsAre(saga, chapter)) << script;
        }
    }
    // Two chapters with the same script would make the set smaller. Together with 47 as the
    // highest number, 48 different ones fill 0 to 47, provided none is negative.
    EXPECT_EQ(scripts.size(), 48u);
    EXPECT_EQ(*scripts.rbegin(), 47);
    // The fifth saga is not numbered in the order of its chapters: index 4 has script 20 and index
    // 1 has 21. Counting chapters would therefore give wrong scripts.
    EXPECT_EQ(ModeMenu_GetLine(4, 1), 21);
    EXPECT_EQ(ModeMenu_GetLine(4, 4), 20);
}

class Story : public WithClips {
protected:
    Story()
    {
        Screen_LoadArchive(2, 12);
        // The first three numbers are the money for each difficulty. With difficulty 1 a win
        // brings 200. The -1 entries promise nothing, and tests replace the ones they need.
        gProgress->rewards = {{100, 200, 300}, {-1, -1, -1}, {-1, -1, -1}, {-1, -1, -1}, {-1, -1, -1}};
        gProgress->story.difficulty = 1;
    }

    // What the player gets, as kind and value.
    std::vector<std::pair<i32, i32>> win(i32 saga, i32 chapter)
    {
        gProgress->story.saga = saga;
        gProgress->story.chapter = chapter;
        BattleResult_Clear();
        BattleResult_GetPtr()->flags = BattleResult::kSide0Won;
        HistResult_Init(3);
        std::vector<std::pair<i32, i32>> rewards;
        for (i32 i = 0; i < gHistResult->rewards.count; i++)
            rewards.emplace_back(gHistResult->rewards.things[i].kind, gHistResult->rewards.things[i].value);
        // Like the list of rewards, the points are copied out before HistResult_Term ends the work
        // they are read from.
        points = gHistResult->points;
        HistResult_Term();
        return rewards;
    }

    i32 points = 0;
};

TEST_F(Story, GrantsWhatThePlayerDoesNotHaveYet)
{
    StoryRewards &promised = gProgress->rewards;
    promised.items[0] = 7;
    promised.characters[0] = 10;
    promised.stages[0] = 17;
    promised.chapters[0] = 3; // both belong to the second saga
    promised.chapters[1] = 4;
    // Five promises give six entries, because the saga of the new chapters is announced as well,
    // once and ahead of them.
    EXPECT_THAT(win(0, 0), ElementsAre(std::pair(kGotItem, 7), std::pair(kGotCharacter, 10), std::pair(kGotStage, 17),
                                       std::pair(kGotSaga, 1), std::pair(kGotChapter, 3), std::pair(kGotChapter, 4)));
    EXPECT_EQ(points, 200);
    // Scripts 3 and 4 are the first two chapters of saga 1, so bits 0 and 1 are set: 1 + 2 = 3.
    EXPECT_EQ(gSaveData->sagas[1].episodes[kUnlocked], 3u);
    EXPECT_TRUE(gSaveData->charUnlock[0] >> 10 & 1);

    Save_AddItem(136); // doubles the points
    // Everything promised is owned after the first win, so the list stays empty, but the money is
    // paid again, now as 2 * 200 = 400.
    EXPECT_THAT(win(0, 0), ElementsAre());
    EXPECT_EQ(points, 400);
}

TEST_F(Story, ABallThatWasFoundIsKept)
{
    gProgress->story = {};
    BattleResult_Clear();
    BattleResult_GetPtr()->flags = BattleResult::kSide0Won;
    BattleResult_GetPtr()->foundItem = 3;
    HistResult_Init(3);
    EXPECT_EQ(gHistResult->rewards.things[0].kind, kGotBall);
    // Balls are counted from one: ball 3 is bit 2, which is 4. The mask keeps the seven ball bits
    // and leaves out the other flags stored beside them.
    EXPECT_EQ(gSaveData->ballFlags & 0x7F, 4u);
    HistResult_Term();
}

TEST_F(Story, ChaptersThatAreNotOpenCannotBeReached)
{
    gProgress->story.saga = 0;
    // Bits 0 and 1 open the first two chapters, so the cursor has to stop at 1 going down and at 0
    // going up, without wrapping round.
    gSaveData->sagas[0].episodes[kUnlocked] = 3;
    ModeMenu_Init(2);
    gModeMenu->flags |= ModeMenuWork::kOpened;
    i32 result = 1;
    const auto press = [&](u32 button) {
        Dma_ResetBuffers();
        ModeMenu_Update();
        gPad[0].gameRepeat = button;
        ModeMenu_Input(&result);
        return gModeMenu->cursor;
    };
    // Frames without a button pass until the clip sets its pad flag, so that the presses checked
    // below are not spent on the opening.
    while (!(gModeMenu->player.flags & FlashPlayer::kPad))
        press(0);
    EXPECT_EQ(press(kGameDown), 1);
    EXPECT_EQ(press(kGameDown), 1);
    EXPECT_EQ(press(kGameUp), 0);
    EXPECT_EQ(press(kGameUp), 0);
    ModeMenu_Term();
}

TEST_F(Story, OnlyAChapterThatTheDataTellsBegins)
{
    for (const i32 saga : {0, 1}) {
        gProgress->story.saga = saga;
        gSaveData->sagas[saga].episodes[kUnlocked] = 1;
        ModeMenu_Init(2);
        gModeMenu->flags |= ModeMenuWork::kOpened;
        gModeMenu->level = 1;
        while (!(gModeMenu->player.flags & FlashPlayer::kPad)) {
            Dma_ResetBuffers();
            ModeMenu_Update();
        }
        i32 result = 1;
        gPad[0].gamePressed = kGameStart;
        ModeMenu_Input(&result);
        // Both sagas have their first chapter unlocked in the same way, so the save cannot explain
        // the difference. A countdown that is not zero means that the chapter begins.
        EXPECT_EQ(gModeMenu->leaveCountdown != 0, saga == 0) << saga;
        ModeMenu_Term();
    }
}

TEST_F(Story, SagasOpenWithTheirFirstChapter)
{
    gSaveData->sagas[5].episodes[kUnlocked] = 1;
    gSaveData->sagas[0].episodes[kCleared] = 1;
    gProgress->story.saga = 5;
    HistSel_Init(1);
    EXPECT_THAT(std::vector(gHistSel->list, gHistSel->list + gHistSel->count), ElementsAre(0, 5, HistSelWork::kFiller));
    // Entries are counted from the chosen saga, not from the head of the list: the list starts
    // with saga 0, yet entry 0 is saga 5.
    EXPECT_EQ(HistSel_GetEntry(0), 5);
    // One of the 48 chapters is cleared, and 100 / 48 is 2 in whole numbers.
    EXPECT_EQ(gHistSel->completion, 2);
    EXPECT_TRUE(gSaveData->ballFlags & kStorySagaOpened);
    HistSel_Term();
}

// The file has delays for the first six lines only.
TEST_F(Story, TellsLongTextsToTheirEnd)
{
    constexpr i32 kLines = 8;
    std::vector<Bytes> entries(6);
    entries[5].u32s({kLines, 0, 1, 1, 1, 1, 1, 1});
    FlashPlayer movie = {};
    movie.triggers = 1;
    Narration narration = {};
    Narration_Begin(&narration, static_cast<const u8 *>(load(writeArchive(entries))), 0, 0);
    // The limit makes a narration that never ends fail at the checks below instead of hanging the
    // test.
    for (i32 i = 0; i < 10'000 && Narration_Speak(&narration, &movie) != kNarrationOver; i++)
        Port_AdxTick();
    EXPECT_EQ(narration.step, kNarrationOver);
    EXPECT_EQ(narration.line, kLines);
}

} // namespace
