// The choice of the game's language at the start.
#pragma once

#include "platform/types.h"

// Asks when data in several languages are there. Cancelling ends the program, another edition's language starts it
// again. Returns whether the player was asked.
i32 PortLanguage_Run();
