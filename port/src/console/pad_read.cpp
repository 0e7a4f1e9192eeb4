// Port_PadRead: the record of the player's own devices, with the aids and extras of this port.
#include "console/pads.h"

#include "core/environment.h"
#include "core/input/devices.h"
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "core/input/scripted.h"
#include "core/settings.h"
#include "gs/chain.h"
#include "gs/lag_log.h"
#include "gs/thread/render_thread.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"
#include "ui/mods.h"
#include "watch/pads/clash_aids.h"
#include "watch/pads/tag_target.h"

#include <SDL3/SDL.h>

#include <atomic>
#include <cstdio>
#include <utility>

namespace {

constexpr i32 kLastEmote = 27;

// When the newest button or key went down, in SDL's nanoseconds.
std::atomic<u64> sPressTime;

bool watchPresses(void *, SDL_Event *event)
{
    // Key repeats are left out, because a held key would otherwise keep renewing the time of its
    // press.
    if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN || (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat))
        sPressTime = event->common.timestamp;
    // SDL ignores what an event watch returns, so this filters nothing.
    return true;
}

// Notes how old a press is when the game first sees it.
void logLatency(i32 port, u32 buttons)
{
    // The static initialiser runs on the first call only, so the watch is added once, and not at
    // all unless the variable is set.
    static const bool watching = Port_GetEnv("KLW_LAG_LOG") && SDL_AddEventWatch(watchPresses, nullptr);
    if (!watching)
        return;
    static u32 previous[2];
    static u64 noted;
    // The exchange stores the current buttons and yields the previous ones, which leaves only the
    // bits that have just gone down: binary 0110 after 0010 gives 0100.
    const u32 pressed = buttons & ~std::exchange(previous[port], buttons);
    const u64 time = sPressTime, now = SDL_GetTicksNS();
    // Comparing with noted keeps one press from being logged twice. The test of time against now
    // must come before the subtraction, which is unsigned and would wrap. Presses a second old or
    // older are ignored.
    if (pressed && time != noted && time <= now && now - time < SDL_NS_PER_SECOND) {
        noted = time;
        // The note is in microseconds.
        Port_LagNote('P', (now - time) / 1000);
    }
}

void printStick(const char *name, i32 x, i32 y, i32 deadzone, StickBytes bytes)
{
    static constexpr const char *kDirections[] = {"-", "up", "down", "left", "right"};
    const GameStick game = game_stick(bytes);
    std::fprintf(stderr,
                 "sticks: %s: raw %6d %6d (%+.3f %+.3f), deadzone %d -> bytes %3u %3u -> game %+.4f %+.4f, "
                 "direction %s\n",
                 name, x, y, Stick_AxisValue(x), Stick_AxisValue(y), deadzone, bytes.x, bytes.y, game.x, game.y,
                 kDirections[game.direction]);
}

// KLW_STICK_TEST: what the test controller's sticks become, and a few reads later what the game has got of them.
void logSticks(const DeviceInput &input)
{
    static i32 reads = 0;
    reads++;
    // The counter passes 40 and 44 once each, so each report is printed a single time.
    if (reads == 40) {
        SDL_Gamepad *pad = Gamepads_Of(0);
        const i32 *deadzone = PortInput_Deadzone(0);
        printStick("left ", SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_LEFTX),
                   SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_LEFTY), deadzone[0], input.left);
        printStick("right", SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_RIGHTX),
                   SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_RIGHTY), deadzone[1], input.right);
    } else if (reads == 44) {
        const PadState &pad = gPad[0];
        std::fprintf(stderr, "sticks: the game's pad 1 has left %+.4f %+.4f, right %+.4f %+.4f, held %08X\n",
                     static_cast<double>(pad.left.x), static_cast<double>(pad.left.y), static_cast<double>(pad.right.x),
                     static_cast<double>(pad.right.y), pad.held);
    }
}

} // namespace

i32 Port_PadRead(i32 port, PadRecord *out)
{
    if (Port_GetEnv("KLX_RENDER_TEST") || !GsGpu_Enabled() || port < 0 || port > 1)
        return 0;
    const bool areTwo = PadWatch_NeedsTwo() || Port_TagOfflineMode() == kPlayTwo;
    Gamepads_Update(Port_NetActive() || !areTwo);
    DeviceInput input = Devices_Read(port);
    if (port == 0) {
        // Scripted buttons are merged before the aids and the latency log, so they take the same
        // path as real presses.
        input.buttons |= Scripted_Buttons(gGsFrame);
        if (Port_GetEnv("KLW_STICK_TEST"))
            logSticks(input);
    }
    ClashAids_Apply(port, &input.buttons, &input.left);
    // Runs ahead of the spectator's filter, so a press that the filter removes is still logged.
    logLatency(port, input.buttons);
    // Only the filtered buttons survive here; both sticks go back to their default values.
    if (port == 0 && PortSpectator_ConsumesInput())
        input = {PortSpectator_FilterButtons(input.buttons), {}, {}};

    // This gets the right stick by pointer, so it has to run before the record copies the sticks.
    // The record's buttons are inverted: a pressed button is a 0 bit, and only the lower 16 bits
    // are kept.
    const u8 target = TagTarget_Read(port, input.buttons, &input.right);
    *out = {static_cast<u16>(~input.buttons), input.right.x, input.right.y, input.left.x, input.left.y, {}, 0, target};
    if (PortMods_InBattle()) {
        const i32 emote = Port_Setting("battle_emote", 0);
        // A setting outside 1 to 27, such as the default 0, leaves the emote as the record was
        // built.
        if (emote >= 1 && emote <= kLastEmote)
            out->emote = static_cast<u8>(emote);
    }
    return sizeof(*out);
}
