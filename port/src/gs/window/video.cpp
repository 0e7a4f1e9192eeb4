#include "gs/window/video.h"

#include "core/environment.h"
#include "core/files/profile.h"
#include "core/settings.h"
#include "gs/draw/records.h"
#include "gs/texture/packs/packs.h"
#include "gs/window/video_settings.h"
#include "platform/graphics/card.h"
#include "platform/memory.h"
#include "text/menu_text.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

struct BackendName {
    std::string_view name; // in KLW_GPU_API
    const GsBackend *backend;
};
constexpr BackendName kBackendNames[] = {
    {"vk", &sVulkanBackend},       {"vulkan", &sVulkanBackend},
    {"gl", &sGlBackend},           {"opengl", &sGlBackend},
    {"dx9", &sDirect3D12Backend},  {"direct3d9", &sDirect3D12Backend},
    {"dx12", &sDirect3D12Backend}, {"direct3d12", &sDirect3D12Backend},
    {"dx11", &sDirect3D11Backend}, {"direct3d11", &sDirect3D11Backend},
};

enum ApiSetting : i32 { kAutomatic, kOpenGl, kDirect3D12, kDirect3D11, kRetiredDirect3D };

bool start(const GsBackend &backend)
{
    const float scale = gsScale;
    sBackend = &backend;
    if (backend.init())
        return true;
    sBackend = nullptr;
    gsScale = scale;
    return false;
}

bool startNamed(std::string_view name)
{
    for (const BackendName &known : kBackendNames) {
        if (known.name == name)
            return start(*known.backend);
    }
    std::fprintf(stderr, "klw: unknown KLW_GPU_API=%s (try vulkan, gl, dx11, dx12 or auto)\n", name.data());
    return false;
}

// What the player chose in the settings; null leaves it to us.
const GsBackend *preferredBackend()
{
    switch (Port_Setting("gpu_api", kAutomatic)) {
    case kOpenGl:
        return &sGlBackend;
    case kDirect3D11:
        return &sDirect3D11Backend;
    case kRetiredDirect3D:
        Port_SettingSave("gpu_api", kDirect3D12);
        Port_SettingsWrite();
        std::fputs("klx: retired DirectX preference migrated to DirectX 12\n", stderr);
        return &sDirect3D12Backend;
    case kDirect3D12:
        return &sDirect3D12Backend;
    default:
        return nullptr;
    }
}

bool startBest()
{
    if (const GsBackend *preferred = preferredBackend()) {
        if (start(*preferred))
            return true;
        std::fprintf(stderr, "klw: %s unavailable; trying Vulkan\n", preferred->name);
    }
    // Mesa draws a battle on the processor half again as fast through OpenGL.
    if (!GraphicsCard_Exists() && start(sGlBackend))
        return true;
    if (start(sVulkanBackend))
        return true;
    std::fputs("klw: Vulkan unavailable; trying OpenGL\n", stderr);
    return start(sGlBackend);
}

float firstScale()
{
    if (const char *wanted = Port_GetEnv("KLW_SCALE"))
        return Video_NormalScale(std::strtof(wanted, nullptr));
    return Video_NormalScale(static_cast<float>(Port_Setting("scale_percent", Port_Setting("scale", 2) * 100)) / 100);
}

} // namespace

i32 GsGpu_Init()
{
    gsScale = firstScale();
    if (!GsDraw_AllocateLists())
        return 0;
    Memory_KeepFreed();
    const char *api = Port_GetEnv("KLW_GPU_API");
    const bool chosen = api && std::string_view(api) != "auto";
    if (!(chosen ? startNamed(api) : startBest()))
        return 0;

    const char *data = Port_GetEnv("KLW_DATA");
    std::fprintf(stderr, "klx: game profile=%s data=%s\n", Port_GameProfileEnglish() ? "English" : "Spanish",
                 data ? data : "gamedata");
    gsWhite = sBackend->white_tex();
    Video_LoadSettings();
    TexPack_Init();
    return 1;
}

i32 GsGpu_BackendIsGl()
{
    return sBackend == &sGlBackend;
}
