/*
 * Tests how stick and button readings become presses in a clash, and how the D-pad or the right
 * stick picks a target. Each helper remembers earlier readings in a state that the caller keeps,
 * so the order of calls within a test matters.
 */
#include "core/input/pad_record.h"
#include "core/settings.h"
#include "watch/pads/clash.h"
#include "watch/pads/clash_aids.h"
#include "watch/pads/tag_target.h"

#include <gtest/gtest.h>

namespace {

constexpr StickBytes kUp = {128, 0}, kRight = {255, 128}, kDown = {128, 255}, kRest = {};

TEST(ClashStick, EachFlickIsOnePressAndARelease)
{
    constexpr u32 kPress = kPadSquare | kPadTriangle;
    ClashStick state;
    // A held direction presses once. Going straight from right to up is a new flick, with no rest
    // needed between.
    const struct {
        StickBytes stick;
        u32 buttons;
    } reads[] = {{kRight, kPress}, {kRight, 0}, {kRight, 0}, {kUp, kPress},   {kUp, 0},
                 {kRight, kPress}, {kRest, 0},  {kRest, 0},  {kRight, kPress}};
    for (const auto &read : reads)
        EXPECT_EQ(ClashStick_Update(&state, read.stick), read.buttons) << &read - reads;
}

TEST(ClashSquare, ATapTurnsTheStickByItsSpeed)
{
    ClashSquare state;
    StickBytes stick;
    ClashSquare_Update(&state, true, 9, &stick);
    EXPECT_EQ(stick.x, kRight.x);
    // One tap lasts for two readings at speed 9: right, then down without the button. The third
    // leaves the stick centred.
    EXPECT_EQ(state.credit, 5);
    stick = {};
    ClashSquare_Update(&state, false, 9, &stick);
    EXPECT_EQ(stick.y, kDown.y);
    stick = {};
    ClashSquare_Update(&state, false, 9, &stick);
    EXPECT_EQ(stick.x, StickBytes::kCentre);
    EXPECT_EQ(stick.y, StickBytes::kCentre);
}

TEST(ClashSquare, AnUnknownSpeedIsTheFastest)
{
    Port_SettingSave("clash_square_x", 5);
    EXPECT_EQ(Port_ClashSquareX(), 9);
}

TEST(TagTarget, OneChoiceAPush)
{
    TagTargetLatches latches{};
    EXPECT_EQ(TagTarget_ByDpad(&latches, kPadLeft), 0x83);
    EXPECT_EQ(TagTarget_ByDpad(&latches, kPadLeft), 0);
    EXPECT_EQ(TagTarget_ByDpad(&latches, kPadLeft | kPadRight), 0);
    EXPECT_EQ(TagTarget_ByDpad(&latches, 0), 0);
    // Right together with L2 chooses nothing and still uses up the push, so right alone gives 0
    // afterwards.
    EXPECT_EQ(TagTarget_ByDpad(&latches, kPadRight | kPadL2), 0);
    EXPECT_EQ(TagTarget_ByDpad(&latches, kPadRight), 0);

    // The stick stays down for both readings. The second gives 0x80, unlike the D-pad's 0.
    for (const u8 expected : {0x82, 0x80}) {
        StickBytes right = kDown;
        EXPECT_EQ(TagTarget_ByStick(&latches, &right), expected);
        EXPECT_EQ(right.y, StickBytes::kCentre); // the camera stays where it is
    }
}

} // namespace
