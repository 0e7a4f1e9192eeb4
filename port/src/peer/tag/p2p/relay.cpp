/*
 * Asks the service for a relay and adds it to the usual STUN servers while a good one is lent.
 */
#include "peer/tag/p2p/relay.h"

#include "peer/ice_servers.h"
#include "peer/tag/p2p/requests.h"

namespace p2p {

bool Relay::isSettled(const std::string &generation)
{
    constexpr u64 kPause = 60'000, kPatience = 2'500;

    if (!isLent() && asks_.isDue(kPause)) {
        serial_ = newSerial();
        asked_.restart();
        if (!ask("turn_credentials", {{"generation", generation}}, serial_))
            serial_ = 0;
    }
    // Without an answer links wait 2,500 ms and then go on. serial_ stays set, so an answer after
    // 3 s is still taken and serves the links opened later.
    return !serial_ || asked_.reached(kPatience);
}

bool Relay::takeReply(u32 serial, const json &body)
{
    if (!serial_ || serial != serial_)
        return false;
    serial_ = 0;
    offer_ = online::readRelayOffer(body);
    return true;
}

std::vector<LinkServer> Relay::servers() const
{
    std::vector<LinkServer> servers = Ice_Servers({Service::kStunFirst, Service::kStunSecond, Service::kStunOther});
    if (isLent())
        servers.push_back({offer_->host, offer_->port, offer_->user, offer_->password});
    return servers;
}

} // namespace p2p
