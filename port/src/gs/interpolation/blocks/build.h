// The blocks of a picture between two ticks.
#pragma once

#include "platform/types.h"

// Moves the tick's blocks to time t, between 0 for the previous tick and 1 for this one, into sInterpBlend. `first`
// finds out beforehand how the tick follows from the one before. 0 when nothing can be shown between them.
i32 interp_build(float t, i32 first);
