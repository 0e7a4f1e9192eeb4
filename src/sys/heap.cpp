/*
 * Hands out memory from a chain of blocks that adjoin each other, each with a 32-byte header in
 * front and its total size repeated in its last word. Adding a block's total leads to the next
 * block, and the word just below a block leads back to the one before, so no links are stored.
 * Allocation searches for a free block from the head or the tail, splits off what it does not need
 * and marks the rest used. Freeing marks a block free again and merges it with free neighbours.
 * Until Heap_Init has set the bounds of region 0, the searches find nothing.
 */
#include "sys/heap.h"

#include "battle/tag.h"
#include "core/environment.h"
#include "core/memory_map.h"
#include "core/start/exit.h"

#include <algorithm>
#include <cstdio>

Ref<HeapBlock> gHeapStart[2];
Ref<HeapBlock> gHeapEnd[2];
i32 gHeapSize[2];

namespace {

// From the end of the console program's data to where its stack began.
constexpr i32 kHeapSize = 0x1EFB000 - 0x3BE71C;
// The last block's footer is the last word of the region, so the size must keep it aligned.
static_assert(kHeapSize % 4 == 0);

constexpr i32 kHeaderSize = sizeof(HeapBlock);
constexpr i32 kFooterSize = 4;

// Smaller leftovers stay with the block: they would only break up the chain.
constexpr i32 kSmallestLeftover = 128;

// By Heap_FindData. Texts and tables are read entry by entry, so it is mostly the right one again.
Ref<HeapBlock> sFoundLast;

// The offset counts bytes and may be negative.
HeapBlock *at(HeapBlock *block, i32 offset)
{
    return reinterpret_cast<HeapBlock *>(reinterpret_cast<u8 *>(block) + offset);
}

// Found through `total`, which must therefore be set first: with a total of 64 the footer lies at
// byte 60.
i32 &footer(HeapBlock *block)
{
    return *reinterpret_cast<i32 *>(at(block, block->total - kFooterSize));
}

// The total size of the block that ends where this one begins.
i32 sizeBefore(HeapBlock *block)
{
    return *reinterpret_cast<i32 *>(at(block, -kFooterSize));
}

// The content of a free block is everything behind the header, footer included: a total of 1024
// gives a content size of 992.
void setFreeSize(HeapBlock *block, i32 total)
{
    block->total = total;
    block->content.size = total - kHeaderSize;
    footer(block) = total;
}

// The lower bound on the total also makes sure that a walk along the chain moves forward, the
// upper one that it does not step past the region's end.
bool isIntact(HeapBlock *block, i32 region)
{
    return block->magic == HeapBlock::kMagic && block->total >= kHeaderSize &&
           block->total <= reinterpret_cast<u8 *>(gHeapEnd[region].get()) - reinterpret_cast<u8 *>(block);
}

bool isInHeap(const void *address)
{
    return address >= gHeapStart[0].get() && address < gHeapEnd[0].get();
}

bool isAround(const HeapBlock *block, const void *address)
{
    return block->magic == HeapBlock::kMagic && block->used && block->content.holds(address);
}

// The step to the next block reads `total` after visit returns, so visit must leave it leading to
// a block or to the end.
template <class Visit>
void eachBlock(i32 region, Visit visit)
{
    for (HeapBlock *block = gHeapStart[region]; block; block = Heap_NextBlock(block))
        visit(block);
}

i32 countBlocks(i32 region, u32 used)
{
    i32 count = 0;
    eachBlock(region, [&](HeapBlock *block) { count += block->used == used; });
    return count;
}

// Used blocks count with the length that was asked for, free ones with all behind their header.
// The two sums therefore do not add up to the heap's size.
i32 sumSizes(u32 used)
{
    i32 sum = 0;
    for (i32 region = 0; region < 2; region++)
        eachBlock(region, [&](HeapBlock *block) { sum += block->used == used ? block->content.size : 0; });
    return sum;
}

} // namespace

void Heap_Init()
{
    auto *block = static_cast<HeapBlock *>(Port_Malloc(kHeapSize));
    gHeapStart[0] = block;
    gHeapEnd[0] = at(block, kHeapSize);
    gHeapSize[0] = kHeapSize;
    Heap_InitFreeBlock(block, kHeapSize);
}

void *Heap_Alloc(i32 len, u32 align, i32 fromTail, i32 region)
{
    HeapBlock *block = Heap_AllocBlock(len, align, fromTail, region);
    return block ? block->content.data.get() : nullptr;
}

void *Heap_AllocCleared(u32 size)
{
    if (size == 0)
        return nullptr;
    // A size above INT32_MAX turns negative in the cast, is refused by Heap_AllocBlock and ends up
    // at Port_GiveUp too.
    void *data = Heap_Alloc(static_cast<i32>(size), 32, 0, kHeapAnyRegion);
    if (!data)
        Port_GiveUp(nullptr, "no memory is left in the game's heap for %u bytes", size);
    return std::memset(data, 0, size);
}

HeapBlock *Heap_AllocBlock(i32 len, u32 align, i32 fromTail, i32 region)
{
    // `align` spare bytes are enough to move the data up to its boundary wherever the block
    // begins. 100 bytes aligned to 32 need 100 + 32 + 32 + 4 = 168. The sum is taken in 64 bits so
    // that it cannot wrap.
    const i64 wanted = i64{len} + align + kHeaderSize + kFooterSize;
    if (len <= 0 || wanted > INT32_MAX)
        return nullptr;

    const i32 need = static_cast<i32>(wanted);
    HeapBlock *block = fromTail ? Heap_SearchFromTail(need, region) : Heap_SearchFromHead(need, region);
    if (!block)
        return nullptr;

    const i32 total = block->total;
    // The content size is 32 less than the total, so a split leaves room for the rest's own
    // header. With a need of 168, a block of 320 is given whole (288 - 168 = 120), while one of
    // 1024 is split. The difference may be negative when the block only just fits.
    if (block->content.size - need <= kSmallestLeftover) {
        Heap_InitUsedBlock(block, total, len, align, fromTail);
        return block;
    }

    // Blocks begin on multiples of 4.
    const i32 size = (need + 3) & ~3;
    // From the tail, the free block keeps its header and merely shrinks: 1024 less 168 leaves 856,
    // and the used block begins at offset 856. From the head, the used block takes over the old
    // header and the rest gets a new one.
    if (fromTail) {
        setFreeSize(block, total - size);
        block = at(block, total - size);
    } else {
        Heap_InitFreeBlock(at(block, size), total - size);
    }
    Heap_InitUsedBlock(block, size, len, align, fromTail);
    return block;
}

void Heap_Free(void *address)
{
    if (Port_GameBigFree(address))
        return;
    // Only the exact address of a used block's data matches; one that was already freed finds no
    // block and nothing happens.
    if (HeapBlock *block = Heap_FindBlock(address))
        Heap_FreeBlock(block);
}

// Merging on both sides at every free keeps two free blocks from lying next to each other.
i32 Heap_FreeBlock(HeapBlock *block)
{
    Heap_InitFreeBlock(block, block->total);
    HeapBlock *next = Heap_NextBlock(block);
    // The next block is taken in first, so that the previous one then absorbs the enlarged total:
    // 200 before, 168 freed and 300 behind give 468, then 668.
    if (next && !next->used)
        setFreeSize(block, block->total + next->total);
    HeapBlock *prev = Heap_PrevBlock(block);
    if (prev && !prev->used) {
        setFreeSize(prev, prev->total + block->total);
        block = prev;
    }
    return block->total;
}

HeapBlock *Heap_FindBlock(const void *data)
{
    HeapBlock *found = nullptr;
    for (i32 region = 0; region < 2; region++) {
        eachBlock(region, [&](HeapBlock *block) {
            if (block->used && block->content.data == data)
                found = block;
        });
    }
    return found;
}

DataBlock *Heap_FindData(const void *address)
{
    if (!isInHeap(address))
        return Port_LowFind(address);
    // Freeing clears `used`, so a remembered block that has been freed since fails this test and
    // the chain is walked again.
    if (sFoundLast && isAround(sFoundLast, address))
        return &sFoundLast->content;
    for (HeapBlock *block = gHeapStart[0]; block; block = Heap_NextBlock(block)) {
        if (isAround(block, address))
            return &(sFoundLast = block)->content;
    }
    return nullptr;
}

bool Heap_Holds(const void *address)
{
    return isInHeap(address) || Port_IsLow(address);
}

HeapBlock *Heap_FindFreeFromHead(i32 region, i32 need)
{
    for (HeapBlock *block = gHeapStart[region]; block; block = Heap_NextBlock(block)) {
        // Tested before `total` is used, since a damaged size would lead the walk astray.
        if (!isIntact(block, region)) {
            std::printf("klx: corrupt heap %d block %08x magic %08x size %08x end %08x\n", region,
                        Ref<HeapBlock>(block).address(), block->magic, block->total, gHeapEnd[region].address());
            Port_Exit(11);
        }
        if (!block->used && block->total >= need)
            return block;
    }
    return nullptr;
}

HeapBlock *Heap_FindFreeFromTail(i32 region, i32 need)
{
    if (!gHeapStart[region])
        return nullptr;
    // The end is no block itself; only the footer just below it is read. Going down from there
    // finds the highest block that fits.
    HeapBlock *block = gHeapEnd[region];
    while (block != gHeapStart[region]) {
        block = at(block, -sizeBefore(block));
        if (!block->used && block->total >= need)
            return block;
    }
    return nullptr;
}

HeapBlock *Heap_SearchFromHead(i32 need, i32 region)
{
    if (region != kHeapAnyRegion)
        return Heap_FindFreeFromHead(region, need);
    HeapBlock *block = Heap_FindFreeFromHead(0, need);
    return block ? block : Heap_FindFreeFromHead(1, need);
}

HeapBlock *Heap_SearchFromTail(i32 need, i32 region)
{
    if (region != kHeapAnyRegion)
        return Heap_FindFreeFromTail(region, need);
    HeapBlock *block = Heap_FindFreeFromTail(1, need);
    return block ? block : Heap_FindFreeFromTail(0, need);
}

void Heap_InitFreeBlock(HeapBlock *block, i32 total)
{
    block->magic = HeapBlock::kMagic;
    block->used = 0;
    block->fromTail = 0;
    block->align = 32;
    block->content.data = nullptr;
    setFreeSize(block, total);
}

// The data address is rounded up to a multiple of `align`, which must not be 0. For a block at
// 0x1000 the first byte is 0x1020; aligned to 64, the data begins at 0x1040.
void Heap_InitUsedBlock(HeapBlock *block, i32 total, i32 len, u32 align, i32 fromTail)
{
    const u32 firstByte = Ref<HeapBlock>(block).address() + kHeaderSize;
    block->magic = HeapBlock::kMagic;
    block->used = 1;
    block->fromTail = fromTail != 0;
    block->align = align;
    block->total = total;
    block->content = {Ref<void>::at((firstByte + align - 1) / align * align), len, 0};
    footer(block) = total;
}

HeapBlock *Heap_NextBlock(HeapBlock *block)
{
    HeapBlock *next = at(block, block->total);
    return next == gHeapEnd[0] || next == gHeapEnd[1] ? nullptr : next;
}

HeapBlock *Heap_PrevBlock(HeapBlock *block)
{
    // The first block of a region has no footer below it to read.
    if (!block || block == gHeapStart[0] || block == gHeapStart[1])
        return nullptr;
    return at(block, -sizeBefore(block));
}

// The first byte behind the header, which may lie below the aligned address that Heap_Alloc
// returned.
void *Heap_BlockData(HeapBlock *block)
{
    return at(block, kHeaderSize);
}

void Heap_TagCheck(i32 phase)
{
    if (!Port_GetEnv("KLX_TAG_CHECK_HEAP") || !TagBattle_Active())
        return;
    for (i32 region = 0; region < 2; region++) {
        eachBlock(region, [&](HeapBlock *block) {
            if (isIntact(block, region))
                return;
            std::printf("tag heap corruption phase=%d heap=%d block=%08x magic=%08x size=%08x\n", phase, region,
                        Ref<HeapBlock>(block).address(), block->magic, block->total);
            Port_Exit(12);
        });
    }
}

i32 Heap_GetFreeSize()
{
    return sumSizes(0);
}

i32 Heap_GetUsedSize()
{
    return sumSizes(1);
}

// Not a length that can be allocated: 992 here means a total of 1024, which holds at most 956
// bytes aligned to 32.
i32 Heap_GetLargestFree()
{
    i32 largest = 0;
    for (i32 region = 0; region < 2; region++) {
        eachBlock(region, [&](HeapBlock *block) {
            if (!block->used)
                largest = std::max(largest, block->content.size);
        });
    }
    return largest;
}

i32 Heap_GetTotalSize()
{
    return gHeapSize[0] + gHeapSize[1];
}

i32 Heap_CountFreeBlocks(i32 region)
{
    return countBlocks(region, 0);
}

i32 Heap_CountUsedBlocks(i32 region)
{
    return countBlocks(region, 1);
}

i32 Heap_CountBlocks(i32 region)
{
    return Heap_CountFreeBlocks(region) + Heap_CountUsedBlocks(region);
}

void *Heap_GetStart(i32 region)
{
    return gHeapStart[region];
}

void *Heap_GetEnd(i32 region)
{
    return gHeapEnd[region];
}

i32 Heap_GetSize(i32 region)
{
    return gHeapSize[region];
}
