/*
 * Runs a colour fade in and out and reads its alpha back from the DMA buffer. The heap and the
 * buffers must exist before the first draw.
 */
#include "sys/screen/color_fade.h"

#include "sys/dma.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

// What the fade draws now, or -1.
i32 drawnAlpha()
{
    const u8 *before = gDmaCur;
    ColorFade_Draw();
    // Counts back from the end of what was written, so it depends on the layout of the last 48
    // bytes.
    return gDmaCur == before ? -1 : gDmaCur[-48 + 16 + 8 + 3];
}

TEST(ColorFade, GoesInAndOutInItsFrames)
{
    Heap_Init();
    Dma_InitBuffers();
    ColorFade_StartIn(0, 0, 0, 8);
    EXPECT_EQ(drawnAlpha(), 128);
    for (i32 i = 0; i < 8; i++)
        ColorFade_Update();
    // After eight updates nothing is drawn, yet the fade only reports its end one update later.
    EXPECT_EQ(drawnAlpha(), -1);
    EXPECT_EQ(ColorFade_IsFadingIn(), 1);
    ColorFade_Update();
    EXPECT_EQ(ColorFade_IsFadingIn(), 0);
    EXPECT_EQ(ColorFade_IsInDone(), 1);

    ColorFade_StartOut(0, 0, 0, 8);
    i32 updates = 0;
    for (; !ColorFade_IsOutDone(); updates++) {
        ColorFade_Update();
        ASSERT_LE(drawnAlpha(), 128);
    }
    EXPECT_EQ(updates, 10);
    EXPECT_EQ(drawnAlpha(), 128);
}

} // namespace
