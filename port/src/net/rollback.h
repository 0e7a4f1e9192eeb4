// Saving and restoring the game's state for online play.
#pragma once

#include "core/above.h"

// Whether the game can go back here: the list of its globals must be there, and the system must say which memory was
// written (platform/write_watch.h).
i32 Port_RollCan();

// Keeps this moment, one of the newest 64, once a vertical blank. Returns 0; and 1 when Port_RollBack has come back
// here.
i32 Port_RollSave();

// Goes on from the n-th newest save, 1 being the newest, which it becomes.
[[noreturn]] void Port_RollBack(i32 n);

// Drops all saves, when another state was loaded.
void Port_RollForget();

// All of the state but the stack.
u64 Port_StateHash();

// KLW_HASH: writes a line with the state's hash and what the record of a battle holds, once a vertical blank.
void Port_StateLog(i32 vblank, const void *record, u32 size);

// KLW_SYNCTEST: runs every vertical blank twice and tells of those that end differently the second time.
void Port_SyncTest(i32 vblank);
