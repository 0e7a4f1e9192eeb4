/*
 * Checks what a finished mission leaves in the save: the record, the money, a found ball and the
 * milestones for many cleared missions. The fixture describes a battle that was won and names the
 * mission through the progress; a test changes what it needs before MisResult_Init, which reads
 * both. playThrough then confirms page after page until the screen wants to leave.
 */
#include "modes/ultimate/missions/result.h"

#include "battle/result.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

#include <algorithm>

namespace {

constexpr i32 kMember = 3;
constexpr i32 kMission = 42;
constexpr i32 kPatience = 6000; // frames

class MissionResult : public WithClips {
protected:
    MissionResult()
    {
        Screen_LoadArchive(kSlotUltimate, kUbArchive);
        // The mission is handed over as page and position: 42 / 5 = 8 and 42 % 5 = 2 lead back to
        // missions[42].
        gProgress->ub.missionPage = kMission / 5;
        gProgress->subMenuPosition = kMission % 5;
        BattleResult *battle = BattleResult_GetPtr();
        battle->flags = BattleResult::kSide0Won;
        battle->reason = BattleResult::kKo;
        battle->teamHealth[0] = 80.0_r;
        battle->bestComboHits[0] = 12;
        battle->bestComboDamage[0] = 9000;
        // The 1 and the 23 are expected again in best[2] and best[3] of the record.
        battle->clock.minutes = 1;
        battle->clock.seconds = 23;
    }

    static void clearOthers(i32 count)
    {
        // Marks the first count missions that aren't kMission. For 28 these are 0 to 27; for 99
        // they are 0 to 99 without 42. The loop ends only when count is used up, so count must not
        // be larger than the number of other missions.
        for (i32 i = 0; count > 0; i++) {
            if (i == kMission)
                continue;
            gSaveData->missions[i].cleared = 1;
            count--;
        }
    }

    // Confirms whatever can be confirmed, until the screen wants to go.
    static void playThrough()
    {
        i32 result = 1;
        // Ends when the screen is leaving, when MisResult_Input sets result to 0, or when the
        // patience runs out. Nothing is returned, so a test that cares has to look at the flags
        // afterwards.
        for (i32 i = 0; i < kPatience && !(gMisResult->result.screen.flags & kScreenLeaving) && result; i++) {
            Dma_ResetBuffers();
            // Pressed in one frame of ten and released in between, so each press is a new one.
            gPad[0].gamePressed = i % 10 == 0 ? u32{kGameCross} : 0;
            MisResult_Update();
            MisResult_UpdateVoice();
            MisResult_Draw();
            if (!gMisResult->result.screen.talk.step)
                MisResult_Input(&result);
        }
    }
};

TEST_F(MissionResult, AVictoryIsRecordedAndPaid)
{
    gSaveData->money = 100;
    MisResult_Init(kMember);
    // The record is compared right after MisResult_Init, before any frame has run; the money only
    // after the pages have been played through.
    const i32 score = gMisResult->result.sum;
    const CourseRecord &record = gSaveData->missions[kMission];
    EXPECT_GT(score, 0);
    EXPECT_TRUE(record.cleared);
    EXPECT_EQ(record.bestScore, score);
    EXPECT_EQ(record.best[0], gMisResult->result.sheet.rank);
    EXPECT_EQ(record.best[2], 1);
    EXPECT_EQ(record.best[3], 23);
    playThrough();
    EXPECT_TRUE(gMisResult->result.screen.flags & kScreenLeaving);
    EXPECT_EQ(gSaveData->money, 100 + score);
}

// Scripted missions hide them.
TEST_F(MissionResult, ABallThatWasFoundIsKept)
{
    BattleResult_GetPtr()->foundItem = 3;
    MisResult_Init(kMember);
    // Ball 3 is bit 2, so the flags are 1 << (3 - 1) = 4.
    EXPECT_EQ(gSaveData->ballFlags, 4u);
}

TEST_F(MissionResult, ADefeatIsOnlyPaid)
{
    BattleResult_GetPtr()->foundItem = 3;
    BattleResult_GetPtr()->flags = BattleResult::kSide1Won;
    // The ball is in the battle's result here, too, but a defeat must not store it.
    MisResult_Init(kMember);
    playThrough();
    EXPECT_FALSE(gSaveData->missions[kMission].cleared);
    EXPECT_EQ(gSaveData->missions[kMission].bestScore, 0);
    EXPECT_EQ(gSaveData->ballFlags, 0u);
    EXPECT_EQ(gSaveData->money, gMisResult->result.sum);
}

TEST_F(MissionResult, EveryMilestoneIsReachedOnce)
{
    struct Case {
        i32 others;
        MissionMilestone milestone;
        i32 item; // -1 for none
        u32 flags;
    };
    // The mission just won is counted on top of the others: 28 + 1 = 29 is still too few, 29 + 1 =
    // 30 sets flag 1, 49 + 1 = 50 brings item 87, and 99 + 1 = 100 brings item 107 and flag 4.
    constexpr Case kCases[] = {
        {28, kNoMilestone, -1, 0}, {29, kThirtyCleared, -1, 1}, {49, kFiftyCleared, 87, 0}, {99, kAllCleared, 107, 4}};
    for (const Case &c : kCases) {
        // Records and flags of the case before would change the count, so both are emptied.
        std::ranges::fill(gSaveData->missions, CourseRecord{});
        gSaveData->ubFlags = 0;
        clearOthers(c.others);
        MisResult_Init(kMember);
        EXPECT_EQ(gMisResult->milestone, c.milestone) << c.others;
        EXPECT_EQ(gMisResult->result.reward, c.item) << c.others;
        EXPECT_EQ(gSaveData->ubFlags, c.flags) << c.others;
        EXPECT_TRUE(c.item < 0 || gSaveData->itemFlags[c.item] & 1) << c.others;
        playThrough();
        MisResult_Term();
        // The mission is cleared by now, so winning it again adds nothing to the count and reaches
        // no milestone.
        MisResult_Init(kMember);
        EXPECT_EQ(gMisResult->milestone, kNoMilestone) << "again";
        MisResult_Term();
    }
}

// On the first page the animation takes them away.
TEST_F(MissionResult, TheBonusesStayUntilTheyHaveLeft)
{
    BattleResult_GetPtr()->eventSummary = 0b11'0011;
    MisResult_Init(kMember);
    ResultScreen &result = gMisResult->result;
    // Without a bonus no plate would have to be visible, and the loop below would prove little.
    ASSERT_GT(result.sheet.bonusCount, 0);
    result.page = 0;
    MisResult_Update();
    MisResult_Draw();
    // The plates' names count from 1. A plate is visible only if there is a bonus for its line.
    for (i32 i = 0; i < UbScoreSheet::kPageLines; i++) {
        const std::string plate = "mc_bonus_plate0" + std::to_string(i + 1);
        const FlashClip &clip = *FlashClipList_FindByName(result.screen.player.clips, plate.c_str());
        EXPECT_EQ((clip.state & FlashClip::kVisible) != 0, i < result.sheet.bonusCount) << plate;
    }
}

} // namespace
