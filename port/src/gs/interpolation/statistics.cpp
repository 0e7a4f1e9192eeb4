/*
 * Keeps the counters of smooth motion and prints them in every 300th call while the log is on. The
 * counts in gInterp cover the calls since the last print, whereas the four separate ones are
 * totals.
 */
#include "gs/interpolation/statistics.h"

#include "core/environment.h"

#include <cstdio>

InterpStatistics gInterp;
u32 gInterpShown;
u32 gInterpSkipped;
u32 gInterpCuts;
u32 gInterpThrough;

void Interp_LogStatistics()
{
    constexpr u32 kTicks = 300;
    static u32 ticks;
    // The variable is tested first, so calls without it don't advance ticks.
    if (!Port_GetEnv("KLW_INTERP_LOG") || ++ticks % kTicks != 0)
        return;
    const InterpStatistics &s = gInterp;
    std::fprintf(stderr, "interp: %u in-between pictures shown, %u ticks without; blocks: %u blended, %u not\n",
                 gInterpShown, gInterpSkipped, s.paired, s.unpaired);
    std::fprintf(stderr, "interp:   of those without a partner, %u moved with the camera\n", s.camera + s.followed);
    std::fprintf(stderr,
                 "interp:   effects and 2D: %u triangles, %u moved, %u still; not paired: %u new kind, %u too far, %u "
                 "other texture piece, %u none free\n",
                 s.tris, s.trisBlended, s.still, s.newKind, s.tooFar, s.otherTexture, s.noneFree);
    std::fprintf(stderr, "interp:   pieces moved by the camera's change: %u, of them of kinds that stand still: %u\n",
                 s.trisCamera, s.standing);
    std::fprintf(stderr, "interp:   ticks where the camera's way went through the scenery: %u; cuts: %u\n",
                 gInterpThrough, gInterpCuts);
    // Cleared only after printing, because s above refers to gInterp itself and is no copy.
    gInterp = {};
}
