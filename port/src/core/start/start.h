// The process's start, from the loaded program to the game's main on a stack below 4 GB.
#pragma once

#include "platform/types.h"

inline constexpr i32 kExitNoData = 2;       // the memory or the data that the game needs isn't there
inline constexpr i32 kExitWrongAddress = 4; // the program isn't where game records expect it

// The last step that the start has reached, for the crash report.
extern const char *gPortStage;

// Maps the console's memory and fills the game's tables from the player's disc. Runs before all other initialisers,
// since those may use both. Ends the process with a message when something is missing.
void Port_MapMemory();

// Runs a function on the stack that ends at top. Pointers into that stack are valid game addresses.
extern "C" void Port_CallOnStack(void (*function)(), void *top);
