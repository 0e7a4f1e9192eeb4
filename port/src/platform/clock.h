// The monotonic clock, in nanoseconds.
#pragma once

#include "platform/types.h"

u64 Clock_Now();

// Returns within microseconds of the deadline: sleeps almost all of the time and spins through the rest.
void Clock_SleepUntil(u64 deadline);

// For tests of what waits: the clock shows this much more from now on.
void Clock_Forward(u64 nanoseconds);
