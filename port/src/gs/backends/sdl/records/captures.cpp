/*
 * Reads pictures back from the graphics card and writes them as PPM files or hands them to the
 * video stream. The two entry points first decide whether the frame is wanted, because a readback
 * waits for the card. takeGame reads the displayed target and takeWindow a copy of the last
 * presented window; both go through download, which leaves four bytes a pixel in a Picture.
 */
#include "gs/backends/sdl/records/captures.h"

#include "core/environment.h"
#include "core/files/ppm.h"
#include "core/pace.h"
#include "gs/backends/picture.h"
#include "gs/backends/picture_file.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/present.h"
#include "gs/backends/sdl/records/download.h"
#include "gs/backends/sdl/records/video_stream.h"
#include "gs/backends/sdl/targets.h"
#include "gs/chain.h"
#include "menus/port_screen.h"
#include "peer/tag_room.h"

#include <SDL3/SDL_error.h>

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

namespace sdlgpu {

namespace {

// Four bytes a pixel, R, G and B first.
struct Picture {
    u32 width = 0;
    u32 height = 0;
    std::vector<u8> pixels;
};

// The caller sets the width and height beforehand; only the pixels are filled in here.
bool download(SDL_GPUTexture *texture, u32 bytesPerPixel, Picture *picture)
{
    const Download result(texture, picture->width, picture->height, bytesPerPixel);
    if (!result.pixels()) {
        std::fprintf(stderr, "GPU capture failed: %s: %s\n", result.failure(), SDL_GetError());
        return false;
    }
    const std::size_t count = std::size_t{picture->width} * picture->height;
    picture->pixels.resize(count * 4);
    if (bytesPerPixel == 4) {
        std::memcpy(picture->pixels.data(), result.pixels(), count * 4);
        return true;
    }
    // An alpha byte, whose low numbers would hardly be told apart as they are.
    for (std::size_t i = 0; i < count; i++) {
        const u8 value = result.pixels()[i];
        // The product keeps its low eight bits only: 5 gives 80, 80, 5, but 16 gives 0, 0, 16. The
        // third byte therefore holds the exact value.
        const u8 colour[4] = {static_cast<u8>(value * 16), static_cast<u8>(value * 16), value, 0};
        std::memcpy(&picture->pixels[i * 4], colour, 4);
    }
    return true;
}

bool takeGame(bool aux, Picture *picture)
{
    const TargetTextures *shown = Targets_Get(GsBackend_DisplayedTarget());
    picture->width = static_cast<u32>(kPictureWidth * gsScale);
    picture->height = static_cast<u32>(kPictureHeight * gsScale);
    return shown && download(aux ? shown->aux : shown->colour, aux ? 1 : 4, picture);
}

bool takeWindow(Picture *picture)
{
    SDL_GPUTexture *copy = Present_Again(&picture->width, &picture->height);
    const bool taken = copy && download(copy, 4, picture);
    // The download has already waited for the card, so the copy can go whether or not the read
    // succeeded.
    SDL_ReleaseGPUTexture(sDev, copy);
    const SDL_GPUTextureFormat format = SDL_GetGPUSwapchainTextureFormat(sDev, sWindow);
    if (taken &&
        (format == SDL_GPU_TEXTUREFORMAT_B8G8R8A8_UNORM || format == SDL_GPU_TEXTUREFORMAT_B8G8R8A8_UNORM_SRGB)) {
        // These formats store blue first. Bytes 0 and 2 change places, so that red leads as in a
        // picture of the game.
        for (std::size_t i = 0; i < picture->pixels.size(); i += 4)
            std::swap(picture->pixels[i], picture->pixels[i + 2]);
    }
    return taken;
}

void write(const std::string &path, const Picture &picture)
{
    Ppm_Write(path, static_cast<i32>(picture.width), static_cast<i32>(picture.height), picture.pixels.data());
}

__attribute__((format(printf, 1, 2))) std::string formatted(const char *format, ...)
{
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    // A text longer than 1023 characters is cut off there.
    std::vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    return text;
}

bool shotDue(bool listWasEmpty)
{
    const u32 frame = gGsFrame;
    bool due = PictureFile_ShotDue(frame);
    // The exchange reads and clears the request in one step, so it is served once at most. It is
    // also used up when the frame turns out to be out of range.
    due |= gPortTagCaptureRequest.exchange(0) != 0;
    due |= Port_GetTestEnv("KLX_TAG_PRESENT_SHOTS") && frame % 8 == 0 && !listWasEmpty;
    return due && PictureFile_InRange(frame);
}

std::string shotPath()
{
    const u32 frame = gGsFrame;
    if (const char *folder = Port_GetTestEnv("KLX_TAG_PRESENT_SHOTS"))
        return formatted("%s/gpu_%05u.ppm", folder, frame);
    return PictureFile_Path("gpu", frame);
}

} // namespace

void Captures_TakeWindow()
{
    std::string path;
    // A due window shot goes first. The tag request is cleared only in the other branch, so it
    // then stays for a later frame.
    if (const char *wanted = PictureFile_WindowShotDue(gGsFrame)) {
        path = wanted;
    } else if (const char *prefix = Port_GetTestEnv("KLX_TAG_UI_SHOT_PREFIX"); prefix && gPortTagUiCaptureRequest) {
        path = formatted("%s-%02d.ppm", prefix, gPortTagUiCaptureRequest);
        gPortTagUiCaptureRequest = 0;
    }
    Picture picture;
    if (!path.empty() && takeWindow(&picture))
        write(path, picture);
}

void Captures_TakePicture()
{
    if (GsBackend_DisplayedTarget() < 0)
        return;
    Picture picture;
    // The frames due are asked for before the range is tested. Asking moves the stream's clock on,
    // so frames outside the range are not owed later.
    if (const i32 frames = VideoStream_FramesDue(); frames && PictureFile_InRange(gGsFrame)) {
        if (Port_GetTestEnv("KLX_TAG_VIDEO_UI") ? takeWindow(&picture) : takeGame(false, &picture))
            VideoStream_Write(picture.pixels.data(), picture.width, picture.height, frames);
    }
    if (shotDue(gsDrawCount == 0) && takeGame(Port_GetEnv("KLW_SHOT_AUX") != nullptr, &picture))
        write(shotPath(), picture);
}

} // namespace sdlgpu
