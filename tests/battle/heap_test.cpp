/*
 * Plays one battle and then three, each count in a process of its own, and expects the same amount
 * of heap in use at the end. The child process can't hand back a value, so it writes the figure to
 * a file named after the count, which the parent reads.
 */
#include "core/start/exit.h"
#include "main/game_main.h"
#include "sys/heap.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

// Not a local, because the exit handler is a lambda that captures nothing.
std::string sReport;

// Ends the process, which reports how much of the heap is in use then.
void playBattles(const char *count, const TestFolder &folder)
{
    setenv("KLW_GS", "none", 1);
    setenv("KLW_SAVES", (folder / "saves").c_str(), 1);
    setenv("KLW_DEMO", "1", 1);
    setenv("KLX_RENDER_TEST", "1", 1);
    setenv("KLX_MEMORY_BATTLES", count, 1);
    sReport = folder / count;
    Port_AtExit([] { std::ofstream(sReport) << Heap_GetUsedSize(); });
    Game_Main();
}

TEST(BattleHeap, IsTheSameAfterEachBattle)
{
    const TestFolder folder;
    for (const char *count : {"1", "3"})
        EXPECT_EXIT(playBattles(count, folder), testing::ExitedWithCode(0), "");
    EXPECT_GT(std::stoi(folder.read("1")), 0);
    EXPECT_EQ(folder.read("1"), folder.read("3"));
}

} // namespace
