// Tells those who ask how it sees them, as public servers do. It runs on this machine.
#pragma once

#include "net/relay/stun.h"

#include <atomic>
#include <functional>
#include <thread>

// A socket with a thread that works for it.
class UdpServer {
public:
    UdpServer();
    virtual ~UdpServer() = default;
    std::string place() const { return "127.0.0.1:" + std::to_string(socket_.port()); }

protected:
    void start(std::function<void()> work); // again and again, some thousand times a second
    void stop();                            // in each destructor

    UdpSocket socket_;

private:
    std::atomic<bool> isOver_ = false;
    std::thread thread_;
};

class StunServer : public UdpServer {
public:
    StunServer();
    ~StunServer() override { stop(); }

    std::atomic<bool> isSilent = false;
    std::atomic<i32> signs = 0; // that came to keep the way open

private:
    void work();
};
