/*
 * Sets up the device, the window and the shared resources of the SDL GPU renderer, and offers it
 * as two backends that differ in name and driver. gpu_init makes the device first, then chooses
 * the depth format, opens the window and makes the resources, each step building on the device. A
 * failure after the device exists goes through giveUp, which takes everything down again. The look
 * and the settings window are extras: without them a message is printed and the start goes on.
 */
#include "gs/backends/sdl/device.h"

#include "core/environment.h"
#include "gs/backends/sdl/card_name.h"
#include "gs/backends/sdl/frame.h"
#include "gs/backends/sdl/geometry.h"
#include "gs/backends/sdl/look_pass.h"
#include "gs/backends/sdl/pipelines.h"
#include "gs/backends/sdl/present.h"
#include "gs/backends/sdl/targets.h"
#include "gs/backends/sdl/textures.h"
#include "gs/window/video.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

namespace sdlgpu {

// Both backends share these, so only one of them can run at a time.
SDL_GPUDevice *sDev;
SDL_Window *sWindow;
SDL_GPUTextureFormat sDepthFormat;
bool sShadowStencil;
SDL_GPUSampler *sSamplers[16];
SDL_GPUTexture *sWhite;

// Fields left at zero mean a flat texture with one sample per pixel. The result is null on
// failure, with the reason in SDL_GetError.
SDL_GPUTexture *makeTexture(SDL_GPUTextureFormat format, SDL_GPUTextureUsageFlags usage, u32 width, u32 height,
                            u32 levels)
{
    SDL_GPUTextureCreateInfo info{};
    info.format = format;
    info.usage = usage;
    info.width = width;
    info.height = height;
    info.layer_count_or_depth = 1;
    info.num_levels = levels;
    return SDL_CreateGPUTexture(sDev, &info);
}

SDL_GPUTransferBuffer *makeTransferBuffer(SDL_GPUTransferBufferUsage usage, u32 size)
{
    const SDL_GPUTransferBufferCreateInfo info{usage, size, 0};
    return SDL_CreateGPUTransferBuffer(sDev, &info);
}

namespace {

void chooseDepthFormat()
{
    constexpr SDL_GPUTextureUsageFlags kUsage =
        SDL_GPU_TEXTUREUSAGE_SAMPLER | SDL_GPU_TEXTUREUSAGE_DEPTH_STENCIL_TARGET;
    // Asks for both uses at once, since the depth is drawn to and also sampled. Without such a
    // format the renderer still runs, only without a stencil.
    sShadowStencil =
        SDL_GPUTextureSupportsFormat(sDev, SDL_GPU_TEXTUREFORMAT_D32_FLOAT_S8_UINT, SDL_GPU_TEXTURETYPE_2D, kUsage);
    sDepthFormat = sShadowStencil ? SDL_GPU_TEXTUREFORMAT_D32_FLOAT_S8_UINT : SDL_GPU_TEXTUREFORMAT_D32_FLOAT;
    if (!sShadowStencil)
        std::fputs("klw: shadow stencil unavailable; flat shadows may show overlapping model parts\n", stderr);
}

bool makeSamplers()
{
    const auto address = [](bool clamp) {
        return clamp ? SDL_GPU_SAMPLERADDRESSMODE_CLAMP_TO_EDGE : SDL_GPU_SAMPLERADDRESSMODE_REPEAT;
    };
    // The index is itself a set of GsSampler flags, so a draw's flags pick their sampler directly.
    // Index 0 repeats both ways and takes the nearest texel.
    for (u32 i = 0; i < std::size(sSamplers); i++) {
        SDL_GPUSamplerCreateInfo info{};
        info.min_filter = info.mag_filter = i & kSampleBilinear ? SDL_GPU_FILTER_LINEAR : SDL_GPU_FILTER_NEAREST;
        // Depth textures may not be filtered, not even between levels that are never read.
        info.mipmap_mode =
            i & kSampleReplacement ? SDL_GPU_SAMPLERMIPMAPMODE_LINEAR : SDL_GPU_SAMPLERMIPMAPMODE_NEAREST;
        info.address_mode_u = address(i & kSampleClampU);
        info.address_mode_v = address(i & kSampleClampV);
        info.address_mode_w = SDL_GPU_SAMPLERADDRESSMODE_CLAMP_TO_EDGE;
        // Other textures stay at their first level. 16 is high enough for every level of a texture
        // 65536 texels wide.
        info.max_lod = i & kSampleReplacement ? 16 : 0;
        sSamplers[i] = SDL_CreateGPUSampler(sDev, &info);
    }
    // Checked only after the loop. Samplers that were made before a failure stay in the array,
    // where giveUp releases them.
    return std::ranges::all_of(sSamplers, [](SDL_GPUSampler *sampler) { return sampler != nullptr; });
}

bool makeWhite()
{
    sWhite = makeTexture(kColourFormat, kSampled, 1, 1);
    void *pixel = std::malloc(4);
    if (!sWhite || !pixel)
        return false;
    // All four bytes at 255 make an opaque white, which leaves a colour unchanged when multiplied
    // with it.
    std::memset(pixel, 0xFF, 4);
    return tex_upload(handleOf(sWhite), 0, 1, 1, 0, pixel, 4) != 0;
}

// The game can be played without the look.
void makeLook()
{
    if (!Pipelines_MakeLook()) {
        std::fprintf(stderr, "klw: look pipeline: %s (the colours stay as they are)\n", SDL_GetError());
        return;
    }
    if (Pipelines_MakeAverage() && LookPass_Start())
        return;
    std::fprintf(stderr, "klw: look balance: %s (the colours stay as they are)\n", SDL_GetError());
    // The first step has succeeded by now. Its pipeline is dropped and the pointer cleared, so
    // that the look is missing as a whole and no released handle stays behind.
    SDL_ReleaseGPUGraphicsPipeline(sDev, sGradePipe);
    sGradePipe = nullptr;
}

bool makeResources()
{
    // The steps with a message of their own print SDL_GetError at once, before another SDL call
    // can replace it. The others leave that to giveUp.
    if (!Pipelines_LoadDrawPrograms()) {
        std::fprintf(stderr, "klw: shaders: %s\n", SDL_GetError());
        return false;
    }
    if (!Geometry_Start() || !makeSamplers() || !Pipelines_LoadVuPrograms() || !makeWhite())
        return false;
    if (!Pipelines_MakeOutline()) {
        std::fprintf(stderr, "klw: outline pipeline: %s\n", SDL_GetError());
        return false;
    }
    makeLook();
    return Pipelines_LoadDepthClut() && copies_create();
}

bool openWindow()
{
    // When claiming fails the window stays open, and the caller has to close it through giveUp.
    sWindow = GsDraw_WindowCreate(0);
    if (sWindow && SDL_ClaimWindowForGPUDevice(sDev, sWindow))
        return true;
    std::fprintf(stderr, "klw: no GPU window: %s\n", SDL_GetError());
    return false;
}

// Leaves neither a window nor a device behind, so that another renderer can be tried.
void giveUp(const char *driver)
{
    // Printed before anything is released, as the calls below may change SDL's error text.
    std::fprintf(stderr, "klw: %s initialization failed: %s\n", driver, SDL_GetError());
    Textures_DropUploads();
    Geometry_Release();
    LookPass_Release();
    Pipelines_Release();
    Copies_Release();
    SDL_ReleaseGPUTexture(sDev, sWhite);
    sWhite = nullptr;
    for (SDL_GPUSampler *&sampler : sSamplers) {
        SDL_ReleaseGPUSampler(sDev, sampler);
        sampler = nullptr;
    }
    // The window has to be released from the device while both exist. The device goes after all
    // that was made from it, and the window itself last.
    if (sWindow)
        SDL_ReleaseWindowFromGPUDevice(sDev, sWindow);
    SDL_DestroyGPUDevice(sDev);
    sDev = nullptr;
    GsDraw_WindowDestroy();
    sWindow = nullptr;
}

int gpu_init(const char *driver)
{
    if (!SDL_Init(SDL_INIT_VIDEO)) {
        std::fprintf(stderr, "klw: SDL_Init: %s\n", SDL_GetError());
        return 0;
    }
    // The variable only has to be set for debug mode: even a value of 0 turns it on.
    sDev = SDL_CreateGPUDevice(SDL_GPU_SHADERFORMAT_SPIRV, Port_GetEnv("KLW_GPU_DEBUG") != nullptr, driver);
    if (!sDev) {
        std::fprintf(stderr, "klw: %s device: %s\n", driver, SDL_GetError());
        return 0;
    }
    chooseDepthFormat();
    if (!openWindow()) {
        giveUp(driver);
        return 0;
    }
    // Waiting for the screen is a property of the swapchain, which the window has only since it
    // was claimed.
    vsync_apply(Video_WaitsForScreen());
    if (!makeResources()) {
        giveUp(driver);
        return 0;
    }

    const std::string card = Card_Name();
    if (!Ui_Init(sWindow, sDev, nullptr, card.c_str()))
        std::fputs("klw: the settings window could not be set up\n", stderr);
    // An empty card name takes its comma with it.
    std::fprintf(stderr, "klw: GPU renderer: %s%s%s\n", SDL_GetGPUDeviceDriver(sDev), card.empty() ? "" : ", ",
                 card.c_str());
    std::fprintf(stderr, "klw: %d logical processors, %d MB of memory\n", SDL_GetNumLogicalCPUCores(),
                 SDL_GetSystemRAM());
    Pipelines_MakeEarlierOnes();
    return 1;
}

int vk_init()
{
    return gpu_init("vulkan");
}

int dx12_init()
{
    return gpu_init("direct3d12");
}

// Only lends the texture, which still belongs to this renderer.
GsTexture white_tex()
{
    return handleOf(sWhite);
}

// The values go by position and must follow the order of the members in GsBackend. Two functions
// of the same type in the wrong places would still compile.
constexpr GsBackend table(const char *name, int (*init)())
{
    return {name,       init,         vk_frame_end,   scale_changed,  white_tex,     tex_create,
            tex_upload, tex_destroy,  tex_slots_left, target_ensure,  target_drop,   target_color,
            target_aux, target_depth, pipe_get,       vk_target_read, vk_target_copy};
}

} // namespace

} // namespace sdlgpu

// constinit has the table filled at compile time, so it is ready before any constructor of a
// global object runs.
constinit const GsBackend sVulkanBackend = sdlgpu::table("vulkan", sdlgpu::vk_init);
constinit const GsBackend sDirect3D12Backend = sdlgpu::table("direct3d12", sdlgpu::dx12_init);
