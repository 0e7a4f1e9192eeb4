// A raw video of the tag-team tests (KLX_TAG_VIDEO_PIPE): 30 pictures a second of three bytes a pixel, without header.
#pragma once

#include "platform/types.h"

namespace sdlgpu {

// How many pictures the stream is owed at this frame.
i32 VideoStream_FramesDue();

// Four bytes a pixel, R, G and B first. Pictures that were missed repeat the last one.
void VideoStream_Write(const u8 *pixels, u32 width, u32 height, i32 frames);

} // namespace sdlgpu
