/*
 * Checks the draws the renderer adds, or puts in place of what the game sends: outline, grade, rim
 * light and depth through a palette, besides snapshots and skipped frames. Tests write GS
 * registers with GifPacket, some of them the marker register that sets off an effect, and read
 * gsDraws, where `native` tells the kind of draw. GsGpu_FrameEnd hands the draws to
 * RecordingBackend and empties the list, so records are read from gsDraws before it and from
 * backend.frames after it. Strips of the vector unit go straight to GsGpu_DrawVu0 or
 * GsGpu_DrawVu6, with a packet setting only target and PRIM.
 */
#include "gs/draw/effects.h"

#include "core/pace.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/primitives.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/frame.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "gs/snapshots.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"
#include "ui/mods.h"
#include "ui/overlay.h"

#include <chrono>
#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;
using testing::FloatEq;
using testing::Pointwise;

namespace {

constexpr u32 kTextured = 1 << 4, kBlend = 1 << 6, kUv = 1 << 8;

class DrawEffects : public testing::Test {
protected:
    DrawEffects() { gGsMainFbp = 0; }

    RecordingBackend backend;
    GifPacket packet;
    // Mods_Look gives a read-only view; the tests write through it to choose the strengths.
    ModsLook &look = *const_cast<ModsLook *>(Mods_Look());

    const GsDraw &last() const { return gsDraws[gsDrawCount - 1]; }
    std::vector<i32> kinds() const
    {
        std::vector<i32> result;
        for (u32 i = 0; i < gsDrawCount; i++)
            result.push_back(gsDraws[i].native);
        return result;
    }
    void mark(u32 marker) { GifPacket().reg(kGsMarker, marker).send(); }
    void sprite(float x0, float y0, float x1, float y1, u32 rgba = 0x80808080)
    {
        GifPacket().target(0).reg(kGsPrim, kGsSprite).colour(rgba).vertex(x0, y0).vertex(x1, y1).send();
    }
};

TEST_F(DrawEffects, TheOutlineIsAPassOnTheFramesTarget)
{
    packet.target(0)
        .reg(kGsScissor_1, GsScissor{.x0 = 8, .x1 = 255, .y0 = 0, .y1 = 447})
        .reg(kGsMarker, kMarkerOutline)
        .send();
    EXPECT_EQ(gsDrawCount, 0u); // nothing was drawn there yet

    // With 1 the target is made if it's missing; with 0 it is only looked up.
    GsDraw_TargetGet(0, 1);
    // The packet still holds what it sent before, so this sends two outline markers, the second
    // one after object 0x123 was named.
    packet.reg(kGsMarker, 0x40000123).reg(kGsMarker, kMarkerOutline).send();
    ASSERT_THAT(kinds(), ElementsAre(kDrawOutline, kDrawOutline));
    EXPECT_EQ(last().object, 0x123u);
    // Left, top, width and height at twice the console's resolution: 8 to 255 is 248 pixels, hence
    // 16 and 496.
    EXPECT_THAT(last().scissor, ElementsAre(16, 0, 496, 896));

    gsFxOff = kEffectOutline;
    mark(kMarkerOutline);
    EXPECT_EQ(gsDrawCount, 2u);
}

TEST_F(DrawEffects, AMenuPlacesItsPlainShapesAlsoAfterThePortsPictures)
{
    gPortMenuMode = 1;
    Port_SetAspectMilli(1778);
    packet.reg(kGsTex0_1, u64{kPortPicture} << 20).send();
    mark(kMarkerPanel);
    sprite(128, 100, 384, 200);
    // At 16:9 a shape that keeps its proportions shrinks to three quarters around the middle: 256
    // - 128 * 0.75 = 160.
    EXPECT_NEAR(gsVerts[last().first].x, 160, 0.1) << "else it is stretched with the picture";
}

TEST_F(DrawEffects, TheDepthBufferThroughAPaletteIsOnePass)
{
    std::array<u32, 256> palette{};
    palette[0x08] = 0x11;
    GsDraw_TargetGet(0, 1);
    packet.target(0).image(500 * 32, 1, kGsCt32, 16, 16, palette.data(), 1024);
    packet.reg(kGsTex0_1, 224 * 32 | 8ull << 14 | u64{kGsT8H} << 20 | 9ull << 26 | 9ull << 30 | (500ull * 32) << 37);
    packet.reg(kGsPrim, kGsSprite | kTextured | kUv | kBlend).reg(kGsAlpha_1, 0x44 | 64ull << 32);
    // The game works in columns; all three must end in a single pass over the frame, and all three
    // count as skipped.
    for (i32 column = 0; column < 3; column++)
        packet.vertex(0, 0).vertex(32, 448);
    packet.send();

    ASSERT_THAT(kinds(), ElementsAre(kDrawDepthClut));
    // The greatest 24-bit depth.
    EXPECT_EQ(last().alphaRef, 16777215.0f);
    // FIX is 64, and 128 stands for one.
    EXPECT_EQ(last().fix, 0.5f);
    EXPECT_EQ(last().nativeArg, 1);
    EXPECT_EQ(backend.textures.at(last().texture).pixel(0x10, 0), 0x11u); // bits 3 and 4 are exchanged
    EXPECT_EQ(gsSkipped, 3u);
}

TEST_F(DrawEffects, TagAnchorsAreKnownUntilTheyAreCleared)
{
    float x = 0, y = 0;
    EXPECT_EQ(Port_TagRenderAllyAnchor(1, 1, &x, &y), 0);
    // The low 11 bits hold 10 and the 12 bits above them hold 2; they come back as shares of 2047
    // and 4095.
    mark(0x5180100A);
    ASSERT_EQ(Port_TagRenderAllyAnchor(1, 1, &x, &y), 1);
    EXPECT_FLOAT_EQ(x, 2.0f / 4095);
    EXPECT_FLOAT_EQ(y, 10.0f / 2047);
    EXPECT_EQ(Port_TagRenderAllyAnchor(0, 1, &x, &y), 0);
    EXPECT_EQ(Port_TagRenderAllyAnchor(1, 10, &x, &y), 0);
    mark(kMarkerTagAnchorReset);
    EXPECT_EQ(Port_TagRenderAllyAnchor(1, 1, &x, &y), 0);
}

TEST_F(DrawEffects, TheGradeFillsItsFieldsByPosition)
{
    look = {.shading = 0, .rim = 0, .vivid = 100, .ambient = 50, .energy = 0, .energyLight = 0, .rimColour = 0};
    sprite(0, 0, 512, 448);
    mark(kMarkerHudBegin);
    mark(kMarkerHudBegin); // once a frame
    ASSERT_THAT(kinds(), ElementsAre(kDrawPlain, kDrawGrade));
    const float expected[] = {1.3f,     0.35f, 1.1f, 1, -0.4f, -0.2f, 0.9f, 1.333f * 0.875f, 0.425f, 26.04166f / 1333,
                              0.02232f, 0,     0,    0, 256};
    float values[15];
    // Reads 15 floats in a row from alphaRef on, so the order of these fields in GsDraw matters: a
    // field put between them shifts every later value.
    std::memcpy(values, reinterpret_cast<const char *>(&last()) + offsetof(GsDraw, alphaRef), sizeof values);
    EXPECT_THAT(values, Pointwise(testing::FloatNear(0.0001f), expected));
    // The ambient strength of 50 travels in texMode.
    EXPECT_EQ(last().texMode, 50);
    EXPECT_THAT(last().scissor, ElementsAre(0, 0, 1024, 896));
}

TEST_F(DrawEffects, GlowingSpritesAreLightsForTheGrade)
{
    look = {.shading = 0, .rim = 0, .vivid = 0, .ambient = 0, .energy = 0, .energyLight = 40, .rimColour = 0};
    const std::vector<u32> white(64 * 32, 0x80FFFFFF);
    packet.target(0).image(400 * 32, 1, kGsCt32, 64, 32, white.data(), 64 * 32 * 4);
    packet.reg(kGsTex0_1, 400 * 32 | 1ull << 14 | 6ull << 26 | 5ull << 30).reg(kGsAlpha_1, 0x48);
    packet.reg(kGsPrim, kGsSprite | kTextured | kUv | kBlend).colour(0x80808080);
    packet.vertex(100, 100).vertex(140, 120);
    // Overlaps the first sprite and joins its light, which then spans 100 to 150: middle 125,
    // radius 25, and twice the strength of one. The third sprite is far enough away to be a light
    // of its own.
    packet.vertex(110, 100).vertex(150, 120); // the same flame
    packet.vertex(400, 100).vertex(440, 120);
    packet.reg(kGsMarker, 112).send();
    ASSERT_EQ(last().native, kDrawGrade);
    // The strength of energyLight travels in tfx.
    EXPECT_EQ(last().tfx, 40);
    ASSERT_EQ(gsGradeLightCount[0], 2);
    const GsLight &first = gsGradeLights[0][0];
    EXPECT_FLOAT_EQ(first.x, 125);
    EXPECT_FLOAT_EQ(first.radius, 25);
    EXPECT_NEAR(first.red, 0.5, 0.01);
    EXPECT_NEAR(first.strength, 2 * 20, 0.5);
}

TEST_F(DrawEffects, FramesAreShownOnceAndPortraitsGetTheirFade)
{
    // The marks above PRIM: a portrait on the right, in two pieces.
    constexpr u64 kRightPortrait = 3ull << 33;
    packet.target(0).reg(kGsPrim, kGsSprite | kUv | kRightPortrait);
    // The pieces overlap between 380 and 420. Together they reach from 300 to 500, so the fade has
    // to use the whole width of 200 and the edge at 500 * 2, not those of one piece.
    packet.vertex(300, 0).vertex(420, 100).vertex(380, 100).vertex(500, 200).send();
    GsGpu_FrameEnd();
    ASSERT_EQ(backend.frames.size(), 1u);
    const GsDraw &draw = backend.frames[0].draws.at(0);
    EXPECT_EQ(draw.portraitEdge, 1000);
    EXPECT_FLOAT_EQ(draw.portraitShift, -0.12f * 200 * 2);
    EXPECT_EQ(gsDrawCount, 0u);
}

TEST_F(DrawEffects, ASkippedFrameShowsNothing)
{
    // The flag holds for one frame: FrameEnd drops what was drawn and clears it, so the next frame
    // is shown.
    gsSkipFrame = 1;
    sprite(0, 0, 10, 10);
    GsGpu_FrameEnd();
    EXPECT_TRUE(backend.frames.empty());
    EXPECT_EQ(gsSkipFrame, 0);
    sprite(0, 0, 10, 10);
    GsGpu_FrameEnd();
    EXPECT_EQ(backend.frames.size(), 1u);
}

TEST_F(DrawEffects, ALateGameSkipsFourFramesInARow)
{
    vblank_wait(); // sets the schedule
    // More than two frames of a 60 Hz schedule, so that the game is late at the first FrameEnd.
    std::this_thread::sleep_for(std::chrono::milliseconds(40));
    std::vector<i32> skipped;
    for (i32 frame = 0; frame < 6; frame++) {
        GsGpu_FrameEnd();
        skipped.push_back(gsSkipFrame);
    }
    // Each value decides about the frame that follows. After four skipped ones a frame is shown
    // even though the game is still late, and then the skipping starts again.
    EXPECT_THAT(skipped, ElementsAre(1, 1, 1, 1, 0, 1));
    // An open overlay ends the skipping, late or not.
    gPortOverlayOpen = 1;
    GsGpu_FrameEnd();
    EXPECT_EQ(gsSkipFrame, 0);
}

TEST_F(DrawEffects, SnapshotsTakeTheDisplayedFrameWhenAPageHasNone)
{
    EXPECT_EQ(GsGpu_Snapshot(112), 0);
    sprite(0, 0, 512, 448);
    const i32 main = GsDraw_TargetGet(0, 0);
    // Set by hand, for a target counts as a source only once it's valid.
    gsTargets[main].valid = 1;
    ASSERT_EQ(GsGpu_Snapshot(112), 1);
    const i32 kept = GsDraw_TargetGet(kSnapshotBase, 0);
    // Page 112 has no target, so the copy comes from page 0, the displayed one.
    EXPECT_THAT(backend.copies, ElementsAre(std::pair(main, kept)));

    std::vector<u8> pixels(512 * 448 * 4);
    EXPECT_EQ(GsGpu_ReadFrame(0, pixels.data()), 1);
    EXPECT_EQ(pixels.back(), 0x10 + main);
    // Once the pages have moved, the target no longer stands for its page and can't be read.
    GsGpu_PagesMoved();
    EXPECT_EQ(GsGpu_ReadFrame(0, pixels.data()), 0);
    EXPECT_EQ(gsDrawCount, 0u);
}

TEST_F(DrawEffects, StripsOfTheVectorUnitBecomeIndexedDraws)
{
    packet.target(0).reg(kGsPrim, kGsTriangleStrip).send();
    // A vertex is 16 floats; those from 0 and from 8 end up in the first two quads of the recorded
    // vertex, which the numbers 0 to 4 and 100 to 104 show.
    float vertices[5][16]{};
    for (i32 i = 0; i < 5; i++) {
        vertices[i][0] = static_cast<float>(i);
        vertices[i][8] = static_cast<float>(100 + i);
    }
    const u16 hidden = 1;
    std::memcpy(&vertices[2][3], &hidden, 2); // no triangle ends here
    std::vector<float> memory(4096);
    // Each float holds its own index, so a recorded constant tells where in memory it came from.
    for (u32 i = 0; i < 4096; i++)
        memory[i] = static_cast<float>(i);

    GsGpu_DrawVu6(0, vertices, 5, memory.data());
    GsGpu_DrawVu6(0, vertices, 5, memory.data());
    ASSERT_EQ(gsDrawCount, 1u);
    EXPECT_EQ(last().vuProgram, kFromVuProgram6);
    EXPECT_EQ(last().count, 12u);
    // Five vertices make three triangles, and the flag at vertex 2 drops the first. The second
    // call shares the record because its constants are equal; its vertices start at 5, so its
    // first index is 5 + 1 = 6.
    EXPECT_THAT(std::vector(gsVuIdx, gsVuIdx + 7), ElementsAre(1, 2, 3, 2, 3, 4, 6));
    EXPECT_EQ(gsVuVerts[4].quad[0][0], 4);
    EXPECT_EQ(gsVuVerts[4].quad[1][0], 104);
    EXPECT_EQ(gsVuUni[0].word[0], 48);
    EXPECT_EQ(gsVuUni[0].word[32], 64);
    EXPECT_EQ(gsVuUni[0].word[68], GifPacket::kOffset);

    memory[0] = -1; // another matrix
    GsGpu_DrawVu6(0, vertices, 5, memory.data());
    EXPECT_EQ(gsDrawCount, 2u);
    GsGpu_DrawVu6(0, vertices, 2, memory.data());
    // Two vertices make no triangle, so the last record keeps the 6 indices of the call before.
    EXPECT_EQ(last().count, 6u);
}

// Five against five in two views, each drawn three times: lit, glowing and as a shadow.
TEST_F(DrawEffects, AFrameHoldsTheStripsOfALargeBattle)
{
    // Ten fighters, two views, three passes and 400 strips each: 24000 strips.
    constexpr u32 kStrips = 10 * 2 * 3 * 400, kVertices = 32;

    packet.target(0).reg(kGsPrim, kGsTriangleStrip).send();
    const float vertices[kVertices][12]{};
    std::vector<float> memory(4096);
    for (u32 i = 0; i < kStrips; i++) {
        // A different constant for each strip keeps them from sharing a record, so the lists must
        // hold the greatest number.
        memory[0] = static_cast<float>(i);
        GsGpu_DrawVu0(0, 0, vertices, kVertices, memory.data());
    }
    EXPECT_EQ(gsDrawCount, kStrips);
    // 32 vertices make 30 triangles, so each strip takes 90 indices.
    EXPECT_EQ(gsVuIdxCount, kStrips * (kVertices - 2) * 3);
}

TEST_F(DrawEffects, RimLightDrawsTheModelOnceMore)
{
    look = {.shading = 0, .rim = 50, .vivid = 0, .ambient = 0, .energy = 0, .energyLight = 0, .rimColour = 0x10203000};
    packet.target(0).reg(kGsPrim, kGsTriangleStrip).send();
    const float vertices[3][12]{};
    const std::vector<float> memory(4096);
    const GsRegs before = gGs;
    GsGpu_DrawVu0(kModelToon, 0, vertices, 3, memory.data());
    ASSERT_EQ(gsDrawCount, 2u);
    // Both draws use the same vertices; the rim differs by its constants.
    EXPECT_EQ(gsDraws[0].first, gsDraws[1].first);
    // The three upper bytes of rimColour arrive as separate numbers.
    EXPECT_THAT(std::vector(gsVuUni[1].word + 71, gsVuUni[1].word + 76), ElementsAre(6, 0x10, 0x20, 0x30, 0.7f));
    // The extra pass may change registers while it draws but must put them back, else the game's
    // next draws would inherit them.
    EXPECT_EQ(std::memcmp(&before, &gGs, sizeof gGs), 0);
}

} // namespace
