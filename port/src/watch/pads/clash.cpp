/*
 * Holds the settings of the clash aids. Each is read when first asked for, then kept in an atomic,
 * because the overlay changes it from another thread; a change goes to the atomic and to the
 * settings file at once. The two Square settings can be overridden by environment variables.
 */
#include "watch/pads/clash.h"

#include "core/environment.h"
#include "core/settings.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr i32 kSpeeds[] = {4, 6, 7, 8, 9};
constexpr i32 kFullSpeed = 9;

// -1 until they are first asked for. The overlay sets them on its own thread.
std::atomic<i32> sClashStick{-1};
std::atomic<i32> sClashSquare{-1};
std::atomic<i32> sClashSquareX{-1};

// An unlisted speed becomes full speed, not the nearest one: 5 gives 9.
i32 knownSpeed(i32 speed)
{
    return std::ranges::count(kSpeeds, speed) ? speed : kFullSpeed;
}

// A variable that is set wins even without a number in it: it then reads as 0, which knownSpeed
// turns into 9.
i32 wanted(const char *fromEnvironment, const char *setting, i32 fallback)
{
    return fromEnvironment ? std::atoi(fromEnvironment) : Port_Setting(setting, fallback);
}

void save(const char *setting, i32 value)
{
    Port_SettingSave(setting, value);
    Port_SettingsWrite();
}

} // namespace

i32 Port_ClashStick()
{
    // Comparing with 0 leaves 0 or 1, so a negative stored value cannot pass for "not yet read".
    if (sClashStick < 0)
        sClashStick = Port_Setting("clash_stick", 0) != 0;
    return sClashStick;
}

void Port_ClashStickSet(i32 on)
{
    sClashStick = on != 0;
    save("clash_stick", on != 0);
}

i32 Port_ClashSquare()
{
    if (sClashSquare < 0)
        sClashSquare = wanted(Port_GetEnv("KLW_CLASH_SQUARE"), "clash_square", 0) != 0;
    return sClashSquare;
}

void Port_ClashSquareSet(i32 on)
{
    // From here on the getter returns this value, and the environment variable is no longer asked.
    sClashSquare = on != 0;
    save("clash_square", on != 0);
}

i32 Port_ClashSquareX()
{
    if (sClashSquareX < 0)
        sClashSquareX = knownSpeed(wanted(Port_GetEnv("KLW_CLASH_SQUARE_X"), "clash_square_x", kFullSpeed));
    return sClashSquareX;
}

void Port_ClashSquareXSet(i32 speed)
{
    sClashSquareX = knownSpeed(speed);
    // Saves the corrected speed, not the one passed in.
    save("clash_square_x", sClashSquareX);
}

void Port_ClashLog(i32 player, const char *what, i32 fromInput, i32 total, i32 frame)
{
    // Players count from 0 in the code and from 1 in the log.
    if (!Port_GetEnv("KLW_CLASH_LOG"))
        return;
    if (fromInput)
        std::fprintf(stderr, "clash: player %d, %s, frame %d: +1 from input, total %d%s\n", player + 1, what, frame,
                     total, Port_ClashSquare() ? " (Square option on)" : "");
    else
        std::fprintf(stderr, "clash: player %d, %s ended after %d frames with %d points\n", player + 1, what, frame,
                     total);
}
