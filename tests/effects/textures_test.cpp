/*
 * Checks how effect textures get their places in video memory within a frame. Pictures are laid
 * out upwards from block 0x2B00 and palettes from 0x2A00, each request moving on by the advance in
 * its record. A record that already has its place gets the same one again, and a result of 0 means
 * that there was no room.
 */
#include "effects/textures.h"

#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

class EffectTextures : public testing::Test {
protected:
    EffectTextures()
    {
        Heap_Init();
        EftVram_Init();
        record_ = Heap_New<TexRecord>(kMost);
    }

    EftTex texture(i32 index, u32 blocks)
    {
        record_[index].imageAdvance = blocks;
        record_[index].clutAdvance = 4;
        return {0, &record_[index]};
    }

    static constexpr i32 kMost = 70;

    Ref<TexRecord> record_;
};

// In a TEX0 value the picture's address is in the lowest bits, this bit says that the texture's
// alpha counts, and the palette's address starts at bit 37.
constexpr u64 kAlpha = 1ull << 34;

TEST_F(EffectTextures, EachIsSentOnceAFrame)
{
    EXPECT_EQ(Klx_TestEffectUploadQueue(), 0);

    const EftTex first = texture(0, 16), second = texture(1, 16);
    const u64 place = EftVram_AddTex(&first, 1, 0);
    EXPECT_EQ(place, kAlpha | 0x2B00 | 0x2A00ull << 37);
    EXPECT_EQ(EftVram_AddTex(&second, 0, 0), 0x2B10 | 0x2A04ull << 37);
    EXPECT_EQ(EftVram_AddTex(&first, 1, 0), place);

    EftTexSet<4> set{};
    const u64 kept = EftTexSet_KeepOne(&set, 2, &first, &second);
    // Two pictures of 16 blocks and two palettes of 4 lie before it: 0x2B00 + 0x20 and 0x2A00 + 8.
    // The repeated request above has taken nothing.
    EXPECT_EQ(kept, kAlpha | 0x2B20 | 0x2A08ull << 37);
    EXPECT_EQ(EftTexSet_KeepOne(&set, 2, &second, &first), kept) << "reserved in this frame";
    EXPECT_EQ(set.entries[2].tex0, kept);
}

TEST_F(EffectTextures, PicturesNeverReachTheFrameBuffers)
{
    // From 0x2B00 the first reaches 0x3580. Another 0xA81 blocks would end at 0x4001, one too far,
    // while 0xA80 end at 0x4000 exactly.
    const EftTex half = texture(0, 0xA80), other = texture(1, 0xA81), small = texture(2, 0xA80);
    EXPECT_NE(EftVram_AddImage(&half, 1, 0), 0);
    EXPECT_EQ(EftVram_AddImage(&other, 1, 0), 0);
    EXPECT_NE(EftVram_AddImage(&small, 1, 0), 0) << "fits exactly";
    EXPECT_EQ(EftVram_AddImage(&other, 1, 0), 0);
}

TEST_F(EffectTextures, FurtherPalettesLieAmongThePictures)
{
    constexpr i32 kFirstPalettes = 64;

    // The first picture takes 0x2B00 to 0x2B10 and its palette four more blocks, so the large one
    // fills the rest from 0x2B14 to 0x4000.
    const EftTex picture = texture(0, 16), large = texture(1, 0x4000 - 0x2B14);
    for (i32 i = 2; i < 2 + kFirstPalettes; i++) {
        const EftTex palette = texture(i, 0);
        EXPECT_LE(EftVram_AddClut(&palette), 0x2AFCu);
    }
    EXPECT_EQ(EftVram_AddTex(&picture, 0, 0), 0x2B00 | EftVram_ClutBits(0x2B10));

    EXPECT_EQ(EftVram_AddTex(&large, 0, 0), 0u) << "no room for its palette";
    // The failed request before must not have kept any blocks, or this would not fit.
    EXPECT_EQ(EftVram_AddImage(&large, 0, 0), 0x2B14u);
    EXPECT_EQ(EftVram_AddPair(&large, &picture), 0u);
    const EftTex reserved = texture(2, 0);
    EXPECT_NE(EftVram_AddPair(&large, &reserved), 0u);
    EXPECT_EQ(EftVram_AddPair(&picture, &reserved), 0u) << "no room for the picture";
}

} // namespace
