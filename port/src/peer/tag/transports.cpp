/*
 * Chooses the kind of connection by the form of the address, in a fixed order: the signalling
 * project's own name, then a web address, then an IPv4 address with a port. Each failure returns
 * null and sets the error, which success leaves untouched.
 */
#include "peer/tag/transports.h"

#include "core/environment.h"
#include "online/signalling/client.h"
#include "peer/tag/direct/transport.h"
#include "peer/tag/line_transport.h"
#include "peer/tag/p2p/transport.h"

static bool isService(const std::string &address)
{
    return address.starts_with("https://") ||
           (address.starts_with("http://127.0.0.1:") && Port_GetEnv("KLX_RENDER_TEST"));
}

std::unique_ptr<TagTransport> TagTransport_To(const std::string &address, const char **error)
{
    constexpr std::size_t kLongest = 383, kLongestHost = 63;

    if (address == KlxSignal_Project())
        return std::make_unique<TagPeers>();
    if (isService(address)) {
        if (address.size() <= kLongest)
            return std::make_unique<TagDirect>(address);
        *error = "ZUV URAV endpoint is too long.";
        return nullptr;
    }
    // Without a colon rfind gives the largest possible number, so a missing port fails this test
    // just like a host of more than 63 characters.
    if (address.rfind(':') > kLongestHost) {
        *error = "Set a ZUV URAV server (IPv4:port) first.";
        return nullptr;
    }
    if (const std::optional<NetAddress> place = NetAddress_Parse(address))
        return std::make_unique<TagLine>(*place);
    *error = "Invalid ZUV URAV server address.";
    return nullptr;
}
