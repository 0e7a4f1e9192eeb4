// What fighters' cameras show of their moves.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeOwnCuts();    // techniques, transformations, throws
Bytes writeSharedCuts(); // blows, evasions, clashes
