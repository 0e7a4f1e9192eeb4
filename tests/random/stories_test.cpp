/*
 * Plays drawn story chapters with random presses, in which somebody falls now and then, and looks
 * for what script events leave behind. playChapter is the loop: it draws the presses, may let
 * somebody fall, plays the frame, may restart the battle, and then looks for remains and runs the
 * FightChecks. The counters at the end of the class carry over from frame to frame and begin anew
 * with each chapter.
 */
#include "actions/ids.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/frame.h"
#include "battle/replay.h"
#include "battle/script/facade.h"
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "core/input/pad_record.h"
#include "core/pace.h"
#include "hud/hud.h"
#include "hud/node.h"
#include "sys/heap.h"
#include "sys/screen/fade.h"
#include "sys/tasks/script.h"
#include "tests/random/random_fight.h"
#include "tests/random/watch.h"

#include <cstddef>
#include <cstring>

namespace {

class RandomStory : public RandomFight {
protected:
    static constexpr i32 kLongest = 40000;
    static constexpr u64 kStandsStill = BattleWork::kPaused | BattleWork::kSwapsStage;

    // As the game's loop does.
    void restart()
    {
        Battle_Restart();
        // Otherwise playChapter would see the request again in the next frame and restart once
        // more.
        gBattleWork.flags &= ~u64{BattleWork::kRestart};
        const BattleSetup &first = gBattleReplay.setup;
        for (i32 side = 0; side < 2; side++) {
            const BattleSide &now = *BattleSide_Get(side), &then = first.sides[side];
            EXPECT_EQ(now.character, then.character);
            // Compares only the bytes before facePicture; what comes from there on may differ
            // after a restart.
            for (i32 member = 0; member < now.memberCount; member++)
                EXPECT_EQ(
                    std::memcmp(&now.members[member], &then.members[member], offsetof(BattleSetupMember, facePicture)),
                    0)
                    << "member " << member << " of side " << side << " has kept what he got";
        }
        EXPECT_EQ(Battle_GetSetup()->stage, first.stage);
        const i32 free = Heap_GetFreeSize();
        // The first restart of a chapter has nothing to compare with, as free_ is still 0. Each
        // later one must leave exactly as much as the one before.
        EXPECT_TRUE(!free_ || free == free_) << "a restart costs " << free_ - free << " bytes";
        free_ = free;
    }

    // Somebody falls from time to time, so that the chapter can end.
    void letFall()
    {
        constexpr i32 kSecondsBetween = 15;
        const i32 side = static_cast<i32>(draw_.below(2));
        // One in 15 * 30 = 450 frames passes, which is once in 15 seconds on average. Who is
        // already down or out of the ring is left alone.
        if (draw_.below(kSecondsBetween * 30) || !BtlSeq_IsFighting() || !BtlCharApi_GetHp(fighter(side)->objectId) ||
            BtlChar_TestFlag(fighter(side), kFlagRingOut))
            return;
        if (draw_.chance(20)) {
            BtlChar_SetHeldFlag(fighter(side), kFlagRingOut);
            BtlEvent_Raise(side, kEventRingOut); // in the same frame, as he would
        } else {
            BtlFacade_LowerHp(side, fighter(side)->activeMember, 0.0_r);
        }
    }

    // An event may have healed him meanwhile, and then he goes on until he falls again.
    static bool awaitsMember(i32 side) { return BtlChar_TestFlag(fighter(side), kFlagChangeAfterKo); }

    // When no event has run for a while, nothing of one is left.
    void lookForRemains()
    {
        constexpr i32 kEnough = 90, kLongestChange = 300, kLongestLine = 900;
        const bool isQuiet = BtlSeq_IsFighting() && !Gsc_GetTaskCount() && BtlFacade_AreBothInterruptible() &&
                             !(gBattleWork.flags & kStandsStill);
        // A single frame that isn't quiet starts both counts again, so they only grow while
        // nothing runs.
        quiet_ = isQuiet ? quiet_ + 1 : 0;
        shown_ = isQuiet && BtlScript_IsTextShown() ? shown_ + 1 : 0;
        if (quiet_ < kEnough)
            return;
        // After 90 quiet frames the rest must be clean, but a wait for a change may last 300, and
        // longer while a fallen member is still to be replaced.
        EXPECT_TRUE(BtlEvent_IsWaitOff() || quiet_ < kLongestChange || awaitsMember(0) || awaitsMember(1))
            << "its triggers wait for a change that never ends";
        EXPECT_LT(shown_, kLongestLine) << "a line stays";
        EXPECT_FALSE(DemoCam_IsFixed() || gBtlScript.move.runs);
        EXPECT_EQ(gBtlScript.shake, 0.0_r);
        EXPECT_EQ(gFade[0].state, 0);
        EXPECT_EQ(gFade[1].state, 0);
        EXPECT_EQ(gHud->timerRoot->y, 0);
        EXPECT_FALSE(gBattleWork.flags & BattleWork::kOutsideFight);
        for (i32 side = 0; side < 2; side++) {
            EXPECT_NE(fighter(side)->action, kActionScriptMotion);
            for (const i32 flag : {kFlagScriptHidden, kFlagScriptPosition, kFlagScriptRotation})
                EXPECT_FALSE(BtlChar_TestFlag(fighter(side), flag)) << flag;
        }
    }

    void playChapter()
    {
        constexpr u32 kScripts = 3, kFramesBetweenPauses = 300, kFramesBetweenRestarts = 2000;
        // Chapters share this object, and the free memory of one script says nothing about that of
        // another.
        free_ = quiet_ = shown_ = 0;
        begin({.script = static_cast<i32>(draw_.below(kScripts))});
        FightCheck::forgetAll();
        // Drawn once for the chapter: in the others Start is held back during the talk after a
        // win, so that it is played to its end.
        const bool skipsEnd = draw_.chance(30);
        Pad pad;
        for (i32 frame = 0; frame < kLongest && !HasFailure(); frame++) {
            pad = drawPad(pad);
            const bool mayPress = skipsEnd || BtlSeq_GetState() != BtlSeqWork::kWinTalk;
            const u32 start = mayPress && !draw_.below(kFramesBetweenPauses) ? kPadStart : 0;
            // The pad goes back into drawPad, which often returns it unchanged. Without the mask
            // one press of Start would be held for many frames.
            pad.buttons = (pad.buttons & ~u32{kPadStart}) | start;
            letFall();
            if (play(1, pad))
                return;
            // Either the game has asked for it, or it comes by chance, about once in 2000 frames
            // of fighting.
            if (gBattleWork.flags & BattleWork::kRestart ||
                (BtlSeq_IsFighting() && !draw_.below(kFramesBetweenRestarts)))
                restart();
            if (gPortResim)
                continue;
            lookForRemains();
            if (BtlSeq_IsFighting() && !(gBattleWork.flags & kStandsStill))
                FightCheck::lookAtAll();
        }
        // The loop also ends at a failure, which has been reported already; only a chapter that
        // has used up its frames is reported here.
        if (!HasFailure())
            ADD_FAILURE() << "the chapter never ends: state " << BtlSeq_GetState() << ", event " << gBtlScript.action
                          << ", " << Gsc_GetTaskCount() << " tasks, actions " << fighter(0)->action << " and "
                          << fighter(1)->action;
    }

private:
    i32 free_ = 0, quiet_ = 0, shown_ = 0;
};

TEST_F(RandomStory, DISABLED_OfStories)
{
    constexpr i32 kChapters = 3;
    for (i32 chapter = 0; chapter < kChapters && !HasFailure(); chapter++)
        playChapter();
}

} // namespace
