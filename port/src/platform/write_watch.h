// Which pages of a region may have been written, by the program or by the system on its behalf.
//
//     WriteWatch_Start(heap, size);
//     WriteWatch_Take(heap, size, pages); // all that were written since the start
//     heap[5 * kPageSize]++;
//     WriteWatch_List(heap, size, pages); // 5
#pragma once

#include "platform/types.h"

inline constexpr u64 kPageSize = 4096;

// Starts watching a whole region, which may still be without memory in parts.
void WriteWatch_Start(void *base, u64 size);

// Writes the numbers of the pages written since the last call, or since the start, in ascending order, and forgets
// them. Kernels before 6.7 can't do both at once; there it lists all pages. There must be room for as many as the range
// has. Returns their number.
u64 WriteWatch_Take(void *base, u64 size, u32 *pages);

// The same without forgetting them. The first write to a forgotten page takes microseconds, later ones take no time.
u64 WriteWatch_List(void *base, u64 size, u32 *pages);
