/*
 * Tests what environment variables make of the start. They are set first, then
 * __wrap_Progress_Main is called, and the result is seen in shared variables or in the exit code.
 */
#include "watch/start/start_options.h"

#include "main/game_main.h"
#include "tests/run/folder.h"
#include "watch/start/start_battle.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

class StartOptions : public testing::Test {
protected:
    StartOptions()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
    }
};

TEST_F(StartOptions, StagesToReplaceAreReadUpToTheFirstFault)
{
    setenv("KLW_DEMO", "1", 1);
    // Commas and spaces both separate pairs, spaces around = are allowed, and 0x10 is read as 16.
    // Then 4 has no number after it, so reading ends there and 6=2 is not taken: three pairs.
    setenv("KLW_STAGE_REPLACE", "3=5, 7 = 9,0x10=1 4= ,6=2", 1);
    EXPECT_EQ(__wrap_Progress_Main(0), 0);
    ASSERT_EQ(gPortStageReplaceCount, 3);
    const i32 expected[][2] = {{3, 5}, {7, 9}, {16, 1}};
    for (i32 i = 0; i < 3; i++) {
        EXPECT_EQ(gPortReplaceOld[i], expected[i][0]);
        EXPECT_EQ(gPortReplaceNew[i], expected[i][1]);
    }
}

TEST_F(StartOptions, ADemoRunPlaysItsBattlesAndEnds)
{
    setenv("KLW_DEMO", "1", 1);
    setenv("KLX_RENDER_TEST", "1", 1);
    // Each of three calls counts one battle, and the fourth ends the process.
    setenv("KLX_MEMORY_BATTLES", "3", 1);
    for (i32 i = 0; i < 3; i++)
        __wrap_Progress_Main(0);
    EXPECT_EQ(sBattles, 3);
    EXPECT_EXIT(__wrap_Progress_Main(0), testing::ExitedWithCode(0), "");
}

TEST_F(StartOptions, AReplayFileThatIsTooShortEndsTheProcess)
{
    const TestFolder folder;
    const std::string path = folder / "short.rep";
    std::ofstream(path).put(0);
    // One byte less than the 0x1AC00 that are needed.
    std::filesystem::resize_file(path, 0x1ABFF);
    setenv("KLW_REPLAY", path.c_str(), 1);
    EXPECT_EXIT(__wrap_Progress_Main(0), testing::ExitedWithCode(2), "cannot read replay .*short.rep \\(0x1AC00 bytes");
}

} // namespace
