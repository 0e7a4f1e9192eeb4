/*
 * Chooses the renderer and starts it. candidates() puts the backends in order, from the
 * environment variable or else from the player's setting and the graphics card, and startBest()
 * tries them until one starts; sBackend then points to it. GsGpu_Init sets the scale before that
 * and loads what depends on a running backend afterwards. GsGpu_NeedsGameThread judges by the same
 * list without starting anything.
 */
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

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <string_view>
#include <vector>

namespace {

struct BackendName {
    std::string_view name; // in KLW_GPU_API
    const GsBackend *backend;
};
// The names of Direct3D 9 are still accepted and lead to Direct3D 12.
constexpr BackendName kBackendNames[] = {
    {"vk", &sVulkanBackend},       {"vulkan", &sVulkanBackend},
    {"gl", &sGlBackend},           {"opengl", &sGlBackend},
    {"dx9", &sDirect3D12Backend},  {"direct3d9", &sDirect3D12Backend},
    {"dx12", &sDirect3D12Backend}, {"direct3d12", &sDirect3D12Backend},
    {"dx11", &sDirect3D11Backend}, {"direct3d11", &sDirect3D11Backend},
};

// These numbers are stored in the player's settings, so their order must not change.
enum ApiSetting : i32 { kAutomatic = -1, kVulkan, kOpenGl, kDirect3D12, kDirect3D11, kRetiredDirect3D };

bool start(const GsBackend &backend)
{
    // A failed init may have changed the scale. It is put back so that the next backend starts
    // from the same value.
    const float scale = gsScale;
    sBackend = &backend;
    if (backend.init())
        return true;
    sBackend = nullptr;
    gsScale = scale;
    return false;
}

// What the player chose in the settings; null leaves it to us.
const GsBackend *preferredBackend()
{
    switch (Port_Setting("gpu_api", kAutomatic)) {
    case kVulkan:
        return &sVulkanBackend;
    case kOpenGl:
        return &sGlBackend;
    case kDirect3D11:
        return &sDirect3D11Backend;
    case kRetiredDirect3D:
        // The new value is written at once, so the next start finds kDirect3D12 and doesn't come
        // here again.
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

// The renderers to try, one after another. None when the one that was asked for doesn't exist.
std::vector<const GsBackend *> candidates()
{
    const char *name = Port_GetEnv("KLW_GPU_API");
    if (name && std::string_view(name) != "auto") {
        const auto known = std::ranges::find(kBackendNames, name, &BackendName::name);
        // A backend named in the environment is the only candidate, with no other to fall back on.
        return known != std::end(kBackendNames) ? std::vector{known->backend} : std::vector<const GsBackend *>{};
    }
    std::vector<const GsBackend *> list = {&sVulkanBackend, &sGlBackend};
    const GsBackend *preferred = preferredBackend();
    // Mesa draws a battle on the processor half again as fast through OpenGL.
    if (preferred != &sVulkanBackend && !GraphicsCard_Exists())
        std::ranges::reverse(list);
    // Direct3D 12 as the preference gives Direct3D 12, Vulkan, OpenGL with a card, and Direct3D
    // 12, OpenGL, Vulkan without one.
    if (preferred && preferred != list.front())
        list.insert(list.begin(), preferred);
    return list;
}

bool startBest()
{
    const std::vector<const GsBackend *> list = candidates();
    if (list.empty())
        std::fprintf(stderr, "klw: unknown KLW_GPU_API=%s (try vulkan, gl, dx11, dx12 or auto)\n",
                     Port_GetEnv("KLW_GPU_API"));
    for (u32 i = 0; i < list.size(); i++) {
        if (start(*list[i]))
            return true;
        // Only the first candidate can be a Direct3D backend, so the next one is either Vulkan or
        // OpenGL.
        if (i + 1 < list.size())
            std::fprintf(stderr, "klw: %s unavailable; trying %s\n",
                         list[i] == &sVulkanBackend ? "Vulkan" : list[i]->name,
                         list[i + 1] == &sVulkanBackend ? "Vulkan" : "OpenGL");
    }
    return false;
}

float firstScale()
{
    if (const char *wanted = Port_GetEnv("KLW_SCALE"))
        return Video_NormalScale(std::strtof(wanted, nullptr));
    // Without scale_percent, the whole-number setting counts: its default of 2 becomes 200 percent
    // and then 2.0.
    return Video_NormalScale(static_cast<float>(Port_Setting("scale_percent", Port_Setting("scale", 2) * 100)) / 100);
}

} // namespace

i32 GsGpu_Init()
{
    gsScale = firstScale();
    if (!GsDraw_AllocateLists())
        return 0;
    Memory_KeepFreed();
    if (!startBest())
        return 0;

    const char *data = Port_GetEnv("KLW_DATA");
    std::fprintf(stderr, "klx: game profile=%s data=%s\n", Port_GameProfileEnglish() ? "English" : "Spanish",
                 data ? data : "gamedata");
    // The white texture comes from the backend, so one must have started.
    gsWhite = sBackend->white_tex();
    Video_LoadSettings();
    TexPack_Init();
    return 1;
}

// OpenGL belongs to one thread, and the game thread reads pictures back. Direct3D 11 is drawn through OpenGL.
bool GsGpu_NeedsGameThread()
{
    const std::vector<const GsBackend *> list = candidates();
    constexpr const GsBackend *kOpenGlBackends[] = {&sGlBackend, &sDirect3D11Backend};
    const auto openGl = std::ranges::find_first_of(list, kOpenGlBackends);
    // True if no Vulkan stands before the first backend that uses OpenGL: Direct3D 12, OpenGL,
    // Vulkan gives true, and Vulkan, OpenGL gives false.
    return openGl != list.end() && std::find(list.begin(), openGl, &sVulkanBackend) == openGl;
}

i32 GsGpu_BackendIsGl()
{
    // Direct3D 11 isn't counted here, unlike in GsGpu_NeedsGameThread.
    return sBackend == &sGlBackend;
}
