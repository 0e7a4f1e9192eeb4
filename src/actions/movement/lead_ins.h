// What brings a fighter to his target before an attack that is prepared and queued.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlAtkSetup;
struct BtlChar;

// Measures the frames until an attack strikes. Each frame can measure one of its motions, on the sub layer, which isn't
// shown: returns the time with what that one adds.
Real BtlAct_PlayAttackPart(BtlChar *fighter, const BtlAtkSetup *attack, i32 part, Real time);
