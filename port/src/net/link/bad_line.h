// Bad lines, for tests: packets to the other player that get lost or come late, and a router that lets nobody in.
#pragma once

#include "platform/udp_socket.h"

void BadLine_Begin(); // with each session
bool BadLine_Loses();
bool BadLine_Delays(const void *data, u32 length, NetAddress to); // true when it keeps the datagram for later
void BadLine_SendDue();
u64 BadLine_NsUntilDue();
void BadLine_Lag(); // before each blank's inputs

void Firewall_NoteSent(NetAddress to);
bool Firewall_LetsIn(NetAddress from);
