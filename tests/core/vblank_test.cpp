/*
 * Covers the pacing of blanks and what happens at each of them. The Pace tests work with
 * vblank_wait and the real clock; the VBlank tests go through Port_VBlank, the pad read and the
 * console's sync calls, with environment variables set before the first blank to choose the mode.
 */
#include "core/vblank.h"

#include "core/console.h"
#include "core/input/pads.h"
#include "core/settings.h"
#include "platform/clock.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

constexpr u64 kMillisecond = 1'000'000;

void pass(u64 ms)
{
    Clock_SleepUntil(Clock_Now() + ms * kMillisecond);
}

u64 sleptDuring(void (*step)())
{
    const u64 before = gPortSleptNs;
    step();
    return gPortSleptNs - before;
}

TEST(Pace, TheBlankFollowsTheChosenSpeed)
{
    const struct {
        i32 percent;
        u64 ns;
    } cases[] = {{100, 16'683'350}, {200, 8'341'675}, {300, 8'341'675}, {50, 33'366'700}, {10, 33'366'700}};
    for (const auto &c : cases) {
        Port_GameSpeedSet(c.percent);
        EXPECT_EQ(Port_BlankNs(), c.ns) << c.percent;
    }
    EXPECT_EQ(Port_Setting("game_speed", 0), 50);
}

TEST(Pace, DeadlinesLieOnOneGrid)
{
    vblank_wait();
    const u64 start = Clock_Now();
    for (i32 i = 0; i < 6; i++)
        vblank_wait();
    // The start is read only after waking, a little behind the deadline, so six blanks may measure
    // slightly less than their full length. The millisecond allows for that.
    EXPECT_GE(Clock_Now() - start, 6 * Port_BlankNs() - kMillisecond);
    EXPECT_LE(Port_VBlankUsLeft(), static_cast<i32>(Port_BlankNs() / 1000));
}

TEST(Pace, ALateFrameIsNotWaitedForAndAVeryLateOneStartsANewGrid)
{
    vblank_wait();
    pass(50);
    EXPECT_GT(Port_PaceBehindUs(), 30'000);
    EXPECT_EQ(sleptDuring(vblank_wait), 0u);
    EXPECT_EQ(sPaceSlack, 0);
    EXPECT_GT(Port_PaceBehindUs(), 15'000); // one blank after the missed deadline

    pass(150);
    EXPECT_EQ(Port_PaceBehindUs(), 0);
    // The first wait only sets the new grid and returns at once; the second has a deadline ahead
    // and sleeps again.
    EXPECT_EQ(sleptDuring(vblank_wait), 0u);
    EXPECT_GT(sleptDuring(vblank_wait), 0u);
    EXPECT_EQ(sPaceSlack, 1);
}

TEST(Pace, TheTimeOfANetworkStallIsNotMadeUpFor)
{
    vblank_wait();
    pass(90);
    Port_PaceNetworkResume(1000 * kMillisecond);
    // Without the resume call it would be about 73 ms behind: 90 less the blank of 16.7.
    EXPECT_LT(Port_PaceBehindUs(), 50'000);
}

TEST(VBlank, LateInputWaitsAtThePadReadInstead)
{
    setenv("KLW_GS", "off", 1);
    setenv("KLW_PACED", "1", 1);
    setenv("KLW_LATE_INPUT", "1", 1);
    vblank_wait();
    EXPECT_EQ(sleptDuring(Port_VBlank), 0u);
    EXPECT_EQ(sleptDuring(Port_VBlank), 0u);
    // Both blanks passed without sleeping and are owed to the pad read. A third isn't added: it
    // sleeps at once, and the count stays at two until the read clears it.
    EXPECT_EQ(sLateOwed, 2);
    gPortPaceShiftNs = 60 * kMillisecond; // a busy machine doesn't miss this deadline
    EXPECT_GT(sleptDuring(Port_VBlank), 0u);
    EXPECT_EQ(sLateOwed, 2);

    PadRecord record;
    scePad2Read(0, &record);
    EXPECT_EQ(sLateOwed, 0);
}

i32 gBlanksSeen;

i32 countBlank(i32 mode)
{
    // Adding the mode as well makes the total of 3 prove two things: one call for each blank, and
    // mode 0 each time.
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
    // Each blank adds one record of 36 bytes.
    EXPECT_EQ(std::filesystem::file_size(table), 3 * 36u);
}

} // namespace
