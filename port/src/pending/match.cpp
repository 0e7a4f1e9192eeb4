// Until relay, lobby matches, spectators, chat, voice and ranked play are built: a match has only its two players.
#include "net/lobby_match.h"
#include "net/match/leave.h"
#include "net/spectators.h"
#include "online/ranked_match.h"
#include "peer/voice.h"

#include <cstdio>

#define PENDING __attribute__((weak))

PENDING bool Lobby_RouteSend(const void *, u32, NetAddress)
{
    return false;
}

PENDING bool Lobby_RouteRecv(Datagram *)
{
    return true;
}

PENDING bool Lobby_IsMember(NetAddress)
{
    return false;
}

PENDING bool Lobby_InMatch()
{
    return false;
}

PENDING bool Lobby_MaySpectate(NetAddress)
{
    return false;
}

PENDING bool Lobby_SpectatorMayRetry()
{
    return false;
}

PENDING bool Lobby_ServesSpectators()
{
    return false;
}

PENDING bool Lobby_SessionEnded(bool)
{
    return false;
}

PENDING void Lobby_Packet(const Datagram &, u32) {}
PENDING void Lobby_Stranger(const Datagram &, u32) {}
PENDING void Lobby_Tick() {}
PENDING void Lobby_SessionLeaving() {}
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
