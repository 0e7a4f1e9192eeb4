/*
 * Checks the double buffer helpers and the reading of frame strips against the layout of local
 * memory. The swap tests let sceGsSetDefDBuff fill in the register values, then look at them or at
 * what sceGsSwapDBuff did to gGs and sVram. The strip test writes pixels itself and reads them
 * back as three bytes each.
 */
#include "gs/display.h"

#include "gs/chain.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

class Display : public testing::Test {
protected:
    void SetUp() override { setenv("KLW_GS", "software", 1); }

    alignas(16) static inline GsDoubleBuffer buffers;
};

TEST_F(Display, ASwapShowsOneBufferAndClearsIt)
{
    sceGsSetDefDBuff(&buffers, kGsCt32, 512, 448, 2, kGsZ24, 1);
    gs_on();
    std::fill(std::begin(sVram), std::end(sVram), 0x11111111);
    sceGsSwapDBuff(&buffers, 1);
    // A 32-bit page is 64 by 32 pixels, so 512 by 448 takes 8 * 14 = 112 pages. The depth buffer
    // follows both frames at 224.
    EXPECT_EQ(gGsMainFbp, 112);
    EXPECT_EQ(gGs.frame[0], 112u | 8 << 16);
    EXPECT_EQ(gGs.zbuf[0], 224u | 1 << 24);
    EXPECT_EQ(gGs.test[0], 0x50000u);
    const u32 *const second = sVram + 112 * 2048;
    EXPECT_EQ(std::count(second, second + 112 * 2048, 0u), 112 * 2048);
    // The last word of the first buffer: clearing must not reach below the second.
    EXPECT_EQ(sVram[112 * 2048 - 1], 0x11111111u);
    sceGsSwapDBuff(&buffers, 2);
    EXPECT_EQ(gGsMainFbp, 0);
}

TEST_F(Display, SixteenBitsTakeHalfThePages)
{
    sceGsSetDefDBuff(&buffers, kGsCt16, 640, 448, 0, kGsZ16, 0);
    // A 16-bit page is 64 by 64 pixels: 10 * 7 = 70 pages, with depth behind two frames at 140.
    EXPECT_EQ(buffers.draw[1].frame.value, 70u | 10 << 16 | u64{kGsCt16} << 24);
    EXPECT_EQ(buffers.draw[1].zbuf.value, 140u | 2 << 24 | 1ull << 32);
    EXPECT_EQ(buffers.draw[1].dthe.value, 1u);
    EXPECT_EQ(buffers.draw[1].tag[0] & 0x7FFF, 8u);
}

TEST_F(Display, TheGameReadsStripsOfAFrame)
{
    gs_on();
    constexpr u32 kSecondFrame = 3584;
    constexpr u32 kRow = 440;
    for (u32 x = 0; x < 512; x++)
        for (u32 y = kRow; y < 448; y++)
            vram_rw(kSecondFrame, 8, kGsCt32, x, y, 1, 0xFF000000 | x << 8 | y % 256);
    std::vector<u8> strip(300 * 16 * 3 + 1, 0xAA);
    Gs_StoreImage(kSecondFrame + kRow * 8, 300, 16, strip.data());
    EXPECT_EQ(strip[(300 + 7) * 3], (kRow + 1) % 256);
    EXPECT_EQ(strip[(300 + 7) * 3 + 1], 7);
    EXPECT_EQ(strip[300 * 8 * 3], 0) << "below the frame";
    EXPECT_EQ(strip.back(), 0xAA) << "beyond the strip";
}

} // namespace
