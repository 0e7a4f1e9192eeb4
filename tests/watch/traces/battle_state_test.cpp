/*
 * Tests what is told about the game's state from outside: the digest that peers compare, the
 * questions about a battle while there is none, and a switch for the menus.
 */
#include "watch/traces/battle_state.h"

#include "main/progress.h"
#include "watch/traces/menu_switches.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Peers of other builds compute the same numbers.
TEST(NetDigest, OutsideBattlesOnlyTheMenusCount)
{
    EXPECT_EQ(Port_NetDigest(), 0x8AC123D6F7DCE585u);
    static ProgressRecord progress{};
    progress.step = 39;
    progress.flags = ProgressRecord::kFirstRun | ProgressRecord::kLoading;
    gProgress = &progress;
    EXPECT_EQ(Port_NetDigest(), 0x51B5BF3D3545D033u);
}

TEST(BattleState, WithoutABattleThereIsNothingToTell)
{
    // Starts at 7 to show that the outcome is set to 0 even when the call returns -1.
    i32 value = 7;
    EXPECT_EQ(Port_BattleSeqState(), -1);
    EXPECT_EQ(Port_BattleOutcome(&value), -1);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(Port_BattleRoster(0, &value, 1), 0);
}

TEST(MenuSwitches, TheSpectatorLineIsShownUnlessSwitchedOff)
{
    // Asked in a child process, whose exit code carries the answer, so nothing remembered there
    // affects the second question.
    EXPECT_EXIT(_exit(Port_SpecLineShown()), testing::ExitedWithCode(1), "");
    setenv("KLW_SPEC_LINE", "0", 1);
    EXPECT_EQ(Port_SpecLineShown(), 0);
}

} // namespace
