// The monotonic clock. Whoever waits, times out or tries again reads this one.
#pragma once

#include "platform/types.h"

inline constexpr u64 kNsPerMs = 1'000'000;

u64 Clock_Now(); // in nanoseconds
inline u64 Clock_Ms()
{
    return Clock_Now() / kNsPerMs;
}

void Clock_Sleep(u64 milliseconds); // or a little longer

// Returns within microseconds of the deadline: sleeps almost all of the time and spins through the rest.
void Clock_SleepUntil(u64 deadline);

// For tests of what waits: the clock shows this much more from now on.
void Clock_Forward(u64 nanoseconds);
