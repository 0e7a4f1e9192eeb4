/*
 * Creates real windows through SDL and checks their size and place against the aspect, the
 * display, saved settings and environment variables. The LargeScreen tests open a test screen
 * first, while the Window tests use SDL's dummy driver. Aspect, settings and variables belong to
 * the process and have to be set before the window is created or reshaped.
 */
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/window/video.h"
#include "gs/window/window.h"
#include "tests/gs/screen.h"

#include <SDL3/SDL_video.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <utility>

namespace {

std::pair<i32, i32> size()
{
    // SDL may carry out a change of size later; without waiting, the old size could be read.
    SDL_SyncWindow(GsDraw_Window());
    std::pair<i32, i32> size;
    SDL_GetWindowSize(GsDraw_Window(), &size.first, &size.second);
    return size;
}

// On a display of 1024 x 768 that exists in memory only.
class Window : public testing::Test {
protected:
    // SDL picks its driver when video starts, so this has to come before the first window.
    Window() { setenv("SDL_VIDEO_DRIVER", "dummy", 1); }
};

TEST(LargeScreen, TheWindowHasTheShapeOfThePicture)
{
    TestScreen_Open();
    Port_SetAspectMilli(1778);
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    // The height stays at 896: times 1.778 that is 1593.1, and times 1.333 it is 1194.4.
    EXPECT_EQ(size(), std::pair(1593, 896));
    Port_SetAspectMilli(1333);
    GsDraw_WindowShape();
    EXPECT_EQ(size(), std::pair(1194, 896));
    GsDraw_WindowDestroy();
    EXPECT_EQ(GsDraw_Window(), nullptr);
}

TEST(LargeScreen, AWiderWindowStaysOnTheScreen)
{
    TestScreen_Open();
    Port_SetAspectMilli(1333);
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    SDL_Rect usable;
    ASSERT_TRUE(SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &usable));
    // At the right edge, any growth in width would leave the screen unless the window also moves
    // left.
    SDL_SetWindowPosition(GsDraw_Window(), usable.x + usable.w - size().first, usable.y);
    for (const i32 aspect : {1778, 2389}) {
        Port_SetAspectMilli(aspect);
        GsDraw_WindowShape();
        const i32 width = size().first;
        int x = 0;
        SDL_GetWindowPosition(GsDraw_Window(), &x, nullptr);
        EXPECT_GE(x, usable.x) << aspect;
        EXPECT_LE(x + width, usable.x + usable.w) << aspect;
    }
}

TEST_F(Window, FitsOnASmallScreen)
{
    constexpr struct {
        // The width is the limit: 1024 / 1.778 is 575.9, cut to 575, and 575 * 1.778 is 1022.4,
        // rounded to 1022. For 2390 the height is 428 and the width 1022.9, so 1023.
        i32 aspect;
        std::pair<i32, i32> size;
    } kCases[] = {{1333, {1024, 768}}, {1778, {1022, 575}}, {2390, {1023, 428}}};
    for (const auto &c : kCases) {
        Port_SetAspectMilli(c.aspect);
        ASSERT_TRUE(GsDraw_WindowCreate(0));
        EXPECT_EQ(size(), c.size) << c.aspect;
        GsDraw_WindowDestroy();
    }
}

TEST_F(Window, HasTheSizeThatWasAskedForOnASmallScreenToo)
{
    setenv("KLW_WINDOW", "1600x1200", 1);
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    // A size that was asked for isn't cut down to the display's 1024 x 768.
    EXPECT_EQ(size(), std::pair(1600, 1200));
}

TEST_F(Window, TakesAShapeThatWasChosenInFullscreen)
{
    Port_SetAspectMilli(1333);
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    GsDraw_FullscreenSet(1);
    Port_SetAspectMilli(1778);
    // In fullscreen the new shape can't show yet; it has to be kept until the window comes back.
    GsDraw_WindowShape();
    GsDraw_FullscreenSet(0);
    EXPECT_EQ(size(), std::pair(1022, 575));
}

TEST_F(Window, TakesAPartOfItsDisplay)
{
    Port_SettingSave("window_percent", 50);
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    SDL_Rect usable;
    SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &usable);
    EXPECT_EQ(size().second, usable.h / 2);

    PortVideo video;
    GsGpu_GetSettings(&video);
    video.windowPercent = 75;
    // The open window changes at once, and the new percentage is saved for the next one.
    GsGpu_SetSettings(&video);
    EXPECT_EQ(size().second, usable.h * 3 / 4);
    EXPECT_EQ(Port_Setting("window_percent", 0), 75);
}

TEST_F(Window, AMissingDisplayIsTold)
{
    setenv("KLW_DISPLAY", "9", 1);
    setenv("KLW_WINDOW", "640x480", 1);
    // The message comes while the window is created, so capturing has to start before.
    testing::internal::CaptureStderr();
    ASSERT_TRUE(GsDraw_WindowCreate(0));
    EXPECT_NE(testing::internal::GetCapturedStderr().find("KLW_DISPLAY=9: there are 1 displays"), std::string::npos);
    EXPECT_EQ(size(), std::pair(640, 480));
}

} // namespace
