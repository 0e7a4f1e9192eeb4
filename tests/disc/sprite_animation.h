// A sprite animation: a burst of light with a star that turns, a ring that opens, and sparkles.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

Bytes writeBurstAnimation(Colour colour, float size); // half of it, in the world's units
Bytes writeBurstTextures();
