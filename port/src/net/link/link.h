// The session's one socket, and all that stands between it and the others: the relay, the lobby's route, and the bad
// lines of tests.
#pragma once

#include "platform/udp_socket.h"

#include <atomic>

extern UdpSocket sSock;

// False when none waits.
bool net_recv(Datagram *datagram);

// Past the lobby's route; the next ones take it where it leads.
bool net_send(const void *data, u32 length, NetAddress to);
bool NetIo_Send(const void *data, u32 length, NetAddress to);

// To the other player, over the line that a test may have spoilt. For all that is sent again until it arrives.
void send_to_peer(const void *data, u32 length);

template <class Record>
void NetIo_Send(const Record &record, NetAddress to)
{
    NetIo_Send(&record, sizeof(record), to);
}

template <class Record>
void send_to_peer(const Record &record)
{
    send_to_peer(&record, sizeof(record));
}

// Until something arrives or has to go out, but at most a millisecond. Meanwhile the player can still close the game.
void net_idle_wait();

// Datagrams since the session's start, or since the last line of KLW_RELAY_LOG.
struct NetTraffic {
    std::atomic<u32> out, outRelayed, outFailed, outBytes;
    std::atomic<u32> in, inRelayed, inOfRelay;
};
extern NetTraffic sTraffic;
