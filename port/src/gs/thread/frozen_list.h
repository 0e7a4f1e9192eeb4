// A copy of one frame's display list, so that it can be drawn while the game builds the next one in the same memory.
#pragma once

#include "platform/types.h"

void FrozenList_Take(u32 tagAddress, i32 tagTransfer);
void FrozenList_Draw();
