// Battles that the start of the process asks for: a replay file or the attract mode's battle, for tests and tools.
#pragma once

#include "platform/types.h"

// How many were set up so far.
extern i32 sBattles;

// Sets up the next one, or ends the process after the last.
void StartBattle_Next();
