// What scripts of outings have in common.
#pragma once

#include "modes/sim/events/event.h"
#include "modes/sim/stats.h"

// One who goes out comes home tired.
extern const SimStep kTired[];
extern const SimStep kFatigue[]; // the visitor leaves first

template <i32 stat, i32 amount>
void change(SimDayWork *)
{
    SimDay_AddChange(stat, amount);
}

// Both bounds included.
i32 drawBetween(i32 lowest, i32 highest);

void changeBoth(i32 attack, i32 defence);
void loseHealth(i32 part, i32 whole);
void refillHealth(SimDayWork *work);
void sendVisitorOut(SimDayWork *work);
void letVisitorIn(SimDayWork *work);
