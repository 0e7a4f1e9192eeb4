/*
 * Prints and, if asked, shortens the frame's draw list according to environment variables. The
 * summary comes first and shows the full counts; the cut comes before the tail, so the tail ends
 * with the last draw that is kept.
 */
#include "gs/backends/opengl/traces.h"

#include "core/environment.h"
#include "gs/backends/opengl/device.h"
#include "gs/chain.h"
#include "gs/texture/cache.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace opengl {
namespace {

// Finds the draw that spoils a picture: without it and those after it the fault is gone.
void cutList(u32 frame)
{
    // Expects "frame:count": "120:35" keeps the first 35 draws of frame 120. Number parsing stops
    // at the colon, and without a colon nothing is cut.
    const char *wanted = Port_GetEnv("KLW_GPU_CUT");
    const char *colon = wanted ? std::strchr(wanted, ':') : nullptr;
    if (!colon || std::strtoul(wanted, nullptr, 10) != frame)
        return;
    // Never raises the count: with 20 draws and a wish for 35, all 20 stay.
    const u32 kept = std::min(gsDrawCount, static_cast<u32>(std::strtoul(colon + 1, nullptr, 10)));
    std::fprintf(stderr, "cut: frame %u has %u draws, keeping %u\n", frame, gsDrawCount, kept);
    gsDrawCount = kept;
}

void printTail(u32 frame)
{
    constexpr u32 kTail = 14;
    const char *wanted = Port_GetEnv("KLW_GPU_TAIL");
    if (!wanted || std::strtoul(wanted, nullptr, 10) != frame)
        return;
    // Subtracting the smaller number keeps the unsigned start from wrapping below zero. With 20
    // draws it begins at 6, with 5 at 0.
    for (u32 i = gsDrawCount - std::min(gsDrawCount, kTail); i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        std::fprintf(stderr, "tail: draw %u native %d target %d vu %d first %u count %u pipeline key %08x\n", i,
                     draw.native, draw.target, draw.vuProgram, draw.first, draw.count,
                     draw.native == kDrawPlain ? pipelineKey(draw.pipeline) : 0);
    }
}

} // namespace

void traceLists()
{
    const u32 frame = gGsFrame;
    if (Port_GetEnv("KLW_GS_VERBOSE") && frame % 30 == 0)
        std::fprintf(stderr,
                     "gpu: frame %u: %u draws, %u vertices, %d targets, %d textures, %d pipelines, %u primitives of "
                     "PS2-only passes dropped, %u native effects\n",
                     frame, gsDrawCount, gsVertCount + gsVuVertCount, gsTargetCount, gsTexCount, pipelineCount(),
                     gsSkipped, gsNative);
    cutList(frame);
    printTail(frame);
}

} // namespace opengl
