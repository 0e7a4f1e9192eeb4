// The controllers as the overlay shows them, and the free camera of spectators.
#pragma once

#include "platform/types.h"

struct PortStickView {
    i32 present;
    i32 canRumble;
    float raw[4];     // left X, left Y, right X, right Y
    u8 bytes[4];      // the same as the pad record has them
    float game[4];    // the same as the game takes them
    i32 direction[2]; // left and right stick: 0 none, 1 up, 2 down, 3 left, 4 right
    float trigger[2];
    i32 triggerPressed[2];
};
static_assert(sizeof(PortStickView) == 68);

void PortInput_StickView(i32 port, PortStickView *out);

// Seven values: sideways, forward, up, turn, tilt, zoom, fast.
void PortInput_Spectator(float *out);
