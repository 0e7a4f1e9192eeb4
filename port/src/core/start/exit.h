// The end of the process. Other threads still run then, so no destructor may: everybody ends it through here.
#pragma once

#include "platform/types.h"

// Registers what has to happen before the end, the last first: stop a motor, finish a file.
void Port_AtExit(void (*function)());

// Writes the settings, runs those, writes out the open files and ends the process.
[[noreturn]] void Port_Exit(i32 code);

// Ends the process because the game can't start or go on, and tells the player why: where he doesn't read standard
// error, on the screen. The remedy may be null.
[[noreturn, gnu::format(printf, 2, 3)]] void Port_GiveUp(const char *remedy, const char *format, ...);

// For other threads than the game's, which ends the process when it comes to it: what is registered must not run beside
// the game. If the game hangs, the process ends a little later nevertheless.
void Port_AskExit(i32 code);
