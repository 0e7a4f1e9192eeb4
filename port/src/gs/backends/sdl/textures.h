// The game's textures: ready ones for the usual sizes, and the uploads that the next frame sends together.
#pragma once

#include "gs/backends/backend.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

GsTexture tex_create(u32 width, u32 height, int format, int levels);
int tex_upload(GsTexture texture, int level, u32 width, u32 height, int format, const void *pixels, u32 bytes);
void tex_destroy(GsTexture texture);
int tex_slots_left();

void Textures_Upload(SDL_GPUCopyPass *pass);
void Textures_DropUploads();

// Makes textures ahead of need, for a millisecond at most, when the frame was quick.
void Textures_FillPool();

// The frame buffers that the game writes straight into GS memory.
void MemoryPictures_Upload(SDL_GPUCopyPass *pass);
SDL_GPUTexture *MemoryPictures_Get(i32 which);

} // namespace sdlgpu
