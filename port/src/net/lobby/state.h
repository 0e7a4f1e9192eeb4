// The state of the lobby as its owner sends it: the table that all see, with a few words for the receiver alone.
#pragma once

#include "net/lobby/record.h"

struct StateNews {
    u32 number;
    u32 member; // the receiver's id
    u32 nonce;
    bool isBracketApart; // a large one, which has a packet of its own
    LobbyTable table;
};

// Returns its length: members with an older release know fewer seats.
u32 State_Write(const LobbyMember &to, StatePacket *out);
std::optional<StateNews> State_Read(const Datagram &datagram);
