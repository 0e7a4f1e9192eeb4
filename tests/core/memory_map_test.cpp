/*
 * These tests pin down the low addresses that game code relies on: the console's fixed regions,
 * the stack, the game heap, and the blocks handed out below 4 GB. Many expectations are exact
 * addresses or block lengths, so they depend on what the process has allocated before them.
 * Requests that must end the process run inside EXPECT_EXIT, in a child process, which leaves the
 * test's own allocator as it was.
 */
#include "core/memory_map.h"

#include "core/ref.h"

#include <gtest/gtest.h>

#include <cstring>
#include <set>

namespace {

// The length stands 16 bytes before the data, four u32 back, and counts more than was asked for.
u32 lengthOf(void *block)
{
    return static_cast<u32 *>(block)[-4];
}

TEST(MemoryMap, TheConsolesRegionsAreThere)
{
    struct Region {
        const char *name;
        u64 base;
        u64 size;
    };
    const Region regions[] = {
        {"heap", 0x003B0000, 0x1C50000},
        {"hardware registers", 0x10000000, 0x10000},
        {"GS registers", 0x12000000, 0x2000},
        {"scratchpad", 0x70000000, 0x4000},
    };
    for (const Region &region : regions) {
        // Volatile makes each store and load really happen; touching the first and the last byte
        // shows that the region is mapped from end to end.
        auto *bytes = reinterpret_cast<volatile u8 *>(region.base);
        bytes[0] = 1;
        bytes[region.size - 1] = 2;
        EXPECT_EQ(bytes[0] + bytes[region.size - 1], 3) << region.name;
    }
}

TEST(MemoryMap, GameCodeRunsOnAStackThatRecordsCanPointInto)
{
    i32 local = 7;
    EXPECT_EQ(*Ref<i32>(&local), 7);
    EXPECT_LT(static_cast<void *>(&local), Port_GameStackTop());
}

TEST(MemoryMap, HeapPiecesAreAlignedAndFillTheHeapExactly)
{
    u64 start;
    u32 size;
    Port_HeapRegion(&start, &size);
    EXPECT_EQ(start, 0x003BE000u);
    EXPECT_EQ(Port_Malloc(1), reinterpret_cast<void *>(0x003BE730));
    // The piece of one byte took 16, from 0x003BE730 to 0x003BE740. This one ends at 0x003BE740 +
    // 0x1C418C0 = 0x02000000, the end of the heap region above, so not even one more byte fits.
    EXPECT_EQ(Port_Malloc(0x1C418C0), reinterpret_cast<void *>(0x003BE740));
    EXPECT_EXIT(Port_Malloc(1), testing::ExitedWithCode(2), "klw: malloc\\(0x1\\) does not fit in the game heap\n");
}

TEST(LowMemory, BlockLengthsAreWholeUnits)
{
    EXPECT_EQ(lengthOf(Port_LowAlloc(0)), 256u);
    EXPECT_EQ(lengthOf(Port_LowAlloc(240)), 256u);
    // With 16 bytes in front, 240 makes exactly 256, while 241 makes 257 and takes the next unit.
    // Above 4096 the unit grows: 4081 + 16 = 4097 becomes 8192.
    EXPECT_EQ(lengthOf(Port_LowAlloc(241)), 512u);
    EXPECT_EQ(lengthOf(Port_LowAlloc(4080)), 4096u);
    EXPECT_EQ(lengthOf(Port_LowAlloc(4081)), 8192u);
}

TEST(LowMemory, AFreedBlockServesTheNextRequestOfItsLengthAndIsZeroAgain)
{
    void *first = Port_LowAlloc(3000000);
    std::memset(first, 0xAA, 3000000);
    Port_LowFree(first);
    Port_LowFree(nullptr);
    // A request of another length must not be cut from the freed block, or the next one of 3000000
    // would miss it.
    EXPECT_NE(Port_LowAlloc(100), first);
    auto *again = static_cast<u8 *>(Port_LowAlloc(3000000));
    EXPECT_EQ(again, first);
    EXPECT_EQ(std::set<u8>(again, again + 3000000), std::set<u8>{0});
}

TEST(LowMemory, BlocksAreFoundByTheirData)
{
    u8 *blocks[3];
    for (u8 *&block : blocks)
        block = static_cast<u8 *>(Port_LowAlloc(1000));
    Port_LowFree(blocks[1]);
    // The last data byte still belongs to the block, but the byte after it doesn't, even where
    // rounding left spare room behind the data.
    EXPECT_EQ(Port_LowFind(blocks[2] + 999)->data, blocks[2]);
    EXPECT_EQ(Port_LowFind(blocks[0])->size, 1000);
    EXPECT_EQ(Port_LowFind(blocks[0] + 1000), nullptr);
    EXPECT_EQ(Port_LowFind(blocks[1]), nullptr);
    EXPECT_EQ(Port_LowFind(&blocks), nullptr);
}

TEST(LowMemory, ABlockOfAnUnlistedLengthStaysOutOfUse)
{
    // Each round frees a different length: i * 4096 plus the 16 bytes in front rounds up to (i +
    // 1) * 4096. The length used after the loop is then one too many to be kept for reuse.
    for (u64 i = 1; i <= 256; i++)
        Port_LowFree(Port_LowAlloc(i * 4096));
    void *block = Port_LowAlloc(300 * 4096);
    Port_LowFree(block);
    EXPECT_NE(Port_LowAlloc(300 * 4096), block);
}

TEST(LowMemory, ARequestThatCannotBeServedEndsTheProcess)
{
    EXPECT_EXIT(Port_LowAlloc(0xC000000), testing::ExitedWithCode(2), "klw: no memory below 4 GB for 201326592 bytes");
    // The size counts as unsigned 64 bits, so -1 is the largest value. Adding 16 to it would wrap
    // round to 15, which must not pass for a small request.
    EXPECT_EXIT(Port_GameBigAlloc(-1), testing::ExitedWithCode(2),
                "klw: no memory below 4 GB for 18446744073709551615");
}

TEST(LowMemory, TheGamesFreeCallLeavesForeignBlocksAlone)
{
    u64 heap;
    u32 size;
    Port_HeapRegion(&heap, &size);
    EXPECT_EQ(Port_GameBigFree(reinterpret_cast<void *>(heap)), 0);
    EXPECT_EQ(Port_GameBigFree(Port_GameBigAlloc(64)), 1);
}

TEST(LowMemory, ASavedStateBringsTheBlocksBack)
{
    void *addresses[4];
    u64 sizes[4];
    // Too little room gives 0 rather than a part of the list, since a state restored from some of
    // the ranges would not fit together.
    EXPECT_EQ(Port_StateExtra(addresses, sizes, 3), 0);

    auto *block = static_cast<u8 *>(Port_LowAlloc(100));
    block[0] = 1;
    ASSERT_EQ(Port_StateExtra(addresses, sizes, 4), 4);
    std::string saved[4];
    for (i32 i = 0; i < 4; i++)
        saved[i].assign(static_cast<char *>(addresses[i]), sizes[i]);
    block[0] = 2;
    void *later = Port_LowAlloc(5000);

    for (i32 i = 0; i < 4; i++)
        std::memcpy(addresses[i], saved[i].data(), saved[i].size());
    EXPECT_EQ(block[0], 1);
    // The copied ranges include the allocator's own records, so it no longer knows of the later
    // block and gives out the same address again.
    EXPECT_EQ(Port_LowAlloc(5000), later);
}

} // namespace
