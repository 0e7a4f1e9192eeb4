/*
 * Turns the times taken at the end of a frame into two reports on stderr. FrameTimes_LogSlow
 * measures from gDrawStartNs to its own call and describes a single slow frame with the counters
 * gathered while drawing. FrameTimes_Sum adds up the phases and tells their means.
 */
#include "gs/backends/sdl/records/frame_times.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace sdlgpu {

namespace {

double milliseconds(u64 ns)
{
    return static_cast<double>(ns) / 1e6;
}

} // namespace

void FrameTimes_LogSlow(const FrameTimes &times)
{
    const char *value = Port_GetEnv("KLW_DRAW_LOG");
    const int limit = value ? std::atoi(value) : 0;
    const u64 total = Clock_Now() - gDrawStartNs;
    // With a limit of 20, a frame of 20.0 ms or more is told. Without a start time the total would
    // be the bare clock value, so that case is left out. gDrawLogged holds back further reports
    // while it is set.
    if (limit <= 0 || gDrawLogged || !gDrawStartNs || milliseconds(total) < limit)
        return;
    gDrawLogged = 1;
    // The times are unsigned, so a start of the uploads before the start of the list would wrap to
    // a huge number; it counts as 0.
    const u64 list = times.start > gDrawStartNs ? times.start - gDrawStartNs : 0;
    std::fprintf(stderr,
                 "draw: frame %u: %.1f ms: the list %.1f (of it vertex programs %.1f, pictures into GS memory %.1f, "
                 "texture lookups %.1f, %u new textures decoded %.1f, pipelines made %.1f), uploads %.1f, issuing the "
                 "draws %.1f, waiting for the screen's buffer %.1f, showing %.1f, handing over %.1f; images made %u "
                 "(%.1f ms) and %u spares taken, released %u, uploaded %u KB\n",
                 gGsFrame.load(), milliseconds(total), milliseconds(list), milliseconds(gDrawVuNs),
                 milliseconds(gDrawXferNs), milliseconds(gDrawLookNs), gDrawNewTex, milliseconds(gDrawTexNs),
                 milliseconds(gDrawPipeNs), milliseconds(times.phase[kUploads]), milliseconds(times.phase[kIssuing]),
                 milliseconds(times.phase[kWaiting]), milliseconds(times.phase[kShowing]),
                 milliseconds(times.phase[kHandingOver]), gDrawImgMade, milliseconds(gDrawImgNs), gDrawImgPooled,
                 gDrawImgFreed, static_cast<u32>(gDrawUpBytes / 1024));
}

void FrameTimes_Sum(const FrameTimes &times)
{
    constexpr u32 kFrames = 60;
    static u64 sSums[kFramePhases];
    static u32 sCount;
    for (i32 i = 0; i < kFramePhases; i++)
        sSums[i] += times.phase[i];
    // The 60th call goes on to the report. A sum of 120,000,000 ns is then told as 2.00 ms.
    if (++sCount < kFrames)
        return;
    if (Port_GetEnv("KLW_GS_VERBOSE")) {
        std::fprintf(stderr,
                     "time:   of ending the frame: uploads %.2f ms, issuing the draws %.2f, waiting for the screen's "
                     "buffer %.2f, showing %.2f, handing over to the driver %.2f\n",
                     milliseconds(sSums[kUploads]) / kFrames, milliseconds(sSums[kIssuing]) / kFrames,
                     milliseconds(sSums[kWaiting]) / kFrames, milliseconds(sSums[kShowing]) / kFrames,
                     milliseconds(sSums[kHandingOver]) / kFrames);
    }
    // Cleared even when nothing was printed, so that each mean covers its own 60 calls only.
    std::ranges::fill(sSums, 0);
    sCount = 0;
}

} // namespace sdlgpu
