// The end of a frame: its lists are finished, shown, and the next frame's drawing is skipped when the game is late.
#pragma once

#include "platform/types.h"

#include <atomic>

// The frame being drawn is skipped: nothing is recorded, while registers and uploads go on.
extern std::atomic<i32> gsSkipFrame;

extern u64 gGpuEndNs; // spent in frame ends since the frame statistics last cleared it

void GsGpu_FrameEnd();
i32 GsDraw_FrameSkip();
void GsDraw_FrameSkipSet(i32 on);
