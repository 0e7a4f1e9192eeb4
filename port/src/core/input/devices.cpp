#include "core/input/devices.h"

#include "core/input/actions.h"
#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/release.h"
#include "core/input/taps.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_keyboard.h>

#include <algorithm>

namespace {

StickBytes readStick(SDL_Gamepad *pad, SDL_GamepadAxis x, SDL_GamepadAxis y, i32 deadzone)
{
    return stick_bytes(deadzone, SDL_GetGamepadAxis(pad, x), SDL_GetGamepadAxis(pad, y));
}

u32 getHeldButtons(i32 player, SDL_Gamepad *pad)
{
    const i32 *bound = PortInput_PadButtons(player);
    u32 held = 0;
    for (i32 i = 0; i < kButtonActionCount; i++)
        held |= u32{Gamepads_IsHeld(pad, bound[i])} << i;
    return held;
}

u32 getHeldKeys(i32 player)
{
    int count = 0;
    const bool *down = SDL_GetKeyboardState(&count);
    const i32 *keys = PortInput_Keys(player);
    u32 held = 0;
    for (i32 i = 0; i < kActionCount; i++) {
        const i32 key = keys[i];
        held |= u32{key > 0 && key < count && down[key] && !(gPortQvoTyping && Key_IsText(key))} << i;
    }
    return held;
}

// Held, or pressed since the last read. What that one showed as held and has gone down again since must first be seen
// released: its press waits for the next read.
u32 showPresses(u32 held, u32 *pressed, u32 *shown)
{
    const u32 again = *pressed & *shown;
    *shown = (held | *pressed) & ~again;
    *pressed = again;
    return *shown;
}

void moveSticks(u32 actions, DeviceInput *input)
{
    // In this order: of two opposite keys the later one wins.
    const struct {
        StickAction action;
        u8 *axis;
        u8 value;
    } sticks[] = {
        {kLeftStickUp, &input->left.y, 0},     {kLeftStickDown, &input->left.y, 255},
        {kLeftStickLeft, &input->left.x, 0},   {kLeftStickRight, &input->left.x, 255},
        {kRightStickUp, &input->right.y, 0},   {kRightStickDown, &input->right.y, 255},
        {kRightStickLeft, &input->right.x, 0}, {kRightStickRight, &input->right.x, 255},
    };
    for (const auto &stick : sticks) {
        if (actions >> stick.action & 1)
            *stick.axis = stick.value;
    }
}

} // namespace

DeviceInput Devices_Read(i32 player)
{
    static PressedActions sShown[2];
    DeviceInput input;
    PressedActions held = {};
    const bool gamepadsHeld = Release_GamepadsHeld();
    SDL_Gamepad *pad = Gamepads_Of(player);
    const bool gamepadPlays = pad && !gPortInputCapture && !gPortOverlayOpen && !gamepadsHeld;
    if (gamepadPlays) {
        held.gamepad = getHeldButtons(player, pad);
        const i32 *deadzone = PortInput_Deadzone(player);
        input.left = readStick(pad, SDL_GAMEPAD_AXIS_LEFTX, SDL_GAMEPAD_AXIS_LEFTY, deadzone[0]);
        input.right = readStick(pad, SDL_GAMEPAD_AXIS_RIGHTX, SDL_GAMEPAD_AXIS_RIGHTY, deadzone[1]);
    }

    // While the overlay only captures the controllers, the keyboard goes on playing.
    const bool keysHeld = Release_KeysHeld();
    const bool keyboardPlays = !gPortOverlayOpen && !gPortChatTyping && !keysHeld;
    if (keyboardPlays)
        held.keys = getHeldKeys(player);

    // After what is held: a press in between would otherwise be shown as held now and as new the next time.
    PressedActions pressed = Taps_Take(player);
    if (!gamepadPlays)
        pressed.gamepad = 0;
    if (!keyboardPlays)
        pressed.keys = 0;
    const u32 keys = showPresses(held.keys, &pressed.keys, &sShown[player].keys);
    const u32 actions = keys | showPresses(held.gamepad, &pressed.gamepad, &sShown[player].gamepad);
    Taps_Return(player, pressed);
    for (i32 i = 0; i < kButtonActionCount; i++) {
        if (actions >> i & 1)
            input.buttons |= kActions[i].button;
    }
    moveSticks(keys, &input);
    return input;
}

bool Devices_CanPlay(i32 player)
{
    const i32 *keys = PortInput_Keys(player);
    const bool hasKeys = std::any_of(keys, keys + kActionCount, [](i32 key) { return key > 0; });
    return Gamepads_Of(player) || (hasKeys && !Gamepads_HasLost(player));
}
