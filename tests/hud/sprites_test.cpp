/*
 * Checks how a HUD sprite becomes a packet for the graphics chip. The fixture builds a set of
 * three small pictures and points one sprite at the first; the tests change the sprite, draw it
 * and read the packet back. Drawing marks what has been uploaded in the set, so the number of
 * transfers depends on the draws before.
 */
#include "hud/sprites.h"

#include "sys/dma.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/math/matrix_stack.h"
#include "tests/disc/texture.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

namespace {

class HudSprites : public testing::Test {
protected:
    HudSprites()
    {
        // Heap, packet buffers and matrix stack must be ready before textures are loaded and
        // drawn.
        Heap_Init();
        Dma_InitBuffers();
        Vu0Cur_Init();
        TextureSet pictures;
        for (i32 i = 0; i < 3; i++)
            pictures.addSmall(Canvas(64, 32, {255, 0, 0}));
        set = loadTextures(pictures.place().write());
        HudSprite_InitTex(&sprite, set, 0, 0);
    }

    std::vector<u64> draw()
    {
        return drawnBy([this] { HudSprite_Draw(&sprite, set, kHudPaint); });
    }
    // Every transfer to graphics memory sets this register once, so its writes count the uploads.
    // Asking draws the sprite and thereby changes the next answer.
    std::size_t uploads() { return valuesOf(draw(), kGsBitbltbuf).size(); }

    TexSet *set;
    HudSprite sprite{};
};

TEST_F(HudSprites, PicturesAreSentOnceAFrame)
{
    EXPECT_EQ(uploads(), 2u); // with its palette
    EXPECT_EQ(uploads(), 0u);
    HudSprite_SetTex(&sprite, 0, 2);
    // What was sent before is still marked, so only the new part goes out. With the marks cleared,
    // all three follow.
    EXPECT_EQ(uploads(), 1u);
    HudRes_ClearMarks(set);
    EXPECT_EQ(uploads(), 3u);
}

TEST_F(HudSprites, HiddenAndMissingOnesDrawNothing)
{
    EXPECT_FALSE(draw().empty());
    // The set has pictures 0 to 2, so 3 is the first one missing.
    HudSprite_SetTex(&sprite, 3, 0);
    EXPECT_TRUE(draw().empty());
    HudSprite_SetTex(&sprite, 1, 2);
    EXPECT_TRUE(draw().empty());
    HudSprite_SetTex(&sprite, 0, 0);
    HudSprite_Show(&sprite, 0);
    EXPECT_TRUE(draw().empty());
    HudSprite_InitTex(&sprite, set, 3, 0);
    EXPECT_EQ(sprite.box, (HudBox{0, 0, 0, 0}));
}

TEST_F(HudSprites, PutsTexelsOnCorners)
{
    struct Corner {
        i32 u, v, x, y;
        bool operator==(const Corner &) const = default;
    };
    const auto corners = [this] {
        const std::vector<u64> packet = draw();
        std::vector<Corner> result;
        // The packet ends with four corners of two words each, texel first and position second.
        // Both are in sixteenths, and positions also carry the screen's offset: x = 10 is stored
        // as kScreenX + 160.
        for (std::size_t i = packet.size() - 8; i < packet.size(); i += 2) {
            const auto part = [&](std::size_t at, u32 shift) { return static_cast<i32>(packet[at] >> shift & 0xFFFF); };
            result.push_back({part(i, 0) / 16, part(i, 16) / 16, (part(i + 1, 0) - kScreenX) / 16,
                              (part(i + 1, 16) - kScreenY) / 16});
        }
        return result;
    };
    EXPECT_EQ(sprite.box, (HudBox{0, 64, 0, 32}));
    HudSprite_SetRect(&sprite, 10, 20, 30, 50);
    HudSprite_SetUv(&sprite, 1, 9, 2, 8);
    // The corners run top left, top right, bottom left, bottom right. Rectangles are given as
    // left, right, top, bottom.
    EXPECT_EQ(corners(), (std::vector<Corner>{{1, 2, 10, 30}, {9, 2, 20, 30}, {1, 8, 10, 50}, {9, 8, 20, 50}}));
    HudSprite_SetMirror(&sprite, 1);
    // Mirroring swaps the texels' u, 1 for 9, and leaves the positions alone.
    EXPECT_EQ(corners()[0], (Corner{9, 2, 10, 30}));
}

TEST_F(HudSprites, CentresTowardsZero)
{
    HudSprite_SetRect(&sprite, 1, 4, 0, 3);
    HudSprite_Center(&sprite);
    // Half of the width 3 is cut to 1, so the box runs from -1 to 2 and keeps its size.
    EXPECT_EQ(sprite.box, (HudBox{-1, 2, -1, 2}));
}

} // namespace
