// A relay that the online service lends to the members of a room.
#pragma once

#include "online/json.h"

#include <optional>

namespace online {

struct RelayOffer {
    static constexpr i64 kShortest = 120; // seconds; none is used for less

    std::string host;
    u16 port;
    std::string user, password;
    u32 end; // in seconds since 1970

    bool isGood() const;
};

std::optional<RelayOffer> readRelayOffer(const json &answer); // to "turn_credentials"

} // namespace online
