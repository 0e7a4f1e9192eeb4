// The fighters' actions.
#pragma once

#include "sys/types.h"

struct BtlChar;

i32 BtlAct_GetCurrent(const BtlChar *fighter);

// Switches at the next update.
void BtlAct_Request(BtlChar *fighter, i32 action);

// Techniques are in the slots 2 to 4.
i32 BtlAct_GetTechniqueAction(const BtlChar *fighter, i32 slot);

// Transformations are in the slots 0 to 3; the target is a character, 255 none.
i32 BtlParam_GetSlotId(const BtlChar *fighter, i32 slot);
i32 BtlAct_CanTransform(BtlChar *fighter, i32 slot, i32 checkCost, i32 checkFlags);
void BtlAct_QueueTransform(BtlChar *fighter, i32 slot);
