/*
 * Fills the battle's flags, events, result and replay with leftovers, resets once and checks that
 * these are gone while the running state and the script file number survive.
 */
#include "battle/work.h"

#include "battle/replay.h"
#include "main/game_main.h"
#include "objects/table.h"
#include "sound/stream.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

TEST(BattleWork, BeginsAnew)
{
    setenv("KLW_GS", "none", 1);
    Game_Init();
    Battle_ClearWork();
    BtlObj_Init(1);

    // Without these leftovers, the checks for a cleared state would pass even if the reset did
    // nothing.
    BtlEvent_Raise(0, kEventHurt);
    Battle_GetEventWork()->scriptFile = 3;
    BattleResult_Set(BattleResult::kSide1Won, BattleResult::kWatchAgain);
    gBattleReplay.dataFlags = BattleReplayData::kInputEnded;
    gBattleWork.running = 1;
    gBattleWork.flags = BattleWork::kRestart | BattleWork::kPaused;
    Battle_ResetWork();

    EXPECT_EQ(gBattleWork.flags, 0u);
    EXPECT_FALSE(BattleResult_HasWinner() || BtlEvent_IsNew(0, kEventHurt) || BattleReplay_TestDataFlag());
    EXPECT_TRUE(gBattleWork.running && BattleReplay_IsActive());
    EXPECT_EQ(Battle_GetEventWork()->scriptFile, 3u);
    EXPECT_FALSE(Bgm_IsStopped());
}

} // namespace
