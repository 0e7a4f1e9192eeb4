// A stick's way from the gamepad's axes to the game.
#pragma once

#include "platform/types.h"

struct StickBytes {
    static constexpr u8 kCentre = 0x80;

    u8 x = kCentre, y = kCentre;
};

// deadzone in percent, -1 for the plain mapping. With one, the bytes leave out what the game takes for rest.
StickBytes stick_bytes(i32 deadzone, i32 x, i32 y);

struct GameStick {
    float x, y;
    i32 direction; // 0 none, 1 up, 2 down, 3 left, 4 right
};

// What the game makes of the bytes.
GameStick game_stick(StickBytes bytes);

// An axis of -32,768 to 32,767 as -1 to 1.
float Stick_AxisValue(i32 axis);
