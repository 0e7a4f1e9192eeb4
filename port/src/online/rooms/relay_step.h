// Before the members of a room exchange their addresses, each one asks for a relay, which gives him one more.
#pragma once

#include "online/rooms/state.h"

namespace online {

void askForRelay(); // once, as soon as somebody else is in the room
void takeRelayReply(const json &body);
void watchRelayDeadline();
void wipeRelay();

} // namespace online
