// Until online play is built: nobody is connected, and nothing is rolled back.
#include "net/lobby.h"
#include "net/rollback.h"
#include "net/session.h"
#include "net/spectator_camera.h"

#include "core/input/pad_record.h"
#include "core/settings.h"

#define PENDING __attribute__((weak))

PENDING u64 gPortNetWaitNs;

PENDING void Port_LobbyAuto() {}
PENDING void Port_NetBeginTick() {}

PENDING i32 Port_NetActive()
{
    return 0;
}

PENDING i32 Port_NetSession()
{
    return 0;
}

PENDING i32 Port_NetWarp()
{
    return 0;
}

PENDING i32 Port_NetResim()
{
    return 0;
}

PENDING u32 Port_NetTick()
{
    return 0;
}

PENDING u32 Port_RankedRockSeed()
{
    return 0;
}

PENDING i32 Port_RankedActive()
{
    return 0;
}

PENDING i32 Port_NetVoiceAlt()
{
    return 0;
}

PENDING i32 Port_NetSpecSkip()
{
    return 0;
}

PENDING i32 Port_NetSpeedMilli()
{
    return 1000;
}

PENDING void Port_NetRules(i32 *kind, i32 *variant, i32 *timeLimit)
{
    *kind = *variant = *timeLimit = 0;
}

PENDING u32 Port_NetSeed()
{
    return 0;
}

PENDING i32 Port_NetLobbyOwnerSide()
{
    return -1;
}

PENDING i32 Port_NetTournamentResult()
{
    return 0;
}

PENDING i32 Port_NetRankedRequeueSupported()
{
    return 0;
}

PENDING i32 Port_NetRequestRankedRequeue()
{
    return 0;
}

PENDING void Port_NetRequestTournamentExit() {}

PENDING i32 Port_LobbyWantsScreen()
{
    return 0;
}

PENDING i32 Port_NetFixedStart()
{
    return 0;
}

PENDING void Port_NetSessionBegin(i32, const char *, i32) {}
PENDING void Port_NetSessionEnd() {}

PENDING void Port_NetLeave()
{
    if (Port_SessionAsked())
        Port_SessionReturn();
}

PENDING void Port_NetArrived() {}

PENDING i32 Port_NetView()
{
    return -1;
}

PENDING i32 Port_NetMe()
{
    return 0;
}

PENDING void Port_NetInput(i32, PadRecord *out)
{
    *out = kNeutralPad;
}

PENDING i32 Port_NetSpectating()
{
    return 0;
}

PENDING i32 PortSpectator_Count()
{
    return 0;
}

PENDING i32 PortSpectator_ConsumesInput()
{
    return 0;
}

PENDING u32 PortSpectator_FilterButtons(u32 buttons)
{
    return buttons;
}

PENDING void Port_TestSlow(i32) {}

PENDING i32 Port_NetItemsRestricted()
{
    return 0;
}

PENDING i32 Port_NetSideOptions(i32[2], i32[2])
{
    return 0;
}

PENDING i32 Port_NetSpecView()
{
    return 0;
}

PENDING void Port_NetSpecViewSet(i32) {}
PENDING void Port_NetSpecLeave() {}

PENDING const char *Port_NetName(i32)
{
    return "";
}

PENDING i32 Port_NetWatchers()
{
    return 0;
}

PENDING const char *Port_NetWatcher(i32)
{
    return "";
}

PENDING i32 Port_NetStats(PortNetStats *)
{
    return 0;
}

PENDING i32 Port_NetTimingStats(NetTimingQuality *)
{
    return 0;
}

PENDING i32 Port_LobbyView(LobbyView *)
{
    return 0;
}

PENDING void Port_LobbyDo(i32, i32, i32) {}

PENDING i32 Port_LobbyRelayed()
{
    return 0;
}

PENDING void Port_LobbyHelloAsk() {}
