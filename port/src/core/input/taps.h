// Presses between two reads of a pad. However short, each shows in one read at least.
#pragma once

#include "platform/types.h"

// A bit for each action that a key or a gamepad's button stands for.
struct PressedActions {
    u32 keys, gamepad;
};

// What went down since the player's last read; taking it clears it. Presses are noted from the first call on.
PressedActions Taps_Take(i32 player);

// Keeps presses for the next read.
void Taps_Return(i32 player, PressedActions presses);
