/*
 * Opens the socket on which players meet and hands it over to the next session. NetIo_Open()
 * clears what an earlier attempt left in sNext; NetIo_Go() fills it, moves the socket there and
 * only then requests the session. The rest reports how far the session is, or ends it with a note.
 */
#include "net/net_io.h"

#include "net/link/link.h"
#include "net/lobby.h"
#include "net/match/match.h"
#include "net/matchmaking.h"
#include "net/relay.h"

#include <cstdio>

i32 NetIo_Open(u16 port)
{
    // The earlier socket is closed first, as it may still hold the port asked for.
    Port_LobbyCancel();
    sNext.socket.close();
    if (!sSock.open(port))
        return -1;
    Relay_Close(nullptr);
    sNext.isRelayed = false;
    sNext.localPort = 0;
    sNext.otherAddress = sNext.punches[0] = sNext.punches[1] = {};
    return sSock.port();
}

void NetIo_Close()
{
    Relay_Close(&sSock);
    sSock.close();
}

void NetIo_Go(const LobbyMatchStart &start)
{
    if (!sSock.isOpen())
        return;
    const bool isHost = start.mode == kHost;
    // Delay and window are the host's to choose, so a joiner leaves both unset.
    Port_NetOptions(isHost ? start.window : kUnset, isHost ? start.delay : kUnset);
    sRules = start.rules;
    sNext.otherAddress = start.otherHost == start.host ? NetAddress() : start.otherHost;
    sNext.punches[0] = start.punches[0];
    sNext.punches[1] = start.punches[1];
    // Read before the move below, after which sSock no longer holds the socket.
    sNext.localPort = sSock.port();
    sNext.isRelayed = start.host && Relay_IsPeer(start.host);
    Match_MoveSocket(&sSock, &sNext.socket);
    sNext.hasBeenHandedOver = true;
    Port_SessionRequest(start.mode, start.host ? start.host.host().c_str() : "",
                        isHost ? sNext.localPort : start.host.port);
}

bool NetIo_SessionStarting()
{
    return sNext.hasBeenHandedOver;
}

bool NetIo_Connected()
{
    return Port_NetSession() && sNet.isConnected && (sMode == kSpectator || sNet.haveMet);
}

bool NetIo_HasRivalLeft()
{
    return sNet.end == kPeerLeft;
}

void NetIo_End(i32 code, const char *note)
{
    if (sNet.end >= kLobbyEnds)
        return;
    sNet.end = code;
    std::snprintf(sNet.endNote, sizeof(sNet.endNote), "%s", note ? note : "");
}
