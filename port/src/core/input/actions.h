// The actions that players bind to keys and gamepad buttons.
#pragma once

#include "core/input/mapping.h"
#include "core/input/pad_record.h"

struct InputAction {
    const char *name; // in the settings
    const char *label;
    u16 button;
    i16 key; // player 1's default, 0 none
    i16 padButton;
};

constexpr i32 kLeftAction = 2, kRightAction = 3, kCrossAction = 4, kTriangleAction = 7, kR1Action = 9;

enum StickAction : i32 {
    kLeftStickUp = kButtonActionCount,
    kLeftStickDown,
    kLeftStickLeft,
    kLeftStickRight,
    kRightStickUp,
    kRightStickDown,
    kRightStickLeft,
    kRightStickRight,
};

extern const InputAction kActions[kActionCount];
