// A WebSocket to a room of a service. Each message is one record.
#pragma once

#include "peer/tag/transport.h"
#include "peer/tag/wake.h"
#include "platform/web_socket.h"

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

    void wake() { wake_.ring(); } // for what comes another way; any thread

private:
    const std::string service_;
    TagWake wake_;
    std::unique_ptr<WebSocket> socket_; // its thread uses what stands above
};
