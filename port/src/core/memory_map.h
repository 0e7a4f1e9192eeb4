// The console's memory in this process: the game's heap, the port's own blocks and the game's stack.
//
// Everything here lies below 4 GB, so game records can hold its addresses. The online rollback saves and restores it.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

// What lies in a block of game memory.
struct DataBlock {
    bool holds(const void *address) const
    {
        return reinterpret_cast<std::uintptr_t>(address) - data.address() < static_cast<u32>(size);
    }

    Ref<void> data;
    i32 size;
    i32 file; // the disc file that it comes from, 0 for none
};

// Reserves the game's heap, the console's registers and the scratchpad. Ends the process when there is no room.
void Port_ReserveMemory();

// A zeroed block below 4 GB for the port's own use, from any thread. Never fails: exhaustion ends the process.
void *Port_LowAlloc(u64 size);
void Port_LowFree(void *block);
u32 Port_LowRegionSize();
DataBlock *Port_LowFind(const void *address); // the block with the address in its data, or null
bool Port_IsLow(const void *address);         // whether it lies among these blocks

// The game's large allocations. The free call returns 0 for a block that isn't one of them.
void *Port_GameBigAlloc(i32 size);
i32 Port_GameBigFree(void *block);

// Carves a piece off the game heap for good. Game thread only, as is everything below.
void *Port_Malloc(u32 size);
void Port_HeapRegion(u64 *start, u32 *size);

// What a saved state must hold besides the game's globals and heap. Returns the number of ranges written: 4, or 0 when
// they don't fit. The last one is the used part of the port's own blocks.
i32 Port_StateExtra(void *addresses[], u64 sizes[], i32 capacity);

// No frame of the game lies above this address.
void *Port_GameStackTop();
void Port_SetGameStackTop(void *top);

// Reserves a stack below 4 GB and returns its top, or null when there is no room.
void *Port_ReserveGameStack();
