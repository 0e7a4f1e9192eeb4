// Under which addresses others may reach this game's socket.
#pragma once

#include "net/matchmaking/socket_loan.h"

struct OwnAddresses {
    std::optional<NetAddress> seen;      // from outside, by one server
    std::optional<NetAddress> alternate; // and by another, when that sees a different one
    std::optional<NetAddress> local;
    std::vector<NetAddress> servers; // that have answered; a sign now and then keeps the way from outside open

    std::string list() const; // for JSON, without its brackets
};

OwnAddresses OwnAddresses_Find(const SocketLoan &socket, u16 port);
void OwnAddresses_KeepOpen(const SocketLoan &socket, const OwnAddresses &own);
