#include "gs/frame_times.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/frame.h"
#include "net/session.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

// Two vertical blanks, in which a frame of a fight has to be done.
constexpr u64 kBudgetNs = 33'366'700;

// Online, a single slow frame is worth a line of its own from here on.
constexpr u64 kStallNs = 100'000'000;

constexpr u32 kFramesPerReport = 60;

struct Sums {
    u64 work;
    u64 game;
    u64 list;
    u64 textures;
    u64 pipelines;
    u64 submission;
    u64 worst;
    u64 shortestInterval = ~u64{0};
    u64 longestInterval;
    u32 overBudget;
    u32 frames;
};

struct Frame {
    u64 work;
    u64 game;
    u64 list;
    u64 waiting; // for the other player, within `game`
};

Sums sSums;
u64 sLastEnd;

double ms(u64 ns)
{
    return static_cast<double>(ns) / 1e6;
}

void reportSlow(const Frame &frame)
{
    std::fprintf(stderr,
                 "slow: frame %u: %.1f ms = game %.1f ms (of it waiting for the other player %.1f ms) + display list "
                 "%.1f ms; %u new textures (%u pixels), %u new pipelines\n",
                 gGsFrame.load(), ms(frame.work), ms(frame.game), ms(frame.waiting), ms(frame.list), gGpuNewTex,
                 gGpuNewTexPixels, gGpuNewPipes);
    std::fprintf(
        stderr,
        "slow:   of the display list time: texture decoding %.1f ms, pipeline creation %.1f ms, submitting the "
        "frame %.1f ms\n",
        ms(gGpuTexNs), ms(gGpuPipeNs), ms(gGpuEndNs));
}

void reportAverage()
{
    const auto average = [](u64 sum) { return ms(sum) / kFramesPerReport; };
    std::fprintf(stderr,
                 "time: frame %u: work per frame: average %.1f ms, worst %.1f ms, %u of 60 over the 33.4 ms budget\n",
                 gGsFrame.load(), average(sSums.work), ms(sSums.worst), sSums.overBudget);
    std::fprintf(stderr,
                 "time:   of the average: game code %.1f ms, display list %.1f ms (of which: texture decoding %.1f, "
                 "pipeline creation %.1f, ending and submitting the frame %.1f)\n",
                 average(sSums.game), average(sSums.list), average(sSums.textures), average(sSums.pipelines),
                 average(sSums.submission));
    std::fprintf(stderr, "time:   frames lasted %.1f to %.1f ms (33.4 in a fight, 16.7 in the menus)\n",
                 ms(sSums.shortestInterval), ms(sSums.longestInterval));
}

void add(u64 started, u64 drawn)
{
    const bool verbose = Port_GetEnv("KLW_GS_VERBOSE");
    const u64 slept = std::exchange(gPortSleptNs, 0);
    const u64 waiting = std::exchange(gPortNetWaitNs, 0);
    const u64 whole = drawn - sLastEnd;

    Frame frame{};
    frame.list = drawn - started;
    frame.game = started - sLastEnd;
    frame.waiting = waiting;
    if (slept < whole) {
        frame.work = whole - slept;
        const bool stalled = Port_NetActive() && frame.work - std::min(waiting, frame.work) >= kStallNs;
        if (frame.work > kBudgetNs && (verbose || stalled))
            reportSlow(frame);
    }

    sSums.work += frame.work;
    sSums.game += frame.game - std::min(slept, frame.game);
    sSums.list += frame.list;
    sSums.textures += std::exchange(gGpuTexNs, 0);
    sSums.pipelines += std::exchange(gGpuPipeNs, 0);
    sSums.submission += std::exchange(gGpuEndNs, 0);
    gGpuNewTex = gGpuNewTexPixels = gGpuNewPipes = 0;
    sSums.worst = std::max(sSums.worst, frame.work);
    sSums.overBudget += frame.work > kBudgetNs;
    if (++sSums.frames < kFramesPerReport)
        return;
    if (verbose)
        reportAverage();
    sSums = {};
}

// Makes the machine look slower than it is.
void burn()
{
    const char *const time = Port_GetEnv("KLW_BURN_MS");
    if (!time)
        return;
    const u64 end = Clock_Now() + static_cast<u64>(std::max(std::atoi(time), 0)) * 1'000'000;
    while (Clock_Now() < end) {
    }
}

} // namespace

void FrameTimes_Add(u64 started, u64 drawn)
{
    if (sLastEnd)
        add(started, drawn);
    burn();
    const u64 now = Clock_Now();
    if (sLastEnd) {
        sSums.shortestInterval = std::min(sSums.shortestInterval, now - sLastEnd);
        sSums.longestInterval = std::max(sSums.longestInterval, now - sLastEnd);
    }
    sLastEnd = now;
}
