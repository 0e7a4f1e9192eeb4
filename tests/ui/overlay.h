// The overlay over the OpenGL renderer, driven through the window's events.
#pragma once

#include "gs/backends/backend.h"
#include "gs/backends/window_events.h"
#include "gs/window/video.h"
#include "tests/gs/screen.h"
#include "ui/overlay/state.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <imgui_internal.h>
#include <string>

// Opens the screen and the OpenGL backend anew for each test. key() and click() only queue an SDL
// event, which takes effect at the next frame(), while press(), button() and trigger() draw as
// well. use() and useItem() go round the events and activate an item by its ID, so its tab must
// have been shown before.
class Overlay : public testing::Test {
protected:
    Overlay()
    {
        TestScreen_Open();
        EXPECT_TRUE(sGlBackend.init());
        EXPECT_TRUE(gUi.isReady);
    }

    // Events are handed out before drawing, so what was queued since the last frame already counts
    // in this one.
    static void frame()
    {
        GsBackend_WindowEvents(false);
        Ui_DrawGL();
    }

    static void key(SDL_Scancode key, bool isDown, bool isRepeat = false)
    {
        SDL_Event event{};
        event.type = isDown ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
        // SDL's window IDs start at 1. Left at 0, the event would belong to no window.
        event.key.windowID = SDL_GetWindowID(GsDraw_Window());
        event.key.scancode = key;
        event.key.key = SDL_GetKeyFromScancode(key, SDL_KMOD_NONE, false);
        event.key.down = isDown;
        event.key.repeat = isRepeat;
        SDL_PushEvent(&event);
    }

    // Press and release fall into separate frames, so the key is seen held for one picture.
    static void press(SDL_Scancode code)
    {
        key(code, true);
        frame();
        key(code, false);
        frame();
    }

    static void click(bool isDown, ImVec2 place)
    {
        SDL_Event event{};
        event.type = isDown ? SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EVENT_MOUSE_BUTTON_UP;
        event.button.windowID = SDL_GetWindowID(GsDraw_Window());
        event.button.button = SDL_BUTTON_LEFT;
        event.button.down = isDown;
        event.button.x = place.x;
        event.button.y = place.y;
        SDL_PushEvent(&event);
    }

    // Sends the press alone, without a release. The device ID stays 0, so the event belongs to no
    // attached gamepad.
    static void button(SDL_GamepadButton button)
    {
        SDL_Event event{};
        event.type = SDL_EVENT_GAMEPAD_BUTTON_DOWN;
        event.gbutton.button = static_cast<u8>(button);
        event.gbutton.down = true;
        SDL_PushEvent(&event);
        frame();
    }

    // A gamepad with a state, which events alone do not have.
    static SDL_Joystick *attachPad()
    {
        EXPECT_TRUE(SDL_InitSubSystem(SDL_INIT_GAMEPAD));
        SDL_VirtualJoystickDesc description;
        // Clears the description and stores its size, by which SDL tells the version of the
        // struct.
        SDL_INIT_INTERFACE(&description);
        description.type = SDL_JOYSTICK_TYPE_GAMEPAD;
        // With one button for each of SDL's gamepad buttons, tests can set them by their
        // SDL_GAMEPAD_BUTTON numbers.
        description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
        SDL_Gamepad *pad = SDL_OpenGamepad(SDL_AttachVirtualJoystick(&description));
        EXPECT_TRUE(pad);
        return SDL_GetGamepadJoystick(pad);
    }

    static void trigger(SDL_GamepadAxis axis)
    {
        SDL_Event event{};
        event.type = SDL_EVENT_GAMEPAD_AXIS_MOTION;
        event.gaxis.axis = static_cast<u8>(axis);
        // An axis goes up to 32767, so this is a trigger pulled nearly all the way.
        event.gaxis.value = 30000;
        SDL_PushEvent(&event);
        frame();
    }

    static void showTab(i32 tab)
    {
        set_open(true);
        // Dear ImGui applies a change of tab a frame after it is asked for, so the wish is
        // repeated over several frames. The last frame follows without a new one.
        for (i32 i = 0; i < 4; i++) {
            gUi.forcedTab = tab;
            frame();
        }
        frame();
    }

    static void use(const std::string &label, ImGuiID place)
    {
        // The hash starts over from place at "###", so the ID doesn't depend on the shown,
        // translated text. The activation waits for the next frame, hence the frames after it.
        ImGui::ActivateItemByID(ImHashStr(("###" + label).c_str(), 0, place));
        frame();
        frame();
    }

    // As with the keyboard: a check box, or a choice and its entry.
    static void useItem(const std::string &label, const std::string &entry = "")
    {
        // The ID of the selected tab is the seed for the items that lie directly on its page.
        use(label, GImGui->TabBars.GetByIndex(0)->SelectedTabId);
        // Dear ImGui gives this name to the window of an outermost combo list. It exists once the
        // use() above has opened the list.
        if (!entry.empty())
            use(entry, ImGui::FindWindowByName("##Combo_00")->ID);
    }
};
