/*
 * Moves datagrams between the session's one socket and the game, in layers. An incoming one comes
 * from those the match kept or from the socket, then passes unwrap and the lobby's route before a
 * caller sees it. An outgoing one takes the opposite way: send_to_peer may lose or delay it for
 * tests, NetIo_Send tries the lobby's route, and net_send chooses between relay and plain socket.
 * Both directions count into sTraffic, which logTraffic prints and resets.
 */
#include "net/link/link.h"

#include "core/environment.h"
#include "core/game_thread.h"
#include "core/timing.h"
#include "net/link/bad_line.h"
#include "net/lobby.h"
#include "net/lobby_match.h"
#include "net/match/match.h"
#include "net/matchmaking.h"
#include "net/relay.h"

#include <cstdio>

UdpSocket sSock;
NetTraffic sTraffic;

namespace {

void logTraffic()
{
    static Repeat log;
    if (!Port_GetEnv("KLW_RELAY_LOG") || !log.isDue(1000))
        return;
    // Reading and clearing in one step, so that a packet counted meanwhile by another thread goes
    // into the next line instead of getting lost.
    const u32 out = sTraffic.out.exchange(0), outRelayed = sTraffic.outRelayed.exchange(0);
    const u32 failed = sTraffic.outFailed.exchange(0), bytes = sTraffic.outBytes.exchange(0);
    const u32 in = sTraffic.in.exchange(0), inRelayed = sTraffic.inRelayed.exchange(0);
    const u32 inOfRelay = sTraffic.inOfRelay.exchange(0);
    if (!out && !in && !inOfRelay)
        return;
    std::fprintf(
        stderr,
        "klw: net: packets out %d (%d through the relay, %d failed, %d bytes), in %d (%d through the relay, %d "
        "of the relay's own)\n",
        out, outRelayed, failed, bytes, in, inRelayed, inOfRelay);
}

// False for what is not for the game, or not from anybody who may send to it.
bool unwrap(Datagram *datagram)
{
    switch (Relay_Unwrap(datagram)) {
    case RelayVerdict::kRelayed:
        sTraffic.in++;
        sTraffic.inRelayed++;
        return true;
    case RelayVerdict::kPlain:
        sTraffic.in++;
        Relay_SawDirect(datagram->from);
        return Firewall_LetsIn(datagram->from);
    case RelayVerdict::kOwn:
        sTraffic.inOfRelay++;
        return false;
    default:
        return false;
    }
}

// For tests of the lobby's route: members don't reach each other.
bool isCutOff(NetAddress to)
{
    static const bool cutsMembersOff = Port_GetTestEnv("KLX_LOBBY_TEST_NO_DIRECT") != nullptr;
    return cutsMembersOff && sSession && sMode > kOffline && Lobby_Active() && !Lobby_IsMember(to);
}

} // namespace

bool net_recv(Datagram *datagram)
{
    Relay_Tick(sSock);
    logTraffic();
    for (;;) {
        // What the match kept comes before anything new from the socket, but takes the same checks
        // below.
        const bool wasKept = Match_TakeDatagram(datagram);
        const UdpSocket::Arrival arrival = wasKept ? UdpSocket::Arrival::kTaken : sSock.receive(datagram);
        if (arrival == UdpSocket::Arrival::kNothing)
            return false;
        // A datagram that is not for the caller sends the loop on to the next, so false means that
        // none is left, not that one was unsuitable.
        if (arrival == UdpSocket::Arrival::kTaken && unwrap(datagram) && Lobby_RouteRecv(datagram))
            return true;
    }
}

bool net_send(const void *data, u32 length, NetAddress to)
{
    if (isCutOff(to))
        return false;
    Firewall_NoteSent(to);
    sTraffic.out++;
    sTraffic.outBytes += length;
    // A relayed packet is in both out and outRelayed: the second is a share of the first.
    if (Relay_IsPeer(to)) {
        sTraffic.outRelayed++;
        return Relay_Send(sSock, data, length, to);
    }
    const bool sent = sSock.send(data, length, to);
    sTraffic.outFailed += !sent;
    return sent;
}

bool NetIo_Send(const void *data, u32 length, NetAddress to)
{
    // True from the lobby's route means that it took the datagram; sending it here too would
    // deliver it twice.
    return Lobby_RouteSend(data, length, to) || net_send(data, length, to);
}

void send_to_peer(const void *data, u32 length)
{
    // A lost datagram never reaches BadLine_Delays, so it can't turn up later after all. The
    // caller isn't told of either.
    if (!BadLine_Loses() && !BadLine_Delays(data, length, sNet.peer))
        NetIo_Send(data, length, sNet.peer);
}

void net_idle_wait()
{
    GameThread_Work();
    sSock.wait(BadLine_NsUntilDue());
}
