// The title screen.
#pragma once

#include "sys/types.h"

// 1 when it has set up an attract battle, 2 to play the opening movie, others to go on to the main menu.
i32 Title_Run(i32 kind);

// Fills the battle setup with a random battle of two computer players.
void Demo_SetupBattle();
