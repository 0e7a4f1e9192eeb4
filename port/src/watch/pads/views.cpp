/*
 * Reads the controllers for two users: the overlay, which shows every stage of a stick's value,
 * and the spectators' free camera. The camera starts from the keyboard and adds the pad of port 0,
 * whose sticks and triggers it takes from the same view that the overlay gets. Pads are read under
 * SDL's joystick lock.
 */
#include "watch/pads/views.h"

#include "core/environment.h"
#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "core/input/release.h"
#include "core/input/sticks.h"
#include "gs/window/video.h"

#include <SDL3/SDL.h>

#include <algorithm>

namespace {

struct StickOfPad {
    float x, y;
    StickBytes bytes;
    GameStick game;
};

// The floats come straight from SDL's axes, without the deadzone. The bytes have it applied, and
// the game's values are worked out from those bytes.
StickOfPad readStick(SDL_Gamepad *pad, SDL_GamepadAxis axisX, SDL_GamepadAxis axisY, i32 deadzone)
{
    const i32 x = SDL_GetGamepadAxis(pad, axisX), y = SDL_GetGamepadAxis(pad, axisY);
    const StickBytes bytes = stick_bytes(deadzone, x, y);
    return {Stick_AxisValue(x), Stick_AxisValue(y), bytes, game_stick(bytes)};
}

// The caller holds the joystick lock and passes a pad that is not null.
void viewPad(i32 port, SDL_Gamepad *pad, PortStickView *out)
{
    const i32 *deadzone = PortInput_Deadzone(port);
    const StickOfPad sticks[] = {
        readStick(pad, SDL_GAMEPAD_AXIS_LEFTX, SDL_GAMEPAD_AXIS_LEFTY, deadzone[0]),
        readStick(pad, SDL_GAMEPAD_AXIS_RIGHTX, SDL_GAMEPAD_AXIS_RIGHTY, deadzone[1]),
    };
    out->present = 1;
    out->canRumble = SDL_GetBooleanProperty(SDL_GetGamepadProperties(pad), SDL_PROP_GAMEPAD_CAP_RUMBLE_BOOLEAN, false);
    // The pairs lie one after the other: i = 1 fills elements 2 and 3 with the right stick.
    for (i32 i = 0; i < 2; i++) {
        const StickOfPad &stick = sticks[i];
        out->raw[i * 2] = stick.x;
        out->raw[i * 2 + 1] = stick.y;
        out->bytes[i * 2] = stick.bytes.x;
        out->bytes[i * 2 + 1] = stick.bytes.y;
        out->game[i * 2] = stick.game.x;
        out->game[i * 2 + 1] = stick.game.y;
        out->direction[i] = stick.game.direction;
        const i32 trigger =
            SDL_GetGamepadAxis(pad, i == 0 ? SDL_GAMEPAD_AXIS_LEFT_TRIGGER : SDL_GAMEPAD_AXIS_RIGHT_TRIGGER);
        out->trigger[i] = Stick_AxisValue(trigger);
        // Compares SDL's own number, not the scaled one stored above.
        out->triggerPressed[i] = trigger > kTriggerPressed;
    }
}

bool windowHasFocus()
{
    SDL_Window *window = GsDraw_Window();
    return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS);
}

} // namespace

void PortInput_StickView(i32 port, PortStickView *out)
{
    *out = {};
    // A byte of 0 would be a stick pushed fully left or up, so a port without a pad shows the
    // middle instead.
    std::ranges::fill(out->bytes, StickBytes::kCentre);
    // Keeps the pad from being closed by another thread between finding it and reading it.
    SDL_LockJoysticks();
    if (SDL_Gamepad *pad = Gamepads_Of(port))
        viewPad(port, pad, out);
    SDL_UnlockJoysticks();
}

void PortInput_Spectator(float *out)
{
    enum { kSideways, kForward, kUp, kTurn, kTilt, kZoom, kFast, kValues };
    // Done before any return, so the caller gets a camera at rest whenever input belongs to
    // something else.
    std::fill_n(out, kValues, 0.0F);
    if (Port_GetEnv("KLX_RENDER_TEST") || gPortOverlayOpen || gPortInputCapture || gPortChatTyping || gPortQvoTyping ||
        Release_KeysWait() || !windowHasFocus())
        return;

    const bool *down = SDL_GetKeyboardState(nullptr);
    const auto either = [&](SDL_Scancode a, SDL_Scancode b) { return down[a] || down[b]; };
    // Opposite keys held together cancel out to 0.
    const auto axis = [](bool more, bool less) { return static_cast<float>(more - less); };
    out[kSideways] = axis(down[SDL_SCANCODE_D], down[SDL_SCANCODE_A]);
    out[kForward] = axis(down[SDL_SCANCODE_W], down[SDL_SCANCODE_S]);
    out[kUp] = axis(down[SDL_SCANCODE_E], down[SDL_SCANCODE_Q]);
    out[kTurn] = axis(down[SDL_SCANCODE_RIGHT], down[SDL_SCANCODE_LEFT]);
    out[kTilt] = axis(down[SDL_SCANCODE_UP], down[SDL_SCANCODE_DOWN]);
    out[kZoom] =
        axis(either(SDL_SCANCODE_EQUALS, SDL_SCANCODE_KP_PLUS), either(SDL_SCANCODE_MINUS, SDL_SCANCODE_KP_MINUS));
    out[kFast] = either(SDL_SCANCODE_LSHIFT, SDL_SCANCODE_RSHIFT);

    PortStickView sticks;
    PortInput_StickView(0, &sticks);
    // The keys' values are already in place and stay valid without a pad.
    if (!sticks.present || Release_GamepadsWait())
        return;
    SDL_LockJoysticks();
    // Looked up again, because the pad may have gone since PortInput_StickView released the lock.
    if (SDL_Gamepad *pad = Gamepads_Of(0)) {
        const auto button = [&](SDL_GamepadButton which) { return SDL_GetGamepadButton(pad, which); };
        // Added to the keys without a limit: E and the right shoulder together give 2.
        out[kUp] += axis(button(SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER), button(SDL_GAMEPAD_BUTTON_LEFT_SHOULDER));
        if (button(SDL_GAMEPAD_BUTTON_LEFT_STICK))
            out[kFast] = 1;
    }
    SDL_UnlockJoysticks();
    // The stick's Y grows downwards, hence the minus signs: with W held and the stick half up,
    // forward is 1 + 0.5. Pulling both triggers equally leaves the zoom alone.
    out[kSideways] += sticks.game[0];
    out[kForward] -= sticks.game[1];
    out[kTurn] += sticks.game[2];
    out[kTilt] -= sticks.game[3];
    out[kZoom] += sticks.trigger[1] - sticks.trigger[0];
}
