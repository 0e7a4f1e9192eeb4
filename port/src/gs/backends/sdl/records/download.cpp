/*
 * Brings a texture's pixels into memory that the processor can read, for as long as one Download
 * lives. The constructor makes the transfer buffer, fetch submits a copy on a command buffer of
 * its own and waits for it, and only then is the buffer mapped. A failed step leaves the pixels
 * null.
 */
#include "gs/backends/sdl/records/download.h"

#include "gs/backends/sdl/device.h"
#include "gs/lag_log.h"

namespace sdlgpu {

Download::Download(SDL_GPUTexture *texture, u32 width, u32 height, u32 bytesPerPixel)
    : buffer_(makeTransferBuffer(SDL_GPU_TRANSFERBUFFERUSAGE_DOWNLOAD, width * height * bytesPerPixel))
{
    if (!buffer_)
        failure_ = "transfer buffer";
    else if (fetch(texture, width, height)) {
        pixels_ = static_cast<const u8 *>(SDL_MapGPUTransferBuffer(sDev, buffer_, false));
        if (!pixels_)
            failure_ = "map";
    }
}

Download::~Download()
{
    if (pixels_)
        SDL_UnmapGPUTransferBuffer(sDev, buffer_);
    SDL_ReleaseGPUTransferBuffer(sDev, buffer_);
}

bool Download::fetch(SDL_GPUTexture *texture, u32 width, u32 height)
{
    SDL_GPUCommandBuffer *commands = SDL_AcquireGPUCommandBuffer(sDev);
    if (!commands) {
        failure_ = "command buffer";
        return false;
    }
    SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
    if (!pass) {
        failure_ = "copy pass";
        // A command buffer that was acquired has to be submitted or cancelled; nothing was
        // recorded, so it is cancelled.
        SDL_CancelGPUCommandBuffer(commands);
        return false;
    }
    const SDL_GPUTextureRegion from{texture, 0, 0, 0, 0, 0, width, height, 1};
    const SDL_GPUTextureTransferInfo to{buffer_, 0, 0, 0};
    SDL_DownloadFromGPUTexture(pass, &from, &to);
    SDL_EndGPUCopyPass(pass);

    SDL_GPUFence *fence = SDL_SubmitGPUCommandBufferAndAcquireFence(commands);
    Port_LagMark('S');
    if (!fence) {
        failure_ = "submit";
        return false;
    }
    // Before the fence is signalled the buffer need not hold the pixels yet, so mapping has to
    // wait for this.
    const bool finished = SDL_WaitForGPUFences(sDev, true, &fence, 1);
    SDL_ReleaseGPUFence(sDev, fence);
    if (!finished)
        failure_ = "fence wait";
    return finished;
}

} // namespace sdlgpu
