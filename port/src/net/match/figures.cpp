/*
 * Counts the rollbacks and waits of a match for the statistics and the log. Each event goes into
 * two tallies, one closed every second and one every 600 blanks. Figures_Blank closes them by the
 * number of the blank and then publishes a snapshot, and Port_NetStats reads nothing but that.
 */
#include "net/match/figures.h"

#include "core/environment.h"
#include "core/game_thread.h"
#include "net/match/checks.h"
#include "net/match/inputs.h"
#include "net/match/match.h"
#include "sys/frame_rate.h"

#include <cstdio>
#include <utility>

namespace {

constexpr u32 kBlanksPerLog = 600;
constexpr u64 kWorthTelling = 30 * kNsPerMs;

struct Figures {
    u32 rollbacks, blanksBack;
    u32 waits;
    u64 waitedNs;
};
Figures sSecond, sLog;
u64 sLongestNs; // of this second's waits
StallCause sLongestCause;
u32 sSlowed;

// The counts in it stand still for a second, while show renews ping, window and delay at each
// blank.
PortNetStats sStats;
Shown<std::optional<PortNetStats>> sShown; // nothing before the first blank

void noteSecond()
{
    const auto rollbacks = static_cast<i32>(sSecond.rollbacks);
    sStats.rollbacks = rollbacks;
    // In tenths of a blank: 4 rollbacks over 10 blanks give 25, which is 2.5 each.
    sStats.rollbackLength = rollbacks ? static_cast<i32>(sSecond.blanksBack) * 10 / rollbacks : 0;
    sStats.waits = static_cast<i32>(sSecond.waits);
    sStats.waitedMs = static_cast<i32>(sSecond.waitedNs / kNsPerMs);
    // The longest single wait decides, not the sum: ten waits of 5 ms name no cause.
    sStats.stall = sLongestNs >= kWorthTelling ? sLongestCause : kNoStall;
}

void show()
{
    sStats.ping = sHeard.ping;
    sStats.window = sNet.window;
    sStats.delay = sNet.delay;
    sStats.isDelayAutomatic = sNet.isDelayAutomatic;
    sStats.desyncAt = static_cast<i32>(sChecks.apartAt);
    sShown.set(sStats);
}

void log(u32 blank)
{
    // Reading sets it back to 0. That happens only when a log line is written, so without the log
    // it keeps growing.
    const u32 checks = std::exchange(sChecks.lately, 0);
    if (sNet.window) {
        std::fprintf(stderr,
                     "net: blank %u: %u rollbacks (%.1f blanks each), %u waits in the last 600 blanks; ahead %d, they "
                     "%d, slowed %u ms; %u checks against the other copy\n",
                     blank, sLog.rollbacks,
                     sLog.rollbacks ? static_cast<double>(sLog.blanksBack) / sLog.rollbacks : 0.0, sLog.waits,
                     Inputs_MyLead(), sHeard.theirLead, sSlowed, checks);
    } else {
        std::fprintf(stderr,
                     "net: blank %u: waited for the other player %.2f ms per blank on average; %u checks against the "
                     "other copy\n",
                     blank, static_cast<double>(sLog.waitedNs) / kNsPerMs / kBlanksPerLog, checks);
    }
}

} // namespace

void Figures_Begin()
{
    sSecond = sLog = {};
    sLongestNs = 0;
    sSlowed = 0;
    sStats = {};
    // Until the first Figures_Blank there is nothing to show, and Port_NetStats returns 0.
    // sLongestCause can stay as it is, since it is used only after a long wait has set it anew.
    sShown.set(std::nullopt);
}

void Figures_Rollback(u32 blanks)
{
    for (Figures *figures : {&sSecond, &sLog}) {
        figures->rollbacks++;
        figures->blanksBack += blanks;
    }
}

void Figures_Slowed()
{
    // Called once for each millisecond added to the pace, so the count can be logged as
    // milliseconds.
    sSlowed++;
}

void Figures_Waited(u64 ns, StallCause cause)
{
    // Without rollback there is a short wait almost every time.
    const bool counts = sNet.window || ns >= kNsPerMs;
    for (Figures *figures : {&sSecond, &sLog}) {
        // Adds 0 or 1. The time below is added even for a wait too short to count, so the average
        // in the log includes it.
        figures->waits += counts;
        figures->waitedNs += ns;
    }
    if (ns <= sLongestNs)
        return;
    sLongestNs = ns;
    sLongestCause = cause;
}

void Figures_Blank(u32 blank)
{
    if (blank % kBlanksPerSecond == 0) {
        // The second must be noted before its tally is cleared, and before show, so that the
        // snapshot of this same blank has it.
        noteSecond();
        sSecond = {};
        sLongestNs = 0;
    }
    show();
    if (blank % kBlanksPerLog == 0) {
        if (Port_GetEnv("KLW_GS_VERBOSE"))
            log(blank);
        // Cleared even when nothing is logged, so that a log switched on later covers just its own
        // 600 blanks.
        sLog = {};
        sSlowed = 0;
    }
}

i32 Port_NetStats(PortNetStats *out)
{
    const std::optional<PortNetStats> stats = sShown.get();
    // When this returns 0, the caller's struct is left untouched.
    if (!Match_IsPlaying() || !stats)
        return 0;
    *out = *stats;
    return 1;
}
