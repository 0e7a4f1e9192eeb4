/*
 * Raises events by hand and checks what the battle's result makes of them. Battle_UpdateWork
 * closes a frame: it turns the events raised since the last call into earlier ones and counts
 * them. BattleResult_Finish then settles the winner and the summary, a word of 64 bits. No battle
 * runs here, so the fixture makes the sequence work itself, and the tests move its clock.
 */
#include "battle/replay.h"
#include "battle/sequence.h"
#include "sys/heap.h"
#include "tests/battle/battle_setup.h"

#include <initializer_list>

namespace {

class Result : public BattleSetupTest {
protected:
    Result()
    {
        gBtlSeq = Heap_New<BtlSeqWork>();
        setUp(kModeFree);
    }

    static void happen(std::initializer_list<i32> events)
    {
        for (const i32 event : events)
            BtlEvent_Raise(0, event);
        Battle_UpdateWork();
    }

    // Finishing comes first, so that the summary takes in what has happened up to now.
    static u64 summary()
    {
        BattleResult_Finish();
        return BattleResult_GetEventSummary();
    }
    static u64 bits(std::initializer_list<i32> numbers)
    {
        u64 sum = 0;
        // The one has to be 64 bits wide, as numbers such as 37 and 47 would not fit a shift of an
        // int.
        for (const i32 number : numbers)
            sum |= u64{1} << number;
        return sum;
    }
};

TEST_F(Result, EventsAreNewOnce)
{
    BtlEvent_Raise(1, 70);
    EXPECT_TRUE(BtlEvent_IsNew(1, 70));
    // 70 is 64 + 6, so an event put into the wrong word would show up as number 6.
    EXPECT_FALSE(BtlEvent_IsNew(0, 70) || BtlEvent_IsNew(1, 6) || BtlEvent_WasRaised(1, 70));
    Battle_UpdateWork();
    BtlEvent_Raise(1, 70);
    EXPECT_FALSE(BtlEvent_IsNew(1, 70));
    EXPECT_TRUE(BtlEvent_WasRaised(1, 70));
    Battle_UpdateWork();
    // The first update makes the second raise an earlier one, and this one passes with none, so 70
    // counts as new again.
    Battle_UpdateWork();
    BtlEvent_Raise(1, 70);
    EXPECT_TRUE(BtlEvent_IsNew(1, 70));
}

TEST_F(Result, TimeIsAnEvent)
{
    BtlClock *clock = BtlSeq_GetSubClock();
    clock->minutes = 1;
    clock->seconds = 9;
    Battle_UpdateWork();
    EXPECT_TRUE(BtlEvent_IsNew(0, 10) && BtlEvent_IsNew(1, 10)); // a minute
    EXPECT_FALSE(BtlEvent_IsNew(0, 11));                         // 70 seconds
    // From 1:09 to 1:10, which is 70 seconds. The minute was reached a frame ago and is no longer
    // new.
    clock->seconds = 10;
    Battle_UpdateWork();
    EXPECT_TRUE(BtlEvent_IsNew(0, 11));
    EXPECT_FALSE(BtlEvent_IsNew(0, 10));
}

TEST_F(Result, NothingHappensInAPause)
{
    BtlEvent_Raise(0, kEventKnockedOutOther);
    gBattleWork.flags = BattleWork::kPaused;
    Battle_UpdateWork();
    EXPECT_EQ(Battle_GetResult()->knockOuts, 0);
    // The event has waited through the pause and is counted once.
    gBattleWork.flags = 0;
    Battle_UpdateWork();
    EXPECT_EQ(Battle_GetResult()->knockOuts, 1);
}

TEST_F(Result, SumsTheBattleUp)
{
    const u64 untouched = bits({3, 37, 45});
    EXPECT_EQ(summary(), untouched);

    // These four leave no trace in the summary. Bits 8 and 25 appear with the next two events.
    happen({55, 56, 57, 58});
    EXPECT_EQ(summary(), untouched);
    happen({59, 37});
    EXPECT_EQ(summary(), untouched | bits({8, 25}));

    Battle_GetSetup()->sides[0].memberCount = 2;
    Battle_GetSetup()->sides[0].members[1].items.items[7] = 3;
    happen({kEventHurt, 34, kEventFinish1, 71});
    EXPECT_EQ(summary(), bits({2, 8, 25, 40, 47}));
    // Takes bit 40 away again and leaves the others.
    happen({kEventMemberChanged});
    EXPECT_EQ(summary(), bits({2, 8, 25, 47}));
}

TEST_F(Result, NamesTheWinner)
{
    const auto finish = [](u32 flags, u32 reason) {
        BattleResult_Set(flags, reason);
        BattleResult_Finish();
        return BattleResult_GetFlags();
    };
    EXPECT_EQ(finish(BattleResult::kSide0Won, BattleResult::kTimeUp), 1u);
    EXPECT_EQ(BattleResult_GetWinnerSide(), 0);
    finish(0, BattleResult::kSide1Given);
    EXPECT_EQ(BattleResult_GetWinnerSide(), 1);
    // Where flags and reason disagree, the reason decides: side 1 is marked as the winner, but
    // side 0 is given the victory.
    finish(BattleResult::kSide1Won, BattleResult::kSide0Given);
    EXPECT_TRUE(BattleResult_HasWinner());
    EXPECT_EQ(BattleResult_GetWinnerSide(), 0);
    finish(BattleResult::kAborted, 0);
    EXPECT_TRUE(Battle_GetResult()->aborted);
    EXPECT_FALSE(BattleResult_HasWinner() || BattleResult_IsPlayerWin());
    // The same aborted result, read in another mode: story mode counts it as the player's win,
    // though there is no winner.
    Battle_GetSetup()->mode = kModeStory;
    EXPECT_TRUE(BattleResult_IsPlayerWin());
}

TEST_F(Result, ARematchMayBeAReplay)
{
    BattleResult_Set(BattleResult::kAborted, BattleResult::kWatchAgain);
    EXPECT_TRUE(BattleReplay_IsActive());
    // This reason doesn't touch the replay state, which is still active from the call before.
    BattleResult_Set(BattleResult::kAborted, BattleResult::kSide1Given);
    EXPECT_TRUE(BattleReplay_IsActive());
    BattleResult_Set(BattleResult::kAborted, BattleResult::kFightAgain);
    EXPECT_FALSE(BattleReplay_IsActive());
}

} // namespace
