// Until voice and ranked play are built: a match has neither.
#include "online/ranked_match.h"
#include "peer/voice.h"

#define PENDING __attribute__((weak))

PENDING bool PortVoice_NewKey(u8 *)
{
    return false;
}

PENDING void PortVoice_DuelKey(const u8 *, i32, const char *) {}
PENDING void PortVoice_Leave(i32) {}

PENDING i32 Port_RankedRivalPoints(const char *)
{
    return -1;
}

PENDING i32 Port_RankedPauseAbortPad()
{
    return -1;
}

PENDING i32 Port_RankedResult(i32 *, i32 *)
{
    return kRankedUnknown;
}

PENDING i32 Port_RankedTakeSettlement(i32 *, i32 *)
{
    return 0;
}

PENDING void Port_RankedDisconnected(i32) {}
PENDING void Port_OnlineDuelObserve(i32, i32, u32, u32, i32, u32, const char *, const char *) {}
PENDING void Port_RankedObserveRock(i32, i32, u32, u32) {}
PENDING void Port_RankedObserve(i32, i32, u32, u32, i32, i32) {}
