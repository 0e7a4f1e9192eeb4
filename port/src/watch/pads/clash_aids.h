// What the clash aids (clash.h) do to a pad: flicks become presses, presses turn the stick.
#pragma once

#include "core/input/sticks.h"

// Flicking the stick in a new direction presses Square and Triangle together.
struct ClashStick {
    i32 sector = -1;
    bool pulse = false;
};
u32 ClashStick_Update(ClashStick *state, StickBytes left);

// Each press of Square turns the stick on by speed / 4 quarters of a circle, one quarter a read.
struct ClashSquare {
    i32 step = 0;
    i32 credit = 0;
    bool held = false;
};
void ClashSquare_Update(ClashSquare *state, bool held, i32 speed, StickBytes *left);

// Applies both to what the port's player does now.
void ClashAids_Apply(i32 port, u32 *buttons, StickBytes *left);
