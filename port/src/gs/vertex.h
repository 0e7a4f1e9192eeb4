// From single vertices to primitives.
#pragma once

#include "platform/types.h"

// Queues a vertex: window coordinates in sixteenths of a pixel. With `kick`, it draws the primitive that it completes.
void vertex(u32 x, u32 y, u32 z, i32 kick);
