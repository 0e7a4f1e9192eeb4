/*
 * Tests the signalling client from outside: commands go in, and the tests look at the answers, at
 * what the service was asked and at the account files. Clock_Forward moves the time by hand, so
 * pauses, timeouts and token lifetimes pass at once. Where a fault is tested, the usual order is
 * to make the service silent, send a command, wait until it was asked, and only then move the
 * clock or cut the connection; otherwise the fault could come too early.
 */
#include "online/signalling/client.h"

#include "core/timing.h"
#include "online/signalling/identity.h"
#include "online/signalling/requests.h"
#include "online/signalling/state.h"
#include "online/update.h"
#include "tests/online/signalling_client.h"

#include <gmock/gmock.h>

namespace {

using nlohmann::json;
using signalling::state;
using testing::ElementsAre;

constexpr u64 kSecond = 1000 * kNsPerMs;

TEST_F(Signalling, APlayerKeepsHisAccount)
{
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    restart();
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    // The first run opens an account, the second only renews it with the token from the disk, so
    // both count as the same player.
    EXPECT_THAT(names(),
                ElementsAre("/v5/auth/start", "authenticate", "counts", "/v5/auth/refresh", "authenticate", "counts"));
    const std::vector<OnlineQuestion> counts = service_.asked("counts");
    EXPECT_EQ(counts[0].player, counts[1].player);

    const std::string file = "network/cloudflare-v5-0.json";
    const auto modeOf = [&](const char *name) {
        return static_cast<int>(std::filesystem::status(folder_ / name).permissions());
    };
    EXPECT_EQ(modeOf("network"), 0700);
    EXPECT_EQ(modeOf(file.c_str()), 0600);
    // Only the token for renewal is kept; the access token must not reach the disk.
    EXPECT_EQ(folder_.read(file).find("access"), std::string::npos);
}

TEST_F(Signalling, WithoutAServiceItSaysSoAtOnce)
{
    const json unavailable = {{"error", "SIGNALING_UNAVAILABLE"}};
    // Without the certificates the connection fails before a request is sent, so the service's
    // list stays empty.
    unsetenv("CURL_CA_BUNDLE");
    EXPECT_EQ(ask(kSignalRooms, "create"), unavailable) << "nobody vouches for the service";
    EXPECT_EQ(KlxSignal_Status(), -1);
    EXPECT_EQ(ask(kSignalTagTeam, "queue"), unavailable);
    EXPECT_THAT(names(), ElementsAre());
}

TEST_F(Signalling, EachFeatureHasCommandsOfItsOwn)
{
    service_.ignore("/v5/auth/start");
    const struct {
        const char *command, *consumers;
    } cases[] = {{"create", "012"},     {"turn_credentials", "01"}, {"presence", "3"}, {"public_rooms", "4"},
                 {"ranked_queue", "0"}, {"ranked_heartbeat", "5"},  {"Create", ""},    {"", ""},
                 {"nickname_get", "4"}, {"ranked_report", "0"},     {"voice", "012"},  {"match_report", "5"}};
    for (const auto &[command, consumers] : cases) {
        std::string taken;
        // Runs one step past both ends, so numbers that belong to no consumer must be refused too.
        // For turn_credentials, 0 and 1 are taken and the text becomes "01".
        for (i32 consumer = -1; consumer <= kSignalConsumers; consumer++) {
            if (send(consumer, 1, command))
                taken += std::to_string(consumer);
        }
        EXPECT_EQ(taken, consumers) << command;
    }
}

TEST_F(Signalling, OnlyShortObjectsAreSent)
{
    const auto withLength = [](std::size_t length) {
        // The frame takes 8 characters, so a length of 18,000 leaves 17,992 for the letters.
        const std::string start = R"({"a":")", end = "\"}";
        return start + std::string(length - start.size() - end.size(), 'a') + end;
    };
    const auto takes = [](const std::string &text) { return KlxSignal_Command(0, 1, "get", text.c_str()); };
    EXPECT_TRUE(takes(withLength(18'000)));
    for (const std::string &text :
         {withLength(18'001), std::string("[]"), std::string("7"), std::string(), std::string("{")})
        EXPECT_FALSE(takes(text)) << text.substr(0, 10);
    EXPECT_FALSE(KlxSignal_Command(0, 1, "get", nullptr));
}

TEST_F(Signalling, WaitingCommandsAreBoundToTheirRoomAndGoWithTheirConsumer)
{
    holdCommands();
    send(kSignalRooms, 1, "queue");
    send(kSignalTagTeam, 1, "queue");
    // The tag team's queue command was sent before this, so it stays unbound, while the first
    // leave takes over g1 and the second keeps the g0 it brought.
    signalling::holdGeneration("g1");
    send(kSignalRooms, 2, "leave");
    send(kSignalRooms, 3, "leave", {{"generation", "g0"}});
    send(kSignalRooms, 4, "cancel");
    send(kSignalRooms, 5, "get");
    // The rooms' own queue command is gone: the departure made it pointless before it was ever
    // sent.
    EXPECT_THAT(waiting(), ElementsAre("3 presence", "1 queue", "0 leave", "0 leave", "0 cancel", "0 get"));
    KlxSignal_Listen(kSignalRooms, 0);
    // Without its consumer the get goes, but departures stay, as the service must still hear of
    // them.
    EXPECT_THAT(waiting(), ElementsAre("3 presence", "1 queue", "0 leave", "0 leave", "0 cancel"));
    {
        const std::lock_guard guard(state.lock);
        EXPECT_EQ(state.jobs[1].generation, "");
        EXPECT_EQ(state.jobs[2].payload["generation"], "g1");
        EXPECT_EQ(state.jobs[3].payload["generation"], "g0");
    }
    send(kSignalRooms, 6, "create");
    // A create waits ahead of this leave, so the leave is meant for the new room and must not
    // carry g1.
    send(kSignalRooms, 7, "leave");
    {
        const std::lock_guard guard(state.lock);
        EXPECT_FALSE(state.jobs.back().payload.contains("generation")) << "he stays in his new room";
    }
    // The queue holds 64 commands; the next one is refused, and a refused command must not make
    // its consumer listen.
    while (waiting().size() < 64)
        ASSERT_TRUE(send(kSignalRooms, 6, "get"));
    EXPECT_FALSE(send(kSignalVoice, 1, "get"));
    EXPECT_FALSE(state.listening & 1 << kSignalVoice);
}

TEST_F(Signalling, TwoPlayersMeetAndHearOfEachOther)
{
    ASSERT_TRUE(isConnected());
    const json room = ask(kSignalRooms, "create", {{"name", "Ann"}, {"mode", "duel"}, {"capacity", 8}});
    EXPECT_EQ(room["self"], 1);

    const std::string bob = otherPlayer();
    EXPECT_EQ(askAs(bob, "join", {{"code", room["code"]}, {"name", "Bob"}})["self"], 2);
    const json pushed = next(kSignalRooms);
    EXPECT_EQ(pushed["event"], "klx.room");
    EXPECT_EQ(pushed["body"]["members"][1]["name"], "Bob");
    askAs(bob, "signal", {{"generation", room["generation"]}, {"to", 1}, {"channel", "duel"}, {"kind", "udp"}});
    EXPECT_EQ(next(kSignalRooms)["body"]["from"], 2);
}

TEST_F(Signalling, AfterABrokenConnectionCommandsComeAgainInTheirOrder)
{
    ASSERT_TRUE(isConnected());
    // Both commands reach the service but get no answer, so the client has to repeat them after
    // the break.
    service_.ignore("leave");
    service_.ignore("create");
    send(kSignalRooms, 9, "leave");
    send(kSignalRooms, 5, "create");
    ASSERT_TRUE(isAsked("create"));
    service_.answerAsUsual("leave");
    service_.answerAsUsual("create");
    service_.cutConnections();
    ASSERT_TRUE(isCut());
    send(kSignalRooms, 7, "get");
    Clock_Forward(2 * kSecond);
    // The serials 9, 5, 7 do not rise, and answerTo() drops what it skips, so these three lines
    // also check the order. A leave repeated after the create would close the new room.
    EXPECT_EQ(answerTo(kSignalRooms, 9)["state"], "left");
    EXPECT_EQ(answerTo(kSignalRooms, 5)["self"], 1);
    EXPECT_EQ(answerTo(kSignalRooms, 7)["self"], 1) << "he has left his new room";
}

TEST_F(Signalling, ACommandWithoutAnAnswerIsTriedOnceMore)
{
    ASSERT_TRUE(isConnected());
    service_.ignore("get");
    send(kSignalRooms, 1, "get");
    ASSERT_TRUE(isAsked("get"));
    // By now the answer is overdue. The client drops the connection, and two more seconds bring a
    // new one, over which the command goes a second time.
    Clock_Forward(13 * kSecond);
    ASSERT_TRUE(isCut());
    Clock_Forward(2 * kSecond);
    ASSERT_TRUE(isAsked("get", 2));
    Clock_Forward(13 * kSecond);
    EXPECT_EQ(answerTo(kSignalRooms, 1)["error"], "SIGNALING_UNAVAILABLE");
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    // One for the first connection and one for the second; the repeated silence must not cost
    // another.
    EXPECT_EQ(service_.asked("authenticate").size(), 2) << "the connection was dropped for it again";
}

// An access token ends after 14 minutes.
class RefusedRenewal : public Signalling, public testing::WithParamInterface<bool> {
protected:
    RefusedRenewal()
    {
        if (GetParam())
            setenv("KLX_SIGNAL_HTTPS_ONLY", "1", 1);
    }
    ~RefusedRenewal() override { unsetenv("KLX_SIGNAL_HTTPS_ONLY"); }
};

TEST_P(RefusedRenewal, HoldsUpDeparturesAndResultsOnly)
{
    constexpr char kRenewal[] = "/v5/auth/refresh";
    const auto leave = [](i32 room) {
        return comesTrue([=] { return send(kSignalRooms, 1, "leave", {{"generation", std::to_string(room)}}); });
    };
    ask(kSignalRooms, "counts");
    Clock_Forward(830 * kSecond);
    ask(kSignalRooms, "counts");
    service_.answerWith(kRenewal, {json::object(), 429});
    // 830 and 15 seconds make 845, past the 840 of the token, so the next command needs the
    // renewal that is refused.
    Clock_Forward(15 * kSecond);
    ASSERT_TRUE(leave(0) && isAsked(kRenewal));
    EXPECT_TRUE(comesTrue([] { return waiting().size() == 1; }));
    for (i32 room = 1; room < 70; room++)
        ASSERT_TRUE(leave(room)) << "the queue stays full";
    // Of 70 departures 32 are kept, which leaves half of the queue's 64 places to other commands;
    // the newest, 69, is among those kept.
    EXPECT_TRUE(comesTrue([] { return waiting().size() == 32; }));
    EXPECT_EQ(ask(kSignalRooms, "create")["error"], "SIGNALING_UNAVAILABLE");
    send(kSignalMatch, 1, "match_report");
    send(kSignalMatch, 2, "match_report"); // again, since no answer came
    // The repeated report takes the place of the first, which gets an error, so the service is
    // asked to record the result only once.
    EXPECT_EQ(answerTo(kSignalMatch, 1)["error"], "SIGNALING_UNAVAILABLE");

    service_.answerAsUsual(kRenewal);
    Clock_Forward(60 * kSecond);
    EXPECT_EQ(answerTo(kSignalMatch, 2)["state"], "recorded");
    EXPECT_EQ(service_.asked("match_report").size(), 1);
    EXPECT_EQ(service_.asked("leave").back().arguments["generation"], "69");
}

INSTANTIATE_TEST_SUITE_P(Ways, RefusedRenewal, testing::Bool(),
                         [](const auto &way) { return way.param ? "SingleRequests" : "Connection"; });

TEST_F(Signalling, WhatTheServiceSaysGoesToThoseItConcerns)
{
    ASSERT_TRUE(isConnected());
    for (const i32 consumer : {kSignalTagTeam, kSignalVoice, kSignalProfile})
        KlxSignal_Listen(consumer, 1);
    // No consumer here gets the channel "other", so this must vanish, as must the body that is no
    // object and the reply nobody asked for.
    service_.tellAll("klx.signal", {{"channel", "other"}});
    service_.tellAll("klx.signal", {{"channel", "tag"}});
    service_.tellAll("klx.closed", {{"generation", "g"}});
    service_.sendAll({{"event", "klx.room"}, {"body", "no object"}});
    service_.sendAll({{"event", "reply"}, {"consumer", 0}, {"serial", 1}, {"body", json::object()}});
    service_.tellAll("klx.room", {{"long", std::string(16'000, 'l')}});
    EXPECT_EQ(next(kSignalTagTeam)["event"], "klx.signal");
    // next() skips nothing, so these pairs also prove that nothing else came in between.
    for (const i32 consumer : {kSignalTagTeam, kSignalRooms, kSignalVoice}) {
        EXPECT_EQ(next(consumer)["event"], "klx.closed");
        EXPECT_EQ(next(consumer)["event"], "klx.room");
    }
    char message[kSignalMessageSize];
    EXPECT_EQ(KlxSignal_Read(kSignalProfile, message, sizeof(message)), 0);
}

TEST_F(Signalling, AnInboxThatNobodyReadsFillsUpAndRecovers)
{
    ASSERT_TRUE(isConnected());
    const auto isFull = [&] {
        service_.tellAll("klx.room", {{"a", "b"}});
        return KlxSignal_Status() == -1;
    };
    ASSERT_TRUE(comesTrue(isFull));
    char message[kSignalMessageSize];
    const std::string text = R"({"body":{"a":"b"},"event":"klx.room"})";
    // A buffer without room for the closing zero gives -1 and leaves the message in place, as the
    // next read shows.
    EXPECT_EQ(KlxSignal_Read(kSignalRooms, message, text.size()), -1);
    EXPECT_EQ(KlxSignal_Read(kSignalRooms, message, text.size() + 1), 1);
    EXPECT_EQ(message, text);
    i32 count = 1;
    while (KlxSignal_Read(kSignalRooms, message, sizeof(message)) == 1)
        count++;
    EXPECT_GE(count, 128);
    service_.tellAll("klx.room", json::object());
    EXPECT_TRUE(comesTrue([] { return KlxSignal_Status() == 1; }));
}

TEST_F(Signalling, APlaceInAQueueThatNobodyWantsAnyMoreIsGivenUp)
{
    ASSERT_TRUE(isConnected());
    service_.ignore("queue");
    send(kSignalRooms, 7, "queue");
    ASSERT_TRUE(isAsked("queue"));
    // Stopping and starting again forgets the command with serial 7. Its late answer shows that
    // the player still has a place in the queue, so the client itself must send the cancel.
    KlxSignal_Listen(kSignalRooms, 0);
    KlxSignal_Listen(kSignalRooms, 1);
    service_.sendAll({{"event", "reply"}, {"consumer", 0}, {"serial", 7}, {"body", {{"state", "waiting"}}}});
    EXPECT_TRUE(isAsked("cancel"));
    // A serial of the client's own: this is the answer to its cancel.
    EXPECT_EQ(next(kSignalRooms)["serial"], 0xF0000001) << "the old answer came, too";
}

TEST_F(Signalling, WhoEndsTheProgramIsFoundByNobody)
{
    const json duel = {{"mode", "duel"}, {"name", "Ann"}};
    ASSERT_EQ(ask(kSignalRooms, "queue", duel)["state"], "waiting");
    restart();
    // Had the first player stayed in the queue, this one would be matched instead of waiting.
    EXPECT_EQ(askAs(otherPlayer(), "queue", duel)["state"], "waiting");
    ASSERT_EQ(ask(kSignalRooms, "create", duel)["code"], "ABC234");
    restart();
    EXPECT_EQ(askAs(otherPlayer(), "join", {{"code", "ABC234"}})["error"], "ROOM_NOT_FOUND");
    const std::size_t left = service_.asked("leave").size();
    service_.ignore("queue");
    send(kSignalRooms, 1, "queue", duel);
    // The third request, after his first and the other player's. Its place is never confirmed, and
    // closing must send a leave all the same.
    ASSERT_TRUE(isAsked("queue", 3));
    restart();
    EXPECT_GT(service_.asked("leave").size(), left) << "the answer was still on its way";
}

TEST_F(Signalling, ANewSearchOutlivesTheOldOne)
{
    ASSERT_TRUE(isConnected());
    service_.ignore("queue");
    send(kSignalRooms, 7, "queue");
    ASSERT_TRUE(isAsked("queue"));
    KlxSignal_Listen(kSignalRooms, 0);
    send(kSignalRooms, 8, "queue");
    ASSERT_TRUE(isAsked("queue", 2));
    // The late answer to 7 speaks of a place that the new search now uses, so a cancel for it
    // would end search 8 as well.
    for (const u32 serial : {7, 8})
        service_.sendAll({{"event", "reply"}, {"consumer", 0}, {"serial", serial}, {"body", {{"state", "waiting"}}}});
    EXPECT_EQ(answerTo(kSignalRooms, 8)["state"], "waiting");
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    EXPECT_EQ(service_.asked("cancel").size(), 0);
}

TEST_F(Signalling, ARoomIsFoundThatCameWhileTheConnectionWasAway)
{
    ASSERT_TRUE(isConnected());
    const json duel = {{"mode", "duel"}, {"name", "Ann"}};
    ASSERT_EQ(ask(kSignalRooms, "queue", duel)["state"], "waiting");
    service_.cutConnections();
    // The client looks for a room while it is cut off. Waiting for that look puts it before the
    // match, so the room must be found by a later one.
    ASSERT_TRUE(isCut() && isAsked("get"));
    askAs(otherPlayer(), "queue", duel);
    Clock_Forward(kSecond);
    EXPECT_EQ(next(kSignalRooms)["event"], "klx.ready");
    EXPECT_EQ(next(kSignalRooms)["body"]["self"], 1);
}

TEST_F(Signalling, WhoLeavesAQueueWhileTheConnectionIsAwayGetsNoRoom)
{
    ASSERT_TRUE(isConnected());
    const json duel = {{"mode", "duel"}, {"name", "Ann"}};
    ASSERT_EQ(ask(kSignalRooms, "queue", duel)["state"], "waiting");
    service_.cutConnections();
    ASSERT_TRUE(isCut());
    send(kSignalRooms, 1, "cancel");
    askAs(otherPlayer(), "queue", duel);
    Clock_Forward(kSecond);
    EXPECT_EQ(next(kSignalRooms)["event"], "klx.ready");
    EXPECT_EQ(next(kSignalRooms)["body"]["state"], "cancelled");
}

TEST_F(Signalling, WithoutAConnectionSingleRequestsDo)
{
    service_.ignore("authenticate");
    KlxSignal_Listen(kSignalRooms, 1);
    ASSERT_TRUE(KlxSignal_Open() && isAsked("authenticate"));
    // After these seconds without an answer the client gives up on the live connection and sends
    // single requests.
    Clock_Forward(4 * kSecond);
    const json duel = {{"mode", "duel"}, {"name", "Ann"}};
    EXPECT_EQ(ask(kSignalRooms, "queue", duel)["state"], "waiting");
    EXPECT_FALSE(service_.asked("queue").at(0).isLive);
    // The player must come back with the same account: he keeps his place, and the other player
    // becomes number 2 in their room.
    service_.refuseTokens();
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1) << "it should have signed in again";
    EXPECT_EQ(askAs(otherPlayer(), "queue", duel)["self"], 2);
    // Nothing can be pushed without a connection, so the client has to ask for the room itself.
    Clock_Forward(2 * kSecond);
    const json room = next(kSignalRooms);
    EXPECT_EQ(room["event"], "klx.room");
    EXPECT_EQ(room["body"]["self"], 1);
    service_.answerWith("lease", {{{"error", "ROOM_BUSY"}}, 409});
    EXPECT_EQ(ask(kSignalRooms, "lease")["error"], "ROOM_BUSY");
    EXPECT_EQ(KlxSignal_Status(), -1);
}

TEST_F(Signalling, WhoMustUpdateFindsNoRooms)
{
    service_.answerWith("create", {{{"error", "UPDATE_REQUIRED"}}});
    EXPECT_EQ(ask(kSignalRooms, "create")["error"], "UPDATE_REQUIRED");
    // The client answers this by itself from what it learnt with create; the service sees no join.
    // A command that finds no room, such as counts, still goes through.
    EXPECT_EQ(ask(kSignalRooms, "join")["error"], "UPDATE_REQUIRED");
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    EXPECT_EQ(service_.asked("join").size(), 0);
    EXPECT_EQ(service_.asked("create").at(0).arguments["_client"]["capability"], 2);
    // The demand is kept by the update code, so it is taken back for the tests that follow.
    Update_SetOnlineRequired(0);
}

TEST_F(Signalling, LongCommandsGoAsSingleRequests)
{
    ASSERT_TRUE(isConnected());
    // These 17,008 characters pass the limit of 18,000 for a command but are too many for the live
    // connection.
    EXPECT_EQ(ask(kSignalRooms, "signal", {{"a", std::string(17'000, 'a')}})["error"], "ROOM_NOT_FOUND");
    EXPECT_FALSE(service_.asked("signal").at(0).isLive);
}

TEST_F(Signalling, EachCopyOfTheGameHasAnAccountOfItsOwn)
{
    folder_.write("network/cloudflare-v5-0.json", R"({"refresh_token":"r1-first","user_id":""})");
    // Holds the first account as another running copy would, so the client must pass over its
    // token and open the second.
    const FileLock other((folder_ / "network/cloudflare-v5-0.lock").c_str());
    ASSERT_TRUE(other.isHeld());
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    EXPECT_THAT(signIns(), ElementsAre("/v5/auth/start"));
    EXPECT_TRUE(folder_.has("network/cloudflare-v5-1.json"));
}

TEST_F(Signalling, AccountsLieWithThePlayersOtherData)
{
    setenv("XDG_DATA_HOME", (folder_ / "data").c_str(), 1);
    setenv("KLX_SIGNAL_SESSION_DIR", "", 1);
    EXPECT_EQ(signalling::sessionFolder(), folder_ / "data/Quillan/Klexane/network");
}

TEST_F(Signalling, ANewTokenThatTheDiskRefusedIsWrittenLater)
{
    const std::string place = folder_ / "network/cloudflare-v5-0.json";
    // A folder in the file's place makes writing fail. The command is served all the same, and the
    // write is tried again later.
    folder_.write("network/cloudflare-v5-0.json/file", "");
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
    std::filesystem::remove_all(place);
    Clock_Forward(2 * kSecond);
    EXPECT_TRUE(comesTrue([&] { return std::filesystem::is_regular_file(place); }));
}

TEST_F(Signalling, ClosingWaitsForTheTokenThatReplacesTheOldOne)
{
    const std::string id(36, 'i');
    ask(kSignalRooms, "counts");
    restart();
    std::promise<void> answer;
    // The old token is used up once the service takes this request, so giving up before the answer
    // would lose the account.
    service_.answerWith(
        "/v5/auth/refresh",
        {{{"access_token", "a"}, {"refresh_token", "next"}, {"user", {{"id", id}}}}, 200, answer.get_future()});
    send(kSignalRooms, 1, "counts");
    ASSERT_TRUE(isAsked("/v5/auth/refresh"));
    Clock_Forward(5 * kSecond); // a busy service
    const auto closing = std::async(std::launch::async, restart);
    ASSERT_TRUE(comesTrue([] { return state.stopping.load(); }));
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // other requests have ended by then
    answer.set_value();
    closing.wait();
    EXPECT_THAT(folder_.read("network/cloudflare-v5-0.json"), testing::HasSubstr("next"));
}

TEST_F(Signalling, ClosingWaitsOnlyOnceForASilentService)
{
    setenv("KLX_SIGNAL_HTTPS_ONLY", "1", 1);
    EXPECT_EQ(ask(kSignalRooms, "queue", {{"mode", "duel"}})["state"], "waiting");
    service_.ignore("leave");
    send(kSignalRooms, 1, "leave");
    ASSERT_TRUE(isAsked("leave"));
    const auto closing = std::async(std::launch::async, restart);
    ASSERT_TRUE(comesTrue([] { return state.stopping.load(); }));
    // Time moves only after closing has begun, so its own wait runs out. The leave is already on
    // its way and must not be sent again.
    Clock_Forward(3 * kSecond);
    closing.wait();
    EXPECT_EQ(service_.asked("leave").size(), 1);
    unsetenv("KLX_SIGNAL_HTTPS_ONLY");
}

TEST_F(Signalling, TheNextCopyOfTheGameGetsTheAccount)
{
    ask(kSignalRooms, "counts");
    // Takes the lock and lets it go at once, so it only tells whether somebody else holds it.
    const auto isFree = [&] { return FileLock((folder_ / "network/cloudflare-v5-0.lock").c_str()).isHeld(); };
    EXPECT_FALSE(isFree());
    EXPECT_TRUE(unlockIdentities(isFree));
    EXPECT_FALSE(send(kSignalRooms, 1, "counts")) << "it would take the account again";
    restart();
    EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1) << "when there is no next copy, this one goes on";
}

TEST_F(Signalling, AnAccountThatTheServiceRefusesIsNotReplaced)
{
    const std::string file = "network/cloudflare-v5-0.json";
    ask(kSignalRooms, "counts");
    const std::string old = folder_.read(file);
    restart();
    // This run uses up the token saved above, so putting it back gives the client one that the
    // service refuses.
    ask(kSignalRooms, "counts");
    restart();
    folder_.write(file, old);
    const std::string authorities = std::getenv("CURL_CA_BUNDLE");
    unsetenv("CURL_CA_BUNDLE");
    EXPECT_EQ(ask(kSignalRooms, "counts")["error"], "SIGNALING_UNAVAILABLE") << "no way to the service";
    restart();
    setenv("CURL_CA_BUNDLE", authorities.c_str(), 1);
    EXPECT_EQ(ask(kSignalRooms, "counts")["error"], "SIGNALING_UNAVAILABLE");
    // The run without certificates left no trace here, and the refusal led to no second start,
    // which would have given up the old account.
    EXPECT_THAT(signIns(), ElementsAre("/v5/auth/start", "/v5/auth/refresh", "/v5/auth/refresh"));
    EXPECT_EQ(folder_.read(file), old);
}

// The service has used up the player's token, and its answer with the new one never came.
class LostRenewal : public Signalling {
protected:
    static constexpr const char *kFile = "network/cloudflare-v5-0.json", *kRenewal = "/v5/auth/refresh";

    // With this answer in the place of the right one. Returns what lay on the disk while it was awaited.
    std::string lose(i32 status)
    {
        // The first run makes sure of an account, the second uses up its token; then the old file
        // is put back, and the renewal that follows starts from a spent token.
        ask(kSignalRooms, "counts");
        restart();
        const std::string old = folder_.read(kFile);
        ask(kSignalRooms, "counts");
        restart();
        folder_.write(kFile, old);
        std::promise<void> answer;
        service_.answerWith(kRenewal, {{}, status, answer.get_future()});
        const std::size_t asked = service_.asked(kRenewal).size();
        send(kSignalRooms, 1, "counts");
        EXPECT_TRUE(isAsked(kRenewal, asked + 1));
        const std::string meanwhile = folder_.read(kFile);
        answer.set_value();
        EXPECT_EQ(answerTo(kSignalRooms, 1)["error"], "SIGNALING_UNAVAILABLE");
        restart();
        service_.answerAsUsual(kRenewal);
        return meanwhile;
    }

    void expectNewAccount()
    {
        EXPECT_EQ(ask(kSignalRooms, "counts")["S"], 1);
        EXPECT_EQ(signIns().back(), "/v5/auth/start");
        restart();
        EXPECT_EQ(folder_.read(kFile).find("renewal_lost"), std::string::npos);
    }
};

TEST_F(LostRenewal, LeadsToAnotherAccount)
{
    // After a cut or a server error it is unclear whether the token was used up, so a later
    // refusal may lead to a new account, unlike a refusal without such a loss.
    for (const i32 status : {OnlineReply::kCut, 500, 502, 504}) {
        SCOPED_TRACE(status);
        lose(status);
        expectNewAccount();
    }
}

TEST_F(LostRenewal, AlsoWhenTheGameWasKilledMeanwhile)
{
    // lose() runs to its end first; then the disk gets back the text from the middle of the
    // renewal, which alone must tell the next start about the loss.
    folder_.write(kFile, lose(OnlineReply::kCut));
    expectNewAccount();
}

TEST_F(Signalling, AnAccountOfTheDatabaseServiceIsCarriedOver)
{
    const std::string id = "01234567-89ab-4def-8123-456789abcdef";
    folder_.write("network/127-0.json", R"({"refresh_token":"r1-)" + id + R"(","user_id":""})");
    ask(kSignalRooms, "counts");
    EXPECT_THAT(signIns(), ElementsAre("/auth/v1/token", "/v5/auth/exchange"));
    EXPECT_EQ(service_.asked("/v5/auth/exchange").at(0).arguments["source"], "secondary");
    EXPECT_EQ(service_.asked("counts").at(0).player, id);
    EXPECT_EQ(folder_.read("network/127-0.json").find("r1-"), std::string::npos) << "the used token is still there";
}

TEST_F(Signalling, ADatabaseAccountIsRenewedOrReplaced)
{
    using namespace signalling;
    const auto lifetime = [] { return (identities[0].expiresAt - Clock_Ms() + 500) / 1000; };
    const std::string id(36, 'i');
    const struct {
        json given;
        u64 seconds;
    } cases[] = {{3601, 3540}, {3600, 3540}, {600, 540},  {120, 60}, {119, 60},
                 {0, 60},      {-5, 240},    {12.5, 240}, {"9", 240}};
    // 60 seconds are taken off, within limits: 3601 counts as 3600 and gives 3540, 600 gives 540,
    // and 119 would give 59 but is raised to 60. What is no whole number from 0 up gives 240.
    for (const auto &[given, seconds] : cases) {
        // Without this and the removal below, the next case would go on with the account before
        // it.
        identities[0] = {};
        service_.answerWith(
            "/auth/v1/signup",
            {{{"access_token", "a"}, {"refresh_token", "used"}, {"expires_in", given}, {"user", {{"id", id}}}}});
        ASSERT_TRUE(authenticate());
        EXPECT_NEAR(lifetime(), seconds, 5) << given;
        std::filesystem::remove(identities[0].path);
    }
    service_.answerWith("/auth/v1/token", {{{"error_code", "refresh_token_already_used"}}, 401});
    service_.answerAsUsual("/auth/v1/signup");
    // The last case left 240 seconds, so the token must be renewed; as the service calls it used
    // already, a new account takes its place.
    Clock_Forward(300 * kSecond);
    EXPECT_TRUE(authenticate());
    EXPECT_EQ(service_.asked("/auth/v1/token").size(), 1);
    EXPECT_NE(identities[0].userId, id);
}

TEST_F(Signalling, CommandsGoOutWhileTheServiceKeepsTalking)
{
    ASSERT_TRUE(isConnected());
    constexpr i32 kMost = 20'000; // many times what the client reads before it is a command's turn
    std::atomic<bool> isHeard = false;
    std::atomic<i32> told = 0;
    const auto talk = std::async(std::launch::async, [&] {
        const json news = {{"list", std::vector<json>(7000, json::object())}}; // takes longer to read than to send
        for (; !isHeard && told < kMost; told++)
            service_.tellAll("klx.other", news);
    });
    // Builds up a backlog first, so the command has to get past messages still unread.
    EXPECT_TRUE(comesTrue([&] { return told > 1000; }));
    send(kSignalProfile, 1, "public_rooms");
    isHeard = isAsked("public_rooms");
    EXPECT_LT(told, kMost) << "it waited for the service's silence";
}

TEST_F(Signalling, ClosingEndsARequestThatHangs)
{
    holdCommands();
    const Stopwatch time;
    // The sign-in never gets an answer, so closing has to break it off, and it drops the waiting
    // commands as well.
    KlxSignal_Close();
    EXPECT_LT(time.ms(), 5000);
    EXPECT_EQ(KlxSignal_Status(), 0);
    EXPECT_THAT(waiting(), ElementsAre());
}

TEST_F(Signalling, SurvivesWhateverTheServiceSays)
{
    hearNonsense();
}

} // namespace
