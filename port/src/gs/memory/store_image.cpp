// The game reads a finished picture back into its own memory.
#include "core/environment.h"
#include "gs/chain.h"
#include "gs/memory/memory.h"
#include "gs/snapshots.h"
#include "gs/thread/render_thread.h"
#include "gs/window/video.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

constexpr u32 kWidth = 512;
constexpr u32 kRows = 448;
constexpr u32 kFrameBlocks = 3584; // of a frame buffer
constexpr u32 kBlocksPerRow = 8;

// A picture of one frame; the game fetches it in strips.
struct Picture {
    bool known;
    u32 frame;
    u32 buffer;

    bool is(u32 wanted) const { return known && frame == gGsFrame && buffer == wanted; }
};
Picture sSnapshot;
Picture sKeptPicture;
u8 kept[kRows * kWidth * 4];

void storeFromMemory(u32 base, u32 firstRow, u32 width, u32 rows, u8 *out)
{
    for (u32 row = firstRow; row < std::min(firstRow + rows, kRows); row++) {
        for (u32 x = 0; x < width; x++, out += 3) {
            const u32 colour = Gs_VramRead(base, kWidth / 64, kGsCt32, x, row);
            std::memcpy(out, &colour, 3);
        }
    }
}

// A renderer that can keep the picture itself draws from there what the game makes of it, so nothing has to be read.
bool takeSnapshot(u32 buffer)
{
    if (Port_GetEnv("KLW_XFADE_READ"))
        return false;
    if (sSnapshot.is(buffer))
        return true;
    if (!GsGpu_Snapshot(static_cast<i32>(buffer)))
        return false;
    sSnapshot = {true, gGsFrame, buffer};
    return true;
}

void storeFromRenderer(u32 buffer, u32 firstRow, u32 width, u32 rows, u8 *out)
{
    if (!sKeptPicture.is(buffer)) {
        sKeptPicture.known = false;
        if (!GsGpu_ReadFrame(static_cast<i32>(buffer), kept))
            return;
        sKeptPicture = {true, gGsFrame, buffer};
    }
    for (u32 row = firstRow; row < std::min(firstRow + rows, kRows); row++)
        for (u32 x = 0; x < width; x++, out += 3)
            std::memcpy(out, kept + (row * kWidth + x) * 4, 3);
}

} // namespace

void Gs_StoreImage(u32 address, u32 width, u32 rows, void *destination)
{
    width = std::min(width, kWidth);
    auto *const out = static_cast<u8 *>(destination);
    std::memset(out, 0, std::size_t{rows} * width * 3);

    const u32 buffer = address / kFrameBlocks * (kFrameBlocks / kGsBlocksPerPage);
    const u32 firstRow = address % kFrameBlocks / kBlocksPerRow;
    if (Port_GetEnv("KLW_GS_VERBOSE") || Port_GetEnv("KLW_STORE_LOG"))
        std::fprintf(stderr, "gs: frame %u: the game reads %ux%u back from buffer %#x, row %u\n", gGsFrame.load(),
                     width, rows, buffer, firstRow);

    if (!GsGpu_Enabled()) {
        if (gs_on())
            storeFromMemory(address / kFrameBlocks * kFrameBlocks, firstRow, width, rows, out);
        return;
    }
    // The OpenGL context belongs to the render thread.
    if (Gs_RenderThreaded() && GsGpu_BackendIsGl())
        return;
    Gs_RenderIdle();
    if (!takeSnapshot(buffer))
        storeFromRenderer(buffer, firstRow, width, rows, out);
}
