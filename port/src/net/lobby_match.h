// What a match asks of the lobby that it may belong to.
#pragma once

#include "platform/udp_socket.h"

// Members who can't reach each other send their packets through the owner. True when the lobby took the packet.
bool Lobby_RouteSend(const void *data, u32 length, NetAddress to);

// Takes such a packet out of its wrapper, as if it came from the rival himself. False when nothing is left of it.
bool Lobby_RouteRecv(Datagram *datagram);

void Lobby_Packet(const Datagram &datagram, u32 type);   // one of the lobby's own
void Lobby_Stranger(const Datagram &datagram, u32 type); // greetings of those who aren't members
bool Lobby_IsMember(NetAddress address);
bool Lobby_InMatch();
bool Lobby_ServesSpectators(); // this game sends the running match to the lobby's watchers
bool Lobby_MaySpectate(NetAddress address);
bool Lobby_SpectatorMayRetry(); // once a match, when this game has lost it
void Lobby_Tick();

const char *Lobby_SessionBreaksOff(const char *notice); // its owner tells all why; what this player reads
void Lobby_SessionLeaving();
bool Lobby_SessionEnded(bool followsAgain); // true when the lobby goes on, and keeps the socket
