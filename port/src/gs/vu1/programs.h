// The game's programs for the second vector unit. The frequent ones are handed to the renderer's shaders as a whole.
#pragma once

#include "platform/types.h"

// Starts the loaded program at an instruction, or with -1 where it stopped.
void GsVu1_Call(i32 entry);
