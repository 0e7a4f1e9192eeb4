// Vibration. Some controllers take milliseconds for each command, during which the game stands still: the slower one
// is, the fewer commands it gets.
#include "console/pads.h"

#include "core/environment.h"
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "core/pace.h"
#include "core/start/exit.h"
#include "gs/window/video.h"
#include "net/session.h"
#include "platform/clock.h"
#include "ui/overlay.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdio>

namespace {

constexpr u64 kSlow = 4 * kNsPerMs;
constexpr u64 kVerySlow = 50 * kNsPerMs;
// One very slow command is forgiven; the second turns vibration off for that controller.
constexpr i32 kVerySlowAllowed = 1;
constexpr i32 kMotorRange = 65535;
constexpr i32 kLargeMotorSteps = 127;
constexpr i32 kTestDuration = 500;

struct Rumble {
    SDL_Gamepad *pad;
    // The strengths of the last command, against which nextDuration compares the new ones.
    u16 low, high;
    u64 time;
    u64 slowest; // the longest command so far, 0 while all were quick
    i32 slowCount;
    bool disabled;
};
Rumble sRumble[2];

struct Motors {
    u16 low, high;

    bool operator==(const Motors &) const = default;
};
constexpr Motors kStill{};

// The text is for the log; null means that the motors may run. While KLW_RUMBLE_LOG is set, a
// window without focus does not silence them.
const char *reasonToStayStill(i32 port)
{
    if (gPortOverlayOpen || gPortInputCapture)
        return " (the settings window is open)";
    SDL_Window *window = GsDraw_Window();
    if (window && !(SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS) && !Port_GetEnv("KLW_RUMBLE_LOG"))
        return " (the window is not in use)";
    if (!PortInput_Vibration(port)[0])
        return " (vibration is off)";
    return nullptr;
}

Motors motorsFor(i32 port, i32 small, i32 large)
{
    // The large motor drives the low frequency in 127 steps, while the small one is only on or
    // off. With a strength of 50 and large at 64, 64 * 65535 / 127 is 33025, and half of that
    // gives 16512.
    const i32 strength = PortInput_Vibration(port)[1];
    return {static_cast<u16>(strength * (large * kMotorRange / kLargeMotorSteps) / 100),
            static_cast<u16>(small ? strength * kMotorRange / 100 : 0)};
}

void changePad(Rumble *rumble, SDL_Gamepad *pad)
{
    // The old controller is stopped only if its last command left a motor on. The reset that
    // follows also drops the measured times and the disabled mark, so the new controller is judged
    // afresh.
    if (rumble->pad && (rumble->low || rumble->high))
        Gamepads_StopRumble(rumble->pad);
    *rumble = {};
    rumble->pad = pad;
}

void command(i32 port, Rumble *rumble, Motors motors, u32 duration)
{
    // Only the time spent inside the SDL call counts, since that is how long the caller is held
    // up.
    const u64 start = Clock_Now();
    SDL_RumbleGamepad(rumble->pad, motors.low, motors.high, duration);
    const u64 took = Clock_Now() - start;
    if (took < kSlow)
        return;

    const char *name = SDL_GetGamepadName(rumble->pad);
    // The count goes up only for very slow commands, as the second test is skipped for others. The
    // first very slow one falls through and merely lengthens the interval.
    if (took >= kVerySlow && ++rumble->slowCount > kVerySlowAllowed) {
        rumble->disabled = true;
        std::fprintf(
            stderr,
            "rumble: player %d's controller (%s) took %lu ms for a vibration command: vibration is off for it\n",
            port + 1, name ? name : "?", took / kNsPerMs);
        Port_UiNotice("Vibration turned off: the controller held the game up");
        return;
    }
    if (rumble->slowest == 0)
        std::fprintf(stderr,
                     "rumble: player %d's controller (%s) took %.1f ms for a vibration command: fewer are sent\n",
                     port + 1, name ? name : "?", static_cast<double>(took) / kNsPerMs);
    // The maximum never falls, so a controller that was slow once gets fewer commands until it is
    // replaced.
    rumble->slowest = std::max(rumble->slowest, took);
}

// 0 while the controller must not get another command yet, else how long the motors run with this one.
u32 nextDuration(const Rumble &rumble, Motors motors, u64 now)
{
    constexpr u64 kOverlap = 250;
    // The interval is ten times the slowest command, at least 125 ms: 20 ms gives 200 ms and a
    // duration of 450 ms, while 4 ms gives 40 and is raised to 125. The overlap keeps the motors
    // running until the next command can follow.
    const u64 interval = rumble.slowest ? std::max<u64>(125, rumble.slowest * 10 / kNsPerMs) : 0;
    const u64 duration = interval + kOverlap;
    const u64 since = (now - rumble.time) / kNsPerMs;
    const bool same = motors == Motors{rumble.low, rumble.high};
    // Changed strengths go out as soon as the interval is over. Unchanged ones are renewed only
    // after half the duration, 125 ms for a quick controller, and a repeated stop is never sent.
    if (since < interval || (same && (motors == kStill || since < duration / 2)))
        return 0;
    return static_cast<u32>(duration);
}

void stopAll()
{
    Gamepads_StopRumble(nullptr);
}

} // namespace

void Port_PadVibrate(i32 port, i32 small, i32 large)
{
    if (Port_GetEnv("KLX_RENDER_TEST") || !Gamepads_Started() || gPortResim || port < 0 || port > 1)
        return;
    // Online, only the local player's own port reaches a controller, and a spectator's none.
    if (Port_NetActive() && (port != Port_NetMe() || Port_NetSpectating()))
        return;
    // The comma expression registers stopAll once, on the first call that gets this far.
    static const bool registered = (Port_AtExit(stopAll), true);
    static_cast<void>(registered);

    // The local player of an online session plays with the first player's devices, whatever side that is.
    const i32 player = Port_NetActive() ? 0 : port;
    Rumble *rumble = &sRumble[player];
    SDL_Gamepad *pad = Gamepads_Of(player);
    if (pad != rumble->pad)
        changePad(rumble, pad);
    if (rumble->disabled)
        return;

    const char *still = reasonToStayStill(player);
    const Motors motors = still ? kStill : motorsFor(player, small, large);
    const u64 now = Clock_Now();
    const u32 duration = nextDuration(*rumble, motors, now);
    if (duration == 0)
        return;
    // nextDuration also gives a positive value when a stop may be sent; the stop itself goes out
    // with a duration of 0.
    const u32 runs = motors == kStill ? 0 : duration;
    if (Port_GetEnv("KLW_RUMBLE_LOG"))
        std::fprintf(stderr, "rumble: vblank %u, player %d: small %d, large %d/127 -> %s(low %u, high %u, %u ms)%s\n",
                     gPortVBlanks.load(), player + 1, small, large, pad ? "SDL_RumbleGamepad" : "no controller",
                     motors.low, motors.high, runs, still ? still : "");
    if (pad)
        command(player, rumble, motors, runs);
    // Recorded even without a controller, which spaces out the log lines as well.
    rumble->low = motors.low;
    rumble->high = motors.high;
    rumble->time = now;
}

i32 Port_RumbleTest()
{
    return Port_GetEnv("KLW_RUMBLE_TEST") != nullptr;
}

void PortInput_VibrationTest(i32 port)
{
    const auto motor = static_cast<u16>(PortInput_Vibration(port)[1] * kMotorRange / 100);
    // Held from the lookup to the command, so that the controller cannot go away on another thread
    // in between.
    SDL_LockJoysticks();
    SDL_Gamepad *pad = Gamepads_Of(port);
    if (Port_GetEnv("KLW_RUMBLE_LOG"))
        std::fprintf(stderr, "rumble: test, player %d -> %s(low %u, high %u, %d ms)\n", port + 1,
                     pad ? "SDL_RumbleGamepad" : "no controller", motor, motor, kTestDuration);
    // Goes straight to SDL, past reasonToStayStill and the spacing of commands, so the test also
    // works while the settings window is open.
    if (pad)
        SDL_RumbleGamepad(pad, motor, motor, kTestDuration);
    SDL_UnlockJoysticks();
}
