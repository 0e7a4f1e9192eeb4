/*
 * Draws a model's ball on a grey ground twice, first with a glow table of zeros and then with one
 * entry raised, and compares single pixels. The ball must become brighter while the ground keeps
 * its colour.
 */
#include "objects/screen_passes.h"

#include "models/draw.h"
#include "post/object_glow.h"
#include "sys/gfx/frame.h"
#include "tests/models/model_scene.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kGrey = 0x808080;
constexpr u8 kNumber = 128; // that the model's palette writes into the picture's alpha

Screenshot draw()
{
    return drawGameFrame([] {
        Gfx_AddDefaultEnv();
        Dma_AddFillRect(1792, 1824, 512, 448, 0x80000000 | kGrey);
        BtlObjDraw_Draw();
    });
}

TEST(ObjectPasses, GlowFollowsTheTableAndLinesEndAnObject)
{
    startGameWithPictures();
    BtlObj_InitDraw();
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    u8 table[256] = {};
    ObjGlow_SetAlphaTable(table);
    const Screenshot plain = draw();
    table[kNumber] = 128;
    ObjGlow_SetAlphaTable(table);
    const Screenshot glowing = draw();
    EXPECT_GT(glowing.at(240, 224) & 0xFF00, plain.at(240, 224) & 0xFF00);
    EXPECT_EQ(glowing.at(450, 224), kGrey);
    EXPECT_EQ(plain.at(450, 224), kGrey);

    // Between the red ball and the grey ground.
    i32 dark = 0;
    // Red is the lowest byte. The ground has 0x80 of it, so less than 0x60 means the dark line,
    // which may be one to three pixels wide here.
    for (u32 x = 256; x < 350; x++)
        dark += (plain.at(x, 150) & 0xFF) < 0x60;
    EXPECT_GT(dark, 0);
    EXPECT_LT(dark, 4);
}

} // namespace
