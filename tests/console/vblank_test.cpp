/*
 * Checks what happens at each vertical blank: when the program sleeps to keep its pace, and what
 * it counts, records and tells the game. With late input a blank's wait is put off and added to
 * sLateOwed, and the pad read makes up for it.
 */
#include "console/vblank.h"

#include "console/pads.h"
#include "core/pace.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

u64 sleptDuring(void (*step)())
{
    const u64 before = gPortSleptNs;
    step();
    return gPortSleptNs - before;
}

TEST(VBlank, LateInputWaitsAtThePadReadInstead)
{
    setenv("KLW_GS", "off", 1);
    setenv("KLW_PACED", "1", 1);
    setenv("KLW_LATE_INPUT", "1", 1);
    Port_VBlank(); // the first one keeps the state that sessions begin with, which takes its time
    Pace_Restart();
    vblank_wait();
    EXPECT_EQ(sleptDuring(Port_VBlank), 0u);
    EXPECT_EQ(sleptDuring(Port_VBlank), 0u);
    EXPECT_EQ(sLateOwed, 2);
    gPortPaceShiftNs = 60'000'000; // a busy machine doesn't miss this deadline
    // No more than two waits are put off: the third blank sleeps at once, and sLateOwed stays at
    // 2.
    EXPECT_GT(sleptDuring(Port_VBlank), 0u);
    EXPECT_EQ(sLateOwed, 2);

    PadRecord record;
    scePad2Read(0, &record);
    EXPECT_EQ(sLateOwed, 0);
}

i32 gBlanksSeen;

i32 countBlank(i32 mode)
{
    // Adding the mode as well makes the total differ from the number of blanks if a mode other
    // than 0 is ever passed.
    gBlanksSeen += 1 + mode;
    return 0;
}

TEST(VBlank, TellsTheGameLastAndWritesThePadTable)
{
    const TestFolder folder;
    const std::filesystem::path table = folder / "pad_table.bin";
    setenv("KLW_PAD_TABLE", table.c_str(), 1);
    EXPECT_EQ(sceGsSyncVCallback(countBlank), nullptr);
    for (i32 i = 0; i < 3; i++)
        EXPECT_EQ(sceGsSyncV(0), 0);
    EXPECT_EQ(gBlanksSeen, 3);
    EXPECT_EQ(gPortVBlanks, 3);
    EXPECT_EQ(gPortLiveBlanks, 3);
    EXPECT_EQ(std::filesystem::file_size(table), 3 * 36u);
}

} // namespace
