/*
 * Tells whether an SDL event opens the overlay: by its key, by one chosen gamepad button, or by
 * START and BACK held together. Gamepad presses that qualify also start the wait in release.cpp
 * for those buttons. A latch lets one hold of the pair open the overlay once.
 */
#include "core/input/hotkeys.h"

#include "core/input/actions.h"
#include "core/input/focus.h"
#include "core/input/release.h"

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_keyboard.h>

#include <utility>

namespace {

// START and BACK have opened the overlay and neither was released since.
bool sComboLatch;

i32 gamepadPress(const SDL_GamepadButtonEvent &event)
{
    const i32 button = event.button;
    if (*PortInput_OverlayPad() >= 0 && button == *PortInput_OverlayPad()) {
        Release_AwaitOverlayButtons();
        return 1;
    }
    SDL_Gamepad *pad = SDL_GetGamepadFromID(event.which);
    const bool ofCombo = button == SDL_GAMEPAD_BUTTON_START || button == SDL_GAMEPAD_BUTTON_BACK;
    if (!ofCombo || !SDL_GetGamepadButton(pad, SDL_GAMEPAD_BUTTON_START) ||
        !SDL_GetGamepadButton(pad, SDL_GAMEPAD_BUTTON_BACK))
        return 0;
    Release_AwaitOverlayButtons();
    // exchange returns the old latch: the press that completes the pair gives 1, a repeat gives 0.
    return !std::exchange(sComboLatch, true);
}

} // namespace

i32 PortInput_Hotkey(const SDL_Event *event)
{
    // Stands before the capture check, so that a release while the input is captured still clears
    // the latch.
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
