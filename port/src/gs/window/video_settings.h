// The video settings from their store to the renderer.
#pragma once

// Half, three quarters, or whole output pixels to a GS pixel, up to 8.
float Video_NormalScale(float scale);

void Video_LoadSettings();
