/*
 * Collects presses as SDL reports them, so that one which begins and ends between two reads isn't
 * lost. An event watch finds the players and actions that a key, button or trigger stands for and
 * sets their bits. Taps_Take fetches and clears these, and Taps_Return puts some back. Presses
 * made while the overlay is open or a release is awaited are dropped.
 */
#include "core/input/taps.h"

#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "core/input/release.h"

#include <SDL3/SDL.h>

#include <atomic>
#include <utility>

namespace {

// The watch may run on another thread than the reads, so the bits are atomic; triggers is touched
// by the watch alone.
struct PlayerTaps {
    std::atomic<u32> keys, gamepad;
    bool triggers[2]; // pressed
};
PlayerTaps sTaps[2];

// One binding may serve several actions, so all matches are collected: entries 4 and 6 give 0x50.
u32 findActions(const i32 *bindings, i32 count, i32 binding)
{
    u32 actions = 0;
    for (i32 i = 0; i < count; i++)
        actions |= u32{bindings[i] == binding} << i;
    return actions;
}

void noteKey(i32 scancode)
{
    // A key that the system doesn't know has no number, as has an action without a key.
    if (scancode == SDL_SCANCODE_UNKNOWN || gPortOverlayOpen || gPortChatTyping || Release_KeysWait() ||
        (gPortQvoTyping && Key_IsText(scancode)))
        return;
    for (i32 player = 0; player < 2; player++)
        sTaps[player].keys |= findActions(PortInput_Keys(player), kActionCount, scancode);
}

template <class Note>
void eachPlayerOf(SDL_JoystickID id, const Note &note)
{
    // The lock keeps the gamepad from being closed between the lookup and the question for its ID.
    // Both players match when they share one.
    SDL_LockJoysticks();
    for (i32 player = 0; player < 2; player++) {
        SDL_Gamepad *pad = Gamepads_Of(player);
        if (pad && SDL_GetGamepadID(pad) == id)
            note(player);
    }
    SDL_UnlockJoysticks();
}

void noteGamepad(i32 player, i32 binding)
{
    if (!gPortOverlayOpen && !gPortInputCapture && !Release_GamepadsWait())
        sTaps[player].gamepad |= findActions(PortInput_PadButtons(player), kButtonActionCount, binding);
}

void noteAxis(const SDL_GamepadAxisEvent &event)
{
    if (event.axis != SDL_GAMEPAD_AXIS_LEFT_TRIGGER && event.axis != SDL_GAMEPAD_AXIS_RIGHT_TRIGGER)
        return;
    const i32 side = event.axis == SDL_GAMEPAD_AXIS_RIGHT_TRIGGER;
    const bool isPressed = event.value > kTriggerPressed;
    eachPlayerOf(event.which, [=](i32 player) {
        // A trigger sends many values during one pull; only the step from released to pressed
        // counts. The state is updated even if noteGamepad drops the press, so a trigger still
        // held when the overlay closes isn't taken for a new one.
        if (!std::exchange(sTaps[player].triggers[side], isPressed) && isPressed)
            noteGamepad(player, side ? kBindRightTrigger : kBindLeftTrigger);
    });
}

// Called as the state of the devices changes. The window's queue tells of it later, perhaps after the next read, which
// would then take a press that it has seen for a new one.
bool watch(void *, SDL_Event *event)
{
    if (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat) {
        noteKey(event->key.scancode);
    } else if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN) {
        Gamepads_NotePress(event->gbutton.which);
        eachPlayerOf(event->gbutton.which, [=](i32 player) { noteGamepad(player, event->gbutton.button); });
    } else if (event->type == SDL_EVENT_GAMEPAD_AXIS_MOTION) {
        noteAxis(event->gaxis);
    }
    return true;
}

} // namespace

PressedActions Taps_Take(i32 player)
{
    [[maybe_unused]] static const bool isWatching = SDL_AddEventWatch(watch, nullptr);
    // exchange reads and clears in one step, so a press that arrives meanwhile stays for the next
    // read.
    return {sTaps[player].keys.exchange(0), sTaps[player].gamepad.exchange(0)};
}

void Taps_Return(i32 player, PressedActions presses)
{
    // Merged with or, as new presses may have come in since the take.
    sTaps[player].keys |= presses.keys;
    sTaps[player].gamepad |= presses.gamepad;
}
