// The SDL GPU renderer's device, with what every part of the renderer uses and what lives as long as it does.
#pragma once

#include "gs/draw/records.h"
#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

extern SDL_GPUDevice *sDev;
extern SDL_Window *sWindow;

extern SDL_GPUTextureFormat sDepthFormat;
extern bool sShadowStencil; // sDepthFormat has a stencil, which keeps flat shadows from darkening a pixel twice

extern SDL_GPUSampler *sSamplers[16]; // by GsSampler
constexpr u32 kSampleExact = kSampleClampU | kSampleClampV;

extern SDL_GPUTexture *sWhite;

constexpr SDL_GPUTextureFormat kColourFormat = SDL_GPU_TEXTUREFORMAT_R8G8B8A8_UNORM;
constexpr SDL_GPUTextureFormat kAuxFormat = SDL_GPU_TEXTUREFORMAT_R8_UNORM; // the alpha byte as the GS stores it
constexpr SDL_GPUTextureFormat kBalanceFormat = SDL_GPU_TEXTUREFORMAT_R16G16B16A16_FLOAT;
constexpr SDL_GPUTextureUsageFlags kSampled = SDL_GPU_TEXTUREUSAGE_SAMPLER;
constexpr SDL_GPUTextureUsageFlags kDrawnAndSampled = SDL_GPU_TEXTUREUSAGE_SAMPLER | SDL_GPU_TEXTUREUSAGE_COLOR_TARGET;

// Targets are squares of 1024 GS pixels; the game's picture is their upper left corner.
inline u32 targetSide()
{
    return static_cast<u32>(1024 * gsScale);
}

SDL_GPUTexture *makeTexture(SDL_GPUTextureFormat format, SDL_GPUTextureUsageFlags usage, u32 width, u32 height,
                            u32 levels = 1);
SDL_GPUTransferBuffer *makeTransferBuffer(SDL_GPUTransferBufferUsage usage, u32 size);

inline SDL_GPUTexture *textureOf(GsTexture handle)
{
    return reinterpret_cast<SDL_GPUTexture *>(handle);
}

inline GsTexture handleOf(SDL_GPUTexture *texture)
{
    return reinterpret_cast<GsTexture>(texture);
}

} // namespace sdlgpu
