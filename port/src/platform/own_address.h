// This machine's address in its own network.
#pragma once

#include "platform/udp_socket.h"

// The one that packets to the internet leave from. Nothing without a network. Nothing is sent for it.
std::optional<NetAddress> NetAddress_Own(u16 port);
