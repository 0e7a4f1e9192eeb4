// The console's timers 0 and 1, which count horizontal blanks. Nothing advances them in this port: only these calls
// change a count. Other timer numbers are ignored and read as 0.
#pragma once

#include "core/real.h"
#include "platform/types.h"

void Timer_Init(i32 timer);
void Timer_Start(i32 timer);
void Timer_Stop(i32 timer);
void Timer_Reset(i32 timer);
void Timer_SetCount(i32 timer, u32 count);
void Timer_SetCompare(i32 timer, u32 value);
void Timer_SetMode(i32 timer, u32 value, char op); // '&', '|' or '='
u32 Timer_GetMode(i32 timer);

u32 Timer_GetMicros(i32 timer);
u32 Timer_ReadMicros(i32 timer);
Real Timer_GetFrames(i32 timer);
inline i32 Timer_Stub()
{
    return 0;
}
