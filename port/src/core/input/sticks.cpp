/*
 * Takes a stick from signed axes to two bytes, and from bytes to the game's reading of them.
 * stick_bytes cuts out a round dead zone, stretches the rest and skips the steps that game_stick
 * counts as rest. Both directions share the same constants, so the two must change together.
 */
#include "core/input/sticks.h"

#include <algorithm>
#include <cmath>

namespace {

// The game takes 50 steps around the middle for rest and the other 77.5 for the way to the edge.
constexpr float kGameRest = 50;
constexpr float kGameRange = 77.5F;
constexpr i32 kLastStep = 77;

// Results run from 0 to 77 and from 178 to 255, with the centre for less than a quarter step. A
// value of 0.5 makes 38.75 steps, cut to 38, so the byte is 178 + 38 = 216.
u8 byteBeyondRest(float value)
{
    const float steps = std::abs(value) * kGameRange;
    if (steps < 0.25F)
        return StickBytes::kCentre;
    const i32 step = std::min(static_cast<i32>(steps), kLastStep);
    return static_cast<u8>(value > 0 ? 255 - kLastStep + step : kLastStep - step);
}

float gameAxis(u8 byte)
{
    const float value = static_cast<float>(byte) - 127.5F;
    const float beyondRest = std::max(std::abs(value) - kGameRest, 0.0F);
    return std::copysign(beyondRest, value) / kGameRange;
}

} // namespace

float Stick_AxisValue(i32 axis)
{
    return std::max(static_cast<float>(axis) / 32767, -1.0F);
}

StickBytes stick_bytes(i32 deadzone, i32 x, i32 y)
{
    // The plain mapping keeps the high byte: -32,768 gives 0, 0 gives 128 and 32,767 gives 255.
    if (deadzone < 0)
        return {static_cast<u8>((x + 32768) >> 8), static_cast<u8>((y + 32768) >> 8)};

    const float right = Stick_AxisValue(x), down = Stick_AxisValue(y);
    const float length = std::sqrt(right * right + down * down);
    const float dead = static_cast<float>(deadzone) / 100;
    if (length <= dead || length == 0)
        return {};
    // Both axes get one factor, so the direction stays. With 20 percent dead, a length of 0.6
    // becomes (0.6 - 0.2) / 0.8 = 0.5.
    const float scale = (std::min(length, 1.0F) - dead) / (1 - dead) / length;
    return {byteBeyondRest(right * scale), byteBeyondRest(down * scale)};
}

GameStick game_stick(StickBytes bytes)
{
    GameStick stick = {gameAxis(bytes.x), gameAxis(bytes.y), 0};
    const float square = stick.x * stick.x + stick.y * stick.y;
    if (square > 1) {
        const float length = std::sqrt(square);
        stick.x /= length;
        stick.y /= length;
    }

    // An exact diagonal counts as up or down.
    const bool sideways = std::abs(stick.x) > std::abs(stick.y);
    const float main = sideways ? stick.x : stick.y;
    if (main > 0.5F)
        stick.direction = sideways ? 4 : 2;
    else if (main < -0.5F)
        stick.direction = sideways ? 3 : 1;
    return stick;
}
