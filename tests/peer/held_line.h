// A way to a server on this machine that a test can hold up. Nothing is lost, but it comes later.
#pragma once

#include "platform/tcp_socket.h"
#include "tests/platform/line_server.h"

#include <atomic>
#include <chrono>

class HeldLine {
public:
    explicit HeldLine(const std::string &server); // host:port

    std::string address() const { return NetAddress{server_.ip, door_.port()}.text(); }
    void hold(std::chrono::milliseconds time); // returns when it goes on

private:
    void serve(Line &client);
    void bringBack(const TcpSocket &server, Line &client, const std::atomic<bool> &isOver) const;

    const NetAddress server_;
    std::atomic<bool> isHeld_ = false;
    LineServer door_; // its threads use the rest
};
