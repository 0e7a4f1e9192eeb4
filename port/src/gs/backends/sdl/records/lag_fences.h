// For the lag log: tells when the graphics card has finished each frame, from a thread that only waits.
#pragma once

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

// Hands the frame over. Returns at once.
void LagFences_Submit(SDL_GPUCommandBuffer *commands);

} // namespace sdlgpu
