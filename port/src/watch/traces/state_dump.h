// Traces of the battle's memory and course, for comparing runs with one another.
#pragma once

#include "platform/types.h"

void StateDump_Log(u32 vblank);      // KLW_HASH
void StateDump_AtTicks(u32 vblank);  // KLW_AT
void StateDump_AtEnd(u32 vblank);    // KLW_DUMP, ends the process
void StateDump_Sequence(u32 vblank); // KLW_TRACE_SEQ
void StateDump_Battle(u32 vblank);   // KLW_TRACE
