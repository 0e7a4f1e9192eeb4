// The game heap: a chain of tagged blocks that tile one region of the console's memory.
//
// Short-lived records come from the head, long-lived ones from the tail. Large battle blocks bypass the heap, but
// Heap_Free takes them too, so an owner need not know where its block came from.
#pragma once

#include "core/memory_map.h"
#include "core/ref.h"
#include "platform/types.h"

#include <cstring>

struct HeapBlock {
    static constexpr u32 kMagic = 0x53485651; // "QVHS"

    u32 magic;
    u32 used;
    u32 fromTail;
    u32 align;
    i32 total; // header, data and footer; the block's last word repeats it
    DataBlock content;
};
static_assert(sizeof(HeapBlock) == 32);

// Region 0 and then region 1 from the head, the other way round from the tail. Region 1 is never created.
constexpr i32 kHeapAnyRegion = 2;

void Heap_Init();

// Null when no free block is large enough. The block is not cleared.
void *Heap_Alloc(i32 len, u32 align, i32 fromTail, i32 region);
void Heap_Free(void *address);

// Null for no bytes. Ends the program when there is no room.
void *Heap_AllocCleared(u32 size);

// Cleared records. Their owners cannot go on without them.
template <class T>
T *Heap_New(u32 count = 1)
{
    const u32 size = static_cast<u32>(sizeof(T)) * count;
    return static_cast<T *>(Heap_AllocCleared(size));
}

HeapBlock *Heap_AllocBlock(i32 len, u32 align, i32 fromTail, i32 region);

// Returns the size of the free block that results.
i32 Heap_FreeBlock(HeapBlock *block);

// The used block that Heap_Alloc returned `data` for.
HeapBlock *Heap_FindBlock(const void *data);

// What lies in the used block, also a large one, with the address anywhere in its data.
DataBlock *Heap_FindData(const void *address);

// Whether game data may lie there at all. Elsewhere are the program's own.
bool Heap_Holds(const void *address);

HeapBlock *Heap_FindFreeFromHead(i32 region, i32 need);
HeapBlock *Heap_FindFreeFromTail(i32 region, i32 need);
HeapBlock *Heap_SearchFromHead(i32 need, i32 region);
HeapBlock *Heap_SearchFromTail(i32 need, i32 region);

void Heap_InitFreeBlock(HeapBlock *block, i32 total);
void Heap_InitUsedBlock(HeapBlock *block, i32 total, i32 len, u32 align, i32 fromTail);

// Null at the ends of a region.
HeapBlock *Heap_NextBlock(HeapBlock *block);
HeapBlock *Heap_PrevBlock(HeapBlock *block);
void *Heap_BlockData(HeapBlock *block);

// With KLX_TAG_CHECK_HEAP set, a tag-team battle checks the whole chain at fixed points of its frame, so that damage is
// found near its cause. `phase` names the point in the message.
void Heap_TagCheck(i32 phase);

i32 Heap_GetFreeSize();
i32 Heap_GetUsedSize();
i32 Heap_GetLargestFree();
i32 Heap_GetTotalSize();
i32 Heap_CountFreeBlocks(i32 region);
i32 Heap_CountUsedBlocks(i32 region);
i32 Heap_CountBlocks(i32 region);
void *Heap_GetStart(i32 region);
void *Heap_GetEnd(i32 region);
i32 Heap_GetSize(i32 region);
