// The relay: a server that carries the packets of players who can't reach each other. It has one client, which shares
// the session's socket.
#pragma once

#include "platform/udp_socket.h"

enum class RelayVerdict {
    kDrop,
    kOwn,     // between the client and its server
    kRelayed, // the datagram is now what the sender meant, and from his address
    kPlain,
};

bool Relay_Active();
void Relay_Permit(const UdpSocket &socket, NetAddress peer);   // he may send through it
void Relay_RoomPeer(const UdpSocket &socket, NetAddress peer); // and this game sends to him through it

void Relay_Tick(const UdpSocket &socket);
RelayVerdict Relay_Unwrap(Datagram *datagram);
void Relay_SawDirect(NetAddress peer); // he can be reached without it
bool Relay_IsPeer(NetAddress peer);    // he is reached through it
bool Relay_Send(const UdpSocket &socket, const void *data, u32 length, NetAddress peer);
void Relay_Close(const UdpSocket *socket); // null: without telling the server
