/*
 * Prints to stderr what the program calls do, if environment variables ask for it: how often each
 * pair of program size and entry was called, and the memory that one program sees in a chosen
 * frame. The variables are read once, at the first call. The dump relies on vu.topsCur already
 * pointing to the batch about to run.
 */
#include "gs/vu1/reports.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/vu1/state.h"

#include <bit>
#include <cstdio>
#include <cstdlib>

namespace {

struct SeenCall {
    u32 size;
    i32 entry;
    u32 calls;
};

void count(i32 entry)
{
    constexpr u32 kCallsPerReport = 20000;
    static SeenCall seen[64];
    static u32 total;
    for (SeenCall &call : seen) {
        // A slot without calls is free and ends the search. Once all 64 are taken, new pairs only
        // add to the total.
        if (call.calls && (call.size != sProgSize || call.entry != entry))
            continue;
        call = {sProgSize, entry, call.calls + 1};
        break;
    }
    if (++total % kCallsPerReport != 0)
        return;
    for (const SeenCall &call : seen)
        if (call.calls)
            std::fprintf(stderr, "vucalls: program of %u instructions, entry %d: %u calls\n", call.size, call.entry,
                         call.calls);
}

void printQuadword(const char *name, u32 index, const Vu1Words &words)
{
    // Each word is shown as hex and as the float with the same bits.
    std::fprintf(stderr, "  %s%2u: %08x %08x %08x %08x  %10.4g %10.4g %10.4g %10.4g\n", name, index, words[0], words[1],
                 words[2], words[3], std::bit_cast<float>(u32{words[0]}), std::bit_cast<float>(u32{words[1]}),
                 std::bit_cast<float>(u32{words[2]}), std::bit_cast<float>(u32{words[3]}));
}

void dump()
{
    constexpr u32 kDumpedProgram = 127;
    constexpr u32 kMostDumps = 3;
    static u32 shown;
    if (sProgSize != kDumpedProgram || shown == kMostDumps)
        return;
    shown++;
    std::fprintf(stderr, "vu1 dump: program %u, MSCNT, top %u, itop %u\n", sProgSize, vu.topsCur, vu.itopsCur);
    for (u32 i = 0; i < 24; i++)
        printQuadword("const ", i, vu.mem[i]);
    for (u32 i = 0; i < 11; i++)
        printQuadword("top+", i, vu.mem[(vu.topsCur + i) % kVu1Quadwords]);
}

} // namespace

void Vu1_ReportCall(i32 entry)
{
    static const char *const dumpFrame = Port_GetEnv("KLW_VU_DUMP");
    static const bool counts = Port_GetEnv("KLW_VU_CALLS");
    // atoi gives 0 for text that is no number, which picks frame 0.
    if (dumpFrame && entry < 0 && gGsFrame == static_cast<u32>(std::atoi(dumpFrame)))
        dump();
    if (counts)
        count(entry);
}
