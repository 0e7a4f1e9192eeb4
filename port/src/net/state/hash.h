#pragma once

#include "net/state/regions.h"

// As if the regions were one after the other.
u64 State_Hash(std::span<const StateRegion> regions);
