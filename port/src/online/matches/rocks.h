// The rocks that some matches hide: who has found one proves it to the service.
#pragma once

#include "online/rooms/state.h"

namespace online {

void sendRockProofs();
bool rockReply(u32 serial, const json &answer); // false when it answers something else

} // namespace online
