// Who greets the owner comes in, unless his game differs or there is no seat.
#pragma once

#include "platform/udp_socket.h"

void Admission_TakeGreeting(const Datagram &datagram);
