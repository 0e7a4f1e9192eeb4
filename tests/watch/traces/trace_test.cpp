#include "watch/traces/trace.h"

#include "battle/sequence.h"
#include "modes/save/save_data.h"
#include "tests/run/folder.h"
#include "ui/overlay.h"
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

    static inline BtlSeqWork sequence_;
};

TEST_F(Trace, AStoryBattleThatIsFoughtPasses)
{
    setenv("KLX_STORY_BATTLE_TEST", "5", 1);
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
    Port_Trace(2);
    EXPECT_EQ(gPortUnlockDone, 1);
}

TEST_F(Trace, AnEndedBattlesMemoryIsWrittenOnce)
{
    const TestFolder folder;
    const std::string path = folder / "heap.bin";
    setenv("KLW_DUMP", path.c_str(), 1);
    sequence_.state = BtlSeqWork::kOver;
    Port_Trace(100);
    Port_Trace(699);
    EXPECT_EXIT(Port_Trace(700), testing::ExitedWithCode(0), "");
    EXPECT_EQ(std::ifstream(path, std::ios::ate).tellg(), 28'559'588);
}

} // namespace
