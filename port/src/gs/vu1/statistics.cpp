/*
 * Holds the counters of VU1's work and closes them at the end of each frame. GsVu1_FrameEnd prints
 * the totals if verbose output is wanted, then clears them, so a report covers a single frame.
 * Unknown instructions are reported in any case.
 */
#include "gs/vu1/statistics.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/vu1/state.h"

#include <cstdio>

u32 sStatRuns;
u32 sStatInstr;
u32 sStatKicks;
u32 sHle;
Vu1ProgramStatistics sProg[kVu1Programs];
u32 sUnknown[4][64];

namespace {

void report()
{
    std::fprintf(stderr, "vu1: frame %u: %u interpreted runs, %u instructions, %u kicks; %u calls served by shaders\n",
                 gGsFrame.load(), sStatRuns, sStatInstr, sStatKicks, sHle);
    for (const Vu1ProgramStatistics &program : sProg) {
        if (!program.size)
            continue;
        // The product is taken in 64 bits, as it would overflow 32 from about 43 million
        // instructions on.
        const u32 percent = sStatInstr ? static_cast<u32>(u64{program.instructions} * 100 / sStatInstr) : 0;
        std::fprintf(stderr, "vu1:   program of %u instructions: %u runs, %u instructions (%u%%), %u kicks\n",
                     program.size, program.runs, program.instructions, percent, program.kicks);
    }
}

void reportUnknown()
{
    for (u32 group = 0; group < 4; group++) {
        for (u32 code = 0; code < 64; code++) {
            u32 &times = sUnknown[group][code];
            if (!times)
                continue;
            // This relies on the order of Vu1UnknownGroup, where both upper groups come before the
            // lower ones.
            const char *const word = group < kUnknownLower ? "upper" : "lower";
            const char *const special =
                group == kUnknownUpperSpecial || group == kUnknownLowerSpecial ? "special " : "";
            std::fprintf(stderr, "vu1: unimplemented %s instruction %s%02x, %u times\n", word, special, code, times);
            times = 0;
        }
    }
}

} // namespace

void GsVu1_FrameEnd()
{
    // Frames 0 to 3 are reported, then every 60th.
    if ((gGsFrame < 4 || gGsFrame % 60 == 0) && Port_GetEnv("KLW_GS_VERBOSE"))
        report();
    sStatRuns = sStatInstr = sStatKicks = sHle = 0;
    for (Vu1ProgramStatistics &program : sProg)
        program = {};
    reportUnknown();
}
