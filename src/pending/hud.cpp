// Until the rest of the battle's display is built.
#include "menus/port_screen.h"
#include "net/session.h"
#include "ui/panels.h"

#define PENDING __attribute__((weak))

PENDING void PortQvo_SparSign() {}
PENDING void Port_HudFeed(u32, u32, i32, i32) {}
PENDING void Port_TagAllyHudReset() {}
PENDING void Port_TagAllyHudFeed(u32, i32, u32, u32, u32) {}

PENDING i32 Port_TagActorName(i32, char *, i32)
{
    return 0;
}

PENDING i32 Port_HudSwap()
{
    return 0;
}
