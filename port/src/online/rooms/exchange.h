// The members of a room tell one another under which addresses they can be reached.
#pragma once

#include "online/rooms/state.h"

namespace online {

bool hasMembers();
bool takeSignal(const json &signal); // false: its sender or its room isn't known yet
void announce();                     // to whoever doesn't know this player's addresses
void forgetAnnouncements();
bool takeAnnouncementReply(u32 serial, const json &body); // false: it is for somebody else

void refreshStatus();

} // namespace online
