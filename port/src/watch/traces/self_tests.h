// Tests that run inside a real battle. Each waits for its environment variable, and most end the process with their
// verdict: 0 pass, 3 fail.
#pragma once

#include "platform/types.h"

void SelfTests_Camera();
void SelfTests_Capture(u32 vblank);
void SelfTests_CaptureBattle();

void SelfTests_Run(u32 vblank);

// Prints every new action of the two first fighters.
void SelfTests_LogActions(u32 vblank);
