// A connection straight to the address of a coordinator: records, one behind another.
#pragma once

#include "core/timing.h"
#include "peer/tag/transport.h"
#include "platform/tcp_socket.h"

class TagLine : public TagTransport {
public:
    explicit TagLine(NetAddress coordinator);

    void send(const TagCommandRecord &record) override;
    std::optional<TagArrival> receive() override;
    void wait() override;
    bool isOpen() const override { return isConnected_; }

private:
    void connect();
    void flush();
    void read();

    TcpSocket socket_;
    Stopwatch connecting_;
    bool isConnected_ = false;
    std::string outgoing_, incoming_;
};
