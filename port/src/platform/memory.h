// Memory at chosen addresses. All sizes are rounded up to whole pages.
#pragma once

#include "platform/types.h"

// Takes exactly this range, or returns false when any of it is taken already. Reserved memory costs nothing and can't
// be touched until it is committed.
bool Memory_Reserve(void *address, u64 size);

// Makes reserved memory readable and writable, filled with zeros.
bool Memory_Commit(void *address, u64 size);

// Gives a range back.
void Memory_Release(void *address, u64 size);

// Freed heap memory stays with the program. Software graphics drivers take and free tens of megabytes for every
// picture, and getting them from the system anew costs more than drawing.
void Memory_KeepFreed();
