// The records that are no drawing of the game's vertices: copies, outlines, depth through a palette, the look.
#pragma once

#include "platform/types.h"

struct SDL_GPUCommandBuffer;

namespace sdlgpu {

void SpecialPass_Draw(SDL_GPUCommandBuffer *commands, u32 draw);

} // namespace sdlgpu
