#include "core/input/hotkeys.h"

#include "core/input/actions.h"
#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/release.h"

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_keyboard.h>

#include <algorithm>
#include <atomic>
#include <utility>

namespace {

enum ReleasePhase { kNoPhase, kOverlayButtons, kEveryButton };

// Written by the window's thread, and by the game's as the buttons are let go.
std::atomic<i32> sSwallow;
std::atomic<i32> sKeySwallow;

// START and BACK have opened the overlay and neither was released since.
bool sComboLatch;

i32 gamepadPress(const SDL_GamepadButtonEvent &event)
{
    const i32 button = event.button;
    if (*PortInput_OverlayPad() >= 0 && button == *PortInput_OverlayPad()) {
        sSwallow = kOverlayButtons;
        return 1;
    }
    SDL_Gamepad *pad = SDL_GetGamepadFromID(event.which);
    const bool ofCombo = button == SDL_GAMEPAD_BUTTON_START || button == SDL_GAMEPAD_BUTTON_BACK;
    if (!ofCombo || !SDL_GetGamepadButton(pad, SDL_GAMEPAD_BUTTON_START) ||
        !SDL_GetGamepadButton(pad, SDL_GAMEPAD_BUTTON_BACK))
        return 0;
    sSwallow = kOverlayButtons;
    return !std::exchange(sComboLatch, true);
}

bool anyBoundKeyIsDown()
{
    int count = 0;
    const bool *down = SDL_GetKeyboardState(&count);
    for (i32 player = 0; player < 2; player++) {
        const i32 *keys = PortInput_Keys(player);
        if (std::any_of(keys, keys + kActionCount, [&](i32 key) { return key > 0 && key < count && down[key]; }))
            return true;
    }
    return false;
}

} // namespace

i32 PortInput_Hotkey(const SDL_Event *event)
{
    if (event->type == SDL_EVENT_GAMEPAD_BUTTON_UP &&
        (event->gbutton.button == SDL_GAMEPAD_BUTTON_START || event->gbutton.button == SDL_GAMEPAD_BUTTON_BACK))
        sComboLatch = false;
    if (gPortInputCapture)
        return 0;

    if (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat)
        return *PortInput_OverlayKey() > 0 && static_cast<i32>(event->key.scancode) == *PortInput_OverlayKey();
    if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN)
        return gamepadPress(event->gbutton);
    return 0;
}

void PortInput_Swallow()
{
    sSwallow = kEveryButton;
}

void PortInput_SwallowKeys()
{
    sKeySwallow = 1;
}

bool Release_GamepadsHeld()
{
    const i32 phase = sSwallow;
    if (phase == kNoPhase)
        return false;
    const i32 overlayPad = *PortInput_OverlayPad();
    const bool held = phase == kEveryButton
                          ? Gamepads_AnyHoldsSomething()
                          : Gamepads_AnyHolds(SDL_GAMEPAD_BUTTON_START) || Gamepads_AnyHolds(SDL_GAMEPAD_BUTTON_BACK) ||
                                Gamepads_AnyHolds(overlayPad);
    if (!held)
        sSwallow = kNoPhase;
    return held;
}

bool Release_KeysHeld()
{
    if (sKeySwallow && !anyBoundKeyIsDown())
        sKeySwallow = 0;
    return sKeySwallow;
}

bool Release_GamepadsWait()
{
    return sSwallow != kNoPhase;
}

bool Release_KeysWait()
{
    return sKeySwallow;
}

bool Key_IsText(i32 scancode)
{
    const bool typed = scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_SLASH && scancode != SDL_SCANCODE_TAB;
    return typed || (scancode >= SDL_SCANCODE_KP_DIVIDE && scancode <= SDL_SCANCODE_KP_PERIOD);
}
