// How many players wait in the queues. Whoever asks needs no room.
#pragma once

#include "online/json.h"

namespace online {

bool takeCounts(u32 serial, const json &body); // false: it is no answer to this

} // namespace online
