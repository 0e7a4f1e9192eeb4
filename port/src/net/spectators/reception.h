// How a host receives this game, which wants to watch his match: with the match's setup, or he lets it wait or refuses.
#pragma once

#include "platform/udp_socket.h"

bool Reception_Take(const Datagram &datagram, u32 type); // false when it means nothing
