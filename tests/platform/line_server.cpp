#include "tests/platform/line_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

LineServer::LineServer(Serve serve, const TestCertificate *certificate, u16 port, bool isPublic)
    : serve_(std::move(serve)), certificate_(certificate), socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in own = {};
    own.sin_family = AF_INET;
    own.sin_port = htons(port);
    own.sin_addr.s_addr = htonl(isPublic ? INADDR_ANY : INADDR_LOOPBACK);
    socklen_t size = sizeof(own);
    auto *address = reinterpret_cast<sockaddr *>(&own);
    const int isReused = port != 0;
    setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &isReused, sizeof(isReused));
    if (bind(socket_, address, size) || listen(socket_, 64) || getsockname(socket_, address, &size))
        throw std::runtime_error("no port for a server");
    port_ = ntohs(own.sin_port);
    thread_ = std::thread(&LineServer::run, this);
}

LineServer::~LineServer()
{
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    {
        const std::lock_guard guard(lock_);
        for (Line &line : lines_)
            line.end();
    }
    for (auto &[id, thread] : threads_)
        thread.join();
    close(socket_);
}

void LineServer::run()
{
    constexpr int kAtOnce = 1; // else a short answer waits until the one before it is acknowledged
    int client;
    while ((client = accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0) {
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &kAtOnce, sizeof(kAtOnce));
        const std::lock_guard guard(lock_);
        for (const std::thread::id id : std::exchange(over_, {})) { // each keeps its stack until then
            threads_[id].join();
            threads_.erase(id);
        }
        Line &line = lines_.emplace_back(client, certificate_);
        std::thread thread(&LineServer::serve, this, std::ref(line));
        const std::thread::id id = thread.get_id();
        threads_[id] = std::move(thread);
    }
}

void LineServer::serve(Line &line)
{
    serve_(line);
    const std::lock_guard guard(lock_);
    lines_.remove_if([&line](const Line &other) { return &other == &line; });
    over_.push_back(std::this_thread::get_id());
}
