// Which pages of a region have been written, by the program or by the system on its behalf.
//
// Without a recent Linux kernel (6.7) nothing can be watched.
#pragma once

#include "platform/types.h"

inline constexpr u64 kPageSize = 4096;

// Starts watching a whole region, which may still be without memory in parts.
bool WriteWatch_Start(void *base, u64 size);

// Writes the numbers of the pages written since the last call, or since the start, in ascending order, and forgets
// them. There must be room for as many as the range has. Returns their number, or -1 when the region can't be watched.
i64 WriteWatch_Take(void *base, u64 size, u32 *pages);

// The same without forgetting them. The first write to a forgotten page takes microseconds, later ones take no time.
i64 WriteWatch_List(void *base, u64 size, u32 *pages);
