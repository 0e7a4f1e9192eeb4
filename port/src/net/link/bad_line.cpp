/*
 * Imitates a bad connection for tests: loss, delay, lag, a sudden silence and a firewall, each set
 * by environment variables. Delayed datagrams are copied into a ring and sent by BadLine_SendDue
 * when their time has come. The firewall remembers to whom something was sent and lets in nobody
 * else.
 */
#include "net/link/bad_line.h"

#include "core/environment.h"
#include "core/timing.h"
#include "net/link/link.h"
#include "net/match/match.h"

#include <SDL3/SDL_stdinc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

struct BadLine {
    i32 loss;    // percent
    i32 latency; // milliseconds, as the next
    i32 lag;
} sBadLine;

struct LateDatagram {
    u64 due;
    NetAddress to;
    u32 length;
    u8 bytes[332];
};
LateDatagram sQueue[256];
// Both just count up, and the remainder by 256 gives the place in sQueue. Their difference is the
// number waiting.
u32 sQueued, sSent; // so far

constexpr u32 kMostKnown = 64;
NetAddress sFwSent[kMostKnown];
u32 sFwCount;

i32 numberFrom(const char *name)
{
    const char *text = Port_GetEnv(name);
    return text ? std::atoi(text) : 0;
}

bool hasFirewall()
{
    static const bool has = numberFrom("KLW_TEST_FIREWALL") != 0;
    return has;
}

} // namespace

void BadLine_Begin()
{
    const char *test = Port_GetEnv("KLX_RENDER_TEST");
    sBadLine = {};
    if (test && !std::strcmp(test, "1"))
        sBadLine = {numberFrom("KLW_NET_LOSS"), numberFrom("KLW_NET_LATENCY"), numberFrom("KLW_NET_LAG")};
    // Drops what still waits from an earlier session.
    sSent = sQueued;
}

bool BadLine_Loses()
{
    // Unset becomes -1, as 0 is a valid tick and means silence from the start.
    static const i32 muteAt = Port_GetEnv("KLW_NET_MUTE_AT") ? numberFrom("KLW_NET_MUTE_AT") : -1;
    if (muteAt >= 0 && sNet.isConnected && static_cast<i32>(sNet.tick) >= muteAt)
        return true;
    // SDL_rand gives 0 to 99, so a loss of 30 drops the values 0 to 29.
    return sBadLine.loss > 0 && SDL_rand(100) < sBadLine.loss;
}

bool BadLine_Delays(const void *data, u32 length, NetAddress to)
{
    LateDatagram &late = sQueue[sQueued % std::size(sQueue)];
    // False means that nothing was stored: no delay is set, the datagram is too long, or 256 are
    // waiting and the oldest would be overwritten.
    if (sBadLine.latency < 1 || length > sizeof(late.bytes) || sQueued - sSent == std::size(sQueue))
        return false;
    late.due = Clock_Now() + static_cast<u64>(sBadLine.latency) * kNsPerMs;
    late.to = to;
    late.length = length;
    std::memcpy(late.bytes, data, length);
    sQueued++;
    return true;
}

u64 BadLine_NsUntilDue()
{
    // With nothing waiting it gives a millisecond, never 0, which would mean that something is
    // due.
    if (sSent == sQueued)
        return kNsPerMs;
    const u64 due = sQueue[sSent % std::size(sQueue)].due;
    // Unsigned, so the smaller of both is subtracted: due at 5 and now 9 gives 0 and not a huge
    // number.
    return due - std::min(due, Clock_Now());
}

void BadLine_SendDue()
{
    // The delay is the same for all, so the oldest is due first and the loop can stop at one that
    // isn't.
    for (; sSent != sQueued && !BadLine_NsUntilDue(); sSent++) {
        const LateDatagram &late = sQueue[sSent % std::size(sQueue)];
        NetIo_Send(late.bytes, late.length, late.to);
    }
}

void BadLine_Lag()
{
    if (sBadLine.lag > 0)
        Clock_Sleep(static_cast<u64>(sBadLine.lag));
}

void Firewall_NoteSent(NetAddress to)
{
    // The 65th address replaces the first, who is then shut out until something is sent to him
    // again.
    if (hasFirewall() && std::ranges::find(sFwSent, to) == std::end(sFwSent))
        sFwSent[sFwCount++ % kMostKnown] = to;
}

bool Firewall_LetsIn(NetAddress from)
{
    return !hasFirewall() || std::ranges::find(sFwSent, from) != std::end(sFwSent);
}
