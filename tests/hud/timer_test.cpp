/*
 * Finds the timer's digits in the picture by their colour and checks their place and size as the
 * time runs out. Each look yields the rectangle around the matching pixels, so two looks can be
 * compared for growth.
 */
#include "hud/timer.h"

#include "tests/hud/hud_scene.h"

#include <gtest/gtest.h>

namespace {

struct Digits {
    // Starts inside out, so that the first matching pixel sets all four edges.
    u32 top = 448, bottom = 0, left = 512, right = 0;

    u32 height() const { return bottom - top; }
};

// Where the timer shows a colour, given by what its channels have at least and at most.
Digits find(const Screenshot &picture, u32 least, u32 most)
{
    Digits digits;
    for (u32 y = 0; y < 60; y++) {
        for (u32 x = 232; x < 280; x++) {
            const u32 pixel = picture.at(x, y);
            // Each channel is compared by itself; the packed numbers would let the highest one
            // decide.
            const auto fits = [=](u32 shift) {
                const u32 channel = pixel >> shift & 0xFF;
                return channel >= (least >> shift & 0xFF) && channel <= (most >> shift & 0xFF);
            };
            if (fits(0) && fits(8) && fits(16))
                digits = {std::min(digits.top, y), std::max(digits.bottom, y), std::min(digits.left, x),
                          std::max(digits.right, x)};
        }
    }
    return digits;
}

// Each pair is the least and the most, with red in the lowest byte.
constexpr u32 kWhite[] = {0xF0F0F0, 0xFFFFFF}, kYellow[] = {0x40D0F0, 0x60F0FF}, kRed[] = {0x3850F0, 0x5068FF};

TEST_F(HudScene, TimerTurnsRedAndJumpsAtTheEnd)
{
    setSecondsLeft(105);
    const Digits three = find(look(), kWhite[0], kWhite[1]);
    // Left and right add up to 512 when the middle is at 256, the centre of the screen.
    EXPECT_NEAR(three.left + three.right, 512, 8);
    EXPECT_GT(three.right - three.left, 24u);
    setSecondsLeft(7);
    const Digits late = find(look(), kYellow[0], kYellow[1]);
    EXPECT_NEAR(late.left + late.right, 512, 8);
    setSecondsLeft(3);
    const Digits jumped = find(look(), kRed[0], kRed[1]);
    // More than a third taller: digits of 15 rows would have to exceed 20.
    EXPECT_GT(jumped.height(), 4 * late.height() / 3);
    run(20);
    EXPECT_NEAR(find(look(), kRed[0], kRed[1]).height(), late.height(), 1);
}

} // namespace
