// How the disc describes a sheet of streaks.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct StreakDef {
    enum EndsWith : i32 { kNothing, kTechnique, kCamera };
    // Of placement. Without the second one the sheet hangs in front of everything.
    static constexpr u32 kAtActor = 1 << 0, kOnScreen = 1 << 1;

    struct Range {
        Real base, extra;
    };

    Range width, height;
    Range life; // seconds
    Real longestDelay;
    u32 unused28;
    Real delay, fadeOut; // frames
    Range start, speed;  // along the track
    Real breadth;        // of all tracks
    Real cover;          // the part of them in the middle that is left free
    i32 endsWith;
    u32 placement;
    u8 layer;
    u8 count;
    u8 unused74[2];
};
static_assert(sizeof(StreakDef) == 76);
