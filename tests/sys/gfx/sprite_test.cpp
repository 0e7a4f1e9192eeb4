/*
 * Unpacks members without any sprites, which must give a usable empty set, and a damaged one,
 * which must end the program.
 */
#include "sys/gfx/sprite.h"

#include "sys/files/archive.h"
#include "sys/heap.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

namespace {

// An archive's members may be empty: there is nothing to draw then.
TEST(PackedSprites, MayBeEmpty)
{
    Heap_Init();
    for (const Bytes &member : {Bytes().u32s({0, 0}), Bytes().u32s({0, 3}).u8s({255, 128, 254})}) {
        // Starts at -1 so that the expected 0 must have been written by the call.
        i32 size = -1;
        void *sprites = Sprite_Unpack(loadSample(member), nullptr, &size);
        EXPECT_EQ(size, 0);
        EXPECT_EQ(TexSet_Open(sprites)->count, 0u);
        EXPECT_TRUE(Pack_FindEntry(sprites, 1).empty());
    }
    // This member announces 100 bytes, but none follow.
    EXPECT_EXIT(Sprite_Unpack(loadSample(Bytes().u32s({8, 100})), nullptr, nullptr), testing::ExitedWithCode(2),
                "it is damaged");
}

} // namespace
