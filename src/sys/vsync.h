// Vertical blanks, counted for the game's frame waits.
#pragma once

#include "platform/types.h"

i32 Vsync_Handler(i32 mode);

// Returns the handler that was installed before.
i32 (*Vsync_InstallHandler())(i32);

// Waits until n vertical blanks have passed since the last call, but always for one.
void Vsync_Wait(i32 n);
