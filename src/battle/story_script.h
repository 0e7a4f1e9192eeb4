// The scripts of the story battles.
#pragma once

#include "sys/types.h"

// A line of the script sounds on the side's voice slot, so nothing else may.
i32 BtlScript_IsSlotBusy(i32 side, i32 slot);
