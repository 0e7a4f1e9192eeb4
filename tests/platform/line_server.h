// Takes connections, from this machine alone unless it is public. Each runs on a thread of its own until the test's
// function returns.
#pragma once

#include "tests/platform/line.h"

#include <functional>
#include <list>
#include <map>
#include <thread>
#include <vector>

class LineServer {
public:
    using Serve = std::function<void(Line &line)>;
    LineServer(Serve serve, const TestCertificate *certificate, u16 port, bool isPublic = false); // 0: any
    ~LineServer(); // ends all connections

    u16 port() const { return port_; }

private:
    void run();
    void serve(Line &line);

    const Serve serve_;
    const TestCertificate *const certificate_;
    const int socket_;
    u16 port_;
    std::mutex lock_; // guards what follows
    std::list<Line> lines_;
    std::map<std::thread::id, std::thread> threads_;
    std::vector<std::thread::id> over_; // of these, those that only wait to be joined
    std::thread thread_;
};
