// What the vertex kick does on its way to a renderer.
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/records.h"
#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "tests/gs/recording_backend.h"
#include "tests/gs/scene_parts.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

class VertexKick : public testing::Test {
protected:
    void SetUp() override
    {
        // Registers and the main buffer's place are global, so what an earlier test left behind
        // has to go first.
        gGsMainFbp = 0;
        gGs = {};
        // Makes the drawing attributes come from PRIM, which the tests write.
        reg_write(kGsPrmodecont, 1);
        reg_write(kGsFrame_1, frameRegister(0));
        reg_write(kGsZbuf_1, kDepthBuffer);
        reg_write(kGsScissor_1, scissorRegister({0, 0, 512, 448}));
        reg_write(kGsXyoffset_1, kScreenX | u64{kScreenY} << 32);
    }

    // The third position completes the triangle, for a strip as well as for single triangles.
    static void drawTriangle(GsPrimitive type)
    {
        reg_write(kGsPrim, static_cast<u64>(type));
        reg_write(kGsXyz2, xyz(100, 100, 7));
        reg_write(kGsXyz2, xyz(130, 100, 7));
        reg_write(kGsXyz2, xyz(100, 130, 7));
    }

    RecordingBackend renderer;
};

// The renderer keeps frame buffers for itself, but this memory is a texture later.
TEST_F(VertexKick, ASpriteOnePageWideClearsMemory)
{
    constexpr u32 kLastPage = kGsPages - 1;
    // One page is 64 pixels wide and 32 high, exactly the sprite drawn below: 2048 words.
    reg_write(kGsFrame_1, frameRegister(kLastPage, 1));
    gGsPageGen[kLastPage] = 1;
    const u32 firstPage = gGsPageGen[0];
    reg_write(kGsPrim, kGsSprite);
    reg_write(kGsRgbaq, 0x12345678);
    reg_write(kGsXyz2, xyz(0, 0));
    reg_write(kGsXyz2, xyz(64, 32));
    const u32 *const page = sVram + kLastPage * 2048;
    EXPECT_EQ(std::count(page, page + 2048, 0x12345678u), 2048);
    EXPECT_EQ(gGsPageGen[kLastPage], 2u);
    EXPECT_EQ(gGsPageGen[0], firstPage + 1) << "the next page, around the end of memory";
    // The clear was done in memory alone; no draw was recorded for the renderer.
    EXPECT_EQ(gsDrawCount, 0u);
}

TEST_F(VertexKick, VerticesOnASeamLieWhereTheModelHasThem)
{
    // Tells the exact position of a vertex that the registers only hold in sixteenths of a pixel.
    const auto announce = [](i32 x, i32 y, float exactX, float exactY) {
        Port_SeamExact(kScreenX + x * 16, kScreenY + y * 16, 7 * 16 + 3, kScreenX / 16 + exactX,
                       kScreenY / 16 + exactY);
    };
    announce(100, 100, 100.03F, 99.98F);
    announce(130, 100, 130.01F, 100.02F);
    drawTriangle(kGsTriangleStrip);
    ASSERT_EQ(gsVertCount, 3u);
    EXPECT_NEAR(gsVerts[0].x, 100.03F, 1e-3);
    EXPECT_NEAR(gsVerts[0].y, 99.98F, 1e-3);
    EXPECT_EQ(gsVerts[2].y, 130) << "not announced";

    gsScale = 1;
    // Only a triangle that is all seam reaches out, half a pixel from its middle.
    announce(100, 130, 100, 130);
    // The middle is (110, 110). From there the last corner lies at (-10, 20), a distance of 22.36,
    // so its direction is (-0.447, 0.894), and half of that is added.
    drawTriangle(kGsTriangle);
    ASSERT_EQ(gsVertCount, 6u);
    EXPECT_NEAR(gsVerts[5].x, 100 - 0.5 * 0.447, 0.01);
    EXPECT_NEAR(gsVerts[5].y, 130 + 0.5 * 0.894, 0.01);
}

} // namespace
