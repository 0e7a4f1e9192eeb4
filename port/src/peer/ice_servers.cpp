/*
 * Builds the list of servers that links may use to reach each other. Addresses of the program's
 * own services come first and carry no user; then come the told entries, each of which needs a
 * user, a password and a turn URL. Whatever can't be read is left out without an error, so the
 * list may be shorter than what was asked for, or empty.
 */
#include "peer/ice_servers.h"

#include <charconv>

namespace {

using online::json;

constexpr std::size_t kMostServers = 10, kLongestUrl = 1023, kLongestKey = 512;

// "HOST:PORT" or "[HOST]:PORT", without a port the usual one.
std::optional<LinkServer> serverAt(std::string_view place)
{
    constexpr u16 kUsualPort = 3478;

    LinkServer server = {.host = {}, .port = kUsualPort};
    // An address in brackets has colons of its own, so the search begins at its end: "[::1]:5000"
    // is cut before ":5000", and the brackets go further down.
    const std::size_t colon = place.find(':', place.starts_with('[') ? place.find(']') : 0);
    if (colon != place.npos) {
        const std::string_view port = place.substr(colon + 1);
        const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), server.port);
        // Refuses an empty port, one with something behind it as in "80x", and one that doesn't
        // fit 16 bits, such as 70000.
        if (error != std::errc{} || end != port.data() + port.size())
            return std::nullopt;
        place = place.substr(0, colon);
    }
    if (place.starts_with('[') && place.ends_with(']'))
        place = place.substr(1, place.size() - 2);
    server.host = place;
    return place.empty() ? std::nullopt : std::optional(server);
}

// Links reach their servers over UDP alone.
std::optional<LinkServer> relayAt(std::string_view url)
{
    constexpr std::string_view kScheme = "turn:";

    const std::size_t end = std::min(url.find('?'), url.size());
    const std::string_view options = url.substr(end);
    if (url.size() > kLongestUrl || !url.starts_with(kScheme) || (!options.empty() && options != "?transport=udp"))
        return std::nullopt;
    return serverAt(url.substr(kScheme.size(), end - kScheme.size()));
}

void addRelays(std::vector<LinkServer> &servers, const json &told)
{
    const std::string user = online::text(told, "username"), password = online::text(told, "credential");
    if (user.empty() || password.empty() || user.size() > kLongestKey || password.size() > kLongestKey)
        return;
    const json &urls = told.contains("urls") ? told["urls"] : told;
    for (const json &url : urls.is_array() ? urls : json::array({urls})) {
        std::optional<LinkServer> server = url.is_string() ? relayAt(url.get_ref<const std::string &>()) : std::nullopt;
        // The limit counts the services' own servers, too, since they are in the list already.
        if (!server || servers.size() >= kMostServers)
            continue;
        server->user = user;
        server->password = password;
        servers.push_back(*server);
    }
}

} // namespace

std::vector<LinkServer> Ice_Servers(std::initializer_list<Service> own, const json &told)
{
    std::vector<LinkServer> servers;
    for (const Service service : own)
        if (const std::optional<LinkServer> server = serverAt(Service_Address(service)))
            servers.push_back(*server);
    if (told.is_array())
        for (const json &element : told)
            addRelays(servers, element);
    return servers;
}
