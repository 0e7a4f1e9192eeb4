#include "gs/thread/render_thread.h"

#include "core/settings.h"
#include "gs/chain.h"
#include "gs/gif.h"
#include "gs/registers.h"
#include "gs/thread/race_check.h"
#include "gs/window/video.h"
#include "tests/gs/screen.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// A list that sets TEXA, in two blocks.
struct List {
    alignas(16) u64 words[12] = {
        0x10000001,
        0x5000000200000000, // one quadword follows; DIRECT of two
        0x1000000000008001,
        kGsAd,
        0x70000001,
        0, // the last block
        0,
        kGsTexa,
    };

    explicit List(u64 value) { words[6] = value; }
    u32 address() const { return static_cast<u32>(reinterpret_cast<std::uintptr_t>(words)); }
};

class RenderThread : public testing::Test {
protected:
    RenderThread()
    {
        TestScreen_Open();
        setenv("KLW_GS_THREAD", "1", 1);
        setenv("KLW_GPU_API", "vulkan", 1);
        setenv("KLW_PIPELINES", "/dev/null", 1);
        setenv("KLW_SCALE", "0.5", 1);
        EXPECT_EQ(gs_on(), 1);
        EXPECT_TRUE(Gs_RenderThreaded());
        EXPECT_FALSE(Gs_OnRenderThread());
    }
};

// It would run on unseen, and as fast as it can.
TEST(Renderer, TheGameEndsWithoutOne)
{
    setenv("KLW_GPU_API", "none", 1);
    setenv("KLX_RENDER_TEST", "1", 1); // no message box, which would wait
    for (const char *thread : {"0", "1"}) {
        setenv("KLW_GS_THREAD", thread, 1);
        EXPECT_EXIT(gs_on(), testing::ExitedWithCode(1), "klw: No renderer could be started") << thread;
    }
}

// Where the game couldn't read the picture.
TEST(Renderer, OpenGlNeverRunsOnTheRenderThread)
{
    TestScreen_Open();
    setenv("KLW_GS_THREAD", "1", 1);
    setenv("KLW_PIPELINES", "/dev/null", 1);
    constexpr i32 kDirect3D12 = 2; // which can't start here; what comes next depends on the machine
    Port_SettingSave("gpu_api", kDirect3D12);
    ASSERT_EQ(gs_on(), 1);
    EXPECT_NE(Gs_RenderThreaded(), GsGpu_BackendIsGl());
}

// Without a graphics card OpenGL comes first, unless the player has chosen another one.
TEST(Renderer, TheChosenOneIsTriedFirst)
{
    constexpr i32 kVulkan = 0, kOpenGl = 1;
    Port_SettingSave("gpu_api", kVulkan);
    EXPECT_FALSE(GsGpu_NeedsGameThread());
    Port_SettingSave("gpu_api", kOpenGl);
    EXPECT_TRUE(GsGpu_NeedsGameThread());
}

TEST(Renderer, AChosenOneThatIsGoneGivesWayToOpenGl)
{
    constexpr i32 kVulkan = 0;
    TestScreen_Open();
    setenv("VK_DRIVER_FILES", "/dev/null", 1);
    setenv("KLW_PIPELINES", "/dev/null", 1);
    Port_SettingSave("gpu_api", kVulkan);
    ASSERT_EQ(gs_on(), 1);
    EXPECT_TRUE(GsGpu_BackendIsGl());
}

TEST_F(RenderThread, DrawsTheListAsItWasHandedOver)
{
    for (u64 i = 1; i <= 50; i++) {
        List list(i);
        Gs_RenderList(list.address(), 1);
        list.words[6] = 0xBAD; // the game goes on with its buffer
        Gs_RenderListWait();
        EXPECT_EQ(gGs.texa, i);
        EXPECT_EQ(Gs_SyncPath(0), 0);
        EXPECT_EQ(Gs_SyncPath(1), 0);
    }
    EXPECT_EQ(gGsFrame, 50u);
}

TEST_F(RenderThread, RegisterWritesAndTransfersComeAfterTheList)
{
    const List list(1);
    Gs_RenderList(list.address(), 1);
    Gs_RegWrite(kGsTexa, 2);
    EXPECT_EQ(gGs.texa, 2u);
    alignas(16) const u64 packet[] = {0x1000000000008001, kGsAd, 3, kGsTexa};
    Port_GsGifChannel(static_cast<u32>(reinterpret_cast<std::uintptr_t>(packet)), 2, 0);
    EXPECT_EQ(gGs.texa, 3u);
}

TEST(RaceCheck, TellsWhichBlockChangedWhileItWasDrawn)
{
    setenv("KLW_GS_RACE", "1", 1);
    testing::internal::CaptureStderr();
    List list(1);
    RaceCheck_HandOver(list.address(), 1);
    RaceCheck_Drawn(list.address(), 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

    testing::internal::CaptureStderr();
    list.words[6] = 2;
    RaceCheck_Drawn(list.address(), 1);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("block 1 of 2 changed while drawn"), std::string::npos) << log;
}

} // namespace
