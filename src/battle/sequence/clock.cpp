/*
 * Two clocks advance together by one frame a call, and the time limit is measured against the main
 * one. The judge ticks them when the fight may go on, so they stand still otherwise; scripts can
 * reset the sub clock alone.
 */
#include "battle/battle.h"
#include "battle/sequence.h"

static void BtlClock_Tick(BtlClock *clock)
{
    constexpr i16 kFrameTimes[] = {34, 32, 34}; // 100 ms in three frames
    constexpr i32 kLastHour = 9;

    // 34, 32 and 34 make 100, so 30 ticks are exactly a second.
    clock->milliseconds += kFrameTimes[clock->ticks++ % 3];
    // The clock sticks at 9:59:59.999; this must come before the carries, which would begin a
    // tenth hour.
    if (clock->hours >= kLastHour && clock->minutes >= 59 && clock->seconds >= 59 && clock->milliseconds >= 999) {
        clock->hours = kLastHour;
        clock->minutes = clock->seconds = 59;
        clock->milliseconds = 999;
        return;
    }
    if (clock->milliseconds > 999) {
        clock->milliseconds -= 1000;
        clock->seconds++;
    }
    if (clock->seconds > 59) {
        clock->seconds -= 60;
        clock->minutes++;
    }
    if (clock->minutes > 59) {
        clock->minutes -= 60;
        clock->hours++;
    }
}

i32 BtlSeq_TickClocks()
{
    BtlClock *clock = &gBtlSeq->clock;
    BtlClock_Tick(&gBtlSeq->subClock);
    BtlClock_Tick(clock);
    if (Battle_IsTimeLimitOff())
        return 0;
    // With a limit of 60, 0:59 leaves 1 and 1:00 leaves 0, which ends the time.
    const i32 left = Battle_GetTimeLimit() - clock->minutes * 60 - clock->seconds;
    clock->secondsLeft = left > 0 ? left : 0;
    return left <= 0;
}

BtlClock *BtlSeq_GetClock()
{
    static BtlClock stopped; // outside battles
    return gBtlSeq ? &gBtlSeq->clock : &stopped;
}

BtlClock *BtlSeq_GetSubClock()
{
    return &gBtlSeq->subClock;
}

void BtlSeq_ResetSubClock()
{
    gBtlSeq->subClock = {};
}

i32 BtlSeq_GetTimeLeft()
{
    return Battle_IsTimeLimitOff() ? -1 : BtlSeq_GetClock()->secondsLeft;
}
