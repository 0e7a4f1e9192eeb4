// Balls of light with a tail.
#pragma once

#include "tests/disc/bytes.h"

std::vector<Bytes> writeOrbs(); // pictures, colours, the tail, and what bursts out of the ball
