// Who fought in unranked matches, and who won.
#pragma once

#include "online/rooms/state.h"

namespace online {

bool characterReply(u32 serial, const json &body); // false when it answers something else
void characterStep();

} // namespace online
