// What every renderer has to make of a draw record. KLEXANE_PICTURES=<folder> keeps the pictures.
#include "gs/draw/effects.h"
#include "gs/draw/settings.h"
#include "gs/memory/memory.h"
#include "tests/gs/backends/record_renderer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

// GetParam() is known before the fixture's members are built, so each test starts its own renderer
// on the backend it is run for.
class Records : public testing::TestWithParam<const GsBackend *> {
protected:
    RecordRenderer renderer{*GetParam()};

    void TearDown() override
    {
        const char *folder = std::getenv("KLEXANE_PICTURES");
        if (!folder)
            return;
        std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        // The name of a parameterised test has a slash before the parameter, which would point
        // into a subfolder.
        std::ranges::replace(name, '/', ' ');
        renderer.save(std::string(folder) + "/" + name + ".ppm");
    }

    // A renderer may find out what it can leave away from the frame before, so the picture has to stay the same.
    template <class Draw>
    void drawThrice(Draw draw)
    {
        // Records are appended anew for each frame. What a test checks afterwards is the third
        // picture, as each frame() overwrites the one before.
        for (i32 i = 0; i < 3; i++) {
            draw();
            renderer.frame();
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Renderers, Records, testing::Values(&sVulkanBackend, &sGlBackend, &sDirect3D11Backend),
                         [](const auto &info) { return std::string(info.param->name); });

constexpr Rgba kGrey = 0x80404040;
constexpr Rgba kWhite = 0x80FFFFFF;

TEST_P(Records, ATexelOfTheReferenceIsEqualToIt)
{
    // Texel alpha and reference are both 0x7F, so always and the three tests that include equality
    // pass. Where they do, red 0xFF shows on the cleared black.
    constexpr Rgba kTexel = 0x7F0000FF;
    const GsTexture texture = renderer.texture(1, 1, {&kTexel, 1});
    drawThrice([&] {
        renderer.clear();
        for (i32 test = 0; test < 8; test++) {
            const float x = static_cast<float>(test) * 20;
            GsDraw &draw = renderer.sprite({x, 0, x + 20, 20}, kWhite);
            draw.texture = texture;
            draw.texMode = kTexImage;
            draw.tfx = 1;
            draw.tcc = 1;
            // Stored one higher than the index here: 1 is never and 8 is not equal.
            draw.alphaTest = test + 1;
            draw.alphaRef = 0x7F;
        }
    });
    // Never, always, less, less or equal, equal, greater or equal, greater, not equal.
    constexpr bool kDrawn[8] = {false, true, false, true, true, true, false, false};
    for (i32 test = 0; test < 8; test++)
        EXPECT_EQ((renderer.at(test * 20 + 10, 10) & 0xFF) == 0xFF, kDrawn[test]) << "test " << test;
}

TEST_P(Records, OfTwoSurfacesInOnePlaneTheLaterIsSeen)
{
    // kOpaque with its two bits of depth test replaced by 2. A larger z is nearer, so 0.3 over 0.3
    // has to pass and 0.2 over 0.3 has to fail.
    constexpr u32 kAtLeastAsNear = (kOpaque & ~(3U << kKeyDepthTestShift)) | 2 << kKeyDepthTestShift;
    drawThrice([&] {
        renderer.clear();
        for (const u32 variant : {0U, kKeyNoDepth}) {
            const float x = variant ? 200 : 0;
            renderer.sprite({x, 0, x + 150, 300}, kGrey, kAtLeastAsNear, 0.3F);
            renderer.sprite({x + 50, 50, x + 100, 200}, kWhite, kAtLeastAsNear | variant, 0.3F);
            renderer.sprite({x + 50, 200, x + 100, 300}, 0x800000FF, kAtLeastAsNear | variant, 0.2F);
        }
    });
    for (const i32 x : {0, 200}) {
        // Each row is checked, since the two rectangles are cut into different triangles, and a
        // depth interpolated slightly lower would lose some rows and not others.
        for (i32 y = 50; y < 200; y++)
            ASSERT_EQ(renderer.at(x + 75, y) & 0xFFFFFF, 0xFFFFFF) << y;
        EXPECT_EQ(renderer.at(x + 75, 250) & 0xFFFFFF, 0x404040) << "a hidden one is seen";
    }
}

TEST_P(Records, KeepTheAlphaByteAsTheConsoleStoresIt)
{
    constexpr u32 kAlphas[] = {0, 1, 0x40, 0x7F, 0x80, 0xFF};
    drawThrice([&] {
        renderer.clear();
        for (i32 i = 0; i < 6; i++) {
            const float x = static_cast<float>(i) * 20;
            renderer.sprite({x, 0, x + 20, 20}, kAlphas[i] << 24);
            renderer.sprite({x, 20, x + 20, 40}, kAlphas[i] << 24).fba = 1;
        }
        renderer.showAlphaBytes();
    });
    for (i32 i = 0; i < 6; i++) {
        EXPECT_EQ(renderer.at(i * 20 + 10, 10) & 0xFF, kAlphas[i]);
        // fba sets bit 7 on the way into the target: 0x40 becomes 0xC0, while 0x80 and 0xFF stay.
        EXPECT_EQ(renderer.at(i * 20 + 10, 30) & 0xFF, kAlphas[i] | 0x80);
    }
}

TEST_P(Records, TheDestinationAlphaTestLooksAtBit7)
{
    drawThrice([&] {
        renderer.clear();
        renderer.sprite({0, 0, 100, 100}, 0x7F000000);
        renderer.sprite({100, 0, 200, 100}, 0x80000000);
        // The copy has to come after the sprites whose alpha is tested and before the sprites that
        // test it.
        renderer.record(kDrawAlphaCopy);
        // 1 passes where bit 7 is clear, 2 where it is set. The two cover separate rows, so the
        // alpha 0x80 written by the first doesn't reach the second.
        renderer.sprite({0, 0, 200, 50}, kWhite).dateMode = 1;
        renderer.sprite({0, 50, 200, 100}, kWhite).dateMode = 2;
    });
    EXPECT_EQ(renderer.at(50, 25) & 0xFF, 0xFF);
    EXPECT_EQ(renderer.at(150, 25) & 0xFF, 0);
    EXPECT_EQ(renderer.at(50, 75) & 0xFF, 0);
    EXPECT_EQ(renderer.at(150, 75) & 0xFF, 0xFF);
}

TEST_P(Records, AreBlendedByTheirKey)
{
    constexpr auto factors = [](u32 source, u32 destination, u32 alpha) {
        return kOpaque | kKeyBlend | source << kKeySourceFactorShift | destination << kKeyDestinationFactorShift |
               alpha << kKeyFactorAlphaShift;
    };
    // The result is source times its factor plus destination times its factor, with alpha 0x80 as
    // 1. The first case gives 200 * 0.5 + 100 * 0.5 = 150, or 0x96. The one with alpha 0xFF gives
    // 50 * 255 / 128 + 100, about 200, so a factor above 1 must not be cut off.
    struct Case {
        // With kKeySourceAlpha the source is multiplied by its alpha before the blending, so
        // kFactorOne gives the same 0x96 as kFactorC in the case before.
        u32 key;
        Rgba colour;
        // Becomes the record's fix, which is C for kAlphaFixed: kFactorMinusC gives 100 - 100 *
        // 0.5 = 50, or 0x32.
        float constant;
        u32 expected;
    };
    // Over 0x64, whose alpha is 0x40.
    const Case cases[] = {
        {factors(kFactorC, kFactorOneMinusC, kAlphaOfSource), 0x400000C8, 0, 0x96},
        {factors(kFactorOne, kFactorOneMinusC, kAlphaOfSource) | kKeySourceAlpha, 0x400000C8, 0, 0x96},
        {factors(kFactorOne, kFactorOne, kAlphaOfSource) | kKeySourceAlpha, 0xFF000032, 0, 0xC8},
        {factors(kFactorC, kFactorOneMinusC, kAlphaOfDestination), 0x800000C8, 0, 0x96},
        {factors(kFactorC, kFactorOne, kAlphaFixed), 0x800000C8, 0.25F, 0x96},
        {factors(kFactorMinusC, kFactorOne, kAlphaFixed), 0x80000064, 0.5F, 0x32},
        {factors(kFactorOne, kFactorMinusC, kAlphaFixed), 0x800000C8, 0.5F, 0x96},
        {factors(kFactorZero, kFactorC, kAlphaFixed), 0x800000C8, 0.5F, 0x32},
        {factors(kFactorZero, kFactorOnePlusC, kAlphaOfSource), 0x400000C8, 0, 0x96},
    };
    drawThrice([&] {
        renderer.clear();
        renderer.sprite({0, 0, 512, 100}, 0x40000064);
        float x = 0;
        for (const Case &c : cases) {
            renderer.sprite({x, 0, x + 20, 20}, c.colour, c.key).fix = c.constant;
            x += 20;
        }
    });
    i32 x = 10;
    for (const Case &c : cases) {
        EXPECT_NEAR(renderer.at(x, 10) & 0xFF, c.expected, 2) << "case " << x / 20;
        x += 20;
    }
}

TEST_P(Records, AShadowDarkensAPixelOnce)
{
    constexpr u32 kHalf = kOpaque | kKeyBlend | kFactorZero << kKeySourceFactorShift |
                          kFactorC << kKeyDestinationFactorShift | kAlphaFixed << kKeyFactorAlphaShift;
    drawThrice([&] {
        renderer.clear();
        renderer.sprite({0, 0, 400, 400}, 0x808080C8);
        // Shadow records in a row count as one shadow, so where these two overlap, from 50 to 100,
        // red goes from 200 to 100 and not on to 50.
        renderer.sprite({0, 0, 100, 100}, 0, kHalf | kKeyAlphaVariant).fix = 0.5F;
        renderer.sprite({50, 0, 150, 100}, 0, kHalf | kKeyAlphaVariant).fix = 0.5F;
        // A draw of another kind ends the shadow, even far away from it. The next one then darkens
        // 120 to 150 a second time, down to 50.
        renderer.sprite({300, 300, 310, 310}, kWhite);
        renderer.sprite({120, 0, 200, 100}, 0, kHalf | kKeyAlphaVariant).fix = 0.5F;
    });
    EXPECT_EQ(renderer.at(25, 50) & 0xFF, 0x64);
    EXPECT_EQ(renderer.at(75, 50) & 0xFF, 0x64) << "both parts of one shadow";
    EXPECT_EQ(renderer.at(135, 50) & 0xFF, 0x32) << "another shadow";
}

TEST_P(Records, LinesRunOnTheSideOfTheLargerNumber)
{
    drawThrice([&] {
        renderer.clear();
        renderer.sprite({0, 0, 512, 448}, 0xFFFFFFFF);
        // The colour is white all over and just the alpha byte differs, so the lines can come from
        // nothing but these numbers. 0xFF counts as no surface and not as the largest.
        renderer.sprite({100, 100, 150, 200}, 0x01FFFFFF);
        renderer.sprite({150, 100, 200, 200}, 0x02FFFFFF);
        renderer.record(kDrawAuxCopy);
        renderer.record(kDrawOutline);
    });
    // A line takes 100 off and is one pixel wide: 100 is dark, 101 is not. Between the surfaces it
    // falls on 150, which belongs to number 2.
    constexpr u32 kDark = 0xFF - 100;
    EXPECT_EQ(renderer.at(99, 150) & 0xFF, 0xFF) << "nothing has no line";
    EXPECT_EQ(renderer.at(100, 150) & 0xFF, kDark);
    EXPECT_EQ(renderer.at(101, 150) & 0xFF, 0xFF);
    EXPECT_EQ(renderer.at(149, 150) & 0xFF, 0xFF);
    EXPECT_EQ(renderer.at(150, 150) & 0xFF, kDark);
    EXPECT_EQ(renderer.at(199, 150) & 0xFF, kDark);
    EXPECT_EQ(renderer.at(125, 100) & 0xFF, kDark);
    EXPECT_EQ(renderer.at(125, 199) & 0xFF, kDark);
}

TEST_P(Records, FogComesFromDepthThroughATable)
{
    struct Case {
        // The index is 255 minus depth / 256 rounded down, and not below 0: 256 gives 254, 25600
        // gives 155, and 65447 gives 0.
        float z;
        u32 index;
    };
    constexpr Case kCases[] = {{0, 255}, {255, 255}, {256, 254}, {25600, 155}, {65447, 0}, {65448, 0}, {16000000, 0}};
    std::array<Rgba, 256> table;
    for (u32 i = 0; i < table.size(); i++)
        table[i] = 0x80000000 | i;
    table[0] = 0x80000001; // told apart from the clear
    const GsTexture texture = renderer.texture(256, 1, table);
    drawThrice([&] {
        renderer.clear();
        float x = 0;
        for (const Case &c : kCases) {
            // The half step keeps the depth from falling to the whole number below when the
            // fraction is rounded or cut off.
            renderer.sprite({x, 0, x + 20, 20}, kWhite, kOpaque, (c.z + 0.5F) / 0xFFFFFF);
            x += 20;
        }
        GsDraw &fog = renderer.record(kDrawDepthClut);
        fog.texture = texture;
        fog.alphaRef = 0xFFFFFF;
        fog.pipeline = sBackend->pipe_get(kOpaque | kKeyProgramDepthClut << kKeyProgramShift);
    });
    i32 x = 10;
    for (const Case &c : kCases) {
        EXPECT_EQ(renderer.at(x, 10) & 0xFF, table[c.index] & 0xFF) << "depth " << c.z;
        x += 20;
    }
}

// Columns of a matrix that takes x and y of 0 to 512 to the same GS pixels, with the given w.
GsVuBlock blockFor(float w)
{
    GsVuBlock block{};
    float *boneA = block.word;
    float *boneB = block.word + 16;
    float *screen = block.word + 40;
    for (i32 i = 0; i < 4; i++)
        boneA[i * 5] = boneB[i * 5] = 1;
    // All coordinates are scaled by w and the last one is w itself, so the division gives back the
    // input: for 3, x of 50 becomes 150 / 3.
    screen[0] = screen[5] = screen[10] = w;
    screen[15] = w;
    block.word[70] = 0xFFFFFF;
    for (i32 i = 0; i < 4; i++)
        block.word[60 + i] = 128; // the colour
    return block;
}

void vuTriangle(RecordRenderer *renderer, GsVertexSource program, const GsVuBlock &block, float x)
{
    GsDraw &draw = renderer->record(kDrawPlain);
    draw.vuProgram = program;
    // The block, the indices and the vertices are appended further down, so the counts taken here
    // are the places where they will stand.
    draw.block = gsVuUniCount;
    draw.first = gsVuIdxCount;
    draw.count = 3;
    draw.pipeline = sBackend->pipe_get(kOpaque | static_cast<u32>(program) << kKeyProgramShift);
    gsVuUni[gsVuUniCount++] = block;
    constexpr float kCorners[3][2] = {{0, 0}, {100, 0}, {0, 100}};
    for (const auto &corner : kCorners) {
        // Indices count from the start of the whole vertex list and not from this draw.
        gsVuIdx[gsVuIdxCount++] = gsVuVertCount;
        gsVuVerts[gsVuVertCount++] = {{{x + corner[0], corner[1], 1000, 1}, {200, 200, 200, 128}, {0, 0, 1, 0}}};
    }
}

TEST_P(Records, TheVectorUnitsProgramsPlaceTheirVertices)
{
    drawThrice([&] {
        renderer.clear();
        vuTriangle(&renderer, kFromVuProgram0, blockFor(1), 0);
        // A negative w cancels out, as -2 * 100 / -2 is 100, provided the triangle isn't clipped
        // for lying behind the camera.
        GsVuBlock shadow = blockFor(-2);
        shadow.word[71] = 2; // shadow caster: its camera has a negative w
        vuTriangle(&renderer, kFromVuProgram0, shadow, 100);
        vuTriangle(&renderer, kFromVuProgram4, blockFor(3), 200);
        vuTriangle(&renderer, kFromVuProgram6, blockFor(3), 300);
        GsVuBlock offset = blockFor(1);
        // The offset is subtracted: x is 50 - 50 = 0 and y is 0 + 100 = 100, so this triangle
        // reaches from row 100 to row 200 at the left edge.
        offset.word[68] = 50; // the drawing offset
        offset.word[69] = -100;
        vuTriangle(&renderer, kFromVuProgram4, offset, 50);
    });
    for (const i32 x : {0, 100, 200, 300}) {
        // Three points lie just inside the corners and one past the slanted edge, where x and y
        // add up to more than 100.
        EXPECT_NE(renderer.at(x + 2, 2) & 0xFF, 0U) << x;
        EXPECT_NE(renderer.at(x + 97, 1) & 0xFF, 0U) << x;
        EXPECT_NE(renderer.at(x + 1, 97) & 0xFF, 0U) << x;
        EXPECT_EQ(renderer.at(x + 60, 60) & 0xFF, 0U) << x;
    }
    EXPECT_EQ(renderer.at(1, 99) & 0xFF, 0U);
    EXPECT_EQ(renderer.at(1, 101) & 0xFF, 200U);
    EXPECT_EQ(renderer.at(1, 201) & 0xFF, 0U);
}

TEST_P(Records, ATargetShowsWhatTheGameWroteIntoMemory)
{
    constexpr u32 kSecondFrameBuffer = 112 * kGsBlocksPerPage;
    // The width of 8 counts units of 64 pixels, 512 in all. One row gets blue 0xFF and x as its
    // red, which wraps at 256.
    for (u32 x = 0; x < 512; x++)
        vram_rw(kSecondFrameBuffer, 8, kGsCt32, x, 17, 1, 0x00FF0000 | (x & 0xFF));
    gGsFbUploads = 2;
    renderer.record(kDrawUploadSecond);
    renderer.frame();
    // Red 200 is 0xC8. The memory holds alpha 0 there, yet the picture has to come out with 0xFF.
    EXPECT_EQ(renderer.at(200, 17), 0xFFFF00C8);
    EXPECT_EQ(renderer.at(200, 18), 0xFF000000);
    EXPECT_EQ(gGsFbUploads, 0U);
}

// The picture brings colours only; the depth and the alpha bytes are whatever the memory held before.
TEST_P(Records, NothingOldHidesWhatIsDrawnOverAPictureFromMemory)
{
    constexpr u32 kAtLeastAsNear = (kOpaque & ~(3U << kKeyDepthTestShift)) | 2 << kKeyDepthTestShift;
    // Leaves depth 0.9 and alpha 0x80 all over the target. If they remained, they would hide the
    // sprite at 0.3 and fail the test for a clear bit 7.
    renderer.sprite({0, 0, 512, 448}, kWhite, kOpaque, 0.9F);
    renderer.frame();
    gsTargets[renderer.target()].valid = 0;

    gGsFbUploads = 2;
    renderer.record(kDrawUploadSecond);
    renderer.sprite({0, 0, 50, 50}, kGrey, kAtLeastAsNear, 0.3F);
    renderer.record(kDrawAlphaCopy);
    renderer.sprite({100, 0, 150, 50}, kGrey).dateMode = 1;
    renderer.frame();
    EXPECT_EQ(renderer.at(25, 25) & 0xFF, 0x40);
    EXPECT_EQ(renderer.at(125, 25) & 0xFF, 0x40);
    EXPECT_EQ(renderer.at(75, 25) & 0xFF, 0);
}

TEST_P(Records, WithoutATargetAreSkipped)
{
    drawThrice([&] {
        renderer.clear();
        // Below the list, not made yet, just past the end and far past it. Each is tried on a
        // plain and on a native record.
        for (const i32 target : {-1, 1, kMaxTargets, 1 << 20}) {
            renderer.sprite({0, 0, 100, 100}, kWhite).target = target;
            renderer.record(kDrawAuxCopy).target = target;
        }
        renderer.sprite({0, 0, 50, 50}, kGrey);
    });
    EXPECT_EQ(renderer.at(25, 25) & 0xFF, 0x40);
    EXPECT_EQ(renderer.at(75, 75) & 0xFF, 0);
}

TEST_P(Records, ATextureMayGoBeforeItsPixelsArrive)
{
    constexpr Rgba kTexel = 0x80FFFFFF;
    // Destroyed while its upload still waits for a frame. The second texture may get the place of
    // the first and must still receive its own texel.
    sBackend->tex_destroy(renderer.texture(1, 1, {&kTexel, 1}));
    const GsTexture kept = renderer.texture(1, 1, {&kTexel, 1});
    renderer.clear();
    GsDraw &draw = renderer.sprite({0, 0, 50, 50}, 0x80808080);
    draw.texture = kept;
    draw.texMode = kTexImage;
    renderer.frame();
    EXPECT_EQ(renderer.at(25, 25) & 0xFF, 0xFF);
}

// The console reads a work buffer at its own resolution, so the pixels that stand for one of its texels are mixed.
TEST_P(Records, WorkBuffersAreReadInBlocks)
{
    // One pixel column in each block is white, so a scale of 2 gives half of 0xFF. At 3 that
    // column weighs 3/8 and not a third: 0x60 instead of 0x55.
    constexpr std::pair<float, u32> kMixed[] = {{2.0F, 0x80}, {3.0F, 0x60}};
    for (const auto &[scale, expected] : kMixed) {
        gsScale = scale;
        sBackend->scale_changed();
        // Targets are made for one scale, so the list is emptied and filled again. The frame
        // buffer is asked for first, which gives it the index that the renderer holds.
        gsTargetCount = 0;
        GsDraw_TargetGet(0, 1);
        const i32 work = GsDraw_TargetGet(336, 1);

        renderer.clear();
        renderer.sprite({0, 0, 64, 64}, 0).target = work;
        for (float x = 0; x < 64; x++) // the first of the pixels in each block
            renderer.sprite({x, 0, x + 1 / scale, 64}, kWhite).target = work;
        GsDraw &draw = renderer.sprite({0, 0, 64, 64}, 0x80808080, kOpaque | kKeyNoDepth | kKeyBlockSample);
        draw.texture = sBackend->target_colour(work);
        draw.texMode = kTexTarget;
        draw.sampler = kSampleBilinear | kSampleClampU | kSampleClampV;
        draw.uvRect[2] = draw.uvRect[3] = 1;
        draw.blurScale = scale;
        // sprite() ran s and t from 0 to 1 across the box. As fractions of 1024 pixels they make
        // pixel x read the work buffer at x.
        for (u32 i = draw.first; i < draw.first + 6; i++) {
            gsVerts[i].s = gsVerts[i].x / 1024;
            gsVerts[i].t = gsVerts[i].y / 1024;
        }
        renderer.frame();
        for (const i32 x : {5, 20, 50})
            EXPECT_NEAR(renderer.at(x, 30) & 0xFF, expected, 2) << "scale " << scale;
    }
}

// The first pipeline stands in for those that can't be made, whatever it is for.
TEST_P(Records, AreLeftOutWhenTheirPipelineIsForOthers)
{
    renderer.clear();
    // This grey has to survive each record below: two sprites whose pipelines are for another
    // program or vertex source, and a native record with the pipeline of plain draws.
    renderer.sprite({0, 0, 100, 100}, kGrey);
    renderer.sprite({0, 0, 50, 50}, 0x80FFFFFF).pipeline =
        sBackend->pipe_get(kOpaque | kKeyProgramDepthClut << kKeyProgramShift);
    renderer.sprite({0, 0, 50, 50}, 0x80FFFFFF).pipeline =
        sBackend->pipe_get(kOpaque | kFromVuProgram4 << kKeyProgramShift);
    renderer.record(kDrawAuxCopy);
    renderer.record(kDrawDepthClut).pipeline = sBackend->pipe_get(kOpaque);
    renderer.frame();
    EXPECT_EQ(renderer.at(25, 25) & 0xFF, 0x40);
}

TEST_P(Records, ATargetMayBeDrawnOnItself)
{
    drawThrice([&] {
        renderer.clear();
        renderer.sprite({0, 0, 100, 100}, kGrey);
        // Each copy takes what lies 100 pixels to its left, so the second reads what the first has
        // just drawn and has to find it there.
        for (const float x : {100.0F, 200.0F}) {
            GsDraw &draw = renderer.sprite({x, 0, x + 100, 100}, 0x80808080);
            draw.texture = sBackend->target_colour(renderer.target());
            draw.texIsTarget = 1;
            draw.texMode = kTexTarget;
            draw.uvRect[2] = draw.uvRect[3] = 1;
            for (u32 i = draw.first; i < draw.first + 6; i++) {
                gsVerts[i].s = (gsVerts[i].x - 100) / 1024;
                gsVerts[i].t = gsVerts[i].y / 1024;
            }
        }
    });
    for (const i32 x : {50, 150, 250})
        EXPECT_EQ(renderer.at(x, 50) & 0xFF, 0x40) << x;
    EXPECT_EQ(renderer.at(350, 50) & 0xFF, 0);
}

TEST_P(Records, AnEmptyFrameKeepsThePicture)
{
    renderer.clear();
    renderer.sprite({0, 0, 50, 50}, kGrey);
    renderer.frame();
    // Nothing was recorded since the first frame, so the target has to keep what it held.
    renderer.frame();
    EXPECT_EQ(renderer.at(25, 25) & 0xFF, 0x40);
}

TEST_P(Records, AreDrawnAgainAtANewScale)
{
    for (const float scale : {1.0F, 2.0F, 0.75F, 1.0F}) {
        gsScale = scale;
        sBackend->scale_changed();
        gsTargetCount = 0;
        ASSERT_EQ(GsDraw_TargetGet(0, 1), renderer.target());
        renderer.clear();
        renderer.sprite({100, 100, 200, 200}, kGrey);
        renderer.frame();
        EXPECT_EQ(renderer.at(100, 100) & 0xFF, 0x40) << scale;
        EXPECT_EQ(renderer.at(199, 199) & 0xFF, 0x40) << scale;
        // Columns 99 and 200 are left out, as an edge may be mixed there when the picture is
        // brought back to 512 by 448.
        EXPECT_EQ(renderer.at(201, 150) & 0xFF, 0) << scale;
        EXPECT_EQ(renderer.at(98, 150) & 0xFF, 0) << scale;
    }
}

class Look : public Records {
protected:
    // Draws one colour with the look over it, without any of its parts.
    GsDraw &look(Rgba colour)
    {
        renderer.clear();
        // Multiplied by the fix of 256 below, this depth is 0.5, the same as that of the first
        // light in the light test.
        renderer.sprite({0, 0, 512, 448}, colour, kOpaque, 0.5F / 256);
        GsDraw &draw = renderer.record(kDrawGrade);
        draw.alphaRef = draw.fba = 1; // saturation and contrast as they are
        draw.uvRect[3] = 1;           // distances across as they are
        draw.fix = 256;               // depth in units of 65536
        return draw;
    }
};

// The look is tested on two renderers; the OpenGL one is not among them.
INSTANTIATE_TEST_SUITE_P(Renderers, Look, testing::Values(&sVulkanBackend, &sDirect3D11Backend),
                         [](const auto &info) { return std::string(info.param->name); });

constexpr Rgba kDullRed = 0x80404080;

void expectColour(Rgba seen, u32 red, u32 green, u32 blue)
{
    EXPECT_NEAR(seen & 0xFF, red, 2);
    EXPECT_NEAR(seen >> 8 & 0xFF, green, 2);
    EXPECT_NEAR(seen >> 16 & 0xFF, blue, 2);
}

TEST_P(Look, WithoutItsPartsChangesNothing)
{
    look(kDullRed);
    renderer.frame();
    EXPECT_EQ(renderer.at(100, 100) & 0xFFFFFF, kDullRed & 0xFFFFFF);
}

TEST_P(Look, MakesColoursStronger)
{
    GsDraw &draw = look(kDullRed);
    draw.alphaRef = 2;
    draw.texelSnap = 1;
    renderer.frame();
    // Red rises from 128 to 160 while green and blue fall from 64 to 55: away from the grey
    // between them, and the equal ones stay equal.
    expectColour(renderer.at(100, 100), 160, 55, 55);
}

TEST_P(Look, CastsLightFromEffectsOnWhatIsNear)
{
    // Set 3 is picked by nativeArg. The fourth number is the depth, and 0.1 is too far from the
    // picture's 0.5 to light it. The first light is red alone, so green and blue stay at 64.
    gsGradeLights[3][0] = {100, 100, 20, 0.5F, 0.5F, 0, 0, 40};
    gsGradeLights[3][1] = {100, 400, 20, 0.1F, 0.5F, 0, 0, 40}; // far behind the picture
    gsGradeLightCount[3] = 2;
    GsDraw &draw = look(kDullRed);
    draw.nativeArg = 3;
    draw.tfx = 100;
    renderer.frame();
    expectColour(renderer.at(100, 100), 243, 64, 64);
    expectColour(renderer.at(300, 100), 128, 64, 64);
    expectColour(renderer.at(100, 400), 128, 64, 64);
}

TEST_P(Look, TakesOutAPartOfTheColourCast)
{
    GsDraw &draw = look(kDullRed);
    draw.texMode = 50;
    renderer.frame();
    const Rgba seen = renderer.at(100, 100);
    // The cast is red, so red has to fall and blue to rise. The margins of 4 and 2 keep rounding
    // from passing for an effect.
    EXPECT_LT(seen & 0xFF, 0x80 - 4);
    EXPECT_GT(seen >> 16 & 0xFF, 0x40 + 2);
}

} // namespace
