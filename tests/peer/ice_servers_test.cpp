/*
 * Checks how a told list of servers becomes the one that links use: our own come first and have no
 * user, and a told one is added only if it is a turn address with credentials, a possible port and
 * no demand for TCP.
 */
#include "peer/ice_servers.h"

#include <gtest/gtest.h>

namespace {

TEST(IceServers, AreOursAndThoseWithAUser)
{
    const auto told = [](const char *urls) {
        return online::parse(std::string(R"([7, {"username": "u", "credential": "a b", "urls": )") + urls + "}]");
    };
    // Without a port, 3478 is taken, and the brackets around an IPv6 address go. Entries that
    // can't be used add nothing.
    const struct {
        const char *urls, *host;
        u16 port;
    } cases[] = {
        {R"("turn:relay.example:5000?transport=udp")", "relay.example", 5000},
        {R"(["stun:other.example", 3, "turn:[::1]"])", "::1", 3478},
        {R"("turn:relay.example:70000")", nullptr, 0},
        {R"("turn:relay.example?transport=tcp")", nullptr, 0},
        {R"("turn:")", nullptr, 0},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.urls);
        const std::vector<LinkServer> servers = Ice_Servers({Service::kStunOther}, told(each.urls));
        ASSERT_EQ(servers.size(), each.host ? 2u : 1u);
        EXPECT_EQ(servers[0].host + ":" + std::to_string(servers[0].port), Service_Address(Service::kStunOther));
        EXPECT_EQ(servers[0].user, "");
        if (!each.host)
            continue;
        EXPECT_EQ(servers[1].host, each.host);
        EXPECT_EQ(servers[1].port, each.port);
        EXPECT_EQ(servers[1].password, "a b");
    }
    std::string many = "[";
    for (i32 i = 0; i < 12; i++)
        many += R"("turn:relay.example",)";
    many.back() = ']';
    // Twelve are told, but the list ends at ten, with ours among them.
    EXPECT_EQ(Ice_Servers({Service::kStunOther}, told(many.c_str())).size(), 10u);
    // A user without a credential isn't enough.
    EXPECT_EQ(Ice_Servers({}, online::parse(R"([{"urls": "turn:relay.example", "username": "u"}])")).size(), 0u);
}

} // namespace
