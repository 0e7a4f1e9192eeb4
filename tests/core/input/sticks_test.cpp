/*
 * Tests both halves of the stick's path: host axes become console bytes, and those become the
 * game's direction and push.
 */
#include "core/input/sticks.h"

#include <gtest/gtest.h>

namespace {

TEST(Sticks, BytesOfThePlainMappingAndOfADeadZone)
{
    const struct {
        i32 deadzone, x, y;
        u8 byteX, byteY;
    } cases[] = {
        {-1, -32768, 32767, 0, 255}, {-1, 0, 0, 128, 128},    {20, 32767, 0, 255, 128},
        {20, -32768, 0, 0, 128},     {20, 6881, 0, 178, 128}, {20, 0, -6881, 128, 77},
        {20, 6500, 0, 128, 128},     {0, 0, 0, 128, 128},     {90, 32767, 32767, 232, 232},
    };
    for (const auto &c : cases) {
        const StickBytes bytes = stick_bytes(c.deadzone, c.x, c.y);
        EXPECT_EQ(bytes.x, c.byteX) << c.deadzone << ' ' << c.x << ' ' << c.y;
        EXPECT_EQ(bytes.y, c.byteY) << c.deadzone << ' ' << c.x << ' ' << c.y;
    }
}

TEST(Sticks, TheGameSeesADirectionAndNeverMoreThanAFullPush)
{
    const struct {
        StickBytes bytes;
        float x, y;
        i32 direction;
    } cases[] = {
        {{128, 128}, 0, 0, 0},
        {{178, 77}, 0.5F / 77.5F, -0.5F / 77.5F, 0},
        {{255, 128}, 1, 0, 4},
        {{0, 128}, -1, 0, 3},
        {{128, 255}, 0, 1, 2},
        {{128, 0}, 0, -1, 1},
        {{255, 255}, 0.7071F, 0.7071F, 2},
    };
    for (const auto &c : cases) {
        const GameStick stick = game_stick(c.bytes);
        EXPECT_NEAR(stick.x, c.x, 1e-4);
        EXPECT_NEAR(stick.y, c.y, 1e-4);
        EXPECT_EQ(stick.direction, c.direction) << int{c.bytes.x} << ' ' << int{c.bytes.y};
    }
}

} // namespace
