/*
 * Tests Port_Trace, which acts on global state and is called with a rising number. The fixture
 * provides a battle being fought, and each test sets variables or modes before the calls. Where a
 * run is to end, the exit code tells how.
 */
#include "watch/traces/trace.h"

#include "battle/sequence.h"
#include "battle/tag/state.h"
#include "modes/save/save_data.h"
#include "net/match/match.h"
#include "peer/tag/client.h"
#include "tests/run/folder.h"
#include "ui/overlay.h"
#include "voice/state.h"
#include "watch/start/start_battle.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

namespace {

class Trace : public testing::Test {
protected:
    Trace()
    {
        sequence_.state = BtlSeqWork::kFighting;
        gBtlSeq = &sequence_;
        sBattles = 1;
        setenv("KLX_RENDER_TEST", "1", 1);
    }

    // Static, because gBtlSeq still points to it after a test's own object is gone.
    static inline BtlSeqWork sequence_;
};

TEST_F(Trace, AStoryBattleThatIsFoughtPasses)
{
    setenv("KLX_STORY_BATTLE_TEST", "5", 1);
    // At 59 ticks the battle hasn't lasted long enough and the process goes on. At 60 it ends with
    // success.
    BtlSeq_GetClock()->ticks = 59;
    Port_Trace(1);
    BtlSeq_GetClock()->ticks = 60;
    EXPECT_EXIT(Port_Trace(2), testing::ExitedWithCode(0), "");
}

TEST_F(Trace, AMissionWithoutFightersFails)
{
    setenv("KLX_MISSION_TEST", "3", 1);
    EXPECT_EXIT(Port_Trace(1), testing::ExitedWithCode(3), "");
}

TEST_F(Trace, TheOverlaysWishToUnlockEverythingIsServed)
{
    static SaveData save;
    gPortUnlockAll = 1;
    Port_Trace(1);
    EXPECT_EQ(gPortUnlockAll, 0);
    EXPECT_EQ(gPortUnlockDone, 0); // there was nothing to unlock yet
    gSaveData = &save;
    gPortUnlockAll = 1;
    // The wish is made once and stays open while it is refused, so the last call can serve it
    // without its being set again.
    sMode = kHost;
    Port_Trace(2);
    EXPECT_EQ(gPortUnlockDone, 0) << "the other player's game doesn't do it";
    sMode = kOffline;
    sTagActors = 4;
    sTagClient.isNetwork = true;
    TagClient_Show();
    Port_Trace(3);
    EXPECT_EQ(gPortUnlockDone, 0) << "nor do those in a room";
    sTagActors = 2;
    Port_Trace(4);
    EXPECT_EQ(gPortUnlockDone, 1);
}

TEST_F(Trace, OnlyWhoFightsHearsVoicesFromAfar)
{
    // A spectator gets a count of 0, so no distances apply to him.
    for (const auto &[mode, fighters] : {std::pair(kJoiner, 2), std::pair(kSpectator, 0)}) {
        sMode = mode;
        Port_Trace(1);
        EXPECT_EQ(gVoice.wishes.world.count, fighters);
    }
}

TEST_F(Trace, AnEndedBattlesMemoryIsWrittenOnce)
{
    const TestFolder folder;
    const std::string path = folder / "heap.bin";
    setenv("KLW_DUMP", path.c_str(), 1);
    sequence_.state = BtlSeqWork::kOver;
    // The end is first seen at 100. At 699 nothing happens yet, and at 700, 600 later, the file is
    // written and the process ends.
    Port_Trace(100);
    Port_Trace(699);
    EXPECT_EXIT(Port_Trace(700), testing::ExitedWithCode(0), "");
    // Opened at its end, so the position is the file's size.
    EXPECT_EQ(std::ifstream(path, std::ios::ate).tellg(), 28'559'588);
}

} // namespace
