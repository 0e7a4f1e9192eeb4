// Writes music and voices in the game's format.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/tone.h"

// One channel. `loops`: from the end it goes on with the first sample; its last samples are left out then, since loops
// consist of whole frames.
Bytes writeAdx(const Samples &samples, i32 rate, bool loops);
