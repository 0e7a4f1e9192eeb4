// The connection front, as lobbies need it.
#pragma once

#include "platform/udp_socket.h"

#include <span>

// Where the host of a room may be reached.
struct HostCandidate {
    NetAddress address;
    bool isRelay;
};

// Whoever joins greets all of them this often, those behind relays only after a while. In milliseconds.
constexpr u64 kGreetingInterval = 200, kOnlyDirectFor = 3'000;

// Whether a punch comes from one of them, though from another port, so that it has to be greeted there, too.
bool NetIo_HostPunch(NetAddress from, std::span<const HostCandidate> candidates);
