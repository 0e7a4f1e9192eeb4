// Small switches of the menus that tests and the overlay set.
#pragma once

#include "platform/types.h"

void Port_NetMenuOpen();
i32 Port_NetMenuListed();
i32 Port_SpecLineShown();
