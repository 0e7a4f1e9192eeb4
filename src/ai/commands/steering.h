// From places in the world to a pad.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// The stick that leads him along a way on the ground, as his camera looks now.
struct BtlAiStick {
    Real x, y;
};
BtlAiStick BtlAi_ToStick(i32 objectId, Real x, Real z);
