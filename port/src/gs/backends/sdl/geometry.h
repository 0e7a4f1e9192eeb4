// The frame's vertices and indices on the graphics card.
#pragma once

#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

// Grows as frames need it and never shrinks.
struct GeometryBuffer {
    const char *name;
    SDL_GPUBufferUsageFlags usage;
    u32 first;   // bytes
    u32 maximum; // what the frame's longest list takes
    SDL_GPUBuffer *buffer;
    SDL_GPUTransferBuffer *transfer;
    u32 capacity;
};

extern GeometryBuffer sGsVertices;
extern GeometryBuffer sVuVertices;
extern GeometryBuffer sVuIndices;

// Makes sure that the buffer holds so many bytes; 0 leaves it as it was.
i32 geometry_reserve(GeometryBuffer *geometry, u32 needed);

bool Geometry_Start();
void Geometry_Release();

bool Geometry_ReserveFrame();
void Geometry_Upload(SDL_GPUCopyPass *pass);

} // namespace sdlgpu
