// Connections over IPv4 that carry bytes both ways.
#pragma once

#include "platform/udp_socket.h"

// It never blocks, but in `wait`. Once the connection is gone, it stays so.
class TcpSocket {
public:
    TcpSocket() = default;
    TcpSocket(const TcpSocket &) = delete;
    ~TcpSocket();

    bool connect(NetAddress to); // once; it goes on by itself. False when it can't even begin

    enum class Progress { kFailed, kConnecting, kConnected };
    Progress progress() const; // of connect

    // How many bytes were taken or have come: 0 when it can't be now, -1 when the connection is gone.
    i64 send(const void *data, std::size_t length) const;
    i64 receive(void *out, std::size_t room) const;

    void wait(i32 milliseconds) const; // until something has come, or the connection is gone

private:
    int handle_ = -1;
};
