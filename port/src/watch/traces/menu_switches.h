// Small switches of the menus that tests and the overlay set.
#pragma once

#include "platform/types.h"

void Port_NetMenuOpen();
i32 Port_NetMenuListed();
i32 Port_SpecLineShown();
void Port_SongDebug(i32 state, i32 song, i32 x, i32 y, i32 dx, i32 dy);
