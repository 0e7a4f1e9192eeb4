// The game's window, for the parts of the renderer that look after it. Others use video.h.
#pragma once

#include "platform/types.h"

struct SDL_Window;

extern i32 sFullscreen;
extern i32 sDisplaySetting; // 1 the first display, 0 the primary one

// Gives the window this part of its display, in percent.
void Window_Resize(i32 percent);

void Window_SetIcon(SDL_Window *window);
