// The overlay on each of the renderers.
#include "ui/renderer.h"

#include "core/environment.h"
#include "text/catalogues/translations.h"
#include "ui/frame/frame.h"
#include "ui/name_strips.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"

#include <SDL3/SDL.h>

#include <cstdio>
#include <cstdlib>
#include <imgui_impl_opengl3.h>
#include <imgui_impl_sdl3.h>
#include <imgui_impl_sdlgpu3.h>
#include <string_view>

namespace {

// Ui_Draw sets it and Ui_DrawAgain reads it, so a repeated picture reuses draw data only when the
// last Ui_Draw had built some. The OpenGL path doesn't touch it.
bool sIsBuilt; // this picture has a frame of the overlay

bool startGpu(SDL_Window *window, SDL_GPUDevice *device)
{
    ImGui_ImplSDLGPU3_InitInfo info;
    info.Device = device;
    // The backend builds its pipeline for one colour format, which has to be that of the texture
    // the overlay is later drawn to.
    info.ColorTargetFormat = SDL_GetGPUSwapchainTextureFormat(device, window);
    return ImGui_ImplSDL3_InitForSDLGPU(window) && ImGui_ImplSDLGPU3_Init(&info);
}

bool startOpenGl(SDL_Window *window, SDL_GLContextState *context)
{
    return ImGui_ImplSDL3_InitForOpenGL(window, context) && ImGui_ImplOpenGL3_Init("#version 330 core");
}

// Undoes a start that failed at any step. The renderer's backend goes before the platform's and
// the context last, as both backends keep their data in it.
void giveUp()
{
    const ImGuiIO &io = ImGui::GetIO();
    // A backend sets its pointer when it is initialised, so a null one was never started and must
    // not be shut down. This test needs gUi.device as it was during the start, which is why the
    // device is cleared last.
    if (io.BackendRendererUserData)
        gUi.device ? ImGui_ImplSDLGPU3_Shutdown() : ImGui_ImplOpenGL3_Shutdown();
    if (io.BackendPlatformUserData)
        ImGui_ImplSDL3_Shutdown();
    ImGui::DestroyContext();
    gUi.device = nullptr;
    gUi.direct3d = nullptr;
}

// KLW_UI_OPEN: what is open at the start, a tab's number or one of these.
void openAtStart()
{
    const char *wish = Port_GetEnv("KLW_UI_OPEN");
    if (!wish || MenuTranslation_BootPending())
        return;
    constexpr i32 kQuit = 8, kNetWindow = 9, kMods = 11;
    // Words give 0 here, so they pass the number checks and are compared as text below. An unknown
    // word opens tab 0.
    const i32 number = std::atoi(wish);
    if (number == kQuit) {
        Ui_QuitAsk();
        return;
    }
    set_open(true);
    if (number == kNetWindow)
        gPortNetMenuRequest = 1;
    else if (wish == std::string_view("spectator"))
        gUi.forcedTab = kSpectatorTab;
    else if (wish == std::string_view("updates"))
        gUi.forcedTab = kUpdatesTab;
    else
        gUi.forcedTab = number == kMods ? kModsTab : number;
}

i32 start(SDL_Window *window, SDL_GLContextState *context, const char *gpuName)
{
    std::snprintf(gUi.gpuName, sizeof(gUi.gpuName), "%s", gpuName && gpuName[0] ? gpuName : "Unavailable");
    ImGui::CreateContext();
    ImGuiIO &io = ImGui::GetIO();
    io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard | ImGuiConfigFlags_NavEnableGamepad;
    // Without a file name the library neither reads nor writes its window layout.
    io.IniFilename = nullptr;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        io.ConfigFlags |= ImGuiConfigFlags_NoMouseCursorChange;
    Style_Init();
    // The device alone picks the backend: Ui_InitD3D11 doesn't set one and so gets OpenGL.
    if (!(gUi.device ? startGpu(window, gUi.device) : startOpenGl(window, context))) {
        giveUp();
        return 0;
    }
    ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_AutoAll);
    gUi.isReady = true;
    gUiNameReady = gUiSongReady = 1;
    openAtStart();
    return 1;
}

void drawGpu(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture)
{
    ImDrawData *data = ImGui::GetDrawData();
    // This uploads the vertices in a copy pass, which can't run inside a render pass, so it comes
    // before the pass begins.
    ImGui_ImplSDLGPU3_PrepareDrawData(data, commands);
    SDL_GPUColorTargetInfo target{};
    target.texture = picture;
    // Loading keeps the picture that is already in the texture, and the overlay is blended over
    // it.
    target.load_op = SDL_GPU_LOADOP_LOAD;
    target.store_op = SDL_GPU_STOREOP_STORE;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, &target, 1, nullptr);
    ImGui_ImplSDLGPU3_RenderDrawData(data, commands, pass);
    SDL_EndGPURenderPass(pass);
}

} // namespace

i32 Ui_Init(SDL_Window *window, SDL_GPUDevice *device, SDL_GLContextState *context, const char *gpuName)
{
    gUi.device = device;
    return start(window, context, gpuName);
}

// The overlay is drawn with OpenGL here too, so a context must be current on the calling thread.
i32 Ui_InitD3D11(SDL_Window *window, ID3D11Device *, ID3D11DeviceContext *context, const char *gpuName)
{
    gUi.direct3d = context;
    return start(window, SDL_GL_GetCurrentContext(), gpuName);
}

void Ui_Draw(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture)
{
    sIsBuilt = frame_build();
    if (sIsBuilt)
        drawGpu(commands, picture);
}

void Ui_DrawAgain(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture)
{
    if (sIsBuilt)
        drawGpu(commands, picture);
}

void Ui_DrawGL()
{
    if (frame_build())
        ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
}

void Ui_DrawD3D11()
{
    Ui_DrawGL();
}
