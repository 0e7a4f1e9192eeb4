// The look pass: grades the picture's colours, with a running mean of them to balance against.
#pragma once

#include <SDL3/SDL_gpu.h>

struct GsDraw;

namespace sdlgpu {

struct TargetTextures;

bool LookPass_Start();
void LookPass_Release();
void LookPass_Draw(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target);

} // namespace sdlgpu
