/*
 * Draws a scene and turns the frame buffer into a Screenshot that can be compared or saved.
 * drawScene does this in the running process, while drawInSoftware does it in a forked child and
 * gets the pixels back through shared memory. Both take the same path: set up the buffers, send
 * the scene's display list, read three bytes a pixel and pack them into words. Comparing allows a
 * tolerance for each colour channel and, where only the shape counts, a shift of one pixel.
 */
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/memory/memory.h"
#include "tests/gs/display_list.h"
#include "tests/gs/scenes.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace {

constexpr u32 kBytes = Screenshot::kWidth * Screenshot::kHeight * 3;

void readFrame(u8 *rgb)
{
    Gs_StoreImage(0, Screenshot::kWidth, Screenshot::kHeight, rgb);
}

void draw(const Scene &scene)
{
    // The scenes' frame buffer is the one on screen. The other one gets the clear of the swap.
    static GsDoubleBuffer buffers;
    // The buffers are set up again for each scene, and the swap comes before the list, so the
    // scene is drawn after the clear.
    sceGsSetDefDBuff(&buffers, kGsCt32, Screenshot::kWidth, Screenshot::kHeight, 2, kGsZ24, 1);
    sceGsSwapDBuff(&buffers, 0);

    DisplayList list;
    scene.build(list);
    list.end();
    list.send();
}

Screenshot pictureOf(const u8 *rgb)
{
    Screenshot picture;
    // Three bytes go into the low end of each 32-bit pixel, so red is the lowest byte and the top
    // byte isn't part of the picture.
    for (u32 i = 0; i < kBytes / 3; i++)
        std::memcpy(picture.data() + i, rgb + i * 3, 3);
    return picture;
}

// The channel that differs most decides: 0x102030 and 0x122035 are 5 apart. The top byte is
// ignored.
i32 channelDistance(u32 a, u32 b)
{
    i32 greatest = 0;
    for (u32 shift = 0; shift < 24; shift += 8)
        greatest =
            std::max(greatest, std::abs(static_cast<i32>(a >> shift & 0xFF) - static_cast<i32>(b >> shift & 0xFF)));
    return greatest;
}

bool hasAround(const Screenshot &picture, u32 x, u32 y, u32 colour, i32 tolerance)
{
    // The 3 x 3 neighbourhood is cut off at the borders. Subtracting the comparison keeps an
    // unsigned 0 from wrapping round.
    for (u32 v = y - (y > 0); v <= std::min(y + 1, Screenshot::kHeight - 1); v++) {
        for (u32 u = x - (x > 0); u <= std::min(x + 1, Screenshot::kWidth - 1); u++) {
            if (channelDistance(picture.at(u, v), colour) <= tolerance)
                return true;
        }
    }
    return false;
}

void savePictures(std::initializer_list<const Screenshot *> pictures, const std::string &path)
{
    std::vector<u32> pixels;
    for (u32 y = 0; y < Screenshot::kHeight; y++) {
        // Pixels are stored row by row, so each row takes its part from every picture in turn
        // before the next row begins.
        for (const Screenshot *picture : pictures) {
            // Screenshots carry no alpha, and without these bits the PNG could come out
            // transparent.
            for (u32 x = 0; x < Screenshot::kWidth; x++)
                pixels.push_back(picture->at(x, y) | 0xFF000000);
        }
    }
    const auto width = static_cast<int>(Screenshot::kWidth * pictures.size());
    stbi_write_png(path.c_str(), width, Screenshot::kHeight, 4, pixels.data(), width * 4);
}

} // namespace

double Screenshot::difference(const Screenshot &other, i32 tolerance) const
{
    std::size_t different = 0;
    for (std::size_t i = 0; i < pixels_.size(); i++)
        different += channelDistance(pixels_[i], other.pixels_[i]) > tolerance;
    return static_cast<double>(different) / static_cast<double>(pixels_.size());
}

double Screenshot::differenceInShape(const Screenshot &other, i32 tolerance) const
{
    std::size_t different = 0;
    for (u32 y = 0; y < kHeight; y++) {
        // Both directions are needed. If a lone dot is missing from this picture, each pixel here
        // still finds its colour in the other one, and only the search for the dot's colour
        // notices.
        for (u32 x = 0; x < kWidth; x++)
            different +=
                !hasAround(other, x, y, at(x, y), tolerance) || !hasAround(*this, x, y, other.at(x, y), tolerance);
    }
    return static_cast<double>(different) / static_cast<double>(pixels_.size());
}

void Screenshot::savePng(const std::string &path) const
{
    savePictures({this}, path);
}

void Screenshot::savePngBeside(const Screenshot &other, const std::string &path) const
{
    savePictures({this, &other}, path);
}

Screenshot drawScene(const Scene &scene)
{
    setenv("KLW_XFADE_READ", "1", 1); // pictures are to be read, not kept by the renderer
    setenv("KLW_INTERP", "0", 1);
    setenv("KLW_FRAME_SKIP", "0", 1);
    draw(scene);
    std::vector<u8> rgb(kBytes);
    readFrame(rgb.data());
    return pictureOf(rgb.data());
}

Screenshot drawInSoftware(const Scene &scene)
{
    // The mapping must be shared: with a private one the child's pixels would never reach this
    // process.
    void *const shared = mmap(nullptr, kBytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    const pid_t child = fork();
    if (child == 0) {
        // Set in the child only, so the parent keeps its own choice of renderer.
        setenv("KLW_GS", "software", 1);
        draw(scene);
        readFrame(static_cast<u8 *>(shared));
        // Leaves without running the exit handlers and without flushing the output buffers that
        // were copied from the parent.
        _exit(0);
    }
    int status = 0;
    // The pixels are complete only when the child has ended.
    waitpid(child, &status, 0);
    // Copied before the memory is unmapped, even if the child failed, and then never returned.
    const Screenshot picture = pictureOf(static_cast<const u8 *>(shared));
    munmap(shared, kBytes);
    // The status is nonzero for an exit code as well as for a signal, so a crash in the child
    // stops here too.
    if (status != 0) {
        std::fprintf(stderr, "the software rasteriser could not draw \"%s\"\n", scene.name);
        std::abort();
    }
    return picture;
}
