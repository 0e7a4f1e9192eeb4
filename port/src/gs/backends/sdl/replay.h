// Draws the frame's records into their targets.
#pragma once

struct SDL_GPUCommandBuffer;

namespace sdlgpu {

void Replay_Draws(SDL_GPUCommandBuffer *commands);

} // namespace sdlgpu
