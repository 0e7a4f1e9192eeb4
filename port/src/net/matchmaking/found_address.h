// An address as searches list it: "1.2.3.4:7000", with "relay=" before it when it leads through a relay, and "seen=",
// perhaps without a port, where the service has only seen somebody.
#pragma once

#include "platform/udp_socket.h"

struct FoundAddress {
    NetAddress address;
    bool isRelay, isOnlySeen;

    bool canBeCalled() const { return address && !isOnlySeen; }
};
std::optional<FoundAddress> FoundAddress_Read(std::string_view text);
