// Streaks that pass over the screen while a rush strikes.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlTask;

BtlTask *EftStreak_Start(i32 actor, i32 kind, i32 mode, Real angle); // null when too many run
void EftStreak_Stop(BtlTask *streak);
