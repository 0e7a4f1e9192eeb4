// Whom the computer fights in tag-team battles.
#pragma once

#include "platform/types.h"

extern i32 sTagTargetSince[10]; // the frame in which each actor took his target

void TagAi_UpdateSight(i32 actor); // of his target; in a battle of two, one serves both
void TagAi_PickTarget(i32 actor);
