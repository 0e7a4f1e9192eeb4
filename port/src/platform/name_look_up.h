// Looking up hosts by their names, which may take many seconds.
#pragma once

#include "platform/udp_socket.h"

#include <atomic>
#include <memory>

// For threads that may wait: "host:port".
std::optional<NetAddress> NetAddress_At(const std::string &place);

// Asks on a thread of its own. Nobody waits for it: it can't be ended, but it can be forgotten.
class NameLookUp {
public:
    NameLookUp(const std::string &host, u16 port);

    bool isOver() const { return answer_->isOver; }
    std::optional<NetAddress> address() const { return isOver() ? answer_->address : std::nullopt; }

private:
    struct Answer {
        std::optional<NetAddress> address;
        std::atomic<bool> isOver = false; // set last
    };
    std::shared_ptr<Answer> answer_ = std::make_shared<Answer>();
};
