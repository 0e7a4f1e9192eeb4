// Until the rest of the battle's display is built.
#include "battle/tag/hud.h"
#include "menus/port_screen.h"
#include "net/session.h"
#include "ui/panels.h"

#define PENDING __attribute__((weak))

PENDING void PortQvo_SparSign() {}
PENDING void TagBattle_DrawRoster() {}
PENDING void Port_HudFeed(u32, u32, i32, i32) {}

PENDING i32 Port_HudSwap()
{
    return 0;
}
