// Saving and restoring the emulated memory for online play.
#pragma once

#include "sys/types.h"

// Marks the pages that the host is about to write: no write watch sees them change.
void Port_StateTouch(const void *address, u64 length);

void Port_StateLog(i32 vblank, const void *record, u32 size);
void Port_SyncTest(i32 vblank);

// Sleeps for the time that a test sets for the point: 0 disc read, 1 session start, 2 each blank.
void Port_TestSlow(i32 point);
