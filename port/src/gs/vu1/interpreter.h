// Runs the second vector unit's programs instruction by instruction.
#pragma once

#include "platform/types.h"

void run(u32 start);
