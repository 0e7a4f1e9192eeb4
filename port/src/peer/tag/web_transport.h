// A WebSocket to a room of a service. Each message is one record.
#pragma once

#include "peer/tag/transport.h"
#include "platform/web_socket.h"

#include <condition_variable>
#include <string>

class TagWeb : public TagTransport {
public:
    explicit TagWeb(std::string service) : service_(std::move(service)) {}

    void enter(const char *code) override;
    void send(const TagCommandRecord &record) override;
    std::optional<TagArrival> receive() override;
    void wait() override;
    i32 abilities() const override;
    u32 received() const override { return socket_ ? socket_->received() : 0; }
    u32 unsent() const override { return socket_ ? socket_->unsent() : 0; }

private:
    void wake();

    const std::string service_;
    std::mutex lock_;
    std::condition_variable news_;
    bool hasNews_ = false;
    std::unique_ptr<WebSocket> socket_; // its thread uses what stands above
};
