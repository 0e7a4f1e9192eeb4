// Lines of light: rays, the lines around fighters who vanish, the streaks of rushes.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeRays();
Bytes writeVanishLines();
std::vector<Bytes> writeStreaks(); // textures, colours, ten kinds
