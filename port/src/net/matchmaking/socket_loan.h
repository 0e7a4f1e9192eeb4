// The session's socket while the thread of a search uses it, too.
//
// There is one loan at a time. The game thread ends it at any moment without waiting, and once that has returned,
// nobody touches the socket here any more.
#pragma once

#include "net/relay/stun.h"

class SocketLoan {
public:
    explicit SocketLoan(const UdpSocket &socket); // ends the one before
    static void end();

    u32 number() const { return number_; } // each one's is higher than the last one's
    bool hasEnded() const;
    bool send(std::span<const u8> bytes, NetAddress to) const;

    // Waits for a server's answer. Nothing when the time is over or the loan has ended.
    std::optional<Datagram> answerTo(const StunId &question, NetAddress server, u64 milliseconds) const;

private:
    bool isOpen() const; // under the lock

    u32 number_;
};
