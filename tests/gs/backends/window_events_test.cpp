/*
 * Pushes synthetic SDL events onto SDL's queue, lets GsBackend_WindowEvents drain it, and checks
 * what F9 and a closed window do. The F9 test compares the live gsInterp with the stored setting,
 * since both must change together.
 */
#include "gs/backends/window_events.h"

#include "core/game_thread.h"
#include "core/settings.h"
#include "gs/interpolation/pacing.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

class WindowEvents : public testing::Test {
protected:
    WindowEvents()
    {
        // Has to come before SDL_Init, which picks the video driver; the dummy one needs no
        // display.
        setenv("SDL_VIDEO_DRIVER", "dummy", 1);
        SDL_Init(SDL_INIT_VIDEO);
    }

    void press(SDL_Keycode key, bool repeat = false)
    {
        SDL_Event event{};
        event.type = SDL_EVENT_KEY_DOWN;
        event.key.key = key;
        event.key.repeat = repeat;
        SDL_PushEvent(&event);
        GsBackend_WindowEvents(false);
    }
};

TEST_F(WindowEvents, F9BringsBackTheSmoothMotionThatWasThere)
{
    gsInterp = 3;
    press(SDLK_F9);
    EXPECT_EQ(gsInterp, 0);
    EXPECT_EQ(Port_Setting("interp", -1), 0);
    // A repeat that toggled would already bring back 3 here.
    press(SDLK_F9, true);
    EXPECT_EQ(gsInterp, 0);
    press(SDLK_F9);
    EXPECT_EQ(gsInterp, 3);
    EXPECT_EQ(Port_Setting("interp", -1), 3);
}

// The game thread does it, so that nothing is put away beneath it.
TEST_F(WindowEvents, ClosingTheWindowEndsTheGame)
{
    SDL_Event event{};
    event.type = SDL_EVENT_QUIT;
    SDL_PushEvent(&event);
    // The block runs in a child process, and its text shows that GsBackend_WindowEvents itself
    // returned.
    EXPECT_EXIT(
        {
            GsBackend_WindowEvents(false);
            std::fputs("still here", stderr);
            GameThread_Work();
        },
        testing::ExitedWithCode(0), "still here");
}

} // namespace
