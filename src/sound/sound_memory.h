// The sound processor's sample memory: which parts are taken, and the transfers into it.
#pragma once

#include "platform/types.h"

struct SpuBlock {
    enum State : u32 {
        kUnused,
        kFree,
        kUsed,
    };

    State state;
    u32 address;
    i32 size;
};
static_assert(sizeof(SpuBlock) == 12);

// Free and used blocks tile the memory without gaps.
extern SpuBlock gSpuHeapBlocks[17];

void SpuHeap_Init();
u32 SpuHeap_Alloc(i32 size); // 0 when there is no room
void SpuHeap_Free(u32 address);
i32 SpuHeap_GetUsedSize();
i32 SpuHeap_GetFreeSize();
i32 SpuHeap_GetMaxFree();

enum SpuBlockEnd {
    kSpuBlockStart,
    kSpuBlockEnd,
};
SpuBlock *SpuHeap_FindBlock(u32 address, SpuBlockEnd end);

// From the first block to the last; returns the address behind it.
u32 SpuHeap_Walk();

void SpuBlock_Clear(SpuBlock *block);
void SpuBlock_SetFree(SpuBlock *block, u32 address, i32 size); // unused when nothing is left
void SpuBlock_SetUsed(SpuBlock *block, u32 address, i32 size);

void Snd_SpuTransfer(const void *source, u32 address, i32 bytes);
void Snd_SpuTransferWait();
i32 Snd_SpuTransferCheck(); // 1 when the transfer is finished
