// Counts of smooth motion for its log (KLW_INTERP_LOG).
#pragma once

#include "platform/types.h"

struct InterpStatistics {
    u32 paired, unpaired; // blocks
    u32 camera;           // of the unpaired: moved as the camera moves the scene
    u32 followed;         // of the unpaired: kept at the camera's side

    u32 tris, trisBlended, trisCamera; // pieces: all, between two places, moved by the camera
    u32 standing;                      // of the last: of a kind that stands still in the world
    u32 notMutual;
    u32 newKind, tooFar, otherTexture, still, noneFree; // pieces that were left
};
extern InterpStatistics gInterp;

// These go on counting.
extern u32 gInterpShown;   // pictures in between
extern u32 gInterpSkipped; // ticks without
extern u32 gInterpCuts;
extern u32 gInterpThrough; // ticks whose camera went through the scenery

// After each tick with pictures in between; prints every 300 of them.
void Interp_LogStatistics();
