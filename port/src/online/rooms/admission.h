// How this player gets into his room, and learns what has become of it.
#pragma once

#include "online/rooms/state.h"

namespace online {

bool requestAdmission();
void retryAdmission();
void refreshRoom();
void takeAdmissionReply(const json &body);
void takeRefreshReply(const json &body);

} // namespace online
