// Smooth motion: how many pictures a game tick is shown as, and when each of them is due.
//
// The frame end shows a tick's first picture. The others wait until the game pumps them out between its own work, or
// until the render thread, where there is one, gets to them.
#pragma once

#include "platform/types.h"

#include <atomic>

// 0 off, 1 to 3 for 60, 120 or 240 pictures a second, 4 unlimited; -1 until the first frame ends.
extern std::atomic<i32> gsInterp;

// Shows the tick's pictures that still wait. Milliseconds to wait for one at most, -1 until the next vertical blank;
// `force` shows the real picture at once.
void GsGpu_InterpPump(i32 budget, i32 force);
void GsGpu_InterpFlush(); // what is due within the next milliseconds

// Work for the GS has arrived.
void GsGpu_InterpPreempt();
void GsGpu_InterpHurry(i32 flag);

// On the render thread: the pictures that wait.
void GsGpu_InterpRun();

// Before the lists are filled: pictures that still wait are drawn from them.
void Interp_ListStart();

// For the frame end: the lists are finished and get shown; or they belong to a tick that is not shown.
void Interp_FrameEnd();
void Interp_SkipTick();

// No earlier tick can be blended with the next, and no picture waits.
void Interp_Forget();
