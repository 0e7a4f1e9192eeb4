/*
 * Steps the screen fades update by update and checks when they end, what colour they reach and
 * whether they still draw. A fade to the colour stays on the screen after it ends, while a fade to
 * the picture removes itself. The fixture resets the slots and both end colours, which are
 * globals.
 */
#include "sys/screen/fade.h"

#include "sys/dma.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

class Fades : public testing::Test {
protected:
    Fades()
    {
        Heap_Init();
        Dma_InitBuffers();
        Fade_Init();
        // Entry 0 is the nearly clear end of a fade and entry 1 the full colour.
        gFadeColors[0] = {0.0_r, 0.0_r, 0.0_r, 0.5_r};
        gFadeColors[1] = {255.0_r, 0.0_r, 0.0_r, 128.0_r};
    }

    static bool isDrawn()
    {
        const u8 *before = gDmaCur;
        Fade_DrawScreen();
        return gDmaCur != before;
    }
};

TEST_F(Fades, StayWhenTheyEndInAColour)
{
    EXPECT_EQ(Fade_IsDone(kFadePicture), 1);
    EXPECT_FALSE(isDrawn());
    Fade_Start(kFadePicture, kFadeToColour, 1.0_r);
    i32 frames = 0;
    for (; !Fade_IsDone(kFadePicture); frames++)
        Fade_UpdateAll();
    EXPECT_EQ(frames, 29);
    // Updates after the end must neither change the colour nor take it away.
    for (i32 i = 0; i < 5; i++)
        Fade_UpdateAll();
    EXPECT_EQ(static_cast<i32>(gFade[0].color.x), 255);
    EXPECT_TRUE(isDrawn());
    Fade_ResetAll();
    EXPECT_FALSE(isDrawn());
}

TEST_F(Fades, RemoveThemselvesOnceTheyAreClear)
{
    Fade_Start(kFadePicture, kFadeToPicture, 0.1_r);
    EXPECT_EQ(static_cast<i32>(gFade[0].color.w), 128);
    while (!Fade_IsDone(kFadePicture))
        Fade_UpdateAll();
    // The fade is done but still drawn for one frame; the next update frees the slot.
    EXPECT_TRUE(isDrawn());
    Fade_UpdateAll();
    EXPECT_FALSE(isDrawn());
}

TEST_F(Fades, TurnWhereTheyAre)
{
    Fade_Start(kFadePicture, kFadeToColour, 1.0_r);
    for (i32 i = 0; i < 10; i++)
        Fade_UpdateAll();
    const Real reached = gFade[0].color.w;
    Fade_GoOn(kFadePicture, kFadeToPicture, 1.0_r);
    // Going on starts from the alpha reached so far, where Fade_Start would jump to the full
    // colour.
    EXPECT_EQ(gFade[0].color.w, reached);
    for (i32 i = 0; i < 31; i++)
        Fade_UpdateAll();
    EXPECT_FALSE(isDrawn());
}

TEST_F(Fades, TheBattlesSlotIsDrawnByTheBattle)
{
    Fade_Start(kFadeStage, kFadeToPicture, 1.0_r);
    // Fade_DrawScreen leaves this slot out, so the battle must draw it with its own call.
    EXPECT_FALSE(isDrawn());
    const u8 *before = gDmaCur;
    Fade_DrawSlot2();
    EXPECT_NE(gDmaCur, before);
}

} // namespace
