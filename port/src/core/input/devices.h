// What a player's gamepad and keyboard say now, under the player's bindings.
#pragma once

#include "core/input/sticks.h"

struct DeviceInput {
    u32 buttons = 0; // a set bit is a pressed button
    StickBytes left, right;
};

DeviceInput Devices_Read(i32 player);

// False when the player has nothing to press. Whose gamepad has gone may sit far from the keyboard.
bool Devices_CanPlay(i32 player);
