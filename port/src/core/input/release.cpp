/*
 * Tells whether buttons and keys held since the overlay had the input are still down. A request
 * sets a flag; the Held functions look at the devices and clear the flag at the first read that
 * finds nothing down, while the Wait functions only report it. Without calls to the Held functions
 * a wait would not end.
 */
#include "core/input/release.h"

#include "core/input/actions.h"
#include "core/input/gamepads.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_keyboard.h>

#include <algorithm>
#include <atomic>

namespace {

enum ReleasePhase { kNoPhase, kOverlayButtons, kEveryButton };

// Written by the window's thread, and by the game's as the buttons are let go.
std::atomic<i32> sSwallow;
std::atomic<i32> sKeySwallow;

bool anyBoundKeyIsDown()
{
    int count = 0;
    const bool *down = SDL_GetKeyboardState(&count);
    for (i32 player = 0; player < 2; player++) {
        const i32 *keys = PortInput_Keys(player);
        // 0 stands for no key, and a number past the end of SDL's array must not index it.
        if (std::any_of(keys, keys + kActionCount, [&](i32 key) { return key > 0 && key < count && down[key]; }))
            return true;
    }
    return false;
}

} // namespace

void Release_AwaitOverlayButtons()
{
    sSwallow = kOverlayButtons;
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
    // The narrow phase looks only at buttons that can open the overlay, so others held meanwhile
    // don't prolong it.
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
