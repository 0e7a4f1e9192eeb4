// Where the end of a frame spends its time.
#pragma once

#include "platform/types.h"

namespace sdlgpu {

enum FramePhase { kUploads, kIssuing, kWaiting, kShowing, kHandingOver, kFramePhases };

struct FrameTimes {
    u64 start; // of the uploads
    u64 phase[kFramePhases];
};

// KLW_DRAW_LOG: tells about a frame that took longer than that many milliseconds.
void FrameTimes_LogSlow(const FrameTimes &times);

// KLW_GS_VERBOSE: the mean of every 60 frames.
void FrameTimes_Sum(const FrameTimes &times);

} // namespace sdlgpu
