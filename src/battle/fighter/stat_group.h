// What raises and lowers a fighter's stat levels for a while.
#pragma once

#include "platform/types.h"

// Entry 0 and 1 of each pair belong to the skill slots.
struct BtlStatGroup {
    i8 base[2];
    i8 timed[2];
    i8 techniqueMods[2]; // until a technique ends
    i8 powerMods[2];
    i8 drainMods[2];
    i8 penalty[2]; // not at max power
    i8 frame;      // made anew in every frame
    u8 unused13[3];
    i32 durations[2]; // of the timed ones, in frames
};
