/*
 * Draws a battle object built from balls and looks at single pixels of the finished picture. The
 * fixture starts the game with pictures and then sets up object drawing; a ModelScene made in the
 * test supplies what is drawn. Each frame is first filled with grey, so a grey pixel means that no
 * model covers it.
 */
#include "sys/model/draw.h"

#include "gs/memory.h"
#include "objects/screen_passes.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/model/textures.h"
#include "tests/sys/game_picture.h"
#include "tests/sys/model/model_scene.h"

#include <gtest/gtest.h>

namespace {

// Red is in the lowest byte.
constexpr u32 kRed = 0x283CDC, kYellow = 0x3CDCFA;

class ModelDrawing : public testing::Test {
protected:
    ModelDrawing()
    {
        startGameWithPictures();
        BtlObj_InitDraw();
    }

    static Picture draw()
    {
        return drawGameFrame([] {
            Gfx_AddDefaultEnv();
            Dma_AddFillRect(1792, 1824, 512, 448, 0x80808080);
            BtlObjDraw_Draw();
        });
    }
};

TEST_F(ModelDrawing, ABallIsTexturedAndShadedBelow)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    const Picture picture = draw();
    EXPECT_EQ(picture.at(256, 160), kRed);
    EXPECT_EQ(picture.at(256, 224), kYellow);
    // The shade is subtracted from kRed and stops at 0: 220 - 90 = 130 is 0x82, while green and
    // blue run out.
    EXPECT_EQ(picture.at(256, 304), 0x000082u); // less 90, 90 and 60
    EXPECT_EQ(picture.at(256, 340), 0x808080u);
    EXPECT_EQ(picture.at(150, 224), 0x808080u);
}

TEST_F(ModelDrawing, PartsFollowTheirNodesAndDisappearWithThem)
{
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12).ball(7, {0, 0, 0}, 6));
    scene.moveNode(7, {25, 0, 0});
    EXPECT_EQ(draw().at(410, 224), kYellow);
    scene.object()->nodes[7]->isShown = 0;
    EXPECT_EQ(draw().at(410, 224), 0x808080u);
}

} // namespace
