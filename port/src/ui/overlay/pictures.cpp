/*
 * Turns pixels and PNG data into textures for the renderer in use, and draws text only as far as
 * the font atlas has room. A PNG goes from Ui_PngTexture through Ui_DecodedPng to Ui_Texture,
 * which chooses SDL's GPU interface, Direct3D or OpenGL by the fields of gUi. Ui_TextureFree
 * chooses by the same fields, so they must not change during a texture's life. Measuring and
 * drawing text both ask canDraw first, so a refused text has no size and leaves no mark.
 */
#include "ui/overlay/pictures.h"

#include "core/files/png.h"
#include "gs/backends/backend.h"
#include "gs/backends/direct3d11/direct3d11.h"
#include "gs/backends/opengl/opengl.h"
#include "platform/file.h"
#include "platform/graphics/direct3d11.h"
#include "text/picture.h"
#include "ui/overlay/state.h"

#include <SDL3/SDL.h>

#include <cstring>
#include <imgui_internal.h>
#include <stb_image.h>
#include <vector>

static constexpr u32 kLongestSide = 4096;

// Direct3D's pictures, by which the library's OpenGL names are given back.
static std::vector<ID3D11ShaderResourceView *> sViews;

static SDL_GPUTexture *newGpuTexture(u32 width, u32 height)
{
    SDL_GPUTextureCreateInfo info{};
    info.type = SDL_GPU_TEXTURETYPE_2D;
    info.format = SDL_GPU_TEXTUREFORMAT_R8G8B8A8_UNORM;
    info.usage = SDL_GPU_TEXTUREUSAGE_SAMPLER;
    info.width = width;
    info.height = height;
    info.layer_count_or_depth = 1;
    info.num_levels = 1;
    return SDL_CreateGPUTexture(gUi.device, &info);
}

// Each step runs only if the one before gave something, and there is a single way out, so the
// transfer buffer is released after a failure too.
static bool upload(SDL_GPUTexture *texture, const u8 *pixels, u32 width, u32 height)
{
    // Four bytes for each pixel: 256 x 128 needs 131072. At kLongestSide squared it is 67108864,
    // well within 32 bits.
    const SDL_GPUTransferBufferCreateInfo info{SDL_GPU_TRANSFERBUFFERUSAGE_UPLOAD, width * height * 4, 0};
    SDL_GPUTransferBuffer *buffer = SDL_CreateGPUTransferBuffer(gUi.device, &info);
    void *memory = buffer ? SDL_MapGPUTransferBuffer(gUi.device, buffer, false) : nullptr;
    SDL_GPUCommandBuffer *commands = memory ? SDL_AcquireGPUCommandBuffer(gUi.device) : nullptr;
    if (memory) {
        std::memcpy(memory, pixels, info.size);
        SDL_UnmapGPUTransferBuffer(gUi.device, buffer);
    }
    if (commands) {
        const SDL_GPUTextureTransferInfo source{buffer, 0, width, height};
        SDL_GPUTextureRegion target{};
        target.texture = texture;
        target.w = width;
        target.h = height;
        target.d = 1;
        SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
        SDL_UploadToGPUTexture(pass, &source, &target, false);
        SDL_EndGPUCopyPass(pass);
    }
    const bool done = commands && SDL_SubmitGPUCommandBuffer(commands);
    // SDL keeps a released buffer alive until the submitted commands are done with it, so there is
    // no need to wait here.
    if (buffer)
        SDL_ReleaseGPUTransferBuffer(gUi.device, buffer);
    return done;
}

static ImTextureID makeGpuTexture(const u8 *pixels, i32 width, i32 height)
{
    const u32 w = static_cast<u32>(width), h = static_cast<u32>(height);
    SDL_GPUTexture *texture = newGpuTexture(w, h);
    // A texture whose upload failed has no defined content, so it is given back and the caller
    // gets 0.
    if (texture && !upload(texture, pixels, w, h)) {
        SDL_ReleaseGPUTexture(gUi.device, texture);
        texture = nullptr;
    }
    return reinterpret_cast<ImTextureID>(texture);
}

static ImTextureID makeDirect3dTexture(const u8 *pixels, i32 width, i32 height)
{
    ID3D11ShaderResourceView *view = GsDx11_StripTexture(pixels, width, height);
    if (!view)
        return ImTextureID_Invalid;
    sViews.push_back(view);
    return D3D11_OpenGlName(view);
}

ImTextureID Ui_Texture(u8 *pixels, i32 width, i32 height)
{
    // Takes the pixels over before the checks, so that the early returns free them too.
    const std::unique_ptr<u8, Free> owned(pixels);
    if (!gUi.isReady || !pixels || width <= 0 || height <= 0)
        return ImTextureID_Invalid;
    if (gUi.device)
        return makeGpuTexture(pixels, width, height);
    return gUi.direct3d ? makeDirect3dTexture(pixels, width, height) : GsGl_StripTexture(pixels, width, height);
}

void Ui_TextureFree(ImTextureID texture)
{
    if (texture == ImTextureID_Invalid)
        return;
    if (gUi.device) {
        SDL_ReleaseGPUTexture(gUi.device, reinterpret_cast<SDL_GPUTexture *>(texture));
    } else if (gUi.direct3d) {
        // Finds the view by its name, frees it and drops its entry in one pass. A name that isn't
        // in the list changes nothing.
        std::erase_if(sViews, [&](ID3D11ShaderResourceView *view) {
            const bool isIt = D3D11_OpenGlName(view) == texture;
            if (isIt)
                GsDx11_StripTextureFree(view);
            return isIt;
        });
    } else {
        GsGl_StripTextureFree(static_cast<u32>(texture));
    }
}

ImTextureID Ui_PngTexture(const char *path, i32 *width, i32 *height)
{
    const std::optional<std::string> file = File_ReadWhole(path);
    return file ? Ui_DecodedPng(*file, width, height) : ImTextureID_Invalid;
}

ImTextureID Ui_DecodedPng(std::string_view file, i32 *width, i32 *height)
{
    // Asked before anything is decoded. On a refusal, width and height keep what the caller had in
    // them.
    if (!Png_Fits(file.data(), file.size(), kLongestSide))
        return ImTextureID_Invalid;
    int channels = 0;
    // The 4 makes the decoder give red, green, blue and alpha whatever the file holds, as
    // Ui_Texture expects. The result comes from malloc, and Ui_Texture takes it over.
    u8 *pixels = stbi_load_from_memory(reinterpret_cast<const stbi_uc *>(file.data()), static_cast<int>(file.size()),
                                       width, height, &channels, 4);
    return pixels ? Ui_Texture(pixels, *width, *height) : ImTextureID_Invalid;
}

GamePicture Overlay_GamePicture()
{
    return {static_cast<float>(gUiPresentX), static_cast<float>(gUiPresentY), static_cast<float>(gUiPresentW),
            static_cast<float>(gUiPresentH)};
}

// The font texture holds 8192 x 8192 pixels, and every size has letters of its own there. A quarter leaves it well
// packed.
static bool canDraw(ImFont *font, float size, const char *text)
{
    constexpr float kLargest = 2000, kMostPixels = 8192 * 8192 / 4;

    // Put as a negation so that a size that is not a number is refused as well.
    if (!(size >= 1 && size <= kLargest))
        return false;
    ImFontAtlas *atlas = font->ContainerAtlas;
    // A rough estimate that counts each byte as a square of the font size: 20 bytes at size 100
    // make 200000 pixels. At size 1000 they make 20 million, above the limit of 16777216, so that
    // text is refused even with an empty atlas.
    const float pixels = static_cast<float>(std::strlen(text)) * size * size;
    const auto isFull = [&] {
        const i32 taken = atlas->Builder->RectsPackedSurface - atlas->Builder->RectsDiscardedSurface;
        return static_cast<float>(taken) + pixels > kMostPixels;
    };
    if (isFull())
        ImFontAtlasBuildDiscardBakes(atlas, 2); // all that the last pictures didn't need
    // Counted anew, since discarding may have made room.
    return !isFull();
}

ImVec2 Ui_TextSize(ImFont *font, float size, const char *text, float wrap)
{
    return canDraw(font, size, text) ? font->CalcTextSizeA(size, FLT_MAX, wrap, text) : ImVec2();
}

void Ui_Text(ImDrawList *list, ImFont *font, float size, ImVec2 at, ImU32 colour, const char *text, float wrap)
{
    if (canDraw(font, size, text))
        list->AddText(font, size, at, colour, text, nullptr, wrap);
}

void Ui_OutlinedText(ImDrawList *list, ImFont *font, float size, ImVec2 at, ImU32 colour, ImU32 outline, float distance,
                     const char *text, float wrap)
{
    // Walks a 3 x 3 grid around the text: 0 is up and left, 5 is straight right. The middle, 4, is
    // left out because the text itself goes there last, above its outline.
    for (i32 i = 0; i < 9; i++) {
        const float x = static_cast<float>(i % 3 - 1), y = static_cast<float>(i / 3 - 1);
        if (i != 4)
            Ui_Text(list, font, size, {at.x + x * distance, at.y + y * distance}, outline, text, wrap);
    }
    Ui_Text(list, font, size, at, colour, text, wrap);
}
