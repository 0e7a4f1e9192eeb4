// What the menus ask of the session: how the next one runs, and what comes after this one.
#include "net/match/match.h"

#include <algorithm>
#include <utility>

void Port_NetOptions(i32 rollback, i32 delay)
{
    sNext.window = rollback;
    sNext.delay = std::max(delay, kUnset);
    sNext.isDelayAutomatic = delay == kAutomatic;
}

void Port_NetAutomaticOptions()
{
    Port_NetOptions(kAutomatic, kAutomatic);
}

i32 Port_NetRankedRequeueSupported()
{
    return sNet.requeuesRanked && Port_RankedActive();
}

i32 Port_NetRequestRankedRequeue()
{
    sNet.wantsRequeue |= Port_NetRankedRequeueSupported() != 0;
    return Port_NetRankedRequeueSupported();
}

i32 Port_NetTakeRankedRequeue()
{
    return std::exchange(sNet.wantsRequeue, false);
}

void Port_NetRequestTournamentExit()
{
    sNet.leavesTournament = true;
}

i32 Port_NetTakeTournamentExit()
{
    return std::exchange(sNet.leavesTournament, false);
}
