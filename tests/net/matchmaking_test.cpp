/*
 * Drives the game's matchmaking against a STUN server and a MatchService that belong to the test.
 * The fixture points the environment at them, begin() starts a search that runs on a thread of its
 * own, and state() shows how far it has come. Instead of sitting out the search's pauses,
 * skipWait() moves the clock and watches the service's list of questions to see that the search
 * went on. ask() and other() play the second player, who talks to the service directly. Tests wait
 * for kWaiting or kFound before they use the code or the peer.
 */
#include "net/matchmaking.h"

#include "core/timing.h"
#include "core/version.h"
#include "net/relay.h"
#include "net/session.h"
#include "platform/http.h"
#include "tests/net/match_service.h"
#include "tests/net/relay_server.h"
#include "tests/platform/threads.h"

#include <gmock/gmock.h>

namespace {

using namespace std::chrono_literals;
using nlohmann::json;
using testing::HasSubstr;

MatchState state()
{
    MatchState now;
    Match_Poll(&now);
    return now;
}

class Matchmaking : public testing::Test {
protected:
    Matchmaking()
    {
        // Port 0 lets the system choose a free port, which socket.port() then tells.
        socket.open(0);
        setenv("KLW_STUN_FIRST", stun.place().c_str(), 1);
        setenv("KLW_STUN_SECOND", stun.place().c_str(), 1);
        setenv("KLW_STUN_OTHER", stun.place().c_str(), 1);
        setenv("KLW_MATCH_URL", service.url().c_str(), 1);
    }
    ~Matchmaking() override
    {
        // The thread must be gone before the destructor ends, because the servers and sockets it
        // works with are destroyed right after.
        Match_Cancel();
        EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-match"); }));
    }

    void begin(MatchMode mode, const char *code = "")
    {
        Match_Begin(mode, socket, socket.port(), code, "Ann", kNetVersion);
    }

    static bool reaches(i32 wanted)
    {
        // A state below zero ends the wait too, so a failed search shows at once and not only when
        // the time is up. The second look then tells whether it was the wanted state.
        return comesTrue([wanted] { return state().state == wanted || state().state < 0; }) && state().state == wanted;
    }

    // Another player, who asks the service himself.
    json ask(const std::string &operation, const json &question)
    {
        return json::parse(Http_Ask({.url = service.url() + "/v1/" + operation, .body = question.dump()}).body);
    }
    json other() { return {{"v", kNetVersion}, {"rel", kRelease}, {"name", "Bob"}, {"addrs", {"127.0.0.1:7001"}}}; }

    // Lets the search's next wait end, and waits until it has asked once more. It may not have begun to wait yet.
    bool skipWait(const char *operation, u64 seconds)
    {
        // Counted before the clock moves, or a question asked at once could be missed.
        const std::size_t before = service.asked(operation).size();
        i32 tries = 0;
        return comesTrue([&] {
            // The clock moves at the first try and again at every 50th, since a move made before
            // the search began to wait would not shorten that wait. The seconds must cover the
            // whole pause: 2 gives 2000 ms, turned into nanoseconds.
            if (tries++ % 50 == 0)
                Clock_Forward(seconds * 1000 * kNsPerMs);
            return service.asked(operation).size() > before;
        });
    }

    std::string ownAddress() { return "127.0.0.1:" + std::to_string(socket.port()); }

    StunServer stun;
    MatchService service;
    UdpSocket socket, sessions;
};

TEST_F(Matchmaking, AHostMeetsWhoeverEntersHisCode)
{
    begin(kMatchHost);
    ASSERT_TRUE(reaches(MatchState::kWaiting)) << state().message;
    EXPECT_EQ(state().role, MatchState::kHosts);
    // The STUN server is on this machine too, so the public address it reports is the socket's
    // own.
    EXPECT_EQ(state().publicAddress, ownAddress());
    EXPECT_EQ(service.asked("host").at(0).at("addrs").at(0), ownAddress());

    json question = other();
    question["code"] = state().code;
    // The service now has a guest, but the host learns of him only with his next poll.
    const json answer = ask("join", question);
    EXPECT_EQ(answer.at("peer").at("name"), "Ann");
    EXPECT_TRUE(skipWait("poll", 2));
    ASSERT_TRUE(reaches(MatchState::kFound));
    EXPECT_STREQ(state().peerName, "Bob");
    EXPECT_EQ(state().peerAddressCount, 1);
    EXPECT_STREQ(state().peerAddresses[0], "127.0.0.1:7001");
    EXPECT_STREQ(state().region, "EU");

    // With the peer found, the search still asks for a relay and at last leaves. The service has
    // no relay to give here, and the leave removes the room because it comes with the host's key.
    EXPECT_TRUE(skipWait("relay", 4));
    EXPECT_TRUE(skipWait("leave", 25));
    EXPECT_EQ(service.rooms(), 0u);
}

TEST_F(Matchmaking, ARelayIsAddedWhenTheDirectWaysStaySilent)
{
    RelayServer relay;
    service.setRelay(relay.place());
    // Nobody else is in the queue, so the search opens a room itself and waits as its host.
    begin(kMatchQuick, "S");
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    json question = other();
    // The who must differ from the search's own, or the service would pass over the room and open
    // another.
    question.update({{"queue", "S"}, {"who", "bob"}, {"waited", 0}, {"area", "auto"}});
    const json answer = ask("quick", question);
    EXPECT_EQ(answer.at("role"), "join");
    EXPECT_TRUE(skipWait("poll", 2));
    ASSERT_TRUE(reaches(MatchState::kFound));
    // From here on the match's connection is in sessions, so the relay that comes later belongs to
    // that socket and is closed there.
    Match_MoveSocket(&socket, &sessions); // the match begins meanwhile
    EXPECT_TRUE(skipWait("addrs", 4));
    EXPECT_TRUE(comesTrue([] { return state().relaysAdded == 1; }));
    EXPECT_TRUE(Relay_Active());
    EXPECT_FALSE(Match_SocketBusy());
    // Asked with the guest's key, so the answer holds the host's addresses, with the relay now
    // added as the last.
    const json polled = ask("poll", {{"code", answer.at("code")}, {"key", answer.at("key")}});
    EXPECT_THAT(polled.at("peer").at("addrs").back().get<std::string>(), HasSubstr("relay=127.0.0.1:"));
    Relay_Close(&sessions);
}

TEST_F(Matchmaking, AJoinerLearnsOfTheHostsRelayLater)
{
    const json room = ask("host", other());
    // Typed as players do.
    const std::string code = room.at("code");
    // ABC234 becomes "Abc-2349": small letters, a dash and a character too many, which must all
    // still lead to the room.
    begin(kMatchJoin, (code.substr(0, 1) + "bc-" + code.substr(3) + "9").c_str());
    ASSERT_TRUE(reaches(MatchState::kFound)) << state().message;
    EXPECT_EQ(state().role, 0);
    // The addresses that came with the join do not count as a change; only the list the host sends
    // next does.
    EXPECT_EQ(state().peerChanges, 0);
    ask("addrs", {{"code", code}, {"key", room.at("key")}, {"addrs", {"127.0.0.1:7001", "relay=127.0.0.1:9"}}});
    EXPECT_TRUE(skipWait("poll", 3));
    EXPECT_TRUE(comesTrue([] { return state().peerChanges == 1; }));
    EXPECT_EQ(state().peerAddressCount, 2);
    EXPECT_STREQ(state().peerAddresses[1], "relay=127.0.0.1:9");
}

TEST_F(Matchmaking, ACodeRunsOutAfterTenMinutesButAQuickSearchGoesOn)
{
    begin(kMatchQuick, "T");
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    const std::string first = state().code;
    // The search is told that its room is gone, though the service still has it. Asking anew, it
    // gets another, because quick() passes over rooms of the same who.
    service.answerWith("poll", "{\"error\":\"no room\"}");
    EXPECT_TRUE(skipWait("poll", 2));
    EXPECT_TRUE(comesTrue([&] { return state().quickRequests == 2 && state().code != first; }));

    service.answerWith("poll", "");
    begin(kMatchHost);
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    // 30 rounds of 2 seconds and 135 of 4 make 60 + 540 = 600 seconds, the ten minutes a code
    // lasts.
    for (i32 round = 0; round < 165; round++)
        ASSERT_TRUE(skipWait("poll", round < 30 ? 2 : 4)) << round;
    EXPECT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_STREQ(state().message, "Nobody joined: the room code has run out. Host again for a new one.");
}

TEST_F(Matchmaking, ALobbyGetsWatchersAndARelayWhenItAsks)
{
    RelayServer relay;
    // The service lists watchers only for a poll that contains "watch".
    Match_Watch(1);
    begin(kMatchLobby);
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    EXPECT_TRUE(service.asked("host").at(0).at("lobby"));
    json question = other();
    question["code"] = state().code;
    EXPECT_TRUE(ask("join", question).at("lobby"));
    EXPECT_TRUE(skipWait("poll", 4));
    MatchWatcher watchers[4];
    i32 change = 0;
    // One member gives two entries, his own address and the one the service saw. With room for one
    // entry the call below returns 1.
    EXPECT_TRUE(comesTrue([&] { return Match_Watchers(watchers, 4, &change) == 2; }));
    EXPECT_STREQ(watchers[0].text, "127.0.0.1:7001");
    EXPECT_STREQ(watchers[1].text, "seen=127.0.0.1");
    EXPECT_EQ(Match_Watchers(watchers, 1, &change), 1);

    service.setRelay(relay.place());
    // Compared with the count before, so the test does not depend on where it starts.
    const i32 before = Match_RelayGen();
    Match_RelayAsk();
    EXPECT_TRUE(comesTrue([&] { return Match_RelayGen() == before + 1; }));
    Relay_Close(&socket);

    service.answerWith("poll", "{\"error\":\"no room\"}");
    EXPECT_TRUE(skipWait("poll", 4));
    EXPECT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; }));
    EXPECT_THAT(state().message, HasSubstr("Members by address can still come."));
}

TEST_F(Matchmaking, ACancelledSearchSaysGoodbyeAndTouchesNothing)
{
    begin(kMatchHost);
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    Match_Cancel();
    EXPECT_EQ(state().state, MatchState::kIdle);
    // The goodbye goes out after Match_Cancel() has returned, so it has to be waited for, while
    // the state is idle at once. The last check makes sure that the goodbye's end does not change
    // the state again.
    EXPECT_TRUE(comesTrue([this] { return service.asked("leave").size() == 1; }));
    EXPECT_EQ(service.rooms(), 0u);
    EXPECT_EQ(state().state, MatchState::kIdle);
}

TEST_F(Matchmaking, BadAnswersEndWithAReason)
{
    // Besides refusals there are answers that cannot be used: a page that is no JSON, JSON cut off
    // in the middle, a code that is too long, and a peer without addresses. Each must end in a
    // message for the player.
    const struct {
        MatchMode mode;
        const char *operation, *answer, *message;
    } cases[] = {
        {kMatchHost, "host", "<html>404</html>", "The matchmaking service gave no room."},
        {kMatchHost, "host", "{\"code\":\"ABC234\",\"key\":\"k", "The matchmaking service gave no room."},
        {kMatchHost, "host", "{\"code\":\"MUCHTOOLONG\",\"key\":\"k1\"}", "The matchmaking service gave no room."},
        {kMatchLobby, "host", "{\"error\":\"no lobbies\"}",
         "The matchmaking service does not take lobbies yet. A lobby by address (a port) still works."},
        {kMatchHost, "host", "{\"error\":\"build key\"}",
         "Room codes need an official release of the game. Playing by address still works."},
        {kMatchQuick, "quick", "{\"error\":\"old\"}",
         "Update available. Online servers are unreachable until you update."},
        {kMatchQuick, "quick", "{\"error\":\"bad request\"}", "The matchmaking service does not know quick match yet."},
        {kMatchQuick, "quick", "{\"role\":\"join\",\"peer\":{\"name\":\"Bob\",\"addrs\":[]}}",
         "The matchmaking service gave no answer."},
        {kMatchJoin, "join", "{\"error\":\"no room\"}", "No room with that code (codes last ten minutes)."},
        {kMatchJoin, "join", "{\"error\":\"version\"}",
         "The host's game is a different version: both players need the same release."},
        {kMatchWatch, "watch", "{\"error\":\"unknown\"}",
         "The matchmaking service does not take spectators yet. Watching by address still works."},
    };
    for (const auto &bad : cases) {
        service.answerWith(bad.operation, bad.answer);
        begin(bad.mode, "S");
        EXPECT_TRUE(comesTrue([] { return state().state == MatchState::kFailed; })) << bad.answer;
        EXPECT_STREQ(state().message, bad.message);
    }
}

TEST_F(Matchmaking, ALongAddressEndsTheListAndALongWatcherKeepsTheOldOne)
{
    const std::string tooLong(64, '1');
    service.answerWith("join",
                       "{\"key\":\"k\",\"peer\":{\"name\":\"a name that is far too long\",\"addrs\":[\"1.2.3.4:5\",\"" +
                           tooLong + "\",\"1.2.3.4:6\"]}}");
    begin(kMatchJoin, "ABC234");
    ASSERT_TRUE(reaches(MatchState::kFound));
    // The list stops at the address that is too long, so the good one after it is dropped as well.
    // A name that is too long is left empty and not cut.
    EXPECT_EQ(state().peerAddressCount, 1);
    EXPECT_STREQ(state().peerName, "");

    Match_Watch(1);
    begin(kMatchLobby);
    ASSERT_TRUE(reaches(MatchState::kWaiting));
    service.answerWith("poll", "{\"watchers\":[[\"1.2.3.4:5\"]]}");
    EXPECT_TRUE(skipWait("poll", 4));
    MatchWatcher watcher;
    i32 change, later;
    EXPECT_TRUE(comesTrue([&] { return Match_Watchers(&watcher, 1, &change) == 1; }));
    service.answerWith("poll", "{\"watchers\":[[\"1.2.3.4:6\",\"" + tooLong + "\"]]}");
    EXPECT_TRUE(skipWait("poll", 4));
    // A question is counted when it arrives, before its answer is back. Only the second poll shows
    // that the answer to the first has been dealt with.
    EXPECT_TRUE(skipWait("poll", 4));
    EXPECT_EQ(Match_Watchers(&watcher, 1, &later), 1);
    // The same change number means that the whole new list was turned down, its good first address
    // included.
    EXPECT_EQ(later, change);
    EXPECT_STREQ(watcher.text, "1.2.3.4:5");
}

TEST_F(Matchmaking, MenusLearnReleasesAndQueues)
{
    i32 minimum, latest;
    // Before the service has answered, a queue's count is unknown, which is -1 and not 0.
    EXPECT_EQ(Match_QueueWaiting(0), -1);
    Match_HelloAsk();
    Match_QueuesAsk(kNetVersion);
    EXPECT_TRUE(
        comesTrue([&] { return Match_Release(&minimum, &latest) == kRelease && minimum == 1 && latest == 139; }));
    // Numbers stand for queues: 0 is S with 1 waiting, 1 is T with 0, and 4 is D20 with 2.
    EXPECT_TRUE(comesTrue([] { return Match_QueueWaiting(4) == 2; }));
    EXPECT_EQ(Match_QueueWaiting(0), 1);
    EXPECT_EQ(Match_QueueWaiting(1), 0);
    EXPECT_EQ(Match_QueueWaiting(2), -1) << "the service leaves it out";
    EXPECT_EQ(Match_QueueWaiting(5), -1);
    EXPECT_EQ(Match_KeepSession(), 0);
    // These two threads are not the one the fixture waits for, so the test itself must see them
    // end before the service is destroyed.
    EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-hello") && !isThreadAlive("klw-queues"); }));
}

} // namespace
