// What fighters' cameras show of their moves.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeOwnCuts();    // techniques, transformations, throws
Bytes writeSharedCuts(); // blows, evasions, clashes

// The camera goes past a fighter's face, from one side to the other, and comes nearer.
Bytes writeCloseUp(float side, float height);
