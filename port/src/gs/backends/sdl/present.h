// The picture in the window, with the overlay over it.
#pragma once

#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

void vsync_apply(i32 on);

// A wish of the settings and the number of frames that may be under way.
void Present_ApplySettings();

// The window's texture of this frame; null while the window cannot be seen.
SDL_GPUTexture *Present_Acquire(SDL_GPUCommandBuffer *commands);
void Present_Draw(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *window);

// Nothing paces a frame that is not shown in the window.
void Present_PaceHidden(SDL_GPUTexture *window);

// The window as it was presented last, in a texture of its own that the caller releases; null when that fails.
SDL_GPUTexture *Present_Again(u32 *width, u32 *height);

} // namespace sdlgpu
