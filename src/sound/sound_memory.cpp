/*
 * Divides the sound processor's sample memory into blocks and starts the copies into it. The
 * records in gSpuHeapBlocks have no order: a block's neighbour is found by address, where one ends
 * and the next starts. SpuHeap_Init has to run first, since it lays down the single free block
 * that Alloc splits and Free merges again. The transfers don't consult the heap, so the caller
 * passes them the address to use.
 */
#include "sound/sound_memory.h"

#include "console/console.h"
#include "sys/memory.h"

#include <algorithm>
#include <iterator>

SpuBlock gSpuHeapBlocks[17];

namespace {

// The sound library keeps the memory below, and its effects what lies above.
constexpr u32 kHeapStart = 0x5010;
constexpr i32 kHeapSize = 0x1F0FD0;

constexpr i32 kTransferChannel = 1;
constexpr i32 kWait = 1;

SpuBlock *findUnused()
{
    SpuBlock *end = std::end(gSpuHeapBlocks);
    SpuBlock *block = std::find_if(gSpuHeapBlocks, end, [](const SpuBlock &b) { return b.state == SpuBlock::kUnused; });
    return block == end ? nullptr : block;
}

SpuBlock *findFree(i32 size)
{
    SpuBlock *block = SpuHeap_FindBlock(kHeapStart, kSpuBlockStart);
    while (block && (block->state != SpuBlock::kFree || block->size < size))
        block = SpuHeap_FindBlock(block->address + block->size, kSpuBlockStart);
    return block;
}

i32 sumSizes(SpuBlock::State state)
{
    i32 sum = 0;
    for (const SpuBlock &block : gSpuHeapBlocks)
        sum += block.state == state ? block.size : 0;
    return sum;
}

bool isFree(const SpuBlock *block)
{
    return block && block->state == SpuBlock::kFree;
}

i32 askTransfer(i32 wait)
{
    return Port_SdCall(1, kSdTransferStatus, kTransferChannel, wait, nullptr, 0, 0);
}

} // namespace

void SpuHeap_Init()
{
    for (SpuBlock &block : gSpuHeapBlocks)
        SpuBlock_Clear(&block);
    SpuBlock_SetFree(&gSpuHeapBlocks[0], kHeapStart, kHeapSize);
}

// A block without a size would hide the free one behind it, which starts at the same address.
u32 SpuHeap_Alloc(i32 size)
{
    // kHeapSize is a multiple of 16, so a size that passes here still fits the heap after rounding
    // up.
    if (size <= 0 || size > kHeapSize)
        return 0;
    const i32 need = static_cast<i32>(Mem_Align16Up(size));
    SpuBlock *found = findFree(need);
    // Even an exact fit needs a spare record, because the used block is written before the free
    // one is given up.
    SpuBlock *taken = findUnused();
    if (!found || !taken)
        return 0;
    // The used block takes the front, so it is written before SpuBlock_SetFree moves the free
    // one's start. A first request for 100 bytes rounds to 112: it gets 0x5010, and the free block
    // moves to 0x5080.
    SpuBlock_SetUsed(taken, found->address, need);
    SpuBlock_SetFree(found, found->address + need, found->size - need);
    return taken->address;
}

void SpuHeap_Free(u32 address)
{
    SpuBlock *block = SpuHeap_FindBlock(address, kSpuBlockStart);
    if (!block || block->state != SpuBlock::kUsed)
        return;
    SpuBlock *prev = SpuHeap_FindBlock(address, kSpuBlockEnd);
    SpuBlock *next = SpuHeap_FindBlock(address + block->size, kSpuBlockStart);
    i32 size = block->size;
    // Merging on both sides keeps free blocks from lying next to each other, so SpuHeap_GetMaxFree
    // sees a gap as one block.
    if (isFree(next)) {
        size += next->size;
        SpuBlock_Clear(next);
    }
    if (isFree(prev)) {
        prev->size += size;
        SpuBlock_Clear(block);
    } else {
        SpuBlock_SetFree(block, address, size);
    }
}

i32 SpuHeap_GetUsedSize()
{
    return sumSizes(SpuBlock::kUsed);
}

i32 SpuHeap_GetFreeSize()
{
    return sumSizes(SpuBlock::kFree);
}

i32 SpuHeap_GetMaxFree()
{
    i32 most = 0;
    for (const SpuBlock &block : gSpuHeapBlocks) {
        if (block.state == SpuBlock::kFree)
            most = std::max(most, block.size);
    }
    return most;
}

SpuBlock *SpuHeap_FindBlock(u32 address, SpuBlockEnd end)
{
    for (SpuBlock &block : gSpuHeapBlocks) {
        // Cleared records hold address 0 and size 0 and would otherwise answer a search for
        // address 0.
        if (block.state == SpuBlock::kUnused)
            continue;
        if (block.address + (end == kSpuBlockEnd ? block.size : 0) == address)
            return &block;
    }
    return nullptr;
}

u32 SpuHeap_Walk()
{
    // With the tiling intact this ends at 0x1F5FE0, which is kHeapStart + kHeapSize.
    u32 address = kHeapStart;
    while (const SpuBlock *block = SpuHeap_FindBlock(address, kSpuBlockStart))
        address += block->size;
    return address;
}

void SpuBlock_Clear(SpuBlock *block)
{
    *block = {};
}

void SpuBlock_SetFree(SpuBlock *block, u32 address, i32 size)
{
    *block = size > 0 ? SpuBlock{SpuBlock::kFree, address, size} : SpuBlock{};
}

void SpuBlock_SetUsed(SpuBlock *block, u32 address, i32 size)
{
    *block = {SpuBlock::kUsed, address, size};
}

void Snd_SpuTransfer(const void *source, u32 address, i32 bytes)
{
    Port_SdCall(1, kSdTransfer, kTransferChannel, 0, source, address, bytes);
}

void Snd_SpuTransferWait()
{
    askTransfer(kWait);
}

i32 Snd_SpuTransferCheck()
{
    return askTransfer(0);
}
