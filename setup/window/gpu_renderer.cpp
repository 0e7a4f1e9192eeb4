/*
 * Shows the setup's ImGui frames through SDL's GPU API and offers its functions as kGpuRenderer.
 * open has to succeed first, because it creates sDevice, which the others share. draw records the
 * current frame into the swapchain's texture and submits it. When KLW_SETUP_SHOT is set, takeShots
 * may then have the same draw data rendered again into a texture of its own, which is copied back
 * and written as a picture.
 */
#include "core/environment.h"
#include "core/files/ppm.h"
#include "setup/window/renderer.h"
#include "setup/window/run.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"

#include <SDL3/SDL_gpu.h>

#include <algorithm>
#include <imgui_impl_sdl3.h>
#include <imgui_impl_sdlgpu3.h>
#include <utility>

namespace {

SDL_GPUDevice *sDevice;
// Numbers the pictures' file names and goes on counting across pages.
i32 sShots;

SDL_Window *open()
{
    // SDL picks a driver that takes one of these: SPIR-V for Vulkan, DXIL for Direct3D 12, MSL for
    // Metal.
    constexpr SDL_GPUShaderFormat kShaders =
        SDL_GPU_SHADERFORMAT_SPIRV | SDL_GPU_SHADERFORMAT_DXIL | SDL_GPU_SHADERFORMAT_MSL;
    SDL_Window *window = Window_New(0);
    sDevice = window ? SDL_CreateGPUDevice(kShaders, false, nullptr) : nullptr;
    // A missing window, a missing device and a failed claim all end here, with SDL's error kept
    // for the caller.
    if (!sDevice || !SDL_ClaimWindowForGPUDevice(sDevice, window)) {
        const std::string error = SDL_GetError(); // what follows would replace it
        SDL_DestroyGPUDevice(sDevice);
        SDL_DestroyWindow(window);
        SDL_SetError("%s", error.c_str());
        return nullptr;
    }
    SDL_SetGPUSwapchainParameters(sDevice, window, SDL_GPU_SWAPCHAINCOMPOSITION_SDR, SDL_GPU_PRESENTMODE_VSYNC);
    ImGui_ImplSDL3_InitForSDLGPU(window);
    ImGui_ImplSDLGPU3_InitInfo info;
    info.Device = sDevice;
    // ImGui's pipeline is built for this format, so every texture it draws into must have it. shot
    // asks for the same one.
    info.ColorTargetFormat = SDL_GetGPUSwapchainTextureFormat(sDevice, window);
    ImGui_ImplSDLGPU3_Init(&info);
    return window;
}

void close(SDL_Window *window)
{
    // The GPU may still be using what the shutdown calls release.
    SDL_WaitForGPUIdle(sDevice);
    ImGui_ImplSDLGPU3_Shutdown();
    ImGui_ImplSDL3_Shutdown();
    SDL_ReleaseWindowFromGPUDevice(sDevice, window);
    SDL_DestroyGPUDevice(sDevice);
}

void drawInto(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture)
{
    ImDrawData *data = ImGui::GetDrawData();
    // Uploads the vertices in a copy pass, which can't be opened inside a render pass, so it comes
    // before the pass begins.
    ImGui_ImplSDLGPU3_PrepareDrawData(data, commands);
    SDL_GPUColorTargetInfo target{};
    target.texture = picture;
    target.load_op = SDL_GPU_LOADOP_CLEAR;
    target.store_op = SDL_GPU_STOREOP_STORE;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, &target, 1, nullptr);
    ImGui_ImplSDLGPU3_RenderDrawData(data, commands, pass);
    SDL_EndGPURenderPass(pass);
}

void writePicture(const std::string &path, u8 *pixels, u32 width, u32 height, SDL_GPUTextureFormat format)
{
    // Swaps blue and red to get RGBA: the bytes 10 20 30 255 become 30 20 10 255. Other formats
    // are written as they are.
    if (format == SDL_GPU_TEXTUREFORMAT_B8G8R8A8_UNORM) {
        for (u32 i = 0; i < width * height; i++)
            std::swap(pixels[i * 4], pixels[i * 4 + 2]);
    }
    Ppm_Write(path, static_cast<i32>(width), static_cast<i32>(height), pixels);
}

// The frame once more, into a texture that can be read.
void shot(SDL_Window *window, const std::string &path)
{
    i32 pixelWidth, pixelHeight;
    SDL_GetWindowSizeInPixels(window, &pixelWidth, &pixelHeight);
    const u32 width = static_cast<u32>(pixelWidth), height = static_cast<u32>(pixelHeight);
    SDL_GPUTextureCreateInfo info{};
    info.format = SDL_GetGPUSwapchainTextureFormat(sDevice, window);
    info.usage = SDL_GPU_TEXTUREUSAGE_COLOR_TARGET;
    info.width = width;
    info.height = height;
    info.layer_count_or_depth = info.num_levels = 1;
    SDL_GPUTexture *picture = SDL_CreateGPUTexture(sDevice, &info);
    // Four bytes for each pixel, so 800 by 600 takes 1,920,000.
    const SDL_GPUTransferBufferCreateInfo room{SDL_GPU_TRANSFERBUFFERUSAGE_DOWNLOAD, width * height * 4, 0};
    SDL_GPUTransferBuffer *buffer = SDL_CreateGPUTransferBuffer(sDevice, &room);
    SDL_GPUCommandBuffer *commands = SDL_AcquireGPUCommandBuffer(sDevice);
    if (picture && buffer && commands) {
        drawInto(commands, picture);
        SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
        const SDL_GPUTextureRegion from{picture, 0, 0, 0, 0, 0, width, height, 1};
        const SDL_GPUTextureTransferInfo to{buffer, 0, 0, 0};
        SDL_DownloadFromGPUTexture(pass, &from, &to);
        SDL_EndGPUCopyPass(pass);
        // A submitted buffer may not be cancelled, so the pointer becomes null and the cancel
        // below is left with work only when something could not be created.
        SDL_SubmitGPUCommandBuffer(std::exchange(commands, nullptr));
        // The download has only been queued; the pixels are there once the GPU has finished.
        SDL_WaitForGPUIdle(sDevice);
        if (void *pixels = SDL_MapGPUTransferBuffer(sDevice, buffer, false))
            writePicture(path, static_cast<u8 *>(pixels), width, height, info.format);
        SDL_UnmapGPUTransferBuffer(sDevice, buffer);
    }
    SDL_CancelGPUCommandBuffer(commands);
    SDL_ReleaseGPUTransferBuffer(sDevice, buffer);
    SDL_ReleaseGPUTexture(sDevice, picture);
}

// One for each page and step that begins. Returns whether the window is still wanted.
bool takeShots(SDL_Window *window, const char *name)
{
    constexpr i32 kFirstFrame = 4, kPageWeight = 100;
    static i32 sFrame, sShown = -1;
    if (++sFrame < kFirstFrame)
        return true;
    const auto take = [&] { shot(window, std::string(name) + "_" + std::to_string(sShots++) + ".ppm"); };
    const auto begun = std::ranges::count_if(gRun.rows, [](const StepRow &row) { return row.state != kStepPending; });
    // Joins page and begun steps in one number, so a change of either takes a picture. Page 1 with
    // 3 begun steps gives 103; the two stay apart while there are fewer than 100 steps.
    const i32 shown = gSetup.page * kPageWeight + static_cast<i32>(begun);
    if (std::exchange(sShown, shown) != shown)
        take();
    if (!Port_GetEnv("KLW_SETUP_QUIT"))
        return true;
    if (gSetup.page == kDonePage || gSetup.page == kStoppedPage) {
        take();
        return false;
    }
    // On the other pages the window stays while the run goes on, or whenever KLW_SETUP_ISO is set.
    return !Run_IsOver() || Port_GetEnv("KLW_SETUP_ISO");
}

bool draw(SDL_Window *window)
{
    SDL_GPUCommandBuffer *commands = SDL_AcquireGPUCommandBuffer(sDevice);
    SDL_GPUTexture *picture = nullptr;
    // The call can succeed and still give no texture, as with a minimized window. The commands are
    // submitted in either case.
    if (SDL_WaitAndAcquireGPUSwapchainTexture(commands, window, &picture, nullptr, nullptr) && picture)
        drawInto(commands, picture);
    SDL_SubmitGPUCommandBuffer(commands);
    const char *shots = Port_GetEnv("KLW_SETUP_SHOT");
    return !shots || takeShots(window, shots);
}

} // namespace

const RendererKind kGpuRenderer = {open, close, ImGui_ImplSDLGPU3_NewFrame, draw};
