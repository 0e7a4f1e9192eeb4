// The SDL GPU renderer: what it does besides drawing records.
#include "core/pace.h"
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/window/video.h"
#include "platform/clock.h"
#include "tests/gs/backends/record_renderer.h"
#include "tests/gs/screen.h"
#include "ui/overlay/state.h"

#include <SDL3/SDL_init.h>
#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

namespace {

class SdlGpu : public testing::Test {
protected:
    SdlGpu()
    {
        // mkdtemp() writes the folder's name over the Xs, so this has to be an array of its own
        // and not a pointer to a literal.
        char name[] = "/tmp/klexane_sdl_gpu_XXXXXX";
        folder = mkdtemp(name);
    }
    ~SdlGpu() override { std::filesystem::remove_all(folder); }

    std::string path(const char *name) const { return folder + "/" + name; }

    std::string folder;
};

std::string contents(const std::string &path)
{
    std::ostringstream text;
    // A file that can't be opened gives an empty string.
    text << std::ifstream(path).rdbuf();
    return text.str();
}

u64 usedAddresses()
{
    // The first number in statm is the size of the whole address space in pages; RLIMIT_AS limits
    // the same thing in bytes.
    u64 pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    return pages * static_cast<u64>(sysconf(_SC_PAGESIZE));
}

TEST_F(SdlGpu, TellsTheNameOfItsCard)
{
    TestScreen_Open();
    ASSERT_EQ(sVulkanBackend.init(), 1);
    EXPECT_STRNE(gUi.gpuName, "Unavailable");
}

TEST_F(SdlGpu, LeavesNoWindowBehindWhenItCannotStart)
{
    TestScreen_Open();
    EXPECT_EQ(sDirect3D12Backend.init(), 0);
    EXPECT_EQ(GsDraw_Window(), nullptr);
    // SDL chooses its video driver when its video part starts, so it is shut down before the
    // variable changes.
    SDL_Quit();

    setenv("SDL_VIDEO_DRIVER", "offscreen", 1); // has windows, but none that Vulkan can draw to here
    gsScale = 1;
    testing::internal::CaptureStderr();
    EXPECT_EQ(sVulkanBackend.init(), 0);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("klw: no GPU window: "), std::string::npos);
    EXPECT_EQ(GsDraw_Window(), nullptr);

    SDL_Quit();
    setenv("SDL_VIDEO_DRIVER", "x11", 1);
    EXPECT_EQ(sVulkanBackend.init(), 1) << "at a second try";
}

TEST_F(SdlGpu, MakesThePipelinesOfEarlierRunsAtItsStart)
{
    const std::string file = path("pipelines");
    // These five keys make two pipelines: the repeated one and those with 0x8000 or 0x08000000
    // added bring none of their own. Reading ends at the line that is no key, so the 000f1c00
    // after it is not made at the start.
    const std::string earlier = "000f1400\n000f1400\n000f9400\n080f1400\n000f1800\n";
    std::ofstream(file) << earlier << "not a key\n000f1c00\n";
    setenv("KLW_PIPELINES", file.c_str(), 1);

    testing::internal::CaptureStderr();
    RecordRenderer renderer{sVulkanBackend};
    EXPECT_NE(testing::internal::GetCapturedStderr().find("klw: 2 pipelines of earlier runs"), std::string::npos);

    EXPECT_EQ(sBackend->pipe_get(0xF1400), 0);
    EXPECT_EQ(sBackend->pipe_get(0xF1800), 1);
    // Made when first asked for, and appended to the file once although it is asked for twice.
    EXPECT_EQ(sBackend->pipe_get(0xF1C00), 2);
    EXPECT_EQ(sBackend->pipe_get(0xF1C00), 2);
    EXPECT_EQ(contents(file), earlier + "not a key\n000f1c00\n000f1c00\n");
}

// Like a card that other programs have filled for a while.
TEST_F(SdlGpu, DrawsAgainOnceThereIsMemory)
{
    RecordRenderer renderer{sVulkanBackend};
    // Calls the backend's frame() because the renderer's would abort when there is no picture to
    // read.
    const auto draw = [&] {
        renderer.clear();
        renderer.sprite({0, 0, 100, 100}, 0x80FFFFFF);
        renderer.record(kDrawAuxCopy);
        sBackend->frame();
    };
    draw();
    rlimit limit;
    getrlimit(RLIMIT_AS, &limit);
    // 32 MiB above what is in use is too little for the targets at scale 4, with sixteen times the
    // pixels of scale 1. The hard limit is kept, so the old soft limit can be set again.
    const rlimit full{usedAddresses() + (32 << 20), limit.rlim_max};
    setrlimit(RLIMIT_AS, &full);
    gsScale = 4;
    sBackend->scale_changed();
    gsTargetCount = 0;
    ASSERT_EQ(GsDraw_TargetGet(0, 1), renderer.target());
    EXPECT_EQ(sBackend->target_colour(renderer.target()), 0u);
    draw();
    setrlimit(RLIMIT_AS, &limit);
    draw();
    renderer.frame();
    EXPECT_EQ(renderer.at(50, 50) & 0xFFFFFF, 0xFFFFFFu);
}

TEST_F(SdlGpu, TakesOnlySoManyUploadsAFrame)
{
    RecordRenderer renderer{sVulkanBackend};
    const GsTexture texture = sBackend->tex_create(4, 4, 0, 1);
    const int slots = sBackend->slots();
    EXPECT_EQ(slots, 4095) << "one is the white texture's";
    for (int i = 0; i < slots; i++)
        ASSERT_TRUE(sBackend->tex_upload(texture, 0, 4, 4, 0, std::malloc(64), 64));
    // Slots come back with the next frame, so until then one more upload is refused.
    EXPECT_FALSE(sBackend->tex_upload(texture, 0, 4, 4, 0, std::malloc(64), 64));
    renderer.frame();
    EXPECT_EQ(sBackend->slots(), 4096);
}

TEST_F(SdlGpu, KeepsTexturesReadyThatWereAskedFor)
{
    RecordRenderer renderer{sVulkanBackend};
    gDrawStartNs = Clock_Now() + 60'000'000'000; // as if every frame were quick
    for (u32 frame = 0; frame < 10; frame++) {
        renderer.clear();
        if (frame == 0) {
            for (i32 i = 0; i < 5; i++)
                sBackend->tex_create(512, 256, 0, 1);
        }
        renderer.frame();
        gGsFrame = frame + 1;
    }
    // The first five textures were made anew. The frames since then have put five of the same kind
    // aside, which the next calls use up.
    EXPECT_EQ(gDrawImgPooled, 0U);
    for (i32 i = 0; i < 5; i++)
        EXPECT_NE(sBackend->tex_create(512, 256, 0, 1), 0U);
    EXPECT_EQ(gDrawImgPooled, 5U);
    // Neither is like those kept: one differs in its last argument, the other in its size, so the
    // count stays at 5.
    sBackend->tex_create(512, 256, 0, 2);
    sBackend->tex_create(300, 200, 0, 1);
    EXPECT_EQ(gDrawImgPooled, 5U);
}

TEST_F(SdlGpu, WritesPicturesOfTheFramesAskedFor)
{
    // Each second frame from 3 to 7 means 4 and 6. The folder made/here doesn't exist yet and has
    // to be made for them.
    setenv("KLW_SHOT", "2", 1);
    setenv("KLW_SHOT_FROM", "3", 1);
    setenv("KLW_SHOT_TO", "7", 1);
    setenv("KLW_SHOT_DIR", path("made/here").c_str(), 1);
    setenv("KLW_UI_SHOT", ("5:" + path("window.ppm")).c_str(), 1);
    RecordRenderer renderer{sVulkanBackend};
    gPortVBlanks = 12;
    for (u32 frame = 0; frame < 10; frame++) {
        gGsFrame = frame;
        renderer.clear();
        renderer.sprite({0, 0, 512, 448}, frame == 4 ? 0x80332211 : 0x80FF0000);
        renderer.frame();
    }
    const std::string game = contents(path("made/here/gpu_00004_v000012.ppm"));
    EXPECT_EQ(game.substr(0, 18), "P6\n512 448\n255\n\x11\x22\x33");
    // The header takes 15 bytes: 3 for the format, 8 for the size and 4 for the maximum, line ends
    // included.
    EXPECT_EQ(game.size(), 15U + 512 * 448 * 3);
    EXPECT_TRUE(std::filesystem::exists(path("made/here/gpu_00006_v000012.ppm")));
    EXPECT_FALSE(std::filesystem::exists(path("made/here/gpu_00002_v000012.ppm")));
    EXPECT_FALSE(std::filesystem::exists(path("made/here/gpu_00008_v000012.ppm")));

    const std::string window = contents(path("window.ppm"));
    std::istringstream header(window);
    std::string format;
    std::size_t width, height, most;
    header >> format >> width >> height >> most;
    ASSERT_EQ(window.size(),
              4U + std::to_string(width).size() + std::to_string(height).size() + 5 + width * height * 3);
    // Counted back from the end, because the length of the header depends on the window's size.
    const std::size_t middle = window.size() - (height / 2 * width + width / 2) * 3;
    EXPECT_EQ(window.substr(middle, 3), std::string("\0\0\xFF", 3));
    const std::size_t foot = window.size() - width / 2 * 3;
    EXPECT_EQ(window.substr(foot, 3), window.substr(middle, 3)) << "mixed with what lies below the picture";
}

TEST_F(SdlGpu, AVideoRepeatsWhatWasMissedAndOutlivesItsReader)
{
    constexpr std::size_t kFrame = 1280 * 720 * 3;
    const std::string pipe = path("video");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    setenv("KLX_RENDER_TEST", "1", 1);
    setenv("KLX_TAG_VIDEO_PIPE", pipe.c_str(), 1);
    setenv("KLX_TAG_VIDEO_720", "1", 1);
    RecordRenderer renderer{sVulkanBackend};

    std::string seen; // the first byte of each picture
    // A picture is 2764800 bytes, far more than a pipe holds by default, so it has to be read
    // while the frames are drawn. The reader leaves after four pictures.
    std::thread reader([&] {
        std::ifstream stream(pipe, std::ios::binary);
        std::vector<char> frame(kFrame);
        while (seen.size() < 4 && stream.read(frame.data(), kFrame))
            seen += frame[0];
    });
    struct Step {
        i32 blank;
        Rgba colour;
    };
    // A picture is due at each second blank from 10 on: 11 is left out, 12 gives 2, the missed 14
    // repeats it, and 16 gives 3.
    for (const Step &step :
         {Step{10, '1'}, Step{11, '-'}, Step{12, '2'}, Step{16, '3'}, Step{18, '4'}, Step{20, '5'}}) {
        gPortVBlanks = step.blank;
        renderer.sprite({0, 0, 512, 448}, step.colour);
        renderer.frame();
        // After this the pipe has no reader, and the frame at blank 20 has to get by without one.
        // The join also makes it sound to look at seen below.
        if (step.blank == 18)
            reader.join();
    }
    EXPECT_EQ(seen, "1223");
}

} // namespace
