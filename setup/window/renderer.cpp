/*
 * Opens the setup's window with one of two sets of drawing functions and passes the later calls on
 * to the set that worked. Renderer_Open tries the graphics card first, unless OpenGL is asked for,
 * and leaves the chosen set and its window in two statics. The functions for closing, frames and
 * drawing use these without a check, so they need an opening that has succeeded.
 */
#include "setup/window/renderer.h"

#include "core/environment.h"

#include <SDL3/SDL_error.h>

#include <cstdio>
#include <imgui_impl_sdl3.h>
#include <string>
#include <string_view>

namespace {

SDL_Window *sWindow;
const RendererKind *sKind;

bool open(const RendererKind &kind)
{
    sKind = &kind;
    sWindow = kind.open();
    return sWindow;
}

} // namespace

SDL_Window *Window_New(SDL_WindowFlags flags)
{
    flags |= SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIGH_PIXEL_DENSITY;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        flags |= SDL_WINDOW_HIDDEN;
    return SDL_CreateWindow("Klexane - Setup", 820, 720, flags);
}

bool Renderer_Open()
{
    const char *wish = Port_GetEnv("KLW_GPU_API");
    const bool wantsOpenGl = wish && (wish == std::string_view("gl") || wish == std::string_view("opengl"));
    if (!wantsOpenGl && open(kGpuRenderer))
        return true;
    // Copied before the second attempt, which can replace SDL's error. An empty text also leaves
    // out the "; OpenGL: " separator below.
    const std::string gpuError = wantsOpenGl ? "" : SDL_GetError();
    if (open(kOpenGlRenderer)) {
        if (!wantsOpenGl)
            std::fprintf(stderr, "Klexane-setup: %s; the window uses OpenGL\n", gpuError.c_str());
        return true;
    }
    std::fprintf(stderr,
                 "Klexane-setup: no window: %s%s%s\n"
                 "The same setup runs without a window: Klexane-setup --install <disc image>\n",
                 gpuError.c_str(), gpuError.empty() ? "" : "; OpenGL: ", SDL_GetError());
    return false;
}

void Renderer_Close()
{
    // The kind has to let go while its window still exists.
    sKind->close(sWindow);
    SDL_DestroyWindow(sWindow);
}

SDL_Window *Renderer_Window()
{
    return sWindow;
}

void Renderer_NewFrame()
{
    sKind->newFrame();
    ImGui_ImplSDL3_NewFrame();
}

bool Renderer_Draw()
{
    return sKind->draw(sWindow);
}
