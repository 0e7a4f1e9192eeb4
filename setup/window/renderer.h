// The window itself, and what its pages are drawn with: the graphics card through SDL, or OpenGL where that fails.
#pragma once

#include "platform/types.h"

#include <SDL3/SDL_video.h>

#include <string>

// After the start of the video system, with a new context of the library. When there is no window, it says why.
bool Renderer_Open();
void Renderer_Close();

SDL_Window *Renderer_Window();

void Renderer_NewFrame();

// Shows the library's frame. Returns false when a test has seen all that it wanted: KLW_SETUP_SHOT begins the names of
// pictures that are written, KLW_SETUP_QUIT closes the window after them.
bool Renderer_Draw();

// The two ways. An opened one has a window; else it leaves nothing behind and SDL's error.
struct RendererKind {
    SDL_Window *(*open)();
    void (*close)(SDL_Window *window);
    void (*newFrame)();
    bool (*draw)(SDL_Window *window);
};
extern const RendererKind kGpuRenderer, kOpenGlRenderer;

SDL_Window *Window_New(SDL_WindowFlags flags);
