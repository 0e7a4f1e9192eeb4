// The course of a battle: intro, ready, fight, finish.
#pragma once

#include "sys/ref.h"
#include "sys/types.h"

struct BtlSeqWork {
    static constexpr i32 kFighting = 3;
    static constexpr i32 kOver = 6;

    i32 state;
};

struct BtlClock {
    i32 ticks;
    i16 hours, minutes, seconds, milliseconds;
    i16 secondsLeft;
    u16 unused;
};
static_assert(sizeof(BtlClock) == 16);

extern Ref<BtlSeqWork> gBtlSeq;

BtlClock *BtlSeq_GetClock();
