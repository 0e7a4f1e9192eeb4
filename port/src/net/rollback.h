// Saving and restoring the emulated memory for online play.
#pragma once

#include "core/above.h"

void Port_StateLog(i32 vblank, const void *record, u32 size);
void Port_SyncTest(i32 vblank);
