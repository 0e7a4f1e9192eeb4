// Geysers: columns of water or lava that rise and sink.
#pragma once

#include "core/math/types.h"

struct StgGeyserPlace {
    Vec3 position;
    Real halfWidth;
    Real length;
    Real scroll; // of the texture, in a frame
    u16 holdFrames, riseFrames, restFrames;
    u8 colour[4]; // the last one also times its sinking
    u8 unused34[14];
};
static_assert(sizeof(StgGeyserPlace) == 48);

u64 EftGeysers_GetWantedMemory(); // of the stage's arena
