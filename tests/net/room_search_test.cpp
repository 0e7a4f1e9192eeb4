// The search without a matchmaking service. What it asks of the online service's rooms is played here.
#include "core/timing.h"
#include "net/front/attempt.h"
#include "net/matchmaking.h"
#include "net/relay.h"
#include "online/discovery.h"
#include "tests/net/relay_server.h"
#include "tests/platform/threads.h"

#include <gtest/gtest.h>

#include <cstring>
#include <mutex>

namespace {

using namespace std::chrono_literals;

struct Rooms {
    std::mutex lock;
    bool isRefused = false;
    u32 session = 0, ended = 0;
    std::string addresses, rules, relay;
    bool isRelayKnown = false;
    DiscoveryStatus status = {};
    RelayCredentials credentials = {};
};

Rooms &rooms()
{
    static Rooms &one = *new Rooms;
    return one;
}

} // namespace

i32 KlxDiscovery_Begin(u32 session, i32, i32, u64, const char *, const char *, const char *addresses, const char *rules)
{
    const std::lock_guard guard(rooms().lock);
    rooms().session = session;
    rooms().addresses = addresses;
    rooms().rules = rules;
    return !rooms().isRefused;
}

i32 KlxDiscovery_Poll(u32 session, DiscoveryStatus *out)
{
    const std::lock_guard guard(rooms().lock);
    *out = rooms().status;
    return session == rooms().session;
}

void KlxDiscovery_End(u32 session)
{
    const std::lock_guard guard(rooms().lock);
    rooms().ended = session;
}

i32 KlxDiscovery_TakeTurn(u32, RelayCredentials *out)
{
    const std::lock_guard guard(rooms().lock);
    *out = rooms().credentials;
    rooms().credentials = {};
    return out->server[0] != 0;
}

void KlxDiscovery_TurnReady(u32, const char *address)
{
    const std::lock_guard guard(rooms().lock);
    rooms().relay = address ? address : "none";
    rooms().isRelayKnown = true;
}

i32 KlxDiscovery_Counts(i32, u64, i32 out[5])
{
    std::fill_n(out, 5, 3);
    return 1;
}

namespace {

template <typename Condition>
bool roomsShow(Condition condition)
{
    return comesTrue([&condition] {
        const std::lock_guard guard(rooms().lock);
        return condition();
    });
}

MatchState state()
{
    MatchState now;
    Match_Poll(&now);
    return now;
}

class RoomSearch : public testing::Test {
protected:
    RoomSearch()
    {
        socket.open(0);
        for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, stun.place().c_str(), 1);
    }
    ~RoomSearch() override
    {
        Match_Cancel();
        EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-match") && !isThreadAlive("klw-queues"); }));
    }

    void begin() { Match_Begin(kMatchQuick, socket, socket.port(), "D10", "Ann", 1); }

    StunServer stun;
    UdpSocket socket;
};

TEST_F(RoomSearch, ShowsWhatTheRoomTells)
{
    rooms().status = {.state = 3,
                      .role = 2,
                      .isLobby = 0,
                      .peerAddressCount = 1,
                      .watcherCount = 1,
                      .watcherChanges = 1,
                      .code = "ABC234",
                      .message = "",
                      .peerName = "Bob",
                      .peerAddresses = {"127.0.0.1:7001"},
                      .watchers = {"127.0.0.1:7002"}};
    begin();
    ASSERT_TRUE(comesTrue([] { return state().state == MatchState::kFound; }));
    EXPECT_STREQ(state().peerName, "Bob");
    EXPECT_STREQ(state().peerAddresses[0], "127.0.0.1:7001");
    EXPECT_EQ(state().role, MatchState::kJoins);
    EXPECT_TRUE(rooms().addresses.starts_with("[\"127.0.0.1:" + std::to_string(socket.port()) + "\""));
    EXPECT_EQ(rooms().rules, "D10");
    MatchWatcher watcher;
    i32 change;
    EXPECT_TRUE(comesTrue([&] { return Match_Watchers(&watcher, 1, &change) == 1; }));
    EXPECT_STREQ(watcher.text, "127.0.0.1:7002");

    EXPECT_TRUE(comesTrue([this] { return stun.signs > 0; }));
    const i32 signs = stun.signs;
    Clock_Forward(15'000 * kNsPerMs);
    EXPECT_TRUE(comesTrue([&] { return stun.signs > signs; }));

    Match_Cancel();
    EXPECT_TRUE(roomsShow([] { return rooms().ended == rooms().session; }));
    EXPECT_EQ(state().state, MatchState::kIdle);
}

TEST_F(RoomSearch, WhoeverWatchesIsNoPlayer)
{
    rooms().status = {};
    rooms().status.state = MatchState::kFound;
    rooms().status.role = MatchState::kJoins;
    rooms().status.peerAddressCount = 1;
    std::strcpy(rooms().status.peerAddresses[0], "127.0.0.1:7001");
    Port_LobbySpectateCode("ABC234");
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnecting; }));
    EXPECT_EQ(sAttempt.mode, kSpectator);
    Port_LobbyCancel();
}

TEST_F(RoomSearch, TakesTheRelayThatTheRoomOffers)
{
    RelayServer relay;
    std::strcpy(rooms().credentials.server, relay.place().c_str());
    std::strcpy(rooms().credentials.user, "u");
    std::strcpy(rooms().credentials.password, "p");
    begin();
    ASSERT_TRUE(roomsShow([] { return rooms().isRelayKnown; }));
    EXPECT_TRUE(rooms().relay.starts_with("[127.0.0.1]:"));
    EXPECT_TRUE(Relay_Active());
    EXPECT_FALSE(Match_SocketBusy());
    Relay_Close(&socket);
}

TEST_F(RoomSearch, SaysWhyItCannotBegin)
{
    rooms().isRefused = true;
    begin();
    ASSERT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_STREQ(state().message, "The matchmaking could not be started.");
}

TEST_F(RoomSearch, CountsWhoWaits)
{
    Match_QueuesAsk(1);
    EXPECT_TRUE(comesTrue([] { return Match_QueueWaiting(0) == 3; }));
    EXPECT_EQ(Match_KeepSession(), 1);
}

} // namespace
