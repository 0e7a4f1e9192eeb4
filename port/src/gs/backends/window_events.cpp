/*
 * Drains the window's event queue and offers each event first to the accessibility layer, then to
 * the hotkeys, then to the overlay. Only a fresh key press that none of them took reaches
 * handleKey, which can change and save the smooth motion setting. PortInput_Pump gathers input
 * without handling it, so the events wait in the queue for the next drain.
 */
#include "gs/backends/window_events.h"

#include "core/input/hotkeys.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "gs/interpolation/pacing.h"
#include "gs/thread/render_thread.h"
#include "gs/window/video.h"
#include "ui/accessibility.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdio>

namespace {

void switchSmoothMotion(bool tell)
{
    // Holds the last mode that was on: from 3, F9 gives 0, and the next F9 gives 3 again. With
    // motion off from the start, the first press gives 1.
    static i32 sRemembered = 1;
    if (gsInterp < 1) {
        gsInterp = sRemembered;
    } else {
        sRemembered = gsInterp;
        gsInterp = 0;
    }
    Port_SettingSave("interp", gsInterp);
    Port_SettingsWrite();

    static constexpr const char *kNames[] = {"off", "60", "120", "240", "unlimited"};
    if (tell)
        std::fprintf(stderr, "klw: smooth motion %s\n", kNames[std::clamp<i32>(gsInterp, 0, 4)]);
}

void handleKey(SDL_Keycode key, bool tellSmoothMotion)
{
    switch (key) {
    case SDLK_ESCAPE:
        if (!Ui_QuitAsk())
            Port_AskExit(0);
        break;
    case SDLK_F9:
        switchSmoothMotion(tellSmoothMotion);
        break;
    case SDLK_F11:
        GsDraw_FullscreenToggle();
        break;
    }
}

} // namespace

void GsBackend_WindowEvents(bool tellSmoothMotion)
{
    for (SDL_Event event; SDL_PollEvent(&event);) {
        PortA11y_Event(&event);
        if (PortInput_Hotkey(&event)) {
            Ui_Toggle();
            continue;
        }
        if (!Ui_Event(&event) && event.type == SDL_EVENT_KEY_DOWN && !event.key.repeat)
            handleKey(event.key.key, tellSmoothMotion);
        // Tested apart from Ui_Event's answer, so the overlay cannot swallow the closing of the
        // window.
        if (event.type == SDL_EVENT_QUIT)
            Port_AskExit(0);
    }
}

void PortInput_Fresh()
{
    if (!Gs_RenderThreaded() || Gs_OnRenderThread())
        PortInput_Pump();
}

void PortInput_Pump()
{
    SDL_PumpEvents();
}
