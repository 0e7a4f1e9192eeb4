// What fighters' cameras show of their moves.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/model.h"

Bytes writeOwnCuts();    // techniques, transformations, throws
Bytes writeSharedCuts(); // blows, evasions, clashes

// A camera on its way, which turns evenly from one view to the other. Frames are half of the game's.
struct CameraView {
    ModelPoint eye;
    float turn; // about the upright axis
    float up = 0;
};
Bytes writeCameraRun(float frames, const CameraView &from, const CameraView &to);

// The camera goes past a fighter's face, from one side to the other, and comes nearer.
Bytes writeCloseUp(float side, float height);
