// Until the rest of the battle's display is built.
#include "menus/port_screen.h"
#include "net/session.h"

#define PENDING __attribute__((weak))

PENDING void PortQvo_SparSign() {}

PENDING i32 Port_HudSwap()
{
    return 0;
}
