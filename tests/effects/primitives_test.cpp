/*
 * Draws single quads, sprites and triangles into a picture of the game and checks chosen pixels of
 * it. Each test hands a callback to draw(), which prepares the frame, passes on the texture's
 * register value and returns the screenshot. Quads and sprites are given as points in the world,
 * which the current matrix projects, while the triangles are given directly in screen coordinates.
 * The callback therefore has to run inside draw(), after the matrix and the clip planes are set.
 */
#include "effects/primitives.h"

#include "effects/clip.h"
#include "effects/textures.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/math/matrix_stack.h"
#include "tests/disc/texture.h"
#include "tests/models/model_scene.h"
#include "tests/stages/stage_scene.h"
#include "tests/sys/game_data.h"
#include "tests/sys/game_picture.h"

namespace {

class EffectPrimitives : public StageScene {
protected:
    EffectPrimitives()
    {
        Ot_Init();
        EftVram_Init();
        // The texture is plain white, so that the colour of a primitive alone decides the colour
        // of its pixels.
        const Bytes pack = TextureSet().add(Canvas(64, 64, {255, 255, 255})).write();
        EftTexSet_Load(&set_, static_cast<u8 *>(loadSample(pack)));
        lookFrom({0, -20, -100}, {0, -20, 0});
    }

    template <class Draw>
    Screenshot draw(Draw draw)
    {
        return drawGameFrame([&] {
            // The order matters: the texture is uploaded before anything uses it, clip planes and
            // matrix are ready before the callback draws, and Ot_Draw() comes last to send what
            // has been put into the ordering table.
            Gfx_AddDefaultEnv();
            EftTexSet_Keep(&set_, 1, 0);
            EftVram_UploadAll();
            EftVram_Reset();
            EftGfx_UpdateClipPlanes();
            Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
            draw(set_.entries[0].tex0);
            Ot_Draw();
        });
    }

private:
    EftTexSet<4> set_;
};

// For the GS a colour of 128 is a factor of one: a white texel gives 255 * 128 / 128 = 255 in red,
// well above the 200 that isRed() asks for.
constexpr Vec4 kRed = {128.0_r, 0.0_r, 0.0_r, 128.0_r};
constexpr Real kHalf = 10.0_r;

bool isRed(const Screenshot &picture, u32 x, u32 y)
{
    const u32 pixel = picture.at(x, y);
    return (pixel & 0xFF) > 200 && (pixel >> 8 & 0xFF) < 40;
}

TEST_F(EffectPrimitives, QuadsAndSpritesFaceTheCamera)
{
    constexpr Vec4 kMiddle = {0.0_r, -20.0_r, 0.0_r, 1.0_r};

    const Screenshot quad = draw(
        [&](u64 tex0) { EftPrim_DrawQuadDepth(&kMiddle, &kRed, 0, 0, tex0, kHalf, kHalf, kEftWholeTexture, 0.0_r); });
    const Screenshot sprite = draw([&](u64 tex0) {
        EftGfx_DrawSprite(&kMiddle, &kRed, 0, 0, tex0, kHalf * 16.0_r, kHalf * 16.0_r, kEftWholeTexture, 0.0_r);
    });
    for (const Screenshot *picture : {&quad, &sprite}) {
        EXPECT_TRUE(isRed(*picture, 256, 224));
        EXPECT_TRUE(isRed(*picture, 256 + 34, 224 - 40));
        EXPECT_FALSE(isRed(*picture, 256 + 60, 224));
    }
}

TEST_F(EffectPrimitives, AreLeftOutWithoutATexture)
{
    constexpr Vec4 kMiddle = {0.0_r, -20.0_r, 0.0_r, 1.0_r};
    // Screen coordinates count sixteenths of a pixel: the centre is 0x8000 / 16 = 2048 and the
    // corners lie 0x1800 / 16 = 384 pixels away, outside the visible picture.
    constexpr i32 kCentre = 0x8000, kFar = 0x1800, kDepth = 0x10000;

    const auto clear = [](u64) { Gfx_ClearScreen(0, 0x80808080); };
    const Screenshot nothing = draw(clear);
    const Screenshot picture = draw([&](u64 tex0) {
        clear(tex0);
        const auto corner = [=](i32 x, i32 y) {
            return EftScreenVtx{{kCentre + x, kCentre + y, kDepth, 0}, {0.0_r, 0.0_r, 1.0_r, 0.0_r}, kRed};
        };
        Dma_EndDirect(EftPrim_PutTriangle(Dma_BeginDirect(), kEftTriangle, 0, corner(-kFar, -kFar), corner(kFar, -kFar),
                                          corner(0, kFar)));
        EftPrim_DrawQuadDepth(&kMiddle, &kRed, 0, 0, 0, kHalf, kHalf, kEftWholeTexture, 0.0_r);
        EftGfx_DrawSprite(&kMiddle, &kRed, 0, 0, 0, kHalf * 16.0_r, kHalf * 16.0_r, kEftWholeTexture, 0.0_r);
    });
    EXPECT_EQ(picture.difference(nothing, 0), 0);
}

// A wall stands in its row, but behind it.
TEST_F(EffectPrimitives, OnlyASpriteThatSinksIsHiddenByAllInItsRow)
{
    constexpr Vec4 kMiddle = {0.0_r, -20.0_r, 0.0_r, 1.0_r}, kGreen = {0.0_r, 128.0_r, 0.0_r, 128.0_r};
    constexpr i32 kCentre = 0x8000, kFar = 0x1800, kRow = 256;

    for (const i32 sinks : {0, 1}) {
        const Screenshot picture = draw([&](u64 tex0) {
            IVec4 middle;
            Vu0Cur_ProjectPoint(&middle, &kMiddle);
            // Rounds down to the start of the row and adds 1: a depth of 1000 gives 1000 - 232 + 1
            // = 769. A remainder of 0 or 1 would not put the wall behind the sprite, which the
            // next check rules out.
            const i32 depth = middle.z - middle.z % kRow + 1;
            EXPECT_GT(middle.z, depth);
            const auto corner = [=](i32 x, i32 y) {
                return EftScreenVtx{{kCentre + x, kCentre + y, depth, 0}, {0.0_r, 0.0_r, 1.0_r, 0.0_r}, kGreen};
            };
            Dma_EndDirect(EftPrim_PutTriangle(Dma_BeginDirect(), kEftTriangle, tex0, corner(-kFar, -kFar),
                                              corner(kFar, -kFar), corner(0, kFar)));
            EftGfx_DrawSprite(&kMiddle, &kRed, 0, 0, tex0, kHalf * 16.0_r, kHalf * 16.0_r, kEftWholeTexture, 0.0_r, {},
                              sinks);
        });
        EXPECT_EQ(isRed(picture, 256, 224), !sinks);
        EXPECT_TRUE((picture.at(256, 224 - 60) >> 8 & 0xFF) > 200) << "the wall";
    }
}

// In front of the camera's left edge: a quad is cut there, and a sprite would reach out of the drawing space.
TEST_F(EffectPrimitives, QuadsAreCutAtTheViewsEdge)
{
    // One unit in front of the camera at -100, so a quad with a half size of 10 fills the view up
    // to both probed corners.
    constexpr Vec4 kBeside = {0.0_r, -20.0_r, -99.0_r, 1.0_r};

    const auto covers = [](const Screenshot &picture) { return isRed(picture, 20, 20) && isRed(picture, 500, 430); };
    EXPECT_TRUE(covers(draw(
        [&](u64 tex0) { EftPrim_DrawQuadDepth(&kBeside, &kRed, 0, 0, tex0, kHalf, kHalf, kEftWholeTexture, 0.0_r); })));
    EXPECT_FALSE(covers(draw([&](u64 tex0) {
        EftGfx_DrawSprite(&kBeside, &kRed, 0, 0, tex0, kHalf * 16.0_r, kHalf * 16.0_r, kEftWholeTexture, 0.0_r);
    })));
}

} // namespace
