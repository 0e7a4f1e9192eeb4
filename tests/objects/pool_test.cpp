#include "objects/pool.h"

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
    EXPECT_EXIT(BtlPool_Alloc(kSmallest, kSize - 63), testing::ExitedWithCode(3),
                "tag pool overflow: slot 6 used 64 request 992 capacity 1024");
    BtlPool_Reset(kSmallest);
    EXPECT_EQ(BtlPool_Alloc(kSmallest, kSize), first);

    EXPECT_EXIT(BtlPool_Alloc(9, 1), testing::ExitedWithCode(3), "slot 9 .* capacity 0"); // only for more fighters
    EXPECT_EXIT(BtlPool_Reset(25), testing::ExitedWithCode(3), "tag pool: invalid slot 25");
    BtlPool_Term();
    EXPECT_EQ(Heap_GetUsedSize(), before);
}

} // namespace
