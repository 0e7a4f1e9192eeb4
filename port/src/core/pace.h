// The pace at which the game runs: vertical blanks, counted and waited for.
#pragma once

#include "platform/types.h"

#include <atomic>

// Vertical blanks since the start, and those of them that were no replays of a rollback.
extern std::atomic<i32> gPortVBlanks;
extern std::atomic<i32> gPortLiveBlanks;

// Nonzero while the current vertical blank belongs to an online frame that is simulated again or skipped: nothing is
// drawn or heard.
extern i32 gPortResim;

// Time spent waiting for the next frame; the frame statistics take it and set it to 0.
extern u64 gPortSleptNs;

// The online session slows this game down by adding to the next deadline.
extern u32 gPortPaceShiftNs;

// Waits for the next deadline and moves it on.
void vblank_wait();

// Forgets the deadline and the waits that are owed: the next wait begins a new schedule.
void Pace_Restart();

// Frames that skipped their wait under late input; the pad read makes up for them.
extern i32 sLateOwed;

// 1 when the last frame was in time and waited, 0 when it was late.
extern u8 sPaceSlack;

// The length of a vertical blank in nanoseconds, and the speed it follows from, 1000 being the console's. Online
// sessions and tag battles have speeds of their own, so console/vblank.cpp answers.
u64 Port_BlankNs();
i32 Port_SpeedMilli();

// The player's choice in percent, 50 to 200.
i32 Port_GameSpeed();
void Port_GameSpeedSet(i32 percent);

// Late input: the game runs up to two frames ahead and waits just before it reads the pads.
i32 Port_LateInput();
void Port_LateInputSet(i32 on);

// How far the next deadline lies ahead, or the missed one back; 0 without one.
i32 Port_VBlankUsLeft();
i32 Port_PaceBehindUs();

// The game stood still for the network: the schedule moves on by that time.
void Port_PaceNetworkResume(u64 ns);
