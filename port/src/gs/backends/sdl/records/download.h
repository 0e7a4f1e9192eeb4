// Pixels read back from a texture. Waits for the graphics card.
#pragma once

#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

namespace sdlgpu {

class Download {
public:
    // The upper left corner of the texture, rows without gaps.
    Download(SDL_GPUTexture *texture, u32 width, u32 height, u32 bytesPerPixel);
    ~Download();
    Download(const Download &) = delete;
    Download &operator=(const Download &) = delete;

    // Null when it failed; `failure` then names the step.
    const u8 *pixels() const { return pixels_; }
    const char *failure() const { return failure_; }

private:
    bool fetch(SDL_GPUTexture *texture, u32 width, u32 height);

    SDL_GPUTransferBuffer *buffer_;
    const u8 *pixels_ = nullptr;
    const char *failure_ = nullptr;
};

} // namespace sdlgpu
