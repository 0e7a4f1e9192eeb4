// How a search gets an address at a relay server, at which that server takes packets for this game.
#pragma once

#include "net/matchmaking/socket_loan.h"

#include <memory>

struct Relay;

struct RelayAccess {
    std::string server; // host:port
    std::string user, password;
};

// An address that the game doesn't use yet. Null when there is none to be had, or when the loan ends. The second one
// also tries another port of the server, and takes up to 7 seconds.
std::shared_ptr<Relay> Relay_PrepareRoom(const SocketLoan &socket, const RelayAccess &access);
std::shared_ptr<Relay> Relay_Allocate(const SocketLoan &socket, const RelayAccess &access);
NetAddress Relay_Address(const Relay &room);

// Puts it in the place of the one in use. Without this call it is given up.
void Relay_FinishRoom(std::shared_ptr<Relay> room);
