// The running battle as the online session and the spectators ask about it.
#pragma once

#include "platform/types.h"

// A digest of this frame's game state, which both peers compare.
u64 Port_NetDigest();

// The battle's sequence state, -1 without a battle. Outcome also gives the result flags of an ended battle.
i32 Port_BattleSeqState();
i32 Port_BattleOutcome(i32 *result);

// The side's characters: their number, or 0 when there are none or they do not fit.
i32 Port_BattleRoster(u32 side, i32 *characters, i32 capacity);
