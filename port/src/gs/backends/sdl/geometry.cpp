/*
 * Keeps three buffers on the graphics card, each paired with a transfer buffer of the same size,
 * and copies the frame's vertices and indices into them. Sizes come from the global list counts,
 * so Geometry_ReserveFrame has to succeed before Geometry_Upload, with nothing appended in
 * between.
 */
#include "gs/backends/sdl/geometry.h"

#include "core/environment.h"
#include "gs/backends/sdl/device.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace sdlgpu {

GeometryBuffer sGsVertices{
    "GS vertices", SDL_GPU_BUFFERUSAGE_VERTEX, 458752, kMaxVerts * sizeof(GsDrawVertex), nullptr, nullptr, 0};
GeometryBuffer sVuVertices{
    "VU vertices", SDL_GPU_BUFFERUSAGE_VERTEX, 3145728, kMaxVuVerts * sizeof(GsVuVertex), nullptr, nullptr, 0};
GeometryBuffer sVuIndices{
    "VU indices", SDL_GPU_BUFFERUSAGE_INDEX, 524288, kMaxVuIndices * sizeof(u32), nullptr, nullptr, 0};

namespace {

GeometryBuffer *const kAll[] = {&sGsVertices, &sVuVertices, &sVuIndices};

void release(GeometryBuffer *geometry)
{
    SDL_ReleaseGPUBuffer(sDev, geometry->buffer);
    SDL_ReleaseGPUTransferBuffer(sDev, geometry->transfer);
    geometry->buffer = nullptr;
    geometry->transfer = nullptr;
    // A capacity of zero makes the next reservation start from the first size again.
    geometry->capacity = 0;
}

void upload(SDL_GPUCopyPass *pass, const GeometryBuffer &geometry, const void *data, u32 bytes)
{
    // Cycling gives a fresh buffer while the graphics card still reads the last frame's.
    void *mapped = bytes ? SDL_MapGPUTransferBuffer(sDev, geometry.transfer, true) : nullptr;
    // An empty list ends here too, as a copy of zero bytes isn't wanted.
    if (!mapped)
        return;
    std::memcpy(mapped, data, bytes);
    SDL_UnmapGPUTransferBuffer(sDev, geometry.transfer);
    const SDL_GPUTransferBufferLocation from{geometry.transfer, 0};
    const SDL_GPUBufferRegion to{geometry.buffer, 0, bytes};
    SDL_UploadToGPUBuffer(pass, &from, &to, true);
}

u32 gsVertexBytes()
{
    return gsVertCount * sizeof(GsDrawVertex);
}

u32 vuVertexBytes()
{
    return gsVuVertCount * sizeof(GsVuVertex);
}

u32 vuIndexBytes()
{
    return gsVuIdxCount * sizeof(u32);
}

} // namespace

i32 geometry_reserve(GeometryBuffer *geometry, u32 needed)
{
    if (geometry->capacity >= needed)
        return 1;
    if (needed > geometry->maximum)
        return 0;

    // Doubles until it fits: from 458752, a need of 1000000 goes to 917504 and then 1835008 if the
    // maximum allows. Comparing with half the maximum first keeps the size from passing the
    // maximum or overflowing.
    u32 size = geometry->capacity ? geometry->capacity : geometry->first;
    while (size < needed)
        size = size > geometry->maximum / 2 ? geometry->maximum : size * 2;

    const SDL_GPUBufferCreateInfo info{geometry->usage, size, 0};
    // Worked out in a copy, so the old pair goes away only once both new buffers exist.
    GeometryBuffer grown = *geometry;
    grown.capacity = size;
    grown.buffer = SDL_CreateGPUBuffer(sDev, &info);
    grown.transfer = grown.buffer ? makeTransferBuffer(SDL_GPU_TRANSFERBUFFERUSAGE_UPLOAD, size) : nullptr;
    if (!grown.transfer) {
        SDL_ReleaseGPUBuffer(sDev, grown.buffer);
        return 0;
    }
    // The old contents are not carried over, since Geometry_Upload writes whole lists from offset
    // 0.
    release(geometry);
    *geometry = grown;
    std::fprintf(stderr, "gpu geometry: %s capacity=%u bytes (device + transfer)\n", geometry->name, size);
    return 1;
}

bool Geometry_Start()
{
    // Setting the variable to zero takes the maximum at once, so no later frame has to grow a
    // buffer.
    const bool largest = Port_EnvIsZero("KLX_DYNAMIC_GEOMETRY");
    return std::ranges::all_of(kAll, [largest](GeometryBuffer *geometry) {
        return geometry_reserve(geometry, largest ? geometry->maximum : geometry->first) != 0;
    });
}

void Geometry_Release()
{
    for (GeometryBuffer *geometry : kAll)
        release(geometry);
}

bool Geometry_ReserveFrame()
{
    // Stops at the first failure; buffers that already grew keep their new size.
    return geometry_reserve(&sGsVertices, gsVertexBytes()) && geometry_reserve(&sVuVertices, vuVertexBytes()) &&
           geometry_reserve(&sVuIndices, vuIndexBytes());
}

void Geometry_Upload(SDL_GPUCopyPass *pass)
{
    upload(pass, sGsVertices, gsVerts, gsVertexBytes());
    upload(pass, sVuVertices, gsVuVerts, vuVertexBytes());
    upload(pass, sVuIndices, gsVuIdx, vuIndexBytes());
}

} // namespace sdlgpu
