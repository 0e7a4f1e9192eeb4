/*
 * Ends a frame by drawing the displayed target into the window, then the overlay, and swapping.
 * Window pictures are read from the back buffer, so they are taken before the swap: one before the
 * overlay is drawn and one after. The picture of the target itself is read from its own
 * framebuffer and can wait until after the swap.
 */
#include "gs/backends/opengl/present.h"

#include "core/environment.h"
#include "core/files/ppm.h"
#include "gs/backends/opengl/device.h"
#include "gs/backends/picture.h"
#include "gs/backends/picture_file.h"
#include "gs/chain.h"
#include "gs/placement/aspect.h"
#include "ui/renderer.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace opengl {
namespace {

void showPicture(const Target &target, i32 width, i32 height)
{
    const PictureRect rect = GsBackend_PlacePicture(width, height);
    // GL counts window rows from below, the rectangle from above. In a window 1080 high, a picture
    // at y 100 with a height of 800 starts at row 180.
    const i32 bottom = height - rect.y - rect.height;
    if (Port_GetEnv("KLW_GS_VERBOSE")) {
        int windowWidth = 0;
        int windowHeight = 0;
        SDL_GetWindowSize(device.window, &windowWidth, &windowHeight);
        std::fprintf(stderr, "gl: present window %dx%d pixels %dx%d aspect %d -> picture %dx%d at (%d,%d)\n",
                     windowWidth, windowHeight, width, height, Port_AspectMilli(), rect.width, rect.height, rect.x,
                     bottom);
    }

    gl.Viewport(rect.x, bottom, rect.width, rect.height);
    // The last draw of the frame may have left depth test and blending on.
    gl.Disable(GL_DEPTH_TEST);
    gl.Disablei(GL_BLEND, 0);
    gl.UseProgram(device.presentProgram);
    gl.ActiveTexture(GL_TEXTURE0);
    gl.BindTexture(GL_TEXTURE_2D, target.colour);
    // A bound sampler object overrides the filter and wrap settings of the texture.
    gl.BindSampler(0, device.samplers[kLinearClamped]);
    // No vertex data is read: the shader makes one triangle from the vertex numbers, large enough
    // to cover the viewport.
    gl.DrawArrays(GL_TRIANGLES, 0, 3);
}

void writeWindow(const std::string &path, i32 width, i32 height)
{
    const std::size_t pitch = static_cast<std::size_t>(width) * 4;
    std::vector<u8> pixels(pitch * static_cast<std::size_t>(height));
    gl.ReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    // ReadPixels delivers the bottom row first, so rows are swapped around the middle. With 5
    // rows, 0 and 4 change places, then 1 and 3, and row 2 stays.
    for (i32 row = 0; row < height / 2; row++) {
        u8 *top = pixels.data() + static_cast<std::size_t>(row) * pitch;
        std::swap_ranges(top, top + pitch, pixels.data() + static_cast<std::size_t>(height - 1 - row) * pitch);
    }
    Ppm_Write(path, width, height, pixels.data());
}

void writePicture(const Target &target, u32 frame)
{
    const bool aux = Port_GetEnv("KLW_SHOT_AUX") != nullptr;
    // Rows aren't flipped here, since a target's first row is the top of the picture.
    std::vector<u8> pixels(static_cast<std::size_t>(pictureWidth() * pictureHeight()) * 4);
    if (!readPicture(target, aux, pixels.data()))
        return;
    // Object numbers are small, so they are spread out to be seen.
    for (std::size_t i = 0; aux && i < pixels.size(); i += 4) {
        // Blue keeps the plain number, while red and green get it times 16, cut to a byte: 3
        // becomes 48, 48, 3 and 20 becomes 64, 64, 20.
        pixels[i + 2] = pixels[i];
        pixels[i] = pixels[i + 1] = static_cast<u8>(pixels[i] * 16);
    }
    Ppm_Write(PictureFile_Path("gpu", frame), pictureWidth(), pictureHeight(), pixels.data());
}

bool windowShotDue(u32 frame)
{
    const char *every = Port_GetEnv("KLW_GL_WINSHOT");
    // An unset variable, text that isn't a number, zero and negative values all mean no pictures.
    // With 60, frames 0, 60, 120 and so on are due.
    const int interval = every ? std::atoi(every) : 0;
    return interval > 0 && frame % static_cast<u32>(interval) == 0;
}

} // namespace

void present()
{
    int width = 0;
    int height = 0;
    // Pixels rather than window units, which differ on high density screens.
    SDL_GetWindowSizeInPixels(device.window, &width, &height);
    const u32 frame = gGsFrame;
    const i32 shown = GsBackend_DisplayedTarget();

    constexpr float kBlack[4] = {0, 0, 0, 1};
    gl.BindFramebuffer(GL_FRAMEBUFFER, 0);
    gl.Disable(GL_STENCIL_TEST);
    // Clearing obeys the scissor and the colour mask, so both are reset before it; otherwise old
    // picture could remain at the edges.
    gl.Disable(GL_SCISSOR_TEST);
    gl.Viewport(0, 0, width, height);
    gl.ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    gl.ClearBufferfv(GL_COLOR, 0, kBlack);
    if (shown >= 0)
        showPicture(device.targets[shown], width, height);

    if (windowShotDue(frame))
        writeWindow(PictureFile_Path("window", frame), width, height);
    Ui_DrawGL();
    if (const char *path = PictureFile_WindowShotDue(frame))
        writeWindow(path, width, height);
    SDL_GL_SwapWindow(device.window);

    if (Port_GetEnv("KLW_GS_VERBOSE"))
        if (const GLenum error = gl.GetError())
            std::fprintf(stderr, "klw: gl: frame error 0x%x\n", error);
    if (shown >= 0 && PictureFile_ShotDue(frame) && PictureFile_InRange(frame))
        writePicture(device.targets[shown], frame);
}

} // namespace opengl
