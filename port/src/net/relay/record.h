// What the relay's client knows.
#pragma once

#include "net/relay/stun.h"

struct RelayPeer {
    NetAddress address;
    bool isViaRelay = false;     // until a packet comes from him directly
    u16 channel = 0;             // his short name between client and server
    bool isBound = false;        // the server has taken the name
    u64 boundAt = 0, usedAt = 0; // milliseconds
    StunId bindId = {};
};

struct Relay {
    static constexpr std::size_t kMostPeers = 64; // more than a lobby's members and watchers

    NetAddress server;
    NetAddress address; // where others send to
    StunLogin login;
    std::vector<u32> permitted;
    std::vector<RelayPeer> peers;
    u32 channelCount = 0;
    u64 refreshedAt = 0, permittedAt = 0, renewedAt = 0; // milliseconds
};
