/*
 * Runs the menu drawing helpers and looks at what they leave in the DMA buffer, where their page
 * coordinates land, and how their text functions respect a buffer's size. Sprites are recognised
 * by scanning the words written between the old and the new gDmaCur.
 */
#include "sys/gfx/port_kit.h"

#include "gs/placement/aspect.h"
#include "sys/dma.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class PortKit : public testing::Test {
protected:
    void SetUp() override
    {
        Heap_Init();
        Dma_InitBuffers();
    }

    // The atlas numbers of the sprites that the call sends.
    template <class Draw>
    std::vector<u32> pictures(Draw draw)
    {
        const u8 *start = gDmaCur;
        draw();
        std::vector<u32> found;
        for (const u8 *at = start; at < gDmaCur; at += 8) {
            const u64 word = *reinterpret_cast<const u64 *>(at);
            // The low 35 bits tell the sprites' texture words from everything else; the atlas
            // number is read from bit 37 upwards.
            if ((word & 0x7FFFFFFFF) == 0x6A8504001)
                found.push_back(static_cast<u32>(word >> 37));
        }
        return found;
    }
};

// A pill 50 wide is a single sprite of picture 22, one 200 wide is three sprites of picture 9. A
// panel takes nine, and none at all when its last argument is 0.
TEST_F(PortKit, PlatesStretchTheirMiddleOrTakeTheShortPicture)
{
    const auto pill = [](Real width) { Ps_Pill(9, {10.0_r, 10.0_r, 10.0_r + width, 40.0_r}, 128); };
    EXPECT_EQ(pictures([&] { pill(50.0_r); }), std::vector<u32>{22});
    EXPECT_EQ(pictures([&] { pill(200.0_r); }), (std::vector<u32>{9, 9, 9}));
    EXPECT_EQ(pictures([] { Ps_Panel(10, {0.0_r, 0.0_r, 300.0_r, 200.0_r}, 128); }).size(), 9u);
    EXPECT_EQ(pictures([] { Ps_Panel(10, {0.0_r, 0.0_r, 300.0_r, 200.0_r}, 0); }).size(), 0u);
}

TEST_F(PortKit, ThePageKeepsItsProportions)
{
    struct Case {
        i32 aspect;
        i32 left, right, top, bottom;
    };
    // At 1778 a page of 1333 fills 512 * 1333 / 1778, about 384 columns. The other 128 are halved,
    // so it runs from 64 to 447. The height stays as it is.
    for (const Case &c : {Case{1333, 0, 511, 0, 448}, Case{1778, 64, 447, 0, 448}}) {
        Port_MenusWideSet(1);
        Port_SetAspectMilli(c.aspect);
        ASSERT_EQ(Port_PageAspectMilli(), c.aspect);
        Ps_PageSet();
        EXPECT_NEAR(i32(Ps_X(0.0_r)), c.left, 1);
        EXPECT_NEAR(i32(Ps_X(512.0_r)), c.right, 1);
        EXPECT_NEAR(i32(Ps_Y(0.0_r)), c.top, 1);
        EXPECT_NEAR(i32(Ps_Y(448.0_r)), c.bottom, 1);
    }
}

TEST(PortKitText, CopiesAndAppendsWithinTheBuffer)
{
    char out[8] = "xxxxxxx";
    // A size of 1 has room for the terminator only.
    EXPECT_EQ(Ps_Copy(out, "abc", 1), 0);
    EXPECT_STREQ(out, "");
    EXPECT_EQ(Ps_Copy(out, "abc", sizeof out), 3);
    // Three characters are there already, so four more and the terminator fill all 8 bytes. The
    // result counts just the appended ones.
    EXPECT_EQ(Ps_Cat(out, "defghij", sizeof out), 4);
    EXPECT_STREQ(out, "abcdefg");
    // Each channel is mixed by itself: half of 255 is 127.5, cut to 0x7F.
    EXPECT_EQ(Ps_Mix(0x00FF00, 0xFF0000, 0.5_r), 0x7F7F00u);
}

} // namespace
