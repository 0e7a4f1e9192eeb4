#include "watch/traces/menu_switches.h"

#include "core/environment.h"
#include "core/settings.h"
#include "ui/overlay.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <utility>

void Port_NetMenuOpen()
{
    gPortNetMenuRequest = 1;
}

i32 Port_NetMenuListed()
{
    const char *wanted = Port_GetEnv("KLW_MENU_ITEM4");
    return (wanted ? std::atoi(wanted) : Port_Setting("net_zor_menu", 0)) != 0;
}

i32 Port_SpecLineShown()
{
    return !Port_EnvIsZero("KLW_SPEC_LINE");
}

void Port_SongDebug(i32 state, i32 song, i32 x, i32 y, i32 dx, i32 dy)
{
    static std::array<i32, 6> previous;
    const std::array now = {state, song, x, y, dx, dy};
    if (!Port_GetEnv("KLW_SONG_DEBUG") || std::exchange(previous, now) == now)
        return;
    std::fprintf(stderr,
                 "song name: menu state %d, added song %d, parent at %d,%d, clip offset %d,%d -> drawn at %d,%d\n",
                 state, song, x, y, dx, dy, x + dx, y + dy);
}
