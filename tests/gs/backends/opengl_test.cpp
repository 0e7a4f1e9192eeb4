// The renderers that draw through OpenGL: what they do besides drawing records.
#include "gs/backends/direct3d11/direct3d11.h"
#include "gs/backends/picture.h"
#include "gs/chain.h"
#include "gs/window/video.h"
#include "tests/gs/backends/record_renderer.h"
#include "tests/gs/screen.h"

#include <gtest/gtest.h>

#include <SDL3/SDL_video.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <unistd.h>

namespace {

// Red is in the lowest byte and alpha in the highest.
constexpr Rgba kWhite = 0x80FFFFFF;
constexpr Rgba kRed = 0x800000FF;
constexpr Rgba kBlue = 0x80FF0000;

class OpenGlRenderers : public testing::TestWithParam<const GsBackend *> {};
INSTANTIATE_TEST_SUITE_P(Renderers, OpenGlRenderers, testing::Values(&sGlBackend, &sDirect3D11Backend),
                         [](const auto &info) { return std::string(info.param->name); });

TEST_P(OpenGlRenderers, LeaveNoWindowBehindWhenTheyCannotStart)
{
    TestScreen_Open();
    // Makes Mesa report a version that is too old, so that init() fails on the way and has to
    // clean up after itself.
    setenv("MESA_GL_VERSION_OVERRIDE", "2.1", 1);
    EXPECT_EQ(GetParam()->init(), 0);
    EXPECT_EQ(GsDraw_Window(), nullptr);
}

TEST_P(OpenGlRenderers, GiveTheFirstPipelineWhenThereAreTooMany)
{
    RecordRenderer renderer{*GetParam()};
    // New keys are numbered in the order in which they come, up to 1024 of them. One key more gets
    // pipeline 0, and those made before can still be found.
    for (i32 i = 0; i < 1024; i++)
        ASSERT_EQ(GetParam()->pipe_get(static_cast<u32>(i)), i);
    EXPECT_EQ(GetParam()->pipe_get(1024), 0);
    EXPECT_EQ(GetParam()->pipe_get(1023), 1023);
}

// Drivers differ in what they can do; the picture does not.
TEST_P(OpenGlRenderers, DrawTheSameWithLesserDrivers)
{
    setenv("KLW_GL_NOCLIPCONTROL", "1", 1);
    setenv("KLX_GL_LEGACY_UNIFORMS", "1", 1);
    RecordRenderer renderer{*GetParam()};
    std::array<Rgba, 256> table;
    // Entry i has i as its red, so the red of a pixel tells which entry was looked up.
    for (u32 i = 0; i < table.size(); i++)
        table[i] = 0x80000000 | i;
    const GsTexture fogTable = renderer.texture(256, 1, table);

    renderer.clear();
    constexpr u32 kNearer = (kOpaque & ~(3U << kKeyDepthTestShift)) | 3 << kKeyDepthTestShift;
    // The sprites are 100 wide and 50 apart, so neighbours overlap and the greater depth must win.
    // Between 100 and 150, for example, 0x2080 stays in front of 0x1180. The low byte 0x80 puts
    // each depth in the middle of its step, where a little rounding does no harm.
    constexpr float kDepths[] = {0x1080, 0x2080, 0x1180, 0x3080};
    for (i32 i = 0; i < 4; i++) {
        const auto x = static_cast<float>(i * 50);
        renderer.sprite({x, 0, x + 100, 50}, kWhite, kNearer, kDepths[i] / 0xFFFFFF);
    }
    GsDraw &fog = renderer.record(kDrawDepthClut);
    fog.texture = fogTable;
    fog.alphaRef = 0xFFFFFF;
    fog.pipeline = GetParam()->pipe_get(kOpaque | kKeyProgramDepthClut << kKeyProgramShift);
    for (i32 i = 0; i < 3; i++) {
        GsVuBlock &block = gsVuUni[gsVuUniCount] = {};
        // The diagonal of a 4 by 4 matrix that starts at word 40, which makes it the identity.
        for (const i32 diagonal : {40, 45, 50, 55})
            block.word[diagonal] = 1;
        // This offset is subtracted: the triangles all have the same corners, but appear at 0, 100
        // and 200.
        block.word[68] = static_cast<float>(i * -100);
        block.word[70] = 0xFFFFFF;
        GsDraw &draw = renderer.record(kDrawPlain);
        draw.vuProgram = kFromVuProgram4;
        // Each draw has a block of its own; if one block served them all, the triangles would lie
        // on top of each other.
        draw.block = gsVuUniCount++;
        draw.first = gsVuIdxCount;
        draw.count = 3;
        draw.pipeline = GetParam()->pipe_get(kOpaque | 2 << kKeyProgramShift);
        for (const i32 corner : {0, 1, 2}) {
            // The index has to be taken before the next line counts the vertex.
            gsVuIdx[gsVuIdxCount++] = gsVuVertCount;
            gsVuVerts[gsVuVertCount++] = {{{corner == 1 ? 50.F : 0, corner == 2 ? 150.F : 100, 10, 1},
                                           {static_cast<float>(50 * i + 50), 0, 0, 128},
                                           {0, 0, 1, 0}}};
        }
    }
    renderer.frame();

    // The table is read backwards by the second byte of the depth: 0x1080 gives 255 - 0x10. The
    // five columns of 50 show 0x10, 0x20, 0x20, 0x30 and 0x30.
    constexpr u32 kFog[] = {255 - 0x10, 255 - 0x20, 255 - 0x20, 255 - 0x30, 255 - 0x30};
    for (i32 i = 0; i < 5; i++)
        EXPECT_EQ(renderer.at(i * 50 + 25, 25) & 0xFF, kFog[i]) << i;
    for (i32 i = 0; i < 3; i++)
        EXPECT_EQ(renderer.at(i * 100 + 5, 105) & 0xFF, static_cast<u32>(50 * i + 50)) << i;
}

// The settings offer resolutions that some cards have no memory for.
TEST_P(OpenGlRenderers, ComeBackFromAResolutionThatIsTooMuch)
{
    RecordRenderer renderer{*GetParam()};
    // At 64 a target of 512 by 448 would be 32768 by 28672. Whatever becomes of that frame, the
    // one at scale 1 must be right again.
    for (const float scale : {64.F, 1.F}) {
        gsScale = scale;
        GetParam()->scale_changed();
        // Forgets the targets of the old size, so that the next line gets one that fits the new
        // scale.
        gsTargetCount = 0;
        GsDraw_TargetGet(0, 1);
        renderer.clear();
        renderer.sprite({0, 0, 100, 100}, kRed);
        renderer.record(kDrawAuxCopy);
        renderer.record(kDrawOutline);
        GetParam()->frame();
    }
    renderer.frame();
    EXPECT_EQ(renderer.at(50, 50) & 0xFFFFFF, kRed & 0xFFFFFF);
}

// Reads a binary PPM: a short text header with kind, size and largest value, then three bytes for
// each pixel.
struct PictureFile {
    i32 width = 0;
    i32 height = 0;
    std::string pixels;

    explicit PictureFile(const std::string &path)
    {
        std::ifstream file(path, std::ios::binary);
        std::string kind;
        i32 largest = 0;
        file >> kind >> width >> height >> largest;
        // Skips the one white space after the header; otherwise all pixels would be off by a byte.
        file.get();
        pixels.assign(std::istreambuf_iterator<char>(file), {});
    }
    u32 at(i32 x, i32 y) const
    {
        u32 pixel = 0;
        // Three bytes go into the low end of a zeroed word, so red is lowest, as in the colours
        // above, and alpha is 0.
        std::memcpy(&pixel, &pixels.at(static_cast<std::size_t>(y * width + x) * 3), 3);
        return pixel;
    }
};

TEST_P(OpenGlRenderers, ShowThePictureUprightBetweenBlackBars)
{
    char folder[] = "/tmp/klexane-pictures-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    // The pictures are written to relative paths, so the folder has to be entered before the first
    // frame.
    std::filesystem::current_path(folder);
    setenv("KLW_UI_SHOT", "7:window.ppm", 1);
    setenv("KLW_SHOT", "7", 1);
    RecordRenderer renderer{*GetParam()};
    SDL_SetWindowSize(GsDraw_Window(), 1000, 1000);
    // Waits for the new size to take effect, since the places below depend on it.
    SDL_SyncWindow(GsDraw_Window());
    for (const u32 frame : {6, 7, 8}) {
        gGsFrame = frame;
        renderer.clear();
        // Red fills the upper half and blue only the lower left quarter, so a picture that is
        // upside down or mirrored would be noticed.
        renderer.sprite({0, 0, 512, 224}, kRed);
        renderer.sprite({0, 224, 256, 448}, kBlue);
        renderer.frame();
    }

    const PictureFile window("window.ppm");
    ASSERT_EQ(window.pixels.size(), 1000U * 1000 * 3);
    EXPECT_EQ(gUiPresentX, 0);
    // A picture of 4 to 3 that is 1000 wide is 750 high, which leaves (1000 - 750) / 2 = 125 for
    // each bar.
    EXPECT_EQ(gUiPresentY, 125);
    EXPECT_EQ(gUiPresentW, 1000);
    EXPECT_EQ(gUiPresentH, 750);
    constexpr i32 top = 125;
    constexpr i32 bottom = 875;
    constexpr i32 left = 10;
    constexpr i32 right = 990;
    EXPECT_EQ(window.at(left, top - 2), 0U);
    EXPECT_EQ(window.at(right, top + 2), kRed & 0xFFFFFF);
    EXPECT_EQ(window.at(left, bottom - 1), kBlue & 0xFFFFFF) << "mixed with what lies below the picture";
    EXPECT_EQ(window.at(right, bottom - 3), 0U);
    EXPECT_EQ(window.at(left, bottom + 2), 0U);

    EXPECT_FALSE(std::filesystem::exists("port/build/shots/gpu_00006.ppm"));
    const PictureFile game("port/build/shots/gpu_00007.ppm");
    ASSERT_EQ(game.pixels.size(), 512U * 448 * 3);
    EXPECT_EQ(game.at(300, 10), kRed & 0xFFFFFF);
    EXPECT_EQ(game.at(200, 440), kBlue & 0xFFFFFF);
    std::filesystem::remove_all(folder);
}

TEST(Direct3D11, TakesOnlyTexturesThatAreWhole)
{
    RecordRenderer renderer{sDirect3D11Backend};
    const GsBackend &backend = sDirect3D11Backend;
    EXPECT_EQ(backend.tex_create(0, 16, 0, 1), 0U);
    EXPECT_EQ(backend.tex_create(16, 0, 0, 1), 0U);
    EXPECT_EQ(backend.tex_create(16, 16, 4, 1), 0U);
    EXPECT_NE(backend.tex_create(4, 4, 1, 0), 0U);

    const GsTexture texture = backend.tex_create(16, 16, 3, 1);
    // The buffer has 256 bytes whatever size is claimed: 16 by 16 pixels of one byte each. One
    // byte less is refused, while a size of 0 passes.
    const auto upload = [&](GsTexture to, i32 level, u32 bytes) {
        return backend.tex_upload(to, level, 16, 16, 3, std::calloc(1, 256), bytes);
    };
    EXPECT_FALSE(upload(texture, 0, 255));
    EXPECT_FALSE(upload(texture, 1, 256));
    EXPECT_FALSE(upload(texture, -1, 256));
    EXPECT_FALSE(upload(0, 0, 256));
    EXPECT_FALSE(backend.tex_upload(texture, 0, 16, 16, 3, nullptr, 256));
    EXPECT_TRUE(upload(texture, 0, 256));
    EXPECT_TRUE(upload(texture, 0, 0));

    const u32 pixel = 0;
    EXPECT_EQ(GsDx11_StripTexture(&pixel, 1, 0), nullptr);
    ID3D11ShaderResourceView *strip = GsDx11_StripTexture(&pixel, 1, 1);
    EXPECT_NE(strip, nullptr);
    GsDx11_StripTextureFree(strip);
}

TEST(Direct3D11, ADrawMaySampleItsOwnTarget)
{
    RecordRenderer renderer{sDirect3D11Backend};
    renderer.clear();
    renderer.sprite({0, 0, 100, 100}, kRed);
    // The second copy reads from 100 to 200, where the first has just drawn. It is red only if it
    // sees the target as the draw before has left it.
    for (const float x : {100.F, 200.F}) {
        GsDraw &draw = renderer.sprite({x, 0, x + 100, 100}, 0x80808080);
        draw.texture = sDirect3D11Backend.target_colour(renderer.target());
        draw.texMode = kTexTarget;
        draw.uvRect[2] = draw.uvRect[3] = 1;
        for (GsDrawVertex *v = gsVerts + draw.first; v < gsVerts + draw.first + 6; v++) {
            // Shifts the source 100 to the left: the pixel at 150 takes its colour from the one at
            // 50.
            v->s = (v->x - 100) / 1024;
            v->t = v->y / 1024;
        }
    }
    renderer.frame();
    EXPECT_EQ(renderer.at(150, 50) & 0xFFFFFF, kRed & 0xFFFFFF);
    EXPECT_EQ(renderer.at(250, 50) & 0xFFFFFF, kRed & 0xFFFFFF);
}

// Shown by the look pass itself, whose debug view 3 fills the picture with it.
TEST(Direct3D11, FollowsThePicturesColourSlowly)
{
    RecordRenderer renderer{sDirect3D11Backend};
    const auto colourAfter = [&](Rgba colour) {
        renderer.clear();
        GsDraw &whole = renderer.sprite({0, 0, 1024, 1024}, colour);
        // The scissor is widened with the sprite, so that the whole target has the one colour.
        whole.scissor[2] = whole.scissor[3] = 1024;
        GsDraw &look = renderer.record(kDrawGrade);
        look.texMode = 50;
        constexpr i32 kDebugView = 11; // of the 15 floats from alphaRef on
        (&look.alphaRef)[kDebugView] = 3;
        renderer.frame();
        return renderer.at(100, 100) & 0xFF;
    };
    EXPECT_EQ(colourAfter(kWhite), 255U);
    // The first picture counts in full, but after that each frame moves the followed colour only
    // 6% towards the new one: 255 becomes about 240 and then 225.
    EXPECT_NEAR(colourAfter(0x80000000), 255 * 0.94, 1);
    EXPECT_NEAR(colourAfter(0x80000000), 255 * 0.94 * 0.94, 2);
    sDirect3D11Backend.scale_changed();
    gsTargetCount = 0;
    GsDraw_TargetGet(0, 1);
    // New targets start afresh, so black is taken at once instead of fading from the 225.
    EXPECT_EQ(colourAfter(0x80000000), 0U);
}

} // namespace
