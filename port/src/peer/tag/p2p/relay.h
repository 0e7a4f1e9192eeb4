// The servers that help members to find a way to each other.
#pragma once

#include "core/timing.h"
#include "online/relay_offer.h"
#include "platform/links/peer_link.h"

namespace p2p {

class Relay {
public:
    // Whether links can be opened now: they need the answer of the service, which may lend a relay. Without one they
    // do what they can.
    bool isSettled(const std::string &generation);
    bool takeReply(u32 serial, const online::json &body);

    std::vector<LinkServer> servers() const;
    bool isLent() const { return offer_ && offer_->isGood(); }

private:
    Repeat asks_;
    Stopwatch asked_;
    u32 serial_ = 0; // of the request under way
    std::optional<online::RelayOffer> offer_;
};

} // namespace p2p
