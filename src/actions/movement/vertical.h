// What those who jump, fall and fly up or down have in common.
#pragma once

#include "actions/movement/moves.h"

// Where he may land, he will within so many frames.
bool BtlVertical_ReachesGround(const BtlChar *fighter, Real frames);
