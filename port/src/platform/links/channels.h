// The data channels of a link: SCTP, with the messages that open a channel (RFC 8832). Any thread may use them.
#pragma once

#include "platform/links/peer_link.h"

#include <memory>
#include <mutex>

struct socket;

// What the channels ask of their link. SCTP calls from threads of its own, too.
class LinkChannelsOwner {
public:
    virtual void transmit(std::string_view packet) = 0;
    virtual void report(LinkEvent event) = 0;

protected:
    ~LinkChannelsOwner() = default;
};

class LinkChannels {
public:
    explicit LinkChannels(LinkChannelsOwner &owner) : owner_(owner) {}
    LinkChannels(const LinkChannels &) = delete;

    // `self` keeps the owner, too: SCTP may still be calling while the link is closed.
    void connect(const std::shared_ptr<LinkChannels> &self, bool begins);
    void take(std::string_view packet);
    void close(); // tells the other end

    i32 open(const std::string &label, const LinkChannelKind &kind);
    std::optional<LinkChannelKind> kindOf(i32 channel) const;
    void accept(i32 channel);
    void refuse(i32 channel);
    bool isOpen(i32 channel) const;
    bool send(i32 channel, std::string_view message);

    // From SCTP.
    void transmit(std::string_view packet);
    void arrived(u16 stream, u32 kind, std::string_view message);
    void notified(std::string_view notification);

private:
    enum State { kWaits, kAsks, kOffered, kOpen, kRefused };
    struct Channel {
        LinkChannelKind kind;
        std::string label = {};
        u16 stream = 0;
        State state = kWaits;
        std::vector<std::string> held = {}; // messages that came before it was accepted
    };

    void takeOffer(u16 stream, std::string_view offer);
    void takeConsent(u16 stream);
    void takeMessage(u16 stream, std::string_view message);
    void askForWaiting();
    i32 channelOf(u16 stream) const;
    std::optional<Channel> copyOf(i32 channel) const;
    bool put(const Channel &channel, u32 kind, std::string_view message) const;

    LinkChannelsOwner &owner_;
    void *number_ = nullptr; // of this association, for SCTP
    struct socket *socket_ = nullptr;

    mutable std::mutex lock_; // guards what follows; never held while SCTP or the owner is called
    std::vector<Channel> channels_;
    u16 nextStream_ = 0;
    bool isConnected_ = false;
};
