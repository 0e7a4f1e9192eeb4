// The end of a frame: its draws, the window, captures.
#pragma once

namespace sdlgpu {

void vk_frame_end();

} // namespace sdlgpu
