// The training page: what a lesson asks for and how far the player has come.
#pragma once

#include "platform/types.h"

void Training_Tick();
void Training_Restart();

// Which fighter pad 0 plays; -1 outside offline training.
i32 Training_ControlledActor();
void Training_FilterInput(i32 actor, u32 *buttons, u8 stick[2]);
