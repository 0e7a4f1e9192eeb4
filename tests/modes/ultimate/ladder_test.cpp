/*
 * Runs the ladder's screen and the ultimate result screen frame by frame, without the game's own
 * loop. The tests put a rank, the progress and a battle's outcome in place, open the screen and
 * then look at its phase, the battle it sets up and what it saves. Ladder drives the ladder
 * itself; LadderResult builds on it, adds a finished battle and confirms its way through the
 * result pages. The state is global, so cases that share a test set it anew.
 */
#include "modes/ultimate/ladder/ladder.h"

#include "battle/result.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/ladder/result.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

namespace {

// As Ub_Main and its loop run a screen, but without waiting for the picture to fade.
class Ladder : public WithClips {
protected:
    // The archive is loaded before a test opens a screen. Fighter 5 and rank 50 are the numbers
    // that the tests count from.
    Ladder()
    {
        Screen_LoadArchive(kSlotUltimate, kUbArchive);
        gProgress->teams[0][0].fighter = 5;
        gSaveData->ubRank = 50;
    }

    // The pad is filled after updating and drawing, so the input at the end of the same frame sees
    // the buttons. While somebody talks the input is left out, and buttons given then have no
    // effect.
    void frame(u32 buttons = 0)
    {
        Dma_ResetBuffers();
        UbRank_UpdateFaceLoad();
        UbRank_Update();
        UbRank_UpdateVoice();
        UbRank_Draw();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        if (!gUbRank->screen.talk.step)
            UbRank_Input(&result);
    }

    // Gives up after 2000 frames and returns false, so a phase that is never reached fails the
    // test instead of hanging it.
    bool playUntil(i32 phase)
    {
        for (i32 i = 0; i < 2000 && gUbRank->phase != phase; i++)
            frame();
        return gUbRank->phase == phase;
    }

    // Runs empty frames until the screen takes input; buttons given earlier would be lost.
    void open()
    {
        UbRank_Init();
        while (!(gUbRank->screen.flags & UbScreen::kInputBegun))
            frame();
    }

    i32 result = 1;
};

TEST_F(Ladder, OnlyTheNextOneAboveCanBeChallenged)
{
    open();
    frame(kGameUp);
    frame(kGameUp);
    // The place is the first row shown plus the cursor's row. Two presses up from 50 end at 49, as
    // the second one is refused.
    EXPECT_EQ(gUbRank->top + gUbRank->cursor, 49);
    // This leads back to 50, the player's own place, where the cross must not change the phase.
    frame(kGameDown);
    frame(kGameCross);
    EXPECT_EQ(gUbRank->phase, kRankChoosing) << "nobody fights himself";

    frame(kGameUp);
    frame(kGameCross);
    ASSERT_TRUE(playUntil(kRankStartWait)) << "faces and animations are there";
    frame(kGameCross);
    EXPECT_TRUE(gUbRank->screen.flags & kScreenLeaving);
    const i32 foe = gUbRank->foe->character;
    UbRank_SetupBattle();
    EXPECT_EQ(BattleSide_GetMemberChara(0, 0), 5);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), foe);
    EXPECT_EQ(Battle_GetMode(), kModeRanking);
}

TEST_F(Ladder, AWinMovesThePlayerUp)
{
    struct Case {
        u32 flags;
        u32 outcome;
        i32 place;
    };
    // The fight was for place 49. A plain win gives 49, a win with kLadderChallenger 44, five
    // places further up. A defeat, or a win with kLadderPending or kLadderUpwards missing, leaves
    // the player at 50.
    const Case cases[] = {{kLadderPending | kLadderUpwards, BattleResult::kSide0Won, 49},
                          {kLadderPending | kLadderUpwards | kLadderChallenger, BattleResult::kSide0Won, 44},
                          {kLadderPending | kLadderUpwards | kLadderChallenger, BattleResult::kSide1Won, 50},
                          {kLadderPending, BattleResult::kSide0Won, 50},
                          {kLadderUpwards, BattleResult::kSide0Won, 50}};
    for (const Case &c : cases) {
        // The case before may have moved the player, so the rank is set again.
        gSaveData->ubRank = 50;
        gProgress->ub.place = 49;
        gProgress->ub.flags = c.flags;
        BattleResult_GetPtr()->flags = c.outcome;
        open();
        // The new rank is read only once the screen is back at choosing.
        EXPECT_TRUE(playUntil(kRankChoosing));
        EXPECT_EQ(gSaveData->ubRank, c.place) << c.flags;
        UbRank_Term();
    }
}

class LadderResult : public Ladder {
protected:
    LadderResult()
    {
        BattleResult &battle = *BattleResult_GetPtr();
        battle = {};
        battle.flags = BattleResult::kSide0Won;
        battle.teamHealth[0] = 100.0_r;
        battle.bestComboHits[0] = 20;
        // Four bits are set, which makes four bonuses.
        battle.eventSummary = 0b11'0011;
    }

    // Through all pages, pressing the button when something waits for it.
    bool playThrough()
    {
        UbResult_Init(3);
        const UbScreen &screen = gUbResult->result.screen;
        // The button is down in one frame of 40 and up in the others. After 3000 frames the loop
        // ends anyway, and the result is then false.
        for (i32 i = 0; i < 3000 && !(screen.flags & kScreenLeaving); i++) {
            Dma_ResetBuffers();
            UbResult_Update();
            UbResult_UpdateTalk();
            UbResult_Draw();
            gPad[0].gamePressed = i % 40 == 0 ? u32(kGameCross) : 0;
            if (!screen.talk.step)
                UbResult_Input();
        }
        // Read before UbResult_Term, because screen refers into gUbResult.
        const bool left = screen.flags & kScreenLeaving;
        UbResult_Term();
        return left;
    }
};

TEST_F(LadderResult, ACourseBringsARecordMoneyAndOnceAReward)
{
    constexpr u32 kReward = 128;
    // 800 for the health, 200 for the 20 hits and 120 for the four bonuses make 1120.
    constexpr i32 kPoints = 8 * 100 + 10 * 20 + 4 * 30; // as the sample prices them
    gProgress->subMenuPosition = 1;
    gProgress->ub.place = 3;
    // All courses but number 3 count as cleared, so this win completes them and brings the reward.
    for (CourseRecord &course : gSaveData->courses)
        course.cleared = &course != &gSaveData->courses[3];
    gSaveData->itemFlags[kReward] = 0;
    gSaveData->money = 5;

    ASSERT_TRUE(playThrough());
    EXPECT_EQ(gSaveData->courses[3].cleared, 1);
    EXPECT_EQ(gSaveData->courses[3].bestScore, kPoints);
    EXPECT_EQ(gSaveData->courses[3].best[0], 1) << "the rank";
    EXPECT_EQ(gSaveData->money, 5 + kPoints);
    EXPECT_NE(gSaveData->itemFlags[kReward], 0);

    // The flag is taken away again to show that a second win doesn't set it. The money would come
    // to 9999990 + 1120, but stops at 9999999.
    gSaveData->itemFlags[kReward] = 0;
    gSaveData->money = 9999990;
    ASSERT_TRUE(playThrough());
    EXPECT_EQ(gSaveData->itemFlags[kReward], 0);
    EXPECT_EQ(gSaveData->money, 9999999);
}

TEST_F(LadderResult, ALostCourseIsOnlyWorthItsPoints)
{
    BattleResult_GetPtr()->flags = BattleResult::kSide1Won;
    gProgress->subMenuPosition = 1;
    gSaveData->money = 0;
    ASSERT_TRUE(playThrough());
    // The points are paid even for a defeat, while the record stays empty.
    EXPECT_GT(gSaveData->money, 0);
    EXPECT_EQ(gSaveData->courses[0].bestScore, 0);
    EXPECT_EQ(gSaveData->courses[0].cleared, 0);
}

} // namespace
