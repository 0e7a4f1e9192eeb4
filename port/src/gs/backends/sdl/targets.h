// The GS's frame buffers as textures, and copies of their alpha bytes for the passes that read what they draw on.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

struct TargetTextures {
    SDL_GPUTexture *colour;
    SDL_GPUTexture *aux; // the alpha byte as the GS stores it
    SDL_GPUTexture *depth;
};

extern SDL_GPUTexture *sAuxCopy;  // for the outline and depth-CLUT passes
extern SDL_GPUTexture *sDateCopy; // for the destination alpha test

// Null when the slot is out of range or has no textures.
const TargetTextures *Targets_Get(i32 target);

// Tries again to make what there was no memory for. False while copies are missing, without which nothing can be drawn.
bool Targets_MakeMissing();

// The target's colour as it is now, for a draw that reads what it draws on; null when there is no memory for it.
SDL_GPUTexture *Targets_CopyColour(SDL_GPUCommandBuffer *commands, i32 target);

bool copies_create();
void Copies_Release();

// Makes a set of textures ahead of need when the frame was quick.
void Targets_MakeSpare();

void target_ensure(int target);
void target_drop(int target);
GsTexture target_color(int target);
GsTexture target_aux(int target);
GsTexture target_depth(int target);
int vk_target_read(int target, u8 *pixels);
void vk_target_copy(int from, int to);
void scale_changed();

} // namespace sdlgpu
