// Until online matches are built: their menu in battle and the spectators' line.
#include "menus/port_screen.h"

#define PENDING __attribute__((weak))

PENDING const char16_t *PortSpecMenu_Text(i32)
{
    return u"";
}

PENDING void PortQvo_SpecDraw(i32) {}
