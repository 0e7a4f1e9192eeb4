/*
 * Reads the developers' settings from the environment and applies them to the current frame's draw
 * list. DrawTrace_Cut shortens the list itself, so it has to run before DrawTrace_Tail, which
 * counts back from the end that is left.
 */
#include "gs/backends/draw_trace.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "gs/texture/cache.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

void DrawTrace_TellCounts(i32 pipelines)
{
    if (!Port_GetEnv("KLW_GS_VERBOSE") || gGsFrame % 30)
        return;
    std::fprintf(stderr,
                 "gpu: frame %u: %u draws, %u vertices, %d targets, %d textures, %d pipelines, %u primitives of "
                 "PS2-only passes dropped, %u native effects\n",
                 gGsFrame.load(), gsDrawCount, gsVertCount + gsVuVertCount, gsTargetCount, gsTexCount, pipelines,
                 gsSkipped, gsNative);
}

const GsDraw *DrawTrace_Cut()
{
    u32 wanted;
    if (!DrawTrace_NumberForFrame(Port_GetEnv("KLW_GPU_CUT"), &wanted))
        return nullptr;
    const u32 kept = std::min(wanted, gsDrawCount);
    std::fprintf(stderr, "cut: frame %u has %u draws, keeping %u\n", gGsFrame.load(), gsDrawCount, kept);
    // With 25 draws and 10 wanted, draws 0 to 9 stay and &gsDraws[10] is returned. The entry
    // remains readable, as only the count changes.
    const GsDraw *dropped = kept < gsDrawCount ? &gsDraws[kept] : nullptr;
    gsDrawCount = kept;
    return dropped;
}

u32 DrawTrace_Tail()
{
    constexpr u32 kTail = 14;
    const char *frame = Port_GetEnv("KLW_GPU_TAIL");
    const bool wanted = frame && std::strtoul(frame, nullptr, 10) == gGsFrame;
    // The min keeps the subtraction from wrapping: 40 draws start at 26, but 5 draws start at 0.
    return wanted ? gsDrawCount - std::min(gsDrawCount, kTail) : gsDrawCount;
}

bool DrawTrace_NumberForFrame(const char *value, u32 *number)
{
    const char *colon = value ? std::strchr(value, ':') : nullptr;
    if (!colon || std::strtoul(value, nullptr, 10) != gGsFrame)
        return false;
    *number = static_cast<u32>(std::strtoul(colon + 1, nullptr, 10));
    return true;
}
