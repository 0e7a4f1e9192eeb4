/*
 * Checks what the flash player sends to the graphics chip, by drawing a small animation and
 * reading the quads back out of the packets. The fixture builds a file with one clip nested in
 * another, starts it and advances it once, so each test begins with both pictures in place. The
 * tests change clips through references found by name, then call draw(), which collects the
 * packets of one drawing.
 */
#include "sys/flash/draw.h"

#include "gs/placement/placement.h"
#include "sys/flash/clip.h"
#include "sys/flash/player.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "tests/disc/animation.h"
#include "tests/disc/texture.h"
#include "tests/sys/drawn.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

struct Quad {
    u32 colour;
    u64 prim;
    i32 u0, u1;
    i32 left, right, top;
};

// A clip "mc_outer" with a picture, and in it a clip "mc_inner" with another.
class FlashDrawing : public testing::Test {
protected:
    FlashDrawing()
    {
        Heap_Init();
        Dma_InitBuffers();
        set_ = loadTextures(TextureSet().add(Canvas(64, 32)).write());
        auto *textures = Heap_New<Ref<TexRecord>>();
        textures[0] = set_->records;

        AnimationFile file;
        const i32 picture = file.picture(file.bitmap(64, 32), 64, 32);
        const i32 inner = file.clip(1), outer = file.clip(2);
        file.definition(inner).frame().shape(1, picture).stop();
        file.definition(outer).frame().shape(1, picture).clip(2, inner, "mc_inner", 100, 0).stop();
        file.instances(inner, 1);
        file.instances(outer, 1);
        file.root(1).frame().clip(1, outer, "mc_outer", 10, 20).stop();
        Flash_Create(&player_, loadSample(file.write()), {textures, 1});
        Flash_Play(&player_, 1);
        // Clips are placed by running a frame, so without this advance find() would have nothing
        // to return.
        Flash_Advance(&player_);
    }

    FlashClipRef find(const char *name)
    {
        FlashClipRef ref;
        Flash_FindLabel(&player_, nullptr, name, &ref);
        return ref;
    }

    std::vector<Quad> draw()
    {
        const std::vector<u64> packets = drawnBy([this] { Flash_Draw(&player_); });
        std::vector<Quad> quads;
        for (std::size_t i = 0; i + 13 < packets.size(); i += 2) {
            const u64 *v = &packets[i + 2];
            // The top six bits of a GIF tag hold the register count and the format. Twelve
            // registers in list form mark a quad. The loop's bound of i + 13 keeps all twelve
            // values behind the tag inside the vector.
            if (packets[i] >> 58 != (12 << 2 | 1))
                continue;
            // Coordinates carry four fractional bits, so 16 units make one pixel.
            const auto x = [](u64 xyz) { return static_cast<i32>(xyz & 0xFFFF) / 16 - kScreenX / 16; };
            quads.push_back({static_cast<u32>(v[0]), v[3], static_cast<i32>(v[4] & 0xFFFF) / 16,
                             static_cast<i32>(v[6] & 0xFFFF) / 16, x(v[5]), x(v[7]),
                             static_cast<i32>(v[5] >> 16 & 0xFFFF) / 16 - kScreenY / 16});
        }
        return quads;
    }

    TexSet *set_;
    FlashPlayer player_;
};

TEST_F(FlashDrawing, ClipsInheritPlaceAndColourButNotSizeAndFlips)
{
    const FlashClipRef outer = find("mc_outer");
    Flash_ClipSetColor(&player_, &outer, 0.5_r);
    Flash_ClipSetAlpha(&player_, &outer, 0.25_r);
    Flash_ClipSetScale(&player_, &outer, 2.0_r, 1.0_r);
    Flash_ClipSetFlags(&player_, &outer, kFlashClipFlipU, 1);
    const std::vector<Quad> quads = draw();
    ASSERT_EQ(quads.size(), 2u);
    EXPECT_EQ(quads[0].left, 10);
    EXPECT_EQ(quads[0].top, 20);
    // 64 texels at the outer scale of 2 cover 128 pixels.
    EXPECT_EQ(quads[0].right, 10 + 128);
    EXPECT_EQ(quads[0].u0, 64);
    EXPECT_EQ(quads[0].u1, 0);
    // 10 + 100: the outer scale does not stretch the inner offset, which would give 210.
    EXPECT_EQ(quads[1].left, 110);
    EXPECT_EQ(quads[1].right, 110 + 64);
    EXPECT_EQ(quads[1].u0, 1);
    EXPECT_EQ(quads[1].u1, 63);
    EXPECT_EQ(quads[0].colour, quads[1].colour);
    // 128 is full strength, so 0.5 becomes 64 here, and the alpha of 0.25 becomes 32 in the top
    // byte.
    EXPECT_EQ(quads[0].colour & 0xFF, 64u);
    EXPECT_EQ(quads[0].colour >> 24, 32u);
}

TEST_F(FlashDrawing, AnOwnerDrawsInsteadOfAClip)
{
    // Static, because a lambda without captures, as a plain function pointer needs, can still
    // reach it.
    static Real x;
    const auto drawOver = [](void *argument, FlashDrawState *state) {
        x = state->matrix.tx;
        ++*static_cast<i32 *>(argument);
    };
    i32 calls = 0;
    const FlashClipRef inner = find("mc_inner");
    Flash_ClipSetCustomDraw(&player_, &inner, drawOver, &calls);
    EXPECT_EQ(draw().size(), 1u);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(i32(x), 110);

    const FlashClipRef outer = find("mc_outer");
    // Hiding the outer clip hides what is nested in it too, so the callback must not run again.
    Flash_ClipSetFlags(&player_, &outer, kFlashClipVisible, 0);
    EXPECT_EQ(draw().size(), 0u);
    EXPECT_EQ(calls, 1);
}

TEST_F(FlashDrawing, LeavesOutWhatAFileDoesNotHave)
{
    AnimationFile file;
    // One picture number has no definition, and the other names a bitmap that was not added. Only
    // the first shape may give a quad.
    const i32 known = file.picture(file.bitmap(64, 32), 64, 32), unknown = known + 5;
    const i32 withoutBitmap = file.picture(3, 64, 32);
    file.root(3).frame().shape(1, known).shape(2, unknown).shape(3, withoutBitmap).stop();
    Flash_Create(&player_, loadSample(file.write()), {player_.textures.get(), 1});
    Flash_Play(&player_, 1);
    Flash_Advance(&player_);
    EXPECT_EQ(draw().size(), 1u);
}

TEST_F(FlashDrawing, PortraitsAreMarked)
{
    // The mark travels in the upper half of the PRIM value, above the bits that the register uses.
    const auto mark = [this] { return draw()[0].prim >> 32; };
    EXPECT_EQ(mark(), 0u);
    Flash_PortPortraits(set_->records, nullptr);
    EXPECT_EQ(mark(), 2u);
    Flash_PortPortraits(nullptr, set_->records);
    EXPECT_EQ(mark(), 4u);
    Flash_PortPortraits(nullptr, nullptr);
    EXPECT_EQ(mark(), 0u);
}

TEST_F(FlashDrawing, GuidesKeepTheirShapeWhateverTheirName)
{
    i32 part = kPartNone;
    const FlashClipRef outer = find("mc_outer");
    Flash_ClipSetPostDraw(
        &player_, &outer, [](void *argument) { *static_cast<i32 *>(argument) = Port_MenuPartNow(); }, &part);
    const auto drawnPart = [&] {
        Port_MenuPage(kPageStorySagas);
        draw();
        Port_MenuPage(kPageNone);
        return part;
    };
    EXPECT_EQ(drawnPart(), kPartFullScreen);
    // Only the nested clip is renamed, yet the part seen by the outer clip's callback changes.
    std::strcpy(FlashClipList_FindByName(player_.clips, "mc_inner")->name, "mc_eye");
    EXPECT_EQ(drawnPart(), kPartLeftEdge);
}

} // namespace
