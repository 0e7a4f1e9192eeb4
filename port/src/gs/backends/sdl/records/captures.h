// Pictures of the game and of the window that are written to files, for tests and for finding faults.
#pragma once

namespace sdlgpu {

// KLW_UI_SHOT and the tag-team tests: the window with its overlay.
void Captures_TakeWindow();

// KLW_SHOT and its relatives, and the frames of the video stream.
void Captures_TakePicture();

} // namespace sdlgpu
