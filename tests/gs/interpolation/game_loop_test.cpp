// Smooth motion in the game's own loop, with and without a thread for the renderer.
#include "core/settings.h"
#include "gs/interpolation/pacing.h"
#include "gs/thread/render_thread.h"
#include "main/game_main.h"
#include "platform/clock.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "tests/gs/recording_backend.h"
#include "tests/gs/screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <optional>

namespace {

constexpr u64 kMillisecond = 1'000'000;

class GameLoop : public testing::TestWithParam<const char *> {
protected:
    // The renderer that starts gives way to one whose pictures take a known time.
    GameLoop()
    {
        TestScreen_Open();
        setenv("KLW_GS_THREAD", GetParam(), 1);
        setenv("KLW_GPU_API", "vulkan", 1);
        setenv("KLW_PIPELINES", "/dev/null", 1);
        setenv("KLW_SCALE", "0.5", 1);
        Game_Init();
        Gs_RenderIdle();
        backend.emplace();
    }
    ~GameLoop() override { Gs_RenderIdle(); }

    // Ticks of two vertical blanks.
    void play(i32 ticks)
    {
        for (i32 i = 0; i < ticks; i++) {
            Gfx_BeginFrame();
            Gfx_ClearScreen(0, 0x80000000);
            Gfx_EndFrame(2);
            Dma_Flush();
        }
        Gs_RenderIdle();
    }

    // Other programs may slow this one down for a while.
    template <class Try>
    bool succeedsOnce(Try attempt)
    {
        for (i32 tries = 0; tries < 8; tries++) {
            backend->frames.clear();
            if (attempt())
                return true;
        }
        return false;
    }

    std::optional<RecordingBackend> backend;
};

INSTANTIATE_TEST_SUITE_P(Thread, GameLoop, testing::Values("0", "1"),
                         [](const auto &info) { return info.param[0] == '1' ? "Own" : "Shared"; });

TEST_P(GameLoop, PicturesComeThroughoutTheTick)
{
    constexpr u32 kTicks = 30;
    constexpr u64 kLongGap = 20 * kMillisecond; // of the 33 of a tick
    backend->frameEnd = [](u64 start) { return start + 2 * kMillisecond; };
    EXPECT_TRUE(succeedsOnce([&] {
        play(kTicks);
        const std::vector<RecordedFrame> &frames = backend->frames;
        u32 longGaps = 0;
        for (std::size_t i = 1; i < frames.size(); i++)
            longGaps += frames[i].time - frames[i - 1].time > kLongGap;
        return frames.size() > 4 * kTicks && longGaps < kTicks / 2;
    }));
}

// The last pictures of each tick are still to be shown when the game wants to go on with the other buffer.
TEST_P(GameLoop, PicturesComeFromTheBufferThatTheyWereDrawnInto)
{
    constexpr i32 kFourInATick = 2;
    gsInterp = kFourInATick;
    backend->frameEnd = [](u64 start) { return start + 8 * kMillisecond; };
    play(30);
    i32 wrong = 0, drawnInto = -1;
    for (const RecordedFrame &frame : backend->frames) {
        if (!frame.draws.empty())
            drawnInto = gsTargets[frame.draws.back().target].base;
        wrong += frame.mainFbp != drawnInto;
    }
    EXPECT_EQ(wrong, 0) << "of " << backend->frames.size();
}

// Otherwise the game itself would slow down.
TEST_P(GameLoop, ASlowMachineShowsOnlyTheRealPictures)
{
    constexpr u32 kTicks = 30;
    play(1);
    backend->frameEnd = [](u64 start) { return start + 20 * kMillisecond; };
    play(3);
    Gs_RenderIdle();
    backend->frames.clear();
    play(kTicks);
    EXPECT_LE(backend->frames.size(), kTicks + 2);
}

TEST_P(GameLoop, WaitingForTheScreenIsNotSlow)
{
    constexpr u32 kTicks = 30;
    Port_SettingSave("vsync", 1);
    backend->frameEnd = [](u64 start) {
        constexpr u64 kRefresh = 16'666'667;
        return (start / kRefresh + 1) * kRefresh;
    };
    EXPECT_TRUE(succeedsOnce([&] {
        play(kTicks);
        return backend->frames.size() > kTicks * 5 / 3; // of two for each
    }));
}

} // namespace
