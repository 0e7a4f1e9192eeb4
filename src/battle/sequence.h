// The course of a battle: stage, talk, ready, fight, finish, talk, result.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/ramp.h"

struct BtlClock {
    i32 ticks;
    i16 hours, minutes, seconds, milliseconds;
    i16 secondsLeft; // of the time limit
    u16 unused;
};
static_assert(sizeof(BtlClock) == 16);

struct BtlSeqState;

struct BtlSeqWork {
    enum State : i32 { kStageIntro, kIntroTalk, kReady, kFighting, kFinish, kWinTalk, kOver, kStates, kLeft = 99 };

    i32 state;

    // Of the running state.
    i32 step;
    i32 sides[2]; // who speak, the first one first
    i32 voices[2];
    i32 characters[2];
    Ramp ramp;
    i32 skipped; // by the story's script

    Ref<const BtlSeqState> table;
    BtlClock clock;
    BtlClock subClock; // scripts time their own events with it
    i32 endCheckOff;
};

// Null outside battles.
extern Ref<BtlSeqWork> gBtlSeq;

void BtlSeq_Init();
void BtlSeq_Term();
i32 BtlSeq_Reset();
i32 BtlSeq_PreUpdate();
i32 BtlSeq_Update();    // 1 when the battle is over
i32 BtlSeq_CallExtra(); // the story skips the state

i32 BtlSeq_GetState();
i32 BtlSeq_IsFighting();
i32 BtlSeq_IsFinish();

BtlClock *BtlSeq_GetClock();
BtlClock *BtlSeq_GetSubClock();
void BtlSeq_ResetSubClock();
i32 BtlSeq_GetTimeLeft(); // in seconds; -1 without a limit
i32 BtlSeq_TickClocks();  // 1 when the time is up

// While the end check is off, the clocks stand still and nobody wins.
void BtlSeq_SetEndCheckOff(i32 off);
i32 BtlSeq_GetEndCheckOff();
i32 BtlSeq_CheckBattleEnd(); // 1 when the battle is decided
