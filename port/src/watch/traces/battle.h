// The running battle, as all traces look at it.
#pragma once

#include "battle/sequence.h"
#include "platform/types.h"

// A battle sequence that has come this far has its fighters.
constexpr i32 kBattleStarted = 2;

// -1 without a battle.
inline i32 Watch_BattleState()
{
    return gBtlSeq ? gBtlSeq->state : -1;
}

inline i32 Watch_BattleTicks()
{
    return BtlSeq_GetClock()->ticks;
}

// Whether the fight itself goes on, and has for more than this many ticks.
inline bool Watch_IsFighting(i32 longerThan = -1)
{
    return Watch_BattleState() == BtlSeqWork::kFighting && Watch_BattleTicks() > longerThan;
}
