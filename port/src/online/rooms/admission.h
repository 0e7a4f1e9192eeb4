// How this player gets into his room and out of it, and learns what has become of it.
#pragma once

#include "online/rooms/state.h"

namespace online {

bool requestAdmission();
bool leaveRoom(); // tells the service and voice chat. False when the service wasn't told
void retryAdmission();
void refreshRoom();

// The queue has found a rival who left before their match began, and nobody else comes into that room. Goes back into
// the queue and returns true, if that is the news.
bool searchOn(const json &news);
void leaveSilentRival(); // the same, when he doesn't say where he is

void takeAdmissionReply(const json &body);
void takeRefreshReply(const json &body);

} // namespace online
