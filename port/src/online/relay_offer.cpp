/*
 * Turns the service's answer into a relay offer, or into nothing if a single field fails its
 * check.
 */
#include "online/relay_offer.h"

#include <ctime>

namespace online {

static bool isHost(const std::string &name)
{
    constexpr char kLetters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789.-";
    return name.size() >= 2 && name.size() <= 253 && name.find_first_not_of(kLetters) == std::string::npos;
}

static bool isSecret(const std::string &text)
{
    return !text.empty() && text.size() <= 128 && text.find('\0') == std::string::npos;
}

bool RelayOffer::isGood() const
{
    // The subtraction is signed, so an end in the past gives a negative rest and fails.
    return end - std::time(nullptr) > kShortest;
}

std::optional<RelayOffer> readRelayOffer(const json &answer)
{
    // Kept in 32 bits until it is checked: 65'537 would otherwise be narrowed to port 1 and pass.
    const u32 port = number(answer, "udp_port");
    const RelayOffer offer = {text(answer, "hostname"), static_cast<u16>(port), text(answer, "username"),
                              text(answer, "credential"), number(answer, "expires_at")};
    const bool isValid = text(answer, "state") == "ready" && port >= 1 && port <= UINT16_MAX && offer.isGood() &&
                         isHost(offer.host) && isSecret(offer.user) && isSecret(offer.password);
    return isValid ? std::optional(offer) : std::nullopt;
}

} // namespace online
