/*
 * Feeds held buttons to the emote input frame by frame and reads back the pose and its time. The
 * state is kept between calls and between tests, so tests that need a fresh start reset it.
 */
#include "battle/emote.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kHeld = 0x4001, kMoves = 0x0010;

i32 hold(i32 frames, i32 emote)
{
    i32 result = 0;
    for (i32 i = 0; i < frames; i++)
        result = BtlEmote_Input(3, kHeld, 1, emote);
    return result;
}

TEST(Emote, GoesOnAfterItsButtonsAreReleased)
{
    Real time;
    EXPECT_TRUE(hold(10, 5));
    EXPECT_EQ(BtlEmote_Pose(3, &time), 5);
    // The first frame is at 0 and each later one adds 2, so ten frames end at 9 * 2 = 18. The
    // released frame goes on to 20.
    EXPECT_EQ(time, 18.0_r);
    EXPECT_FALSE(BtlEmote_Input(3, 0, 1, 5));
    EXPECT_EQ(BtlEmote_Pose(3, &time), 5);
    EXPECT_EQ(time, 20.0_r);
    hold(1, 6);
    EXPECT_EQ(BtlEmote_Pose(3, &time), 6);
    EXPECT_EQ(time, 0.0_r);
}

TEST(Emote, SmoothOnesCountFrames)
{
    Real time;
    BtlEmote_Reset();
    hold(101, 24);
    EXPECT_EQ(BtlEmote_Pose(3, &time), 24);
    // This one adds 1 a frame: 101 frames, with the first at 0.
    EXPECT_EQ(time, 100.0_r);
}

TEST(Emote, EndsWithAnythingElse)
{
    Real time;
    const auto ends = [&time](u32 buttons, i32 idle, i32 emote) {
        BtlEmote_Reset();
        hold(2, 5);
        EXPECT_FALSE(BtlEmote_Input(3, buttons, idle, emote));
        return BtlEmote_Pose(3, &time) == 0;
    };
    EXPECT_TRUE(ends(kHeld | kMoves, 1, 5));
    EXPECT_TRUE(ends(kHeld, 0, 5));
    EXPECT_TRUE(ends(kHeld, 1, 0));
    EXPECT_TRUE(ends(kHeld, 1, 28));
    EXPECT_FALSE(BtlEmote_Input(12, kHeld, 1, 5));
}

} // namespace
