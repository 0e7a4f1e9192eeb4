// This game in somebody else's lobby: it follows what the owner says.
#pragma once

#include "platform/udp_socket.h"

void member_packet(const Datagram &datagram, u32 type);
void Guest_Tick();
void Guest_Say(const std::string &text);
