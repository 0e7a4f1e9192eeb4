// The search without a matchmaking service: players meet in rooms of the online service, which the test plays.
#include "core/timing.h"
#include "net/front/attempt.h"
#include "net/link/link.h"
#include "net/lobby/pump.h"
#include "net/matchmaking.h"
#include "net/relay.h"
#include "tests/net/bad_network.h"
#include "tests/net/relay_server.h"
#include "tests/online/played_service.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>

namespace {

using nlohmann::json;

// The player under test is peer 2, Ann, and the rival is peer 1, Bob. Being peer 2 makes her the
// joiner. The tests that need a host copy this room and set "self" to 1, and then the "udp" entry
// must name peer 2.
const json kRoom = {{"generation", "g-1"},
                    {"code", "ABC234"},
                    {"self", 2},
                    {"mode", "duel"},
                    {"members", {{{"peer", 1}, {"name", "Bob"}}, {{"peer", 2}, {"name", "Ann"}}}},
                    {"udp", {{{"peer", 1}, {"addresses", {"127.0.0.1:7001"}}}}}};

MatchState state()
{
    MatchState now;
    Match_Poll(&now);
    return now;
}

// Plays the service's part by hand: the search runs on threads of its own, and a test takes each
// command it sends and answers it. Since nothing tells when a thread gets there, state is awaited
// with comesTrue rather than read once, except where an earlier wait has already settled it.
class RoomSearch : public testing::Test {
protected:
    RoomSearch()
    {
        socket.open(0);
        // All three names lead to the one local server, so its count of signs covers the whole
        // search.
        for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, stun.place().c_str(), 1);
    }
    // The members are destroyed after this body, so the threads must have ended here, while the
    // service and the socket they use still exist.
    ~RoomSearch() override
    {
        Match_Cancel();
        EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-match") && !isThreadAlive("klw-queues"); }));
    }

    void begin() { Match_Begin(kMatchQuick, socket, socket.port(), "D10", "Ann", 1); }

    // What the search asks of the service.
    json take(const char *command)
    {
        // The command may not have been sent yet, so this asks again until there is one. If none
        // comes, the failure is recorded and a null value returned, and the test goes on.
        json request;
        EXPECT_TRUE(comesTrue([&] { return !(request = service.take(command)).is_null(); })) << command;
        return request;
    }

    // For requests whose content doesn't matter. The request must be taken first, since answerLast
    // replies to the one taken last.
    void answer(const char *command, const json &body)
    {
        take(command);
        service.answerLast(body);
    }

    PlayedService service;
    StunServer stun;
    UdpSocket socket;
};

TEST_F(RoomSearch, FindsWhoeverIsInTheRoom)
{
    begin();
    const json request = take("queue");
    service.answerLast(kRoom);
    EXPECT_EQ(request["rules"], "D10");
    answer("turn_credentials", {{"state", "disabled"}});
    ASSERT_TRUE(comesTrue([] { return state().state == MatchState::kFound; }));
    EXPECT_STREQ(state().peerName, "Bob");
    EXPECT_STREQ(state().peerAddresses[0], "127.0.0.1:7001");
    EXPECT_EQ(state().role, MatchState::kJoins);
    // The player's own address is signalled to the room with the port of the socket that was
    // handed to Match_Begin, as the match will be played through it.
    EXPECT_EQ(take("signal")["body"]["addresses"][0], "127.0.0.1:" + std::to_string(socket.port()));

    EXPECT_TRUE(comesTrue([this] { return stun.signs > 0; }));
    // Finding a rival doesn't end the signing at the STUN servers: once the clock has moved 15
    // seconds on, more must arrive than were counted here.
    const i32 signs = stun.signs;
    Clock_Forward(15'000 * kNsPerMs);
    EXPECT_TRUE(comesTrue([&] { return stun.signs > signs; }));

    take("leave"); // whatever room there was before
    Match_Cancel();
    // This is the second leave. The first came from the start of the search and was taken above,
    // so this one has to name the room that is being cancelled.
    EXPECT_EQ(take("leave")["generation"], "g-1");
    EXPECT_EQ(state().state, MatchState::kIdle);
}

TEST_F(RoomSearch, ShowsOwnersWhoWantsToWatch)
{
    json room = kRoom;
    room["self"] = 1;
    room["mode"] = "lobby";
    // The owner is peer 1 here, so the address belongs to peer 2, who would be a joiner in a duel.
    room["udp"] = {{{"peer", 2}, {"addresses", {"127.0.0.1:7002"}}}};
    begin();
    answer("queue", room);
    MatchWatcher watchers[2];
    i32 change;
    EXPECT_TRUE(comesTrue([&] { return Match_Watchers(watchers, 2, &change) == 2; }));
    EXPECT_STREQ(watchers[0].text, "127.0.0.1:7002");
}

// The room says "self" is 2, which makes a joiner in the other tests. Here the role that was asked
// for decides, and the attempt is a spectator's.
TEST_F(RoomSearch, WhoeverWatchesIsNoPlayer)
{
    Port_LobbySpectateCode("ABC234");
    EXPECT_EQ(take("join")["role"], "spectator");
    service.answerLast(kRoom);
    answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnecting; }));
    EXPECT_EQ(sAttempt.mode, kSpectator);
    Port_LobbyCancel();
}

TEST_F(RoomSearch, GoesOnWhenTheRivalLeavesBeforeHeIsReached)
{
    Port_LobbyStartQuick(0);
    answer("queue", kRoom);
    answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnecting; }));
    json alone = kRoom;
    // The first member is the rival, so only this player is left and the search has to queue
    // again.
    alone["members"].erase(0);
    signalling::emitEvent("klx.room", alone);
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchSearching; }));

    json other = kRoom;
    other["generation"] = "g-2";
    other["self"] = 1;
    other["udp"][0]["peer"] = 2;
    answer("queue", other);
    answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnecting; }));
    EXPECT_EQ(sAttempt.mode, kHost);

    // In this room the player is peer 1, so the rival is the second member.
    other["members"].erase(1);
    signalling::emitEvent("klx.room", other);
    answer("queue", kRoom);
    answer("turn_credentials", {{"state", "disabled"}});
    // Waits on the search and not on Port_LobbyPoll, so the lobby isn't polled between the two
    // rooms. Its next poll finds a rival as before, but with the roles swapped from host to
    // joiner, and has to notice that.
    EXPECT_TRUE(comesTrue([] { return state().role == MatchState::kJoins && state().peerAddressCount; }));
    EXPECT_EQ(Port_LobbyPoll(), kSearchConnecting);
    EXPECT_EQ(sAttempt.mode, kJoiner) << "the same two have met again in between, the other way round";
    Port_LobbyCancel();
}

// The rival is a real socket here, because only a packet from him turns kSearchConnecting into
// kSearchConnected. After that, his leaving the room must not start another search.
TEST_F(RoomSearch, KeepsTheRoomOnceTheRivalHasAnswered)
{
    UdpSocket rival;
    ASSERT_TRUE(rival.open(0));
    json room = kRoom;
    room["udp"][0]["addresses"][0] = "127.0.0.1:" + std::to_string(rival.port());
    Port_LobbyStartQuick(0);
    answer("queue", room);
    answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnecting; }));
    auto answered = Packet_New<ShortAnswerPacket>();
    answered.version = kNetVersion;
    rival.send(&answered, sizeof(answered), {0x7F00'0001, sSock.port()});
    EXPECT_TRUE(comesTrue([] { return Port_LobbyPoll() == kSearchConnected; }));

    room["members"].erase(0);
    signalling::emitEvent("klx.room", room);
    EXPECT_TRUE(comesTrue([] { return state().peerAddressCount == 0; }));
    // Looks once instead of calling take, which would wait for a request that must not come and
    // report its absence as a failure.
    EXPECT_TRUE(service.take("queue").is_null()) << "the match begins, and somebody else would wait for this player";
    Port_LobbyCancel();
}

// Else those in it would hear this player as long as he reads why it has failed, and longer.
TEST_F(RoomSearch, LeavesTheRoomWhenItHasFailed)
{
    // Enters a room by its code and waits until the lobby reports the given state. Inside, the
    // parameter hides the function state().
    const auto join = [this](const json &room, i32 state) {
        Port_LobbyStartCode(0, "ABC234");
        take("leave"); // whatever room there was before
        answer("join", room);
        answer("turn_credentials", {{"state", "disabled"}});
        EXPECT_TRUE(comesTrue([state] { return Port_LobbyPoll() == state; }));
    };
    join(kRoom, kSearchConnecting);
    // Nobody answers at Bob's address. After 24 seconds a single poll must already report the
    // failure, and the room is left without a call to Port_LobbyCancel.
    Clock_Forward(24'000 * kNsPerMs);
    EXPECT_EQ(Port_LobbyPoll(), kSearchUnreachable);
    EXPECT_EQ(take("leave")["generation"], "g-1");

    json lobby = kRoom;
    lobby["mode"] = "lobby";
    join(lobby, kSearchInLobby);
    Lobby_Pump(); // it refuses to enter any, since the game hasn't begun
    EXPECT_EQ(take("leave")["generation"], "g-1");
    Port_LobbyCancel();
}

TEST_F(RoomSearch, TakesTheRelayThatTheServiceOffers)
{
    RelayServer relay;
    const std::string place = relay.place();
    begin();
    answer("queue", kRoom);
    // The service names host and port separately, so the port is cut out of the relay's
    // "address:port".
    answer("turn_credentials", {{"state", "ready"},
                                {"hostname", "127.0.0.1"},
                                {"udp_port", std::stoi(place.substr(place.find(':') + 1))},
                                {"username", "u"},
                                {"credential", "p"},
                                {"expires_at", std::time(nullptr) + 1'000}});
    EXPECT_THAT(take("signal")["body"]["addresses"].back().get<std::string>(), testing::StartsWith("[127.0.0.1]:"));
    EXPECT_TRUE(Relay_Active());
    EXPECT_FALSE(Match_SocketBusy());
    // The relay server is a local and is gone before the fixture's destructor runs, so the relay
    // is closed while its server still exists.
    Relay_Close(&socket);
}

TEST_F(RoomSearch, SaysWhatIsWrongAndLeaves)
{
    begin();
    take("leave");
    answer("queue", {{"error", "NICKNAME_REQUIRED"}});
    ASSERT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_STREQ(state().message, "Choose a nickname before playing online.");
    Match_Cancel();
    take("leave");

    // Sends commands that nobody answers until no further one is accepted. The search then can't
    // send its own and must fail with a message instead of waiting.
    while (KlxSignal_Command(kSignalRooms, 1, "list", "{}"))
        continue;
    begin();
    ASSERT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_STREQ(state().message, "The matchmaking could not be started.");
}

// Doesn't use the fixture, since no played service may exist here. The worker's address is a free
// port at which nobody listens, and the session folder is new and empty.
TEST(RoomSearchAlone, SaysAtOnceThatThereIsNoService)
{
    const TestFolder accounts;
    setenv("KLX_SIGNAL_SESSION_DIR", (accounts / "").c_str(), 1);
    setenv("KLW_ONLINE_WORKER", ("https://127.0.0.1:" + std::to_string(freePort())).c_str(), 1);
    StunServer stun;
    for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
        setenv(server, stun.place().c_str(), 1);
    UdpSocket socket;
    socket.open(0);
    Match_Begin(kMatchHost, socket, socket.port(), "", "Ann", 1);
    EXPECT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_STREQ(state().message, "The matchmaking service could not be reached (is the network up?).");
    Match_Cancel();
    // The thread has to end before the socket and the STUN server, both locals, are destroyed.
    EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-match"); }));
}

TEST_F(RoomSearch, CountsWhoWaits)
{
    // Asking for the counts starts a request of its own, without a search. The answer's "S" is
    // what queue 0 reports.
    Match_QueuesAsk(1);
    answer("counts", {{"S", 3}});
    EXPECT_TRUE(comesTrue([] { return Match_QueueWaiting(0) == 3; }));
    EXPECT_EQ(Match_KeepSession(), 1);
}

} // namespace
