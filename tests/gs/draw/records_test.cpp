/*
 * Sends GIF packets through the GS registers into the draw recorder and inspects the lists it
 * fills: gsDraws with the records, gsVerts with their vertices and gsTargets with the frame
 * buffers it keeps. A record's `first` and `count` select its vertices, and `pipeline` is an index
 * into the keys that RecordingBackend collected. The lists are global, so tests that repeat a
 * drawing and read from the start call GsDraw_EmptyLists between rounds. Vertices keep the
 * console's units, while scissors and regions are in target pixels, twice as fine.
 */
#include "gs/draw/records.h"

#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/primitives.h"
#include "gs/draw/settings.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class DrawRecords : public testing::Test {
protected:
    DrawRecords() { gGsMainFbp = 0; }

    RecordingBackend backend;
    GifPacket packet;

    const GsDraw &last() const { return gsDraws[gsDrawCount - 1]; }
    // Makes the target if the page has none yet, so that a test can set its flags before anything
    // is drawn there.
    GsTarget &targetOf(i32 base) { return gsTargets[GsDraw_TargetGet(base, 1)]; }
};

struct Point {
    float x, y;
    bool operator==(const Point &) const = default;
};

std::vector<Point> positions(const GsDraw &draw)
{
    std::vector<Point> points;
    for (u32 i = 0; i < draw.count; i++)
        points.push_back({gsVerts[draw.first + i].x, gsVerts[draw.first + i].y});
    return points;
}

TEST_F(DrawRecords, ASpriteIsTwoTrianglesWithColourAndDepthOfItsSecondVertex)
{
    packet.target(0).reg(kGsPrim, kGsSprite).colour(0x11223344).vertex(10, 20, 5);
    packet.colour(0x80604020).vertex(42, 52, 1000).send();

    ASSERT_EQ(gsDrawCount, 1u);
    EXPECT_EQ(last().count, 6u);
    EXPECT_EQ(last().texMode, kTexNone);
    EXPECT_THAT(positions(last()),
                ElementsAre(Point{10, 20}, Point{42, 20}, Point{10, 52}, Point{42, 20}, Point{42, 52}, Point{10, 52}));
    for (u32 i = 0; i < 6; i++) {
        const GsDrawVertex &v = gsVerts[i];
        // Red is the lowest byte of the colour register. Nothing of the first vertex's 0x11223344
        // may show.
        EXPECT_THAT((std::array{v.r, v.g, v.b, v.a}), ElementsAre(0x20, 0x40, 0x60, 0x80));
        EXPECT_FLOAT_EQ(v.z, 1002.5f / 16777215);
    }
}

TEST_F(DrawRecords, TrianglesWithTheSameStateShareARecord)
{
    packet.target(0).reg(kGsPrim, kGsTriangle).colour(0x80FFFFFF);
    for (i32 i = 0; i < 2; i++)
        packet.vertex(0, 0).vertex(10, 0).vertex(0, 10);
    packet.reg(kGsMarker, 0x40000007); // another object changes nothing
    packet.vertex(0, 0).vertex(10, 0).vertex(0, 10);
    packet.reg(kGsScissor_1, GsScissor{.x0 = 0, .x1 = 99, .y0 = 0, .y1 = 99});
    packet.vertex(0, 0).vertex(10, 0).vertex(0, 10).send();

    ASSERT_EQ(gsDrawCount, 2u);
    // The third triangle joins although the object has changed; the record keeps the object it
    // began with. Only the new scissor opens a second record, which then takes object 7.
    EXPECT_EQ(gsDraws[0].count, 9u);
    EXPECT_EQ(gsDraws[0].object, 0u);
    EXPECT_EQ(gsDraws[1].object, 7u);
    // The scissor includes its last pixel: 0 to 99 is 100 pixels, doubled to 200.
    EXPECT_THAT(gsDraws[1].scissor, ElementsAre(0, 0, 200, 200)); // at twice the console's resolution
}

TEST_F(DrawRecords, FlatTrianglesTakeTheColourOfTheirLastVertex)
{
    constexpr u32 kGouraud = 1 << 3;
    for (const u32 shading : {0u, kGouraud}) {
        GsDraw_EmptyLists();
        GifPacket triangle;
        triangle.target(0).reg(kGsPrim, kGsTriangle | shading);
        triangle.colour(1).vertex(0, 0).colour(2).vertex(9, 0).colour(3).vertex(0, 9).send();
        EXPECT_EQ(gsVerts[0].r, shading ? 1 : 3);
        EXPECT_EQ(gsVerts[1].r, shading ? 2 : 3);
        EXPECT_EQ(gsVerts[2].r, 3);
    }
}

TEST_F(DrawRecords, TargetsAreReusedOnlyAfterALongRest)
{
    gGsFrame = 1000;
    for (i32 i = 0; i < kMaxTargets; i++)
        ASSERT_EQ(GsDraw_TargetGet(i, 1), i);
    gGsFrame = 1120;
    // All slots are taken and were last used 120 frames ago, which is not yet long enough.
    EXPECT_EQ(GsDraw_TargetGet(100, 1), -1);
    // Looking a target up counts as use, so slot 0 is fresh and slot 1 is the one to go a frame
    // later.
    GsDraw_TargetGet(0, 0);
    gGsFrame = 1121;
    EXPECT_EQ(GsDraw_TargetGet(100, 1), 1);
    EXPECT_THAT(backend.droppedTargets, ElementsAre(1));
    // The page that lost its slot has no target any more.
    EXPECT_EQ(GsDraw_TargetGet(1, 0), -1);
}

// A sprite that copies the frame at one page into another.
GifPacket &copySprite(GifPacket &packet, u32 from, u32 into, u32 psm = kGsCt32)
{
    constexpr u32 kTexturedUv = 1 << 4 | 1 << 8;
    // The texture's base counts blocks, 32 to a page. Its width is 8 * 64 = 512 pixels, and the
    // sizes are powers of two: 2^9 = 512 each way.
    return packet.target(into)
        .reg(kGsTex0_1, u64{from} * 32 | 8ull << 14 | u64{psm} << 20 | 9ull << 26 | 9ull << 30)
        .reg(kGsClamp_1, 0)
        .reg(kGsPrim, kGsSprite | kTexturedUv)
        .colour(0x80808080)
        .texel(0, 0)
        .vertex(0, 0)
        .texel(512, 448)
        .vertex(512, 448);
}

TEST_F(DrawRecords, AFrameBufferIsATextureWithoutLeavingTheRenderer)
{
    // Set by hand: a target that isn't valid has no picture to sample.
    targetOf(0).valid = 1;
    copySprite(packet, 0, 336).send();

    ASSERT_EQ(gsDrawCount, 1u);
    EXPECT_EQ(last().texMode, kTexTarget);
    EXPECT_EQ(last().texture, kTargetColour + static_cast<u32>(GsDraw_TargetGet(0, 0)));
    EXPECT_FLOAT_EQ(last().uvRect[2], 511.5f / 1024);
    // The target's 1024 pixels hold a frame of 512; half a pixel goes to the console's way of sampling.
    EXPECT_FLOAT_EQ(gsVerts[4].s, 511.5f / 1024);
    // No texture was made from local memory.
    EXPECT_TRUE(backend.textures.empty());
}

TEST_F(DrawRecords, MemoryWrittenSinceCountsMoreThanTheTarget)
{
    targetOf(0).valid = 1;
    const std::vector<u32> pixels(64 * 32, 0x80123456);
    // The upload comes after the target became valid, so for this page memory is newer and the
    // texture must be read from there.
    packet.image(0, 8, kGsCt32, 64, 32, pixels.data(), 64 * 32 * 4);
    copySprite(packet, 0, 336).send();

    ASSERT_EQ(backend.textures.size(), 1u);
    EXPECT_EQ(backend.textures.begin()->second.pixel(5, 5), 0x80123456u);
    EXPECT_EQ(last().texMode, kTexImage);
}

TEST_F(DrawRecords, NothingIsDrawnFromAStaleTargetAndItsOwnTargetGoesStale)
{
    targetOf(336).valid = 1;
    targetOf(336).stale = 1;
    copySprite(packet, 336, 368).send();
    EXPECT_EQ(gsDrawCount, 0u);
    EXPECT_EQ(gsSkipped, 1u);
    // Being skipped isn't enough: page 368 lacks the picture the game expects there, so whatever
    // reads it later must be held back as well.
    EXPECT_EQ(targetOf(368).stale, 1);

    // A plain sprite paints the whole buffer anew.
    packet.reg(kGsPrim, kGsSprite).vertex(0, 0).vertex(512, 448).send();
    // The packet still holds the copy, which is sent and skipped again before the plain sprite
    // clears the mark.
    EXPECT_EQ(targetOf(368).stale, 0);
}

// Only the first one still finds in memory what it reads.
TEST_F(DrawRecords, ASecondSpriteFromItsOwnTargetIsNotDrawn)
{
    // Both sprites go out in one packet. The first is drawn; the second would read what the first
    // has just replaced, so it's skipped and its target marked stale.
    copySprite(packet, 336, 336);
    copySprite(packet, 336, 336).send();
    EXPECT_EQ(gsDrawCount, 1u);
    EXPECT_EQ(gsSkipped, 1u);
    EXPECT_EQ(targetOf(336).stale, 1);
}

TEST_F(DrawRecords, TheDepthBufferAsAWholePictureComesFromTheSnapshot)
{
    targetOf(kSnapshotBase).valid = 1;
    // Page 224 holds depth here, and a target has colour only; the draw is pointed at the target
    // kept under kSnapshotBase instead.
    copySprite(packet, 224, 0, kGsCt24).send();
    ASSERT_EQ(gsDrawCount, 1u);
    EXPECT_EQ(last().texture, kTargetColour + static_cast<u32>(GsDraw_TargetGet(kSnapshotBase, 0)));
}

TEST_F(DrawRecords, OneCopyOfTheAlphaServesARunOfTests)
{
    constexpr u32 kDestinationAlphaTest = 0x30000 | 1 << 14;
    const auto sprite = [&](u32 page) {
        packet.target(page).reg(kGsTest_1, kDestinationAlphaTest).reg(kGsPrim, kGsSprite);
        packet.vertex(10, 30).vertex(20, 40);
    };
    // The first two follow each other on one page and share a copy and a record. Going to page 112
    // and back needs a new copy each time, as the target has changed.
    for (const u32 page : {0u, 0u, 112u, 0u})
        sprite(page);
    packet.send();

    std::vector<i32> kinds;
    for (u32 i = 0; i < gsDrawCount; i++)
        kinds.push_back(gsDraws[i].native);
    EXPECT_THAT(kinds, ElementsAre(5, 0, 5, 0, 5, 0));
    EXPECT_EQ(gsDraws[1].dateMode, 1);

    i32 x, y, width, height;
    ASSERT_EQ(GsDraw_DateRegion(0, &x, &y, &width, &height), 1);
    // The sprite covers 20 to 40 and 60 to 80 in target pixels. The region begins 4 pixels earlier
    // and ends 5 later: 16 + 29 = 45.
    EXPECT_THAT((std::array{x, y, width, height}), ElementsAre(16, 56, 29, 29));
    // The region is gathered from the draws that test; without one there is nothing to copy.
    gsDraws[1].dateMode = 0;
    EXPECT_EQ(GsDraw_DateRegion(0, &x, &y, &width, &height), 0);
}

// A rock that fades away must not cut a hole into the fighter behind it.
TEST_F(DrawRecords, DebrisThatFailsTheAlphaTestIsSeenButLeavesTheDepthAlone)
{
    constexpr u64 kOpaqueElseColour = 0x51809;
    constexpr i32 kEqual = 5, kNotEqual = 8;
    packet.target(0).reg(kGsTest_1, kOpaqueElseColour).reg(kGsPrim, kGsTriangleStrip).send();
    const GsVuVertex vertices[3]{};
    const float constants[24 * 4]{};
    // One strip becomes two records with opposite alpha tests, so each pixel passes in exactly one
    // of them. The passing pixels write depth, the failing ones just colour.
    GsGpu_DrawVu0(kModelStrip, 0, vertices, 3, constants);

    ASSERT_EQ(gsDrawCount, 2u);
    EXPECT_EQ(gsDraws[0].alphaTest, kEqual);
    EXPECT_EQ(gsDraws[1].alphaTest, kNotEqual);
    const auto keyOf = [&](const GsDraw &draw) { return backend.pipelineKeys.at(static_cast<u32>(draw.pipeline)); };
    EXPECT_TRUE(keyOf(gsDraws[0]) & kKeyDepthWrite);
    EXPECT_FALSE(keyOf(gsDraws[1]) & kKeyDepthWrite);
}

// Else translucent parts of a stage and shadows would be darker wherever two of their triangles overlap.
TEST_F(DrawRecords, StripsThatMarkTheirPixelsDrawEachOnce)
{
    // Bit 14 turns on the test of the alpha already in the target, and FBA sets that alpha's top
    // bit in each pixel written, so a second triangle of the strip finds the pixel taken. This
    // needs the variant of the pipeline that the key bit asks for.
    constexpr u64 kUntouched = 0x54000;
    packet.target(0).reg(kGsTest_1, kUntouched).reg(kGsFba_1, 1).reg(kGsPrim, kGsTriangleStrip).send();
    const float vertices[3 * 16]{}, data[32 * 4]{};
    for (const auto draw : {GsGpu_DrawVu4, GsGpu_DrawVu6}) {
        draw(0, vertices, 3, data);
        EXPECT_TRUE(backend.pipelineKeys.at(static_cast<u32>(last().pipeline)) & kKeyAlphaVariant);
    }
}

TEST_F(DrawRecords, ResimulatedFramesRecordNothing)
{
    gGsResim = 1;
    packet.target(0).reg(kGsPrim, kGsTriangle).vertex(0, 0).vertex(9, 0).vertex(0, 9).send();
    EXPECT_EQ(gsDrawCount, 0u);
    gGsResim = 0;
    // The same packet again: it was the flag that kept it out, not its contents.
    packet.send();
    EXPECT_EQ(gsDrawCount, 1u);
}

TEST_F(DrawRecords, PipelineKeysTellBlendingDepthAndMasks)
{
    constexpr u64 kBlend = 1 << 6;
    constexpr u64 kZGreaterEqual = 0x50000, kZGreater = 0x70000, kZOff = 0x40000;
    struct Case {
        const char *what;
        u64 prim, alpha, test, zbufMask, frameMask;
        u32 key;
    };
    // The colour mask has one bit a channel, red lowest. In the last case FRAME's mask 0x00FFFF00
    // shuts out green and blue, which leaves 1 + 8 = 9.
    constexpr u32 kWriteAll = 0xF << kKeyColourMaskShift;
    // From bit 10 the key holds the depth comparison: 2 for greater or equal, 3 for greater, and 1
    // when the test is off. Depth is written only where ZBUF's mask is 0.
    const Case cases[] = {
        {"opaque", 0, 0x44, kZGreaterEqual, 0, 0, kWriteAll | kKeyDepthWrite | 2 << 10},
        {"alpha", kBlend, 0x44, kZGreaterEqual, 0, 0, kWriteAll | kKeyDepthWrite | 2 << 10 | 1 | 2 << 1 | 4 << 4},
        {"add by FIX", kBlend, 0x68, kZGreater, 1, 0, kWriteAll | 3 << 10 | 1 | 2 << 1 | 1 << 4 | 2 << 7},
        {"add by source alpha", kBlend, 0x48, kZGreater, 1, 0, kWriteAll | 3 << 10 | 1 | 2 << 1 | 1 << 4 | 1 << 9},
        {"keep", kBlend, 0x50, kZGreater, 1, 0, kWriteAll | 3 << 10 | 1 | 0 << 1 | 1 << 4 | 1 << 7},
        {"no test, no write", 0, 0, kZOff, 1, 0, kWriteAll | 1 << 10 | kKeyNoDepth},
        {"red and alpha only", 0, 0, kZGreater, 1, 0x00FFFF00, 9 << kKeyColourMaskShift | 3 << 10},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.what);
        GsDraw_EmptyLists();
        GifPacket draw;
        draw.target(0).reg(kGsAlpha_1, c.alpha).reg(kGsTest_1, c.test);
        // Both masks lie in the upper half of their registers, ZBUF's as a single bit.
        draw.reg(kGsZbuf_1, 224 | 1ull << 24 | c.zbufMask << 32).reg(kGsFrame_1, 8ull << 16 | c.frameMask << 32);
        draw.reg(kGsPrim, kGsTriangle | c.prim).vertex(0, 0).vertex(9, 0).vertex(0, 9).send();
        ASSERT_EQ(gsDrawCount, 1u);
        EXPECT_EQ(backend.pipelineKeys.at(static_cast<u32>(last().pipeline)), c.key);
    }
}

} // namespace
