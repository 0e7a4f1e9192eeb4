/*
 * Checks the conversion of a timer's count, 15734 to the second, into microseconds and frames.
 */
#include "sys/timer.h"

#include <gtest/gtest.h>

TEST(Timer, ReadsItsCountAsTime)
{
    Timer_Init(0);
    Timer_Start(0);
    EXPECT_EQ(Timer_GetMode(0), 0x3C3u);
    EXPECT_EQ(Timer_GetMicros(0), 0u);

    Timer_SetCount(0, 15734);
    EXPECT_EQ(Timer_ReadMicros(0), 1000000u);
    EXPECT_EQ(Timer_GetFrames(0), 60.0_r);
    EXPECT_EQ(Timer_GetMicros(1), 0u);
    EXPECT_EQ(Timer_GetMicros(2), 0u);

    // The compare value was reached once: the count began again.
    Timer_SetMode(0, 0x400, '|');
    EXPECT_EQ(Timer_GetMicros(0), static_cast<u32>((15734 + 0xFFFF) * 1000000ull / 15734));
    Timer_Stop(0);
    // The mode is 0x3C3 | 0x400 = 0x7C3 by now; stopping takes 0x80 out of it.
    EXPECT_EQ(Timer_GetMode(0), 0x743u);
}
