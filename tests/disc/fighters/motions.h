// How the sample fighters move: they all learned it in the same harbour.
#pragma once

#include "tests/disc/bytes.h"

// A motion for a fighter of a height, 1 for the usual one.
Bytes writeMotion(i32 motion, float height);
