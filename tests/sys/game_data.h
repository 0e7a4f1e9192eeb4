// Sample data, brought to where the game would have loaded it. Needs the game's heap.
#pragma once

#include "tests/disc/bytes.h"

struct TexSet;

void *loadSample(const Bytes &bytes);

// Ready for drawing.
TexSet *loadTextures(const Bytes &bytes);
