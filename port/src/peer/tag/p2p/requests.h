// What a room without a server asks the online service.
#pragma once

#include "online/json.h"

namespace p2p {

using online::json;

u32 newSerial(); // of the next request; the answer has the same

// False when the client of the service doesn't take it.
bool ask(const char *command, const json &payload, u32 serial = newSerial());

} // namespace p2p
