#include "core/input/devices.h"

#include "core/input/actions.h"
#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/release.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_keyboard.h>

namespace {

StickBytes readStick(SDL_Gamepad *pad, SDL_GamepadAxis x, SDL_GamepadAxis y, i32 deadzone)
{
    return stick_bytes(deadzone, SDL_GetGamepadAxis(pad, x), SDL_GetGamepadAxis(pad, y));
}

void readGamepad(i32 player, SDL_Gamepad *pad, DeviceInput *input)
{
    const i32 *bound = PortInput_PadButtons(player);
    for (i32 i = 0; i < kButtonActionCount; i++) {
        if (Gamepads_IsHeld(pad, bound[i]))
            input->buttons |= kActions[i].button;
    }
    const i32 *deadzone = PortInput_Deadzone(player);
    input->left = readStick(pad, SDL_GAMEPAD_AXIS_LEFTX, SDL_GAMEPAD_AXIS_LEFTY, deadzone[0]);
    input->right = readStick(pad, SDL_GAMEPAD_AXIS_RIGHTX, SDL_GAMEPAD_AXIS_RIGHTY, deadzone[1]);
}

void readKeyboard(i32 player, DeviceInput *input)
{
    int count = 0;
    const bool *down = SDL_GetKeyboardState(&count);
    const i32 *keys = PortInput_Keys(player);
    const auto isDown = [&](i32 action) {
        const i32 key = keys[action];
        return key > 0 && key < count && down[key] && !(gPortQvoTyping && Key_IsText(key));
    };
    for (i32 i = 0; i < kButtonActionCount; i++) {
        if (isDown(i))
            input->buttons |= kActions[i].button;
    }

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
        if (isDown(stick.action))
            *stick.axis = stick.value;
    }
}

} // namespace

DeviceInput Devices_Read(i32 player)
{
    DeviceInput input;
    const bool gamepadsHeld = Release_GamepadsHeld();
    SDL_Gamepad *pad = Gamepads_Of(player);
    if (pad && !gPortInputCapture && !gPortOverlayOpen && !gamepadsHeld)
        readGamepad(player, pad, &input);

    // While the overlay only captures the controllers, the keyboard goes on playing.
    const bool typing = gPortOverlayOpen || gPortChatTyping;
    const bool keysHeld = Release_KeysHeld();
    if (!typing && !keysHeld)
        readKeyboard(player, &input);
    const u32 quick = QuickPress_Take(player);
    if (!typing && !keysHeld)
        input.buttons |= quick;
    return input;
}
