// The main menu.
#pragma once

#include "sys/types.h"

// 0 to go back to the title; nonzero after it has written the progress step of the chosen mode.
i32 MainMenu_Run(i32 kind);
