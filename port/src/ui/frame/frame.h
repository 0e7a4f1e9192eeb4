// The overlay's picture: its window, and the small pieces that come by themselves.
#pragma once

// Once per picture. False when there is nothing to draw; then no frame of the library was begun.
bool frame_build();
