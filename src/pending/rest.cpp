// Stand-ins for what online play will define. A real function replaces its weak one; then take the line out here.
#include "menus/port_screen.h"

#define PENDING __attribute__((weak))

PENDING void PortQvo_SparSign() {}
