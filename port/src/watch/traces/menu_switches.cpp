/*
 * Raises the request for the online menu and tells the menus which optional entries to show.
 */
#include "watch/traces/menu_switches.h"

#include "core/environment.h"
#include "core/settings.h"
#include "ui/overlay.h"

#include <cstdlib>

void Port_NetMenuOpen()
{
    gPortNetMenuRequest = 1;
}

i32 Port_NetMenuListed()
{
    // The variable wins over the stored setting, and 0 hides the entry.
    const char *wanted = Port_GetEnv("KLW_MENU_ITEM4");
    return (wanted ? std::atoi(wanted) : Port_Setting("net_znb_menu", 0)) != 0;
}

i32 Port_SpecLineShown()
{
    return !Port_EnvIsZero("KLW_SPEC_LINE");
}
