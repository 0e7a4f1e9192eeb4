// The way to a room without a server: one of its members is the coordinator, and runs in this very process for the
// host.
#pragma once

#include "peer/tag/p2p/mailbox.h"

#include <thread>

class TagPeers : public TagTransport {
public:
    TagPeers();
    ~TagPeers() override;

    void send(const TagCommandRecord &record) override;
    std::optional<TagArrival> receive() override;
    void wait() override;
    void fallBehind() override { mailbox_.fail(); }
    bool isOpen() const override { return mailbox_.isOpen; }

    bool isPaced() const override { return true; }
    bool isDirect() const override { return true; }
    i32 ping(i32) const override { return mailbox_.ping; }
    std::string description() const override { return mailbox_.description(); }

    u32 received() const override { return mailbox_.received(); }
    u32 unsent() const override { return mailbox_.unsent(); }

private:
    void run();

    p2p::Mailbox mailbox_;
    std::atomic<bool> isClosing_ = false;
    std::thread thread_;
};
