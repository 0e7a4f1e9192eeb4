/*
 * Opens a set with one record of impossible sizes, which matter only once the record claims to
 * have a picture.
 */
#include "sys/gfx/texture_set.h"

#include "sys/heap.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

namespace {

// Nothing is sent for it then.
TEST(TextureSets, APictureThatIsNotThereMayHaveAnySize)
{
    Heap_Init();
    constexpr u32 kRecord = 8, kAny = 0xFFFFFFFF;
    Bytes set = Bytes().u32s({1, kRecord, 0, 0, 0, 0, 0, 0, 0, 0, kAny, kAny});
    set.align(kRecord * sizeof(u32) + sizeof(TexRecord));
    EXPECT_EQ(loadTextures(set)->records->image, nullptr);

    // The record starts at byte 32. With its first word at 1 the same sizes are refused.
    set.set(kRecord * sizeof(u32), 1u);
    EXPECT_EXIT(loadTextures(set), testing::ExitedWithCode(2), "it is damaged");
}

} // namespace
