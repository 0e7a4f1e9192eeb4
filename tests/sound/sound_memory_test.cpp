/*
 * Checks the allocator of the sound memory, then the transfers into that memory and its place in
 * saved states. The allocator's tests share a fixture that starts with an empty heap and, after
 * each test, walks the blocks to see that they fill the range without a gap.
 */
#include "sound/sound_memory.h"

#include "audio/mixer.h"
#include "console/console.h"
#include "core/memory_map.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace {

constexpr u32 kStart = 0x5010, kEnd = 0x1F5FE0;
constexpr i32 kWhole = kEnd - kStart;

class SoundMemory : public testing::Test {
protected:
    SoundMemory() { SpuHeap_Init(); }
    ~SoundMemory()
    {
        EXPECT_EQ(SpuHeap_Walk(), kEnd) << "blocks tile the memory";
        EXPECT_EQ(SpuHeap_GetUsedSize() + SpuHeap_GetFreeSize(), kWhole);
    }
};

TEST_F(SoundMemory, GivesOutBlocksFromTheStart)
{
    EXPECT_EQ(SpuHeap_Alloc(1), kStart);
    EXPECT_EQ(SpuHeap_GetFreeSize(), kWhole - 16);
    // Sizes are rounded up to 16 bytes: 17 takes 32, so the next block lies 16 + 32 = 48 behind
    // the start.
    EXPECT_EQ(SpuHeap_Alloc(17), kStart + 16);
    EXPECT_EQ(SpuHeap_Alloc(1), kStart + 48);
}

TEST_F(SoundMemory, JoinsFreeNeighboursInAnyOrder)
{
    // Each order has to leave one free block, which is also what the next round starts from. A
    // join missed on either side would show as a smaller maximum.
    constexpr i32 orders[][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
    for (const auto &order : orders) {
        const u32 blocks[] = {SpuHeap_Alloc(100), SpuHeap_Alloc(200), SpuHeap_Alloc(300)};
        for (const i32 block : order)
            SpuHeap_Free(blocks[block]);
        EXPECT_EQ(SpuHeap_GetMaxFree(), kWhole);
    }
}

TEST_F(SoundMemory, FailsWithoutHarm)
{
    EXPECT_EQ(SpuHeap_Alloc(0), 0u);
    EXPECT_EQ(SpuHeap_Alloc(-1), 0u);
    EXPECT_EQ(SpuHeap_Alloc(kWhole + 1), 0u);
    SpuHeap_Free(0x6000);
    SpuHeap_Free(kStart); // a free block
    EXPECT_EQ(SpuHeap_Alloc(kWhole), kStart);
    EXPECT_EQ(SpuHeap_Alloc(1), 0u);
}

TEST_F(SoundMemory, HasSeventeenBlocks)
{
    std::vector<u32> blocks;
    while (const u32 block = SpuHeap_Alloc(16))
        blocks.push_back(block);
    EXPECT_EQ(blocks.size(), 16u) << "one is what is left";
    // The two join into 32 bytes, which gives one of the seventeen records back. The new block
    // needs it for the 16 bytes left over.
    SpuHeap_Free(blocks[3]);
    SpuHeap_Free(blocks[4]);
    EXPECT_EQ(SpuHeap_Alloc(16), blocks[3]);
}

TEST(SoundTransfer, StaysInTheConsolesMemory)
{
    u8 source[17];
    std::memset(source, 7, sizeof source);
    // One byte too many: the whole transfer is refused, not cut short, so even its first byte
    // stays 0.
    Snd_SpuTransfer(source, 0x1FFFF0, 17);
    EXPECT_EQ(sSpu[0x1FFFF0], 0);
    const u8 behind = sSpu[kSoundMemorySize];
    Snd_SpuTransfer(source, kSoundMemorySize, 1);
    EXPECT_EQ(sSpu[kSoundMemorySize], behind);
    Snd_SpuTransfer(source, 0x1FFFF0, 16);
    EXPECT_EQ(sSpu[0x1FFFFF], 7);
    EXPECT_EQ(Snd_SpuTransferCheck(), 1);
}

// The game's record of its banks goes back with a saved state, so their sounds must too.
TEST(SoundTransfer, SavedStatesHoldTheConsolesMemory)
{
    void *starts[4];
    u64 sizes[4];
    ASSERT_EQ(Port_StateExtra(starts, sizes, 4), 4);
    const u8 *start = static_cast<const u8 *>(starts[3]);
    EXPECT_GE(sSpu, start);
    EXPECT_LE(sSpu + kSoundMemorySize, start + sizes[3]);
}

TEST(SoundTransfer, CopiesEveryEntry)
{
    static const i32 source[] = {1, 2, 3};
    static i32 destination[3];
    // The entry in the middle has no length. It must copy nothing and yet not end the list.
    const SifDmaEntry list[] = {
        {source, destination, 4, 0}, {source + 1, destination + 1, 0, 0}, {source + 2, destination + 2, 4, 0}};
    EXPECT_EQ(sceSifSetDma(list, 3), 1);
    EXPECT_EQ(destination[0], 1);
    EXPECT_EQ(destination[1], 0);
    EXPECT_EQ(destination[2], 3);
}

} // namespace
