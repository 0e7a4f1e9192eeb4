// The servers that help two copies to find a way to each other (STUN, TURN).
#pragma once

#include "online/json.h"
#include "online/services.h"
#include "platform/links/peer_link.h"

#include <initializer_list>

// The services' own ones first, then those with a user from a list as WebRTC has it:
// [{"urls": "turn:HOST:PORT", "username": "...", "credential": "..."}]
std::vector<LinkServer> Ice_Servers(std::initializer_list<Service> own, const online::json &told = {});
