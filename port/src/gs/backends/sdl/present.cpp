/*
 * Puts the displayed target and the user interface into the window. In a frame, settings are
 * applied first, then Present_Acquire fetches the window's texture and notes its size, which
 * Present_Draw needs to place the picture; Present_PaceHidden runs after the commands are handed
 * over. Present_Again repeats the drawing into a texture and command buffer of its own.
 */
#include "gs/backends/sdl/present.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/backends/backend.h"
#include "gs/backends/picture.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/targets.h"
#include "ui/renderer.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace sdlgpu {

namespace {

// Holds -1 when nothing is asked for. The exchange in Present_ApplySettings takes and clears a
// request in one step, so one that arrives meanwhile isn't lost; of several, the last counts.
std::atomic<i32> sVsyncPending = -1;

SDL_GPUTexture *sTestWindow; // stands for the window in tests that must not show anything
u32 sWindowW;
u32 sWindowH;

i32 framesInFlight()
{
    if (const char *value = Port_GetEnv("KLW_FRAMES_IN_FLIGHT"))
        return std::clamp(std::atoi(value), 1, 3);
    // Fewer queued frames shorten the way from input to picture, but leave less room for the
    // processor and the card to overlap.
    return Port_LateInput() ? 1 : 2;
}

SDL_GPUTexture *makeWindowTexture(u32 *width, u32 *height)
{
    i32 w = 0;
    i32 h = 0;
    SDL_GetWindowSizeInPixels(sWindow, &w, &h);
    *width = static_cast<u32>(w);
    *height = static_cast<u32>(h);
    // Takes the swapchain's format, so that what can be drawn to the window can be drawn here too.
    return makeTexture(SDL_GetGPUSwapchainTextureFormat(sDev, sWindow), kDrawnAndSampled, *width, *height);
}

void clear(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *window)
{
    SDL_GPUColorTargetInfo colour{};
    colour.texture = window;
    colour.clear_color = {0, 0, 0, 1};
    colour.load_op = SDL_GPU_LOADOP_CLEAR;
    // The pass needs no draws: beginning it does the clearing.
    SDL_EndGPURenderPass(SDL_BeginGPURenderPass(commands, &colour, 1, nullptr));
}

// A blit must not leave the window.
struct Span {
    i32 start, length; // of the picture in the window
    u32 from, part;    // of the picture's own pixels
};
// Cuts the picture to the window and finds the matching part of its pixels. A start of -100 and
// length of 800 in a window of 600, with 400 pixels, gives 600 lines from 0, read from pixel 50
// over 300 pixels. The length is a divisor and must not be zero.
Span clipSpan(i32 start, i32 length, i32 window, i32 pixels)
{
    const i32 first = std::max(start, 0), end = std::min(start + length, window);
    const i32 visible = std::max(end - first, 1);
    return {first, visible, static_cast<u32>((first - start) * pixels / length),
            static_cast<u32>(visible * pixels / length)};
}

// The filter mixes the picture's last column and row with what lies beyond them. The window's lines that would show it
// are taken from their middle instead.
void blitLastLines(SDL_GPUCommandBuffer *commands, const SDL_GPUBlitInfo &whole)
{
    const auto isMixed = [](u32 line, u32 length, u32 pixels) { return (2 * line + 1) * pixels < length; };
    SDL_GPUBlitInfo column = whole;
    // Keeps the picture that the first blit has just drawn.
    column.load_op = SDL_GPU_LOADOP_LOAD;
    SDL_GPUBlitInfo row = column;

    column.source.x += whole.source.w - 1;
    column.source.w = column.destination.w = 1;
    for (u32 i = 0; isMixed(i, whole.destination.w, whole.source.w); i++) {
        column.destination.x = whole.destination.x + whole.destination.w - 1 - i;
        SDL_BlitGPUTexture(commands, &column);
    }
    row.source.y += whole.source.h - 1;
    row.source.h = row.destination.h = 1;
    for (u32 i = 0; isMixed(i, whole.destination.h, whole.source.h); i++) {
        row.destination.y = whole.destination.y + whole.destination.h - 1 - i;
        SDL_BlitGPUTexture(commands, &row);
    }
}

void blitPicture(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture, SDL_GPUTexture *window, u32 width, u32 height)
{
    const i32 windowWidth = static_cast<i32>(width), windowHeight = static_cast<i32>(height);
    const PictureRect rect = GsBackend_PlacePicture(windowWidth, windowHeight);
    const Span x = clipSpan(rect.x, rect.width, windowWidth, static_cast<i32>(kPictureWidth * gsScale));
    const Span y = clipSpan(rect.y, rect.height, windowHeight, static_cast<i32>(kPictureHeight * gsScale));
    SDL_GPUBlitInfo blit{};
    blit.source = {picture, 0, 0, x.from, y.from, x.part, y.part};
    blit.destination = {window,
                        0,
                        0,
                        static_cast<u32>(x.start),
                        static_cast<u32>(y.start),
                        static_cast<u32>(x.length),
                        static_cast<u32>(y.length)};
    // Clearing also blackens the parts of the window that the picture leaves free.
    blit.load_op = SDL_GPU_LOADOP_CLEAR;
    blit.clear_color = {0, 0, 0, 1};
    blit.filter = SDL_GPU_FILTER_LINEAR;
    SDL_BlitGPUTexture(commands, &blit);
    blitLastLines(commands, blit);
}

} // namespace

void vsync_apply(i32 on)
{
    if (!sDev || !sWindow)
        return;
    // Lets the frames in flight finish before the swapchain changes.
    SDL_WaitForGPUIdle(sDev);
    SDL_GPUPresentMode mode = SDL_GPU_PRESENTMODE_VSYNC;
    const char *name = "vsync";
    // Mailbox is preferred because it neither holds frames back nor tears. If neither mode is
    // supported, vsync stays, which SDL offers everywhere.
    if (!on && SDL_WindowSupportsGPUPresentMode(sDev, sWindow, SDL_GPU_PRESENTMODE_MAILBOX)) {
        mode = SDL_GPU_PRESENTMODE_MAILBOX;
        name = "mailbox";
    } else if (!on && SDL_WindowSupportsGPUPresentMode(sDev, sWindow, SDL_GPU_PRESENTMODE_IMMEDIATE)) {
        mode = SDL_GPU_PRESENTMODE_IMMEDIATE;
        name = "immediate";
    }
    SDL_SetGPUSwapchainParameters(sDev, sWindow, SDL_GPU_SWAPCHAINCOMPOSITION_SDR, mode);
    std::fprintf(stderr, "klw: present mode %s\n", name);
}

void Present_ApplySettings()
{
    const i32 vsync = sVsyncPending.exchange(-1);
    if (vsync >= 0)
        vsync_apply(vsync);

    static i32 sFramesInFlight = -1;
    const i32 frames = framesInFlight();
    // Asked on each frame because late input can change the answer, but passed on only when it
    // differs, as SDL stalls to apply it.
    if (frames != sFramesInFlight) {
        SDL_SetGPUAllowedFramesInFlight(sDev, static_cast<u32>(frames));
        sFramesInFlight = frames;
    }
}

SDL_GPUTexture *Present_Acquire(SDL_GPUCommandBuffer *commands)
{
    if (Port_GetTestEnv("KLX_TAG_UI_SHOT_PREFIX")) {
        if (!sTestWindow)
            sTestWindow = makeWindowTexture(&sWindowW, &sWindowH);
        return sTestWindow;
    }
    SDL_GPUTexture *window = nullptr;
    // SDL can succeed and still give no texture, as for a minimised window, so callers check for
    // null in both cases.
    return SDL_WaitAndAcquireGPUSwapchainTexture(commands, sWindow, &window, &sWindowW, &sWindowH) ? window : nullptr;
}

void Present_Draw(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *window)
{
    const TargetTextures *shown = Targets_Get(GsBackend_DisplayedTarget());
    if (shown)
        blitPicture(commands, shown->colour, window, sWindowW, sWindowH);
    else
        clear(commands, window);
    // Also without a picture: a player who chose a resolution that the card has no memory for needs the way back.
    Ui_Draw(commands, window);
}

void Present_PaceHidden(SDL_GPUTexture *window)
{
    // Waiting for a swapchain image normally holds the loop back. Without one, this wait keeps
    // frames from piling up on the card.
    if (!window || window == sTestWindow)
        SDL_WaitForGPUIdle(sDev);
}

// The caller owns the texture returned and has to release it. The size is written only when there
// is a target to show.
SDL_GPUTexture *Present_Again(u32 *width, u32 *height)
{
    const TargetTextures *shown = Targets_Get(GsBackend_DisplayedTarget());
    SDL_GPUTexture *copy = shown ? makeWindowTexture(width, height) : nullptr;
    SDL_GPUCommandBuffer *commands = copy ? SDL_AcquireGPUCommandBuffer(sDev) : nullptr;
    // Reached with a null copy as well, which SDL ignores on release.
    if (!commands) {
        SDL_ReleaseGPUTexture(sDev, copy);
        return nullptr;
    }
    blitPicture(commands, shown->colour, copy, *width, *height);
    Ui_DrawAgain(commands, copy);
    SDL_SubmitGPUCommandBuffer(commands);
    return copy;
}

} // namespace sdlgpu

// Only leaves the request for the next Present_ApplySettings; the result is the setting as 0 or 1,
// not whether the mode has changed.
i32 GsGpu_Vsync(i32 on)
{
    sdlgpu::sVsyncPending = on != 0;
    return on != 0;
}
