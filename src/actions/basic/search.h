// How a fighter looks for an opponent who is out of his sight. The window in which he finds him grows while he looks.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

i32 BtlAct_GrowSearchWindow(BtlChar *fighter, Real threshold); // 1 in the frame in which it grows past that angle
i32 BtlAct_IsOppInSearchWindow(const BtlChar *fighter);
