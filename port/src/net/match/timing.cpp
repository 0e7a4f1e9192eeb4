/*
 * Measures how long a packet takes to the other player and back, and turns that into an input
 * delay and a rollback window. NetTiming_Begin clears the figures, NetTiming_Measure sends stamped
 * probes while its pump takes in the replies for NetTiming_TakeReply, and NetTiming_Choose sets
 * the delay in sNet and, for adaptive timing, the window. NetTiming_Write packs the figures into a
 * config packet; NetTiming_Accepts and NetTiming_Take check and store them on the side that
 * receives it.
 */
#include "net/match/timing.h"

#include "core/environment.h"
#include "core/game_thread.h"
#include "net/link/link.h"
#include "net/lobby.h"
#include "net/match/fingerprint.h"
#include "net/match/match.h"
#include "net/match/rules.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace {

constexpr i32 kMostProbes = 16;
constexpr i32 kLongestTrip = 5000; // milliseconds
constexpr u64 kBetweenProbes = 25;

struct TimingProbes {
    u32 stamps[kMostProbes];
    i32 trips[kMostProbes]; // -1 without an answer
    i32 sent, answered;
};
TimingProbes sTimingProbes;

constexpr NetTimingQuality kNothingMeasured = {-1, -1, 0, 0};
Shown<NetTimingQuality> sTimingQuality;

i32 sSetupRtt; // milliseconds, -1 none

// The input delay in milliseconds for round trips up to so many.
struct DelayRow {
    i32 upTo;
    i32 delay[3]; // by DelayColumn
};
// Must rise by upTo for the binary search; the last row takes every longer trip, so a row is
// always found.
constexpr DelayRow kDelays[] = {
    {16, {0, 0, 8}},        {33, {0, 8, 17}},       {50, {8, 17, 25}},
    {66, {8, 25, 33}},      {83, {17, 33, 42}},     {100, {17, 42, 50}},
    {116, {25, 50, 58}},    {133, {25, 58, 67}},    {150, {33, 67, 75}},
    {166, {33, 75, 83}},    {183, {42, 83, 100}},   {200, {50, 100, 117}},
    {216, {58, 108, 125}},  {233, {67, 125, 142}},  {250, {75, 142, 158}},
    {266, {83, 150, 175}},  {283, {92, 167, 183}},  {300, {100, 175, 200}},
    {316, {108, 183, 208}}, {333, {117, 192, 225}}, {INT32_MAX, {125, 200, 233}},
};

i32 blankUs(i32 speedPercent)
{
    // Microseconds from one blank to the next: 16683 at 100 percent, 13902 at 120.
    return 1668300 / speedPercent;
}

i32 ownBlankUs()
{
    return blankUs(Rules_Speed(sRules));
}

i32 roundedUp(i32 value, i32 unit)
{
    return (value + unit - 1) / unit;
}

bool isRelayed()
{
    return sNet.isHandedOver && Port_LobbyRelayed();
}

struct ProbePlan {
    i32 count;
    u64 limit; // milliseconds
};

ProbePlan plan()
{
    if (sNet.isAdaptive)
        return {16, isRelayed() ? 1750U : 1300U};
    return {12, isRelayed() ? 1600U : 400U};
}

void sendProbe()
{
    auto probe = Packet_New<ProbePacket>();
    probe.stamp = Match_Clock();
    sTimingProbes.stamps[sTimingProbes.sent] = probe.stamp;
    sTimingProbes.trips[sTimingProbes.sent++] = -1;
    NetIo_Send(probe, sNet.peer);
}

// Answers that are still out may be late ones, so all sent are waited for a while.
bool hasEnough(const ProbePlan &plan, const Stopwatch &sinceStart, const Stopwatch &sinceProbe)
{
    constexpr i32 kEnough = 8;
    constexpr u64 kUsualLimit = 400;
    // One answer will do after 400 milliseconds. A direct line's limit is 400 as well, so this
    // matters over a relay, where a first answer is waited for up to 1600.
    if (!sNet.isAdaptive)
        return sSetupRtt >= 0 && sinceStart.reached(kUsualLimit);
    if (sTimingProbes.sent < plan.count)
        return false;
    if (sTimingProbes.answered == sTimingProbes.sent)
        return true;
    NetTimingQuality quality;
    NetTiming_Summarize(&quality);
    // Eight answers, and quiet since the last probe for a slow trip's length plus a margin: with a
    // high ping of 60 on a direct line, 210 milliseconds.
    return sTimingProbes.answered >= kEnough &&
           sinceProbe.reached((isRelayed() ? 210 : 150) + static_cast<u64>(quality.highPing));
}

// A relay answers late, so what the window doesn't bridge must be delay.
void adjustToRelay()
{
    if (!isRelayed() || Port_GetEnv("KLW_NET_DELAY"))
        return;
    const i32 halfTripUs = sSetupRtt < 0 ? 150000 : sSetupRtt * 500;
    // Trip 200, speed 100, window 4: 100000 over 16683 rounds up to 6 blanks, and plus 3 less 4
    // leaves a delay of at least 5.
    const i32 least = std::clamp(roundedUp(halfTripUs, ownBlankUs()) + 3 - sNet.window, 1, kMostDelay);
    sNet.delay = std::max(sNet.delay, least);
    std::fprintf(stderr, "klx: relay timing: rtt_ms=%d speed=%d delay=%d rollback=%d\n", sSetupRtt, Rules_Speed(sRules),
                 sNet.delay, sNet.window);
}

i32 tripOr(i32 measured)
{
    return measured >= 0 ? measured : isRelayed() ? 300 : 200;
}

void chooseAdaptively()
{
    NetTimingQuality quality;
    NetTiming_Summarize(&quality);
    sTimingQuality.set(quality);
    sSetupRtt = quality.medianPing;
    const i32 median = tripOr(quality.medianPing);
    const i32 high = quality.highPing >= 0 ? quality.highPing : median;
    const i32 delay = NetTiming_DelayFrames(median, Rules_Speed(sRules), DelayColumn::kAutomaticRollback);
    // The blanks that half of the high ping takes, plus 3, less what the delay covers; a relay
    // adds one, and so do more than one and more than four missed probes. High ping 80 at speed
    // 100 with delay 1 on a clean direct line: 3 + 3 - 1 = 5, made even below as 4.
    const i32 window =
        isRelayed() + (quality.missed > 1) + (quality.missed > 4) + roundedUp(high * 500, ownBlankUs()) + 3 - delay;
    sNet.delay = delay;
    sNet.window = std::clamp(window & ~1, 2, 8);
}

DelayColumn column()
{
    if (sNext.window == kAutomatic)
        return DelayColumn::kAutomaticRollback;
    return sNet.window ? DelayColumn::kFixedRollback : DelayColumn::kLockstep;
}

} // namespace

i32 NetTiming_DelayFrames(i32 roundTripMs, i32 speedPercent, DelayColumn column)
{
    // The first row that reaches the trip: 60 milliseconds use the row up to 66.
    const DelayRow &row = *std::ranges::lower_bound(kDelays, roundTripMs, {}, &DelayRow::upTo);
    const i32 delay = row.delay[static_cast<i32>(column)];
    const i32 blank = blankUs(speedPercent);
    // Rounds to the nearest blank, but a delay that isn't zero gets at least one: at 100 percent
    // 42 milliseconds make 3, while 8 would round to 0 and is raised to 1.
    return std::clamp((delay * 1000 + blank / 2) / blank, delay > 0 ? 1 : 0, kMostDelay);
}

void NetTiming_Begin()
{
    sTimingProbes = {};
    sSetupRtt = -1;
    sTimingQuality.set(kNothingMeasured);
}

void NetTiming_Measure(void (*pump)())
{
    const ProbePlan wanted = plan();
    const Stopwatch sinceStart;
    Stopwatch sinceProbe;
    while (!sinceStart.reached(wanted.limit) && !hasEnough(wanted, sinceStart, sinceProbe)) {
        if (sTimingProbes.sent < wanted.count && (!sTimingProbes.sent || sinceProbe.reached(kBetweenProbes))) {
            sendProbe();
            sinceProbe.restart();
        }
        pump();
    }
}

void NetTiming_Choose()
{
    if (sNet.isAdaptive) {
        chooseAdaptively();
    } else if (sNet.isDelayAutomatic) {
        NetTimingQuality quality;
        NetTiming_Summarize(&quality);
        sSetupRtt = quality.medianPing;
        sNet.delay = NetTiming_DelayFrames(tripOr(quality.medianPing), Rules_Speed(sRules), column());
    } else {
        adjustToRelay();
    }
    std::fprintf(stderr, "klw: net: round trip %d ms%s\n", sSetupRtt,
                 sNet.isDelayAutomatic ? " (the input delay is chosen from it)" : "");
}

void NetTiming_TakeReply(u32 stamp)
{
    // Unsigned subtraction, so a clock that wraps between probe and reply still gives the right
    // trip.
    const auto trip = static_cast<i32>(Match_Clock() - stamp);
    const std::span stamps(sTimingProbes.stamps, static_cast<size_t>(sTimingProbes.sent));
    const auto place = std::ranges::find(stamps, stamp) - stamps.begin();
    // Drops replies to no probe sent, second replies to one already counted, and trips of 5000 or
    // more, whose probes then count as missed.
    if (trip < 0 || trip >= kLongestTrip || place == std::ssize(stamps) || sTimingProbes.trips[place] >= 0)
        return;
    sTimingProbes.trips[place] = trip;
    sTimingProbes.answered++;
    if (sSetupRtt < 0 || trip < sSetupRtt)
        sSetupRtt = trip;
}

void NetTiming_Summarize(NetTimingQuality *out)
{
    i32 trips[kMostProbes], count = 0;
    for (i32 i = 0; i < sTimingProbes.sent; i++) {
        if (sTimingProbes.trips[i] >= 0)
            trips[count++] = sTimingProbes.trips[i];
    }
    std::sort(trips, trips + count);
    *out = {-1, -1, sTimingProbes.sent - count, sTimingProbes.sent};
    if (count) {
        // With 4 answers the mean of the second and third, with 5 the third twice.
        out->medianPing = (trips[count / 2] + trips[(count - 1) / 2]) / 2;
        // The rank at nine tenths, rounded up: of 16 sorted trips the 15th, of a single one that
        // one.
        out->highPing = trips[(9 * count + 9) / 10 - 1];
    }
}

bool NetTiming_Accepts(const ConfigPacket &config, u32 length)
{
    const u32 sent = config.probes & 0xFF, missed = config.probes >> 8;
    const u32 window = config.terms.window;
    if (length < sizeof(config) || config.terms.delay > kMostDelay || window < 2 || window > 8 || window % 2)
        return false;
    if (sent < 1 || sent > kMostProbes || missed > sent)
        return false;
    // With every probe missed there is no ping, and -1 must say so, just as NetTiming_Summarize
    // writes it.
    if (missed == sent)
        return config.medianPing == -1 && config.highPing == -1;
    return config.medianPing >= 0 && config.medianPing <= config.highPing && config.highPing < kLongestTrip;
}

// Checks nothing itself, so the packet must have passed NetTiming_Accepts.
void NetTiming_Take(const ConfigPacket &config)
{
    sTimingQuality.set({config.medianPing, config.highPing, static_cast<i32>(config.probes >> 8),
                        static_cast<i32>(config.probes & 0xFF)});
    sSetupRtt = config.medianPing;
    sNet.isDelayAutomatic = true;
}

void NetTiming_Write(ConfigPacket *config)
{
    const NetTimingQuality quality = sTimingQuality.get();
    config->medianPing = quality.medianPing;
    config->highPing = quality.highPing;
    // 16 sent and 2 missed make 0x210; at most 16 are sent, so the two never overlap.
    config->probes = static_cast<u32>(quality.missed << 8 | quality.sent);
}

i32 NetTiming_RoundTrip()
{
    return sSetupRtt;
}

i32 Port_NetTimingStats(NetTimingQuality *out)
{
    const NetTimingQuality quality = sTimingQuality.get();
    if (!Match_IsPlaying() || quality.sent < 1)
        return 0;
    *out = quality;
    return 1;
}
