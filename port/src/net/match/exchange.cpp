// Once a blank: the own pad goes out, the other side's comes in. Without rollback the blank waits for it. With rollback
// the game goes on with what he last pressed, and runs the past again when that was wrong.
#include "net/match/exchange.h"
#include "audio/netplay.h"
#include "core/environment.h"
#include "core/pace.h"
#include "gs/thread/render_thread.h"
#include "net/link/bad_line.h"
#include "net/link/link.h"
#include "net/match/arrival.h"
#include "net/match/checks.h"
#include "net/match/figures.h"
#include "net/match/inputs.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/outcome.h"
#include "net/match/receive.h"
#include "net/rollback.h"
#include "net/spectators.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

u64 gPortNetWaitNs;

namespace {

constexpr u64 kLongestWait = 6'000;

struct Rollback {
    bool hasBegun;
    u32 checked; // the blanks below it have run with what the other side really pressed
    u32 from, live;
    i32 balance; // how much further ahead this side is, smoothed, in sixteenths of a blank
};
Rollback sRollback;
PadRecord sUsed[kBlanksKept]; // what each blank took for the other side's pad
u32 sWaitsTold;               // to the log

StallCause whyWaited(u64 waitedNs, u32 packetsBefore, u32 blank)
{
    const u64 silence = std::max(sHeard.longestGapNs, Clock_Now() - sHeard.lastNs);
    const bool nothingCame = silence * 10 >= waitedNs * 8;
    constexpr u32 kMostTold = 200;
    if (waitedNs < 100 * kNsPerMs || sWaitsTold++ >= kMostTold)
        return nothingCame ? kNothingCame : kTheyAreBehind;

    const auto waitedMs = static_cast<u32>(waitedNs / kNsPerMs);
    if (nothingCame) {
        std::fprintf(stderr,
                     "klw: net: waited %u ms at blank %u for the other player's input: nothing came from them for %u "
                     "ms (the line held it back, or their game stood still); ping %d ms\n",
                     waitedMs, blank, static_cast<u32>(silence / kNsPerMs), sHeard.ping);
        return kNothingCame;
    }
    std::fprintf(stderr,
                 "klw: net: waited %u ms at blank %u for the other player's input: %u packets came meanwhile without "
                 "it (their game is behind this one; they say they are %d blanks ahead); ping %d ms\n",
                 waitedMs, blank, sHeard.packets - packetsBefore, sHeard.theirLead, sHeard.ping);
    return kTheyAreBehind;
}

// Whoever has left is followed as far as his pads reach: when both are on their way out, neither has left the other.
void endIfOver(u32 blank)
{
    if (sNet.end > kPeerLeft || (sNet.end && blank >= Inputs_Have(Match_OtherSeat())))
        Match_Gone();
}

// Until the other side's inputs reach so far that the blank may run.
void waitForInputs(u32 blank)
{
    const auto isTooFar = [=] { return blank >= Inputs_Have(Match_OtherSeat()) + static_cast<u32>(sNet.window); };
    if (!isTooFar())
        return;
    const Stopwatch waiting;
    const u32 packetsBefore = sHeard.packets;
    sHeard.longestGapNs = 0;
    for (Stopwatch sinceSent; isTooFar();) {
        if (sinceSent.reached(4)) {
            Match_ResendInputs();
            sinceSent.restart();
        }
        if (!receive())
            net_idle_wait();
        if (waiting.reached(33))
            Gs_NetworkWait(1);
        endIfOver(blank);
        if (waiting.reached(kLongestWait)) {
            sNet.byeWhy = ByeReason::kLost;
            Match_Ended(kNoticeLost);
        }
    }
    Gs_NetworkWait(0);
    const u64 waited = waiting.ns();
    gPortNetWaitNs += waited;
    Port_PaceNetworkResume(waited);
    Figures_Waited(waited, whyWaited(waited, packetsBefore, blank));
}

void lockstepBlank(u32 blank)
{
    sample_local(blank);
    BadLine_Lag();
    send_inputs();
    receive();
    if (sNet.end >= kLobbyEnds)
        Match_Gone();
    waitForInputs(blank);
    Outcome_Report(blank, blank, false);
    Checks_Note(blank);
    sync_check(blank, blank);
    Figures_Blank(blank);
}

// Slows this game down while it is ahead of the other.
void keepBalance(u32 blank)
{
    constexpr i32 kTolerated = 23;
    static const char *const skew = Port_GetEnv("KLW_NET_SKEW");
    if (skew && blank == 1500)
        gPortPaceShiftNs = static_cast<u32>(std::atoi(skew)) * kNsPerMs;
    const i32 ahead = (Inputs_MyLead() - sHeard.theirLead) * 16;
    sRollback.balance += (ahead - sRollback.balance) / 16;
    if (sRollback.balance <= kTolerated || Port_GetEnv("KLW_NET_NOBALANCE"))
        return;
    gPortPaceShiftNs += kNsPerMs;
    Figures_Slowed();
}

// Goes back to the first blank that ran with a wrong guess, if there is one.
void correctGuesses(u32 blank)
{
    const u32 known = std::min(blank, Inputs_Have(Match_OtherSeat()));
    const auto wasRight = [](u32 past) {
        return !std::memcmp(&sUsed[past % kBlanksKept], &Inputs_Get(Match_OtherSeat(), past), sizeof(PadRecord));
    };
    u32 &checked = sRollback.checked;
    while (checked < known && wasRight(checked))
        checked++;
    if (checked >= known)
        return;
    sRollback.from = checked;
    sRollback.live = blank;
    sNet.runsAgain = true;
    gPortResim = 1;
    Figures_Rollback(blank - checked);
    Port_RollBack(static_cast<i32>(blank - checked));
}

void liveBlank(u32 blank)
{
    PortSe_BlankBegins(blank);
    Port_TestSlow(kSlowBlank);
    sample_local(blank);
    send_inputs();
    receive();
    endIfOver(blank);
    waitForInputs(blank);
    correctGuesses(blank); // returns when there are none left
    keepBalance(blank);
    sync_check(sRollback.checked, blank);
    Figures_Blank(blank);
}

const PadRecord &guess(u32 blank)
{
    const u32 have = Inputs_Have(Match_OtherSeat());
    return Inputs_Get(Match_OtherSeat(), blank < have ? blank : have - 1);
}

void rollbackBlank(u32 blank)
{
    if (!std::exchange(sRollback.hasBegun, true))
        sRollback.checked = blank;
    Checks_Note(blank);
    if (sNet.runsAgain && blank >= sRollback.live) {
        sNet.runsAgain = false;
        PortSe_RunAgainEnds(sRollback.from, sRollback.live);
    }
    if (!sNet.runsAgain)
        liveBlank(blank);

    Port_RollSave(); // each rollback to this blank goes on here
    sNet.tick = blank;
    gPortResim = sNet.runsAgain;
    sUsed[blank % kBlanksKept] = guess(blank);
    Outcome_Report(blank, sRollback.checked, sNet.runsAgain);
}

// Rules under development travel in these bytes and are nothing for the game.
void clearRules(PadRecord *pad)
{
    u8 *const bytes = &pad->pressures[2];
    u8 check = 0x5A;
    for (i32 i = 0; i < 7; i++)
        check ^= bytes[i];
    const bool hasValue = bytes[3] || bytes[4] || bytes[5] || bytes[6];
    if (bytes[0] == 0xD3 && bytes[1] == 1 && bytes[2] < 32 && bytes[7] == check && hasValue)
        std::memset(bytes, 0, 8);
}

} // namespace

void Exchange_Begin()
{
    sRollback = {};
    sWaitsTold = 0;
}

void Port_NetBeginTick(u32 blank)
{
    if (sMode <= kOffline)
        return Outcome_ShowEarlier();
    sNet.tick = blank;
    if (sMode == kSpectator)
        return Spectator_Blank(blank);
    if (Port_NetWarp())
        return Arrival_Warp(blank);
    if (sSession && !sNet.haveMet)
        Arrival_Meet(blank);
    if (sNet.window)
        rollbackBlank(blank);
    else
        lockstepBlank(blank);
}

void Port_NetInput(i32 side, PadRecord *out)
{
    *out = kNeutralPad;
    if (side < 0 || side > 1)
        return;
    if (sMode == kSpectator)
        *out = Spectator_Input(side);
    else if (sRollback.hasBegun && side == Match_OtherSeat())
        *out = sUsed[sNet.tick % kBlanksKept];
    else if (sNet.tick < Inputs_Have(side))
        *out = Inputs_Get(side, sNet.tick);
    clearRules(out);
}

i32 Port_NetResim()
{
    return sNet.runsAgain;
}

u32 Port_NetTick()
{
    return sNet.tick;
}
