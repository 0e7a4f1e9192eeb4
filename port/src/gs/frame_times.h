// How long frames take, and which part of the work takes it. Printed with KLW_GS_VERBOSE.
#pragma once

#include "platform/types.h"

// A frame's list was started at `started` and could be drawn, or handed over, at `drawn`.
void FrameTimes_Add(u64 started, u64 drawn);
