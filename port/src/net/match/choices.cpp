/*
 * Settles the name, rules, delay, rollback window and seed of a session. Where an environment
 * variable gives a number it goes before the menus' choice in sNext, and a usual value steps in
 * when neither decides. Delay and window are clamped to what the match can hold.
 */
#include "net/match/choices.h"

#include "core/environment.h"
#include "net/match/match.h"
#include "net/match/own_save.h"
#include "net/match/timing.h"
#include "net/rollback.h"

#include <SDL3/SDL_stdinc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

bool isAuto(const char *text)
{
    return text && !std::strcmp(text, "auto");
}

void chooseNames()
{
    const char *name = Port_GetEnv("KLW_NET_NAME");
    if (name)
        Port_NetNameSet(name);
    if (!Match_IsPlaying())
        return;
    // Only a player has a seat whose name and options can be filled in.
    sNet.names[sMe] = PlayerName(Port_NetNameGet());
    sNet.options[sMe] = own_options();
}

void chooseRules()
{
    if (const char *rules = Port_GetEnv("KLW_NET_RULES"))
        sRules = static_cast<u32>(std::strtoul(rules, nullptr, 0));
    if (const char *speed = Port_GetEnv("KLW_NET_SPEED"))
        Port_NetSpeedSet(std::atoi(speed));
}

void chooseDelay()
{
    const char *given = Port_GetEnv("KLW_NET_DELAY");
    // KLW_NET_DELAY=5 fixes the delay at 5 and turns the automatic one off. With "auto" it is on,
    // and starts from the menus' delay or from 2.
    sNet.isDelayAutomatic = given ? isAuto(given) : sNext.isDelayAutomatic;
    constexpr i32 kUsual = 2;
    const i32 wanted = Choices_Fixed("KLW_NET_DELAY") ? std::atoi(given) : sNext.delay == kUnset ? kUsual : sNext.delay;
    sNet.delay = std::clamp(wanted, 0, kMostDelay);
}

void chooseWindow()
{
    constexpr i32 kUsual = 4;
    if (isAuto(Port_GetEnv("KLW_NET_ROLLBACK")))
        sNext.window = kAutomatic;
    // Without rollback the window stays as it was; at 0, each blank waits for the other side's
    // pad.
    if (!Port_RollCan())
        return;
    const char *given = Choices_Fixed("KLW_NET_ROLLBACK");
    const i32 wanted = given ? std::atoi(given) : sNext.window == kAutomatic ? kUsual : sNext.window;
    sNet.window = std::clamp(wanted, 0, kMostWindow);
    // A number fixed for either the window or the delay withdraws this offer.
    sNet.offersAdaptive = !given && sNext.window < 0 && !Choices_Fixed("KLW_NET_DELAY");
}

void chooseSeed()
{
    const char *given = Port_GetEnv("KLW_NET_SEED");
    if (sMode == kHost && given)
        sNet.seed = static_cast<u32>(std::strtoul(given, nullptr, 0));
    // 0 means no seed yet, so drawing repeats until it is something else. A given seed of 0 is
    // replaced as well.
    while (sMode == kHost && !sNet.seed)
        sNet.seed = SDL_rand_bits() ^ static_cast<u32>(Clock_Now());
}

} // namespace

void Choices_Make()
{
    chooseNames();
    chooseRules();
    chooseDelay();
    chooseWindow();
    chooseSeed();
}

const char *Choices_Fixed(const char *variable)
{
    const char *text = Port_GetEnv(variable);
    return isAuto(text) ? nullptr : text;
}
