// Pictures of the stages that players add, for the screens on which stages are chosen.
#pragma once

#include "platform/types.h"

enum StageArt { kStageChip, kStagePreview };

// The texture record of an added stage's round chip, or the texture set of its preview. Null when there is no picture:
// the screens show the disc's then. Game thread only.
void *Port_StageArt(i32 stage, i32 kind);
