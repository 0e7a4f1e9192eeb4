/*
 * Checks the arenas that hand out memory during a battle: the steps they go in, their emptying as
 * a whole, and what happens to blocks that do not fit. Used heap size and block addresses show
 * whether memory is reused and given back.
 */
#include "objects/pool.h"

#include "battle/tag/state.h"
#include "sys/files/file.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

TEST(BattlePools, HandOutStepsOf32BytesUntilTheyAreFull)
{
    constexpr i32 kSmallest = 6;
    constexpr u32 kSize = 1024;
    Heap_Init();
    const i32 before = Heap_GetUsedSize();
    BtlPool_Init(0);
    u8 *first = static_cast<u8 *>(BtlPool_Alloc(kSmallest, 1));
    EXPECT_EQ(BtlPool_Alloc(kSmallest, 1), first + 32);
    BtlPool_Reset(kSmallest);
    // After a reset the whole 1024 bytes fit in one piece, from the same address as the first
    // block.
    EXPECT_EQ(BtlPool_Alloc(kSmallest, kSize), first);

    // Exit checks run in a process of their own, so this one keeps its pools.
    EXPECT_EXIT(BtlPool_Alloc(9, 1), testing::ExitedWithCode(3), "slot 9 .* capacity 0"); // only for more fighters
    EXPECT_EXIT(BtlPool_Reset(25), testing::ExitedWithCode(3), "tag pool: invalid slot 25");
    BtlPool_Term();
    EXPECT_EQ(Heap_GetUsedSize(), before);
}

class FullBattlePools : public testing::TestWithParam<i32> {};

// The disc's fighters may need more than a battle of two has room for.
TEST_P(FullBattlePools, TakeWhatNoLongerFitsFromElsewhere)
{
    constexpr i32 kSmallest = 6;
    constexpr u32 kSize = 1024;
    Heap_Init();
    sTagLocal = GetParam();
    BtlPool_Init(0);
    for (i32 battle = 0; battle < 3; battle++) {
        // This leaves 32 bytes, so the 5000 that follow must come from elsewhere.
        u8 *inside = static_cast<u8 *>(BtlPool_Alloc(kSmallest, kSize - 32));
        u8 *blocks[] = {static_cast<u8 *>(BtlPool_Alloc(kSmallest, 5000)),
                        static_cast<u8 *>(BtlPool_Alloc(kSmallest, 1))};
        EXPECT_EQ(BtlPool_GetRoom(kSmallest) > kSize, !GetParam()) << "what may be left out is, in teams";
        for (u8 *block : blocks) {
            EXPECT_EQ(Ref(block).address() % 32, 0u);
            *block = 7;
        }
        EXPECT_GE(File_GetRoom(blocks[0]), 5000u);
        BtlPool_Reset(kSmallest);
        EXPECT_EQ(*blocks[0] + *blocks[1], 14) << "effects end after their arena was emptied";
        EXPECT_EQ(BtlPool_Alloc(kSmallest, 32), inside);
        // The outside block outlived the reset and goes with the first allocation after it.
        EXPECT_EQ(File_GetRoom(blocks[0]), 0u);
        BtlPool_Reset(kSmallest);
    }
    void *last = BtlPool_Alloc(kSmallest, kSize + 1);
    BtlPool_Term();
    // Without another allocation, ending the pools has to release it.
    EXPECT_EQ(File_GetRoom(last), 0u);
}

INSTANTIATE_TEST_SUITE_P(DuelsAndTeams, FullBattlePools, testing::Values(0, 1));

} // namespace
