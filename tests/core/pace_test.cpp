/*
 * Measures the frame pacing against the real clock. Each timing test first calls vblank_wait to
 * get a fresh deadline, then lets time pass and looks at how far behind the pacing is, or at how
 * much gPortSleptNs grew during a step.
 */
#include "core/pace.h"

#include "core/settings.h"
#include "platform/clock.h"

#include <gtest/gtest.h>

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
    // 300 gives the same blank as 200, and 10 the same as 50, so the speed is held between 50 and
    // 200 percent. The setting keeps the limited value, not the one asked for.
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
    EXPECT_GE(Clock_Now() - start, 6 * Port_BlankNs() - kMillisecond);
    EXPECT_LE(Port_VBlankUsLeft(), static_cast<i32>(Port_BlankNs() / 1000));
}

TEST(Pace, ALateFrameIsNotWaitedForAndAVeryLateOneStartsANewGrid)
{
    vblank_wait();
    pass(50);
    // The deadline was about 16.7 ms away, so a pass of 50 ms ends some 33 ms behind it.
    EXPECT_GT(Port_PaceBehindUs(), 30'000);
    EXPECT_EQ(sleptDuring(vblank_wait), 0u);
    EXPECT_EQ(sPaceSlack, 0);
    EXPECT_GT(Port_PaceBehindUs(), 15'000); // one blank after the missed deadline

    pass(150);
    EXPECT_EQ(Port_PaceBehindUs(), 0);
    EXPECT_EQ(sleptDuring(vblank_wait), 0u);
    EXPECT_GT(sleptDuring(vblank_wait), 0u);
    EXPECT_EQ(sPaceSlack, 1);
}

TEST(Pace, TheTimeOfANetworkStallIsNotMadeUpFor)
{
    vblank_wait();
    pass(90);
    Port_PaceNetworkResume(1000 * kMillisecond);
    EXPECT_LT(Port_PaceBehindUs(), 50'000);
}

} // namespace
