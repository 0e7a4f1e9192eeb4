// KLW_GS_RACE: finds lists that the game changes while the render thread draws them.
#pragma once

#include "platform/types.h"

// At the hand-over, and again after drawing, which prints the differences.
void RaceCheck_HandOver(u32 tagAddress, i32 tagTransfer);
void RaceCheck_Drawn(u32 tagAddress, i32 tagTransfer);
