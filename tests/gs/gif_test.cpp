/*
 * Feeds hand-built GIF packets and direct register writes to the GS, then checks the shared state
 * they leave in gGs and sTargetCount. The fixture resets that state before each test. Packets
 * start with tag(), with further tag bits ORed on where needed, and go through send() to Gs_Gif,
 * which counts in quadwords.
 */
#include "gs/gif.h"

#include "gs/chain.h"
#include "gs/registers.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstdlib>
#include <vector>

namespace {

constexpr u64 kRegList = 1ull << 58;
constexpr u64 kImage = 2ull << 58;

// Loops take the low 15 bits, bit 15 ends the packet and the register count starts at bit 60.
// Without a format bit the data is packed: tag(2, 1) is 0x1000000000008002.
u64 tag(u64 loops, u64 registers)
{
    return loops | 1 << 15 | registers << 60;
}

void send(std::initializer_list<u64> data)
{
    // The list needs an even length, since the division drops an odd last value.
    Gs_Gif(data.begin(), static_cast<u32>(data.size() / 2));
}

class Gif : public testing::Test {
protected:
    void SetUp() override
    {
        setenv("KLW_GS", "software", 1);
        gs_on();
        gGs = {};
        // Must follow the reset: at 0, attributes would come from PRMODE instead of PRIM.
        reg_write(kGsPrmodecont, 1);
        gGsResim = 0;
        sTargetCount = 0;
    }
};

TEST_F(Gif, PackedColoursTakeQFromTheLastTextureCoordinates)
{
    const u64 q = std::bit_cast<u32>(0.25F);
    // A packed colour has one byte in each 32-bit word and no room for Q, which is kept from the
    // third word of ST.
    send({tag(1, 2), kGsSt | kGsRgbaq << 4, 0x1111222233334444, q, 0x22'0000'0011, 0x44'0000'0033});
    EXPECT_EQ(gGs.st, 0x1111222233334444u);
    EXPECT_EQ(gGs.rgbaq, q << 32 | 0x44332211);
}

TEST_F(Gif, APacketMayComeInPieces)
{
    const u64 packet[] = {tag(2, 1), kGsAd, 0x11, kGsTexa, 0x22, kGsAlpha_1, tag(1, 1), kGsAd, 0x33, kGsAlpha_2};
    for (u32 i = 0; i < std::size(packet); i += 2)
        Gs_Gif(packet + i, 1);
    EXPECT_EQ(gGs.texa, 0x11u);
    EXPECT_EQ(gGs.alpha[0], 0x22u);
    EXPECT_EQ(gGs.alpha[1], 0x33u);
}

TEST_F(Gif, AnOddListEndsWithHalfAQuadwordUnused)
{
    gGs.clamp[0] = 7;
    // Three 64-bit values fill one and a half quadwords, so kGsClamp_1 is only padding here.
    send({tag(3, 1) | kRegList, kGsUv, 1, 2, 3, kGsClamp_1, tag(1, 1), kGsAd, 9, kGsTexa});
    EXPECT_EQ(gGs.uv, 3u);
    EXPECT_EQ(gGs.clamp[0], 7u);
    EXPECT_EQ(gGs.texa, 9u) << "the next tag was misread";
}

TEST_F(Gif, ImageDataWithoutATransferIsSkipped)
{
    send({tag(2, 1) | kImage, 0, ~0ull, ~0ull, ~0ull, ~0ull, tag(1, 1), kGsAd, 5, kGsTexa});
    EXPECT_EQ(gGs.texa, 5u);
}

// The game marks its primitives in bits that the console doesn't have.
TEST_F(Gif, MarksOfPrimSurviveAllButATag)
{
    const u64 marked = kGsPrimMarks | kGsSprite;
    send({tag(1, 1), kGsPrim, marked, 0});
    EXPECT_EQ(gGs.prim, marked) << "packed";
    // Bit 46 makes the tag set PRIM from its own field, which is 0 here.
    send({tag(1, 1) | 1ull << 46, kGsNop, 0, 0});
    EXPECT_EQ(gGs.prim, 0u) << "set by a tag";
    send({tag(1, 1) | kRegList, kGsPrim, marked, 0});
    EXPECT_EQ(gGs.prim, marked) << "in a list";
    send({tag(1, 1), kGsAd, marked, kGsPrim});
    reg_write(kGsPrmodecont, 0);
    reg_write(kGsPrmode, 0x7F8);
    EXPECT_EQ(gGs.prim, marked | 0x7F8) << "attributes from PRMODE";
}

TEST_F(Gif, Tex2ReplacesOnlyFormatAndPalette)
{
    reg_write(kGsTex0_2, ~0ull);
    reg_write(kGsTex2_2, 0);
    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[1]);
    EXPECT_EQ(tex.psm | tex.clutBase | tex.clutPsm | tex.clutMode | tex.clutOffset, 0u);
    EXPECT_EQ(tex.base, 0x3FFFu);
    EXPECT_EQ(tex.width, 63u);
    EXPECT_EQ(tex.log2Width & tex.log2Height, 15u);
    EXPECT_EQ(tex.function, 3u);
    EXPECT_EQ(tex.clutLoad, 7u);
}

TEST_F(Gif, PrimitivesLeaveVerticesForTheNext)
{
    struct Case {
        GsPrimitive type;
        i32 queued; // of seven vertices
    };
    const Case cases[] = {{kGsPoint, 0},         {kGsLine, 1},        {kGsLineStrip, 1}, {kGsTriangle, 1},
                          {kGsTriangleStrip, 3}, {kGsTriangleFan, 2}, {kGsSprite, 1}};
    for (const Case &c : cases) {
        for (const GsRegister reg : {kGsXyz2, kGsXyz3}) {
            // Writing PRIM also empties the queue. Otherwise the vertex left over from seven would
            // join the next seven, and lines would end with 0 instead of 1.
            reg_write(kGsPrim, static_cast<u64>(c.type));
            for (u64 x = 0; x < 7; x++)
                reg_write(reg, x);
            EXPECT_EQ(gGs.count, c.queued) << "type " << c.type << " by register " << reg;
        }
    }
}

TEST_F(Gif, DisabledVerticesWaitWithoutDrawing)
{
    constexpr u64 kDisabled = 1ull << 47;
    reg_write(kGsPrim, kGsPoint);
    reg_write(kGsFrame_1, 1 << 16);
    // The bit is number 111 of the quadword, which holds back the drawing that a point's single
    // vertex would start.
    send({tag(1, 1), kGsXyz2, 0, kDisabled});
    EXPECT_EQ(sTargetCount, 0);
    send({tag(1, 1), kGsXyz2, 0, 0});
    EXPECT_EQ(sTargetCount, 1);
}

TEST_F(Gif, ARepeatedFrameOnlyClearsMemory)
{
    gGsResim = 1;
    reg_write(kGsPrim, kGsTriangle);
    reg_write(kGsXyz2, 0);
    EXPECT_EQ(gGs.count, 0);

    reg_write(kGsScissor_1, 63ull << 16 | 63ull << 48);
    reg_write(kGsFrame_1, 1 << 16 | 9);
    reg_write(kGsPrim, kGsSprite);
    reg_write(kGsXyz2, 0);
    // Positions are in sixteenths of a pixel, so 1024 is 64 pixels, the size of the scissor area.
    reg_write(kGsXyz2, 1024 | 1024 << 16);
    ASSERT_EQ(sTargetCount, 1);
    EXPECT_EQ(sTargets[0].page, 9);
    EXPECT_EQ(sTargets[0].pixels, 64u * 64u);
}

} // namespace
