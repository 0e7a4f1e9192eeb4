/*
 * Writes a timed line to stderr for each mark or note while KLW_LAG_LOG is set, and nothing
 * otherwise.
 */
#include "gs/lag_log.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "platform/clock.h"

#include <cstdio>

static u32 usSinceFirstMark()
{
    static const u64 first = Clock_Now();
    // Clock_Now counts nanoseconds; the microseconds wrap after about 71 minutes.
    return static_cast<u32>((Clock_Now() - first) / 1000);
}

void Port_LagMark(char mark)
{
    if (Port_GetEnv("KLW_LAG_LOG"))
        std::fprintf(stderr, "lag %c %u %u\n", mark, usSinceFirstMark(), gGsFrame.load());
}

void Port_LagNote(char mark, u64 value)
{
    if (Port_GetEnv("KLW_LAG_LOG"))
        std::fprintf(stderr, "lag %c %u %u %lu\n", mark, usSinceFirstMark(), gGsFrame.load(), value);
}
