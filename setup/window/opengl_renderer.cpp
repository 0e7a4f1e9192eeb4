/*
 * Shows the setup's ImGui frames through OpenGL and offers its functions as kOpenGlRenderer. open
 * goes through kVersions until tryVersion gets both a window and a context, which stays in sGl
 * until close. draw clears, renders and swaps each frame, and can save one of them as a picture.
 */
#include "core/environment.h"
#include "core/files/ppm.h"
#include "setup/window/renderer.h"

#include <GL/glcorearb.h>

#include <algorithm>
#include <imgui_impl_opengl3.h>
#include <imgui_impl_sdl3.h>
#include <vector>

namespace {

SDL_GLContext sGl;

// Looks the function up at run time. Function has to be its exact pointer type, and the context
// has to be current.
template <class Function>
Function entry(const char *name)
{
    return reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
}

struct Version {
    i32 major, minor, profile;
    const char *shaders;
};
// Tried in this order. Profiles came with OpenGL 3.2, so 3.0 asks for none, and each entry names
// the shader language of its version.
constexpr Version kVersions[] = {{3, 3, SDL_GL_CONTEXT_PROFILE_CORE, "#version 330"}, {3, 0, 0, "#version 130"}};

SDL_Window *tryVersion(const Version &version)
{
    // Drops what a failed attempt asked for.
    SDL_GL_ResetAttributes();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, version.major);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, version.minor);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, version.profile);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    // The attributes shape the window's pixel format, so they are set before it exists and each
    // attempt makes its own window.
    SDL_Window *window = Window_New(SDL_WINDOW_OPENGL);
    sGl = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!sGl) {
        SDL_DestroyWindow(window);
        return nullptr;
    }
    SDL_GL_MakeCurrent(window, sGl);
    SDL_GL_SetSwapInterval(1);
    ImGui_ImplSDL3_InitForOpenGL(window, sGl);
    ImGui_ImplOpenGL3_Init(version.shaders);
    return window;
}

SDL_Window *open()
{
    for (const Version &version : kVersions) {
        if (SDL_Window *window = tryVersion(version))
            return window;
    }
    return nullptr;
}

void close(SDL_Window *)
{
    ImGui_ImplOpenGL3_Shutdown();
    ImGui_ImplSDL3_Shutdown();
    SDL_GL_DestroyContext(sGl);
}

void writePicture(const std::string &path, i32 width, i32 height)
{
    const std::size_t pitch = static_cast<std::size_t>(width) * 4;
    std::vector<u8> pixels(pitch * static_cast<std::size_t>(height)), upright;
    entry<PFNGLREADPIXELSPROC>("glReadPixels")(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    // glReadPixels starts with the bottom row, so the rows are copied from last to first: 0 1 2
    // becomes 2 1 0.
    for (auto row = pixels.end(); row != pixels.begin(); row -= static_cast<std::ptrdiff_t>(pitch))
        upright.insert(upright.end(), row - static_cast<std::ptrdiff_t>(pitch), row);
    Ppm_Write(path, width, height, upright.data());
}

bool draw(SDL_Window *window)
{
    constexpr i32 kShotFrame = 20, kLastFrame = 30;
    static i32 sFrame;
    i32 width, height;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    entry<PFNGLVIEWPORTPROC>("glViewport")(0, 0, width, height);
    entry<PFNGLCLEARPROC>("glClear")(GL_COLOR_BUFFER_BIT);
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
    const char *shots = Port_GetEnv("KLW_SETUP_SHOT");
    // Has to come before the swap, which leaves the back buffer undefined.
    if (++sFrame == kShotFrame && shots)
        writePicture(std::string(shots) + "_gl.ppm", width, height);
    SDL_GL_SwapWindow(window);
    // With KLW_SETUP_QUIT set, the thirtieth frame asks to end, ten after the picture.
    return sFrame < kLastFrame || !Port_GetEnv("KLW_SETUP_QUIT");
}

} // namespace

const RendererKind kOpenGlRenderer = {open, close, ImGui_ImplOpenGL3_NewFrame, draw};
