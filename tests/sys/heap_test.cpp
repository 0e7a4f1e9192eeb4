/*
 * Exercises the game's heap through its public calls and through the block headers it keeps in
 * memory. A region is a chain of blocks that covers it completely; allocating splits a free block
 * and freeing merges neighbours again. Tests compare sizes and addresses with that layout, and
 * checkChain walks the whole chain. Each test gets a newly initialised heap, so changes made by
 * one don't reach the next.
 */
#include "sys/heap.h"

#include "core/memory_map.h"
#include "sys/random.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class Heap : public testing::Test {
protected:
    Heap() { Heap_Init(); }

    static u32 address(const void *pointer) { return Ref<const void>(pointer).address(); }

    // Fails unless the blocks fill the region without gaps and no two free ones touch.
    static void checkChain()
    {
        i32 total = 0;
        bool lastWasFree = false;
        for (auto *block = static_cast<HeapBlock *>(Heap_GetStart(0)); block; block = Heap_NextBlock(block)) {
            // A failed ASSERT leaves only this helper; the test that called it goes on.
            ASSERT_EQ(block->magic, HeapBlock::kMagic);
            ASSERT_FALSE(lastWasFree && !block->used);
            lastWasFree = !block->used;
            total += block->total;
        }
        ASSERT_EQ(total, Heap_GetSize(0));
    }
};

TEST_F(Heap, SplitsTheHeadBlockAndMergesItAgain)
{
    void *data = Heap_Alloc(100, 32, 0, kHeapAnyRegion);
    const u32 start = address(Heap_GetStart(0));
    // The data starts at the first multiple of 32 behind the 32-byte header.
    EXPECT_EQ(address(data), (start + 32 + 31) / 32 * 32);
    // 100 bytes, 32 for the header and 36 more for alignment 32. The used size below counts just
    // the 100 that were asked for.
    EXPECT_EQ(Heap_FindBlock(data)->total, 168);
    EXPECT_EQ(Heap_CountFreeBlocks(0), 1);
    EXPECT_EQ(Heap_GetUsedSize(), 100);

    Heap_Free(data);
    EXPECT_EQ(Heap_CountBlocks(0), 1);
    EXPECT_EQ(Heap_GetLargestFree(), Heap_GetSize(0) - 32);
}

TEST_F(Heap, TakesLongLivedBlocksFromTheTail)
{
    // An odd length shows that the block is still placed on a multiple of 4 and the data on one of
    // 64.
    void *head = Heap_Alloc(101, 64, 0, kHeapAnyRegion);
    void *tail = Heap_Alloc(101, 64, 1, kHeapAnyRegion);
    const HeapBlock *block = Heap_FindBlock(tail);
    EXPECT_EQ(address(block) + block->total, address(Heap_GetEnd(0)));
    EXPECT_EQ(address(block) % 4, 0u);
    EXPECT_EQ(address(tail) % 64, 0u);
    EXPECT_LT(address(head), address(tail));
    checkChain();
}

TEST_F(Heap, KeepsASmallLeftoverInTheBlock)
{
    // The longest request that still fits, after the header and the 36 extra bytes.
    const i32 everything = Heap_GetLargestFree() - 32 - 36;
    // This leaves 128 bytes, too few for a block of their own, so they stay in this one and even a
    // single byte can't be had afterwards. Below, a leftover of 132 does become a second block.
    void *data = Heap_Alloc(everything - 128, 32, 0, kHeapAnyRegion);
    EXPECT_EQ(Heap_CountBlocks(0), 1);
    EXPECT_EQ(Heap_Alloc(1, 32, 0, kHeapAnyRegion), nullptr);
    Heap_Free(data);
    EXPECT_NE(Heap_Alloc(everything - 132, 32, 0, kHeapAnyRegion), nullptr);
    EXPECT_EQ(Heap_CountBlocks(0), 2);
}

TEST_F(Heap, RefusesImpossibleLengths)
{
    // INT32_MAX - 60 is there because adding the 68 extra bytes would overflow an i32.
    for (const i32 len : {0, -1, INT32_MIN, INT32_MAX, INT32_MAX - 60})
        EXPECT_EQ(Heap_Alloc(len, 32, 0, kHeapAnyRegion), nullptr) << len;
    EXPECT_EQ(Heap_Alloc(16, 0xFFFFFFF0, 0, kHeapAnyRegion), nullptr);
    checkChain();
}

TEST_F(Heap, StaysWholeThroughAnyOrderOfCalls)
{
    std::vector<void *> blocks;
    for (i32 i = 0; i < 3000; i++) {
        // Two steps in five free a block, so the heap slowly fills while holes open everywhere.
        // The victim is swapped to the back to be removed cheaply.
        if (!blocks.empty() && Rand_Range(5) < 2) {
            std::swap(blocks[Rand_Range(static_cast<u32>(blocks.size()))], blocks.back());
            Heap_Free(blocks.back());
            blocks.pop_back();
        } else {
            // One of 16, 32, 64 and 128.
            const u32 align = 16u << Rand_Range(4);
            void *data = Heap_Alloc(1 + Rand_Range(3000), align, Rand_Range(2), kHeapAnyRegion);
            ASSERT_EQ(address(data) % align, 0u);
            blocks.push_back(data);
        }
    }
    checkChain();
    for (void *data : blocks)
        Heap_Free(data);
    // Whatever the order of freeing, the neighbours must have merged into one block.
    EXPECT_EQ(Heap_CountBlocks(0), 1);
}

TEST_F(Heap, FreesLargeBlocksAndIgnoresWhatIsNone)
{
    void *big = Port_GameBigAlloc(1000);
    Heap_Free(big);
    // Getting the same address again shows that Heap_Free returned the large block.
    EXPECT_EQ(Port_GameBigAlloc(1000), big);

    u8 *data = static_cast<u8 *>(Heap_Alloc(100, 32, 0, kHeapAnyRegion));
    Heap_Free(nullptr);
    // Neither null nor an address inside a block is the start of its data, so the block stays in
    // use.
    Heap_Free(data + 4);
    EXPECT_EQ(Heap_CountUsedBlocks(0), 1);
}

TEST_F(Heap, FindsTheBlockAroundAnAddress)
{
    u8 *first = static_cast<u8 *>(Heap_Alloc(100, 32, 0, kHeapAnyRegion));
    u8 *second = static_cast<u8 *>(Heap_Alloc(100, 32, 0, kHeapAnyRegion));
    EXPECT_EQ(Heap_FindData(first)->data, first);
    // Offset 99 is the last byte asked for. Offset 100 belongs to no data, though the block itself
    // is longer.
    EXPECT_EQ(Heap_FindData(second + 99)->data, second);
    EXPECT_EQ(Heap_FindData(second + 100), nullptr);
    Heap_Free(second);
    EXPECT_EQ(Heap_FindData(second), nullptr);
}

TEST_F(Heap, EndsTheProgramWhenARecordHasNoRoom)
{
    // No bytes give null, but a request that can't be met ends the program, where Heap_Alloc would
    // return null.
    EXPECT_EQ(Heap_New<u8>(0), nullptr);
    EXPECT_EXIT(Heap_New<u8>(0x7FFFFFFF), testing::ExitedWithCode(2), "no memory is left");
}

TEST_F(Heap, EndsTheProgramOverADamagedBlock)
{
    void *data = Heap_Alloc(100, 32, 0, kHeapAnyRegion);
    // The next allocation comes across the broken header and must stop with code 11.
    Heap_FindBlock(data)->magic = 0;
    EXPECT_EXIT(Heap_Alloc(100, 32, 0, kHeapAnyRegion), testing::ExitedWithCode(11), "");
}

} // namespace
