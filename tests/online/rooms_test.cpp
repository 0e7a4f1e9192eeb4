// The rooms in which players meet, with the test as the service.
#include "core/start/exit.h"
#include "core/timing.h"
#include "net/lobby/record.h"
#include "net/matchmaking.h"
#include "online/discovery.h"
#include "online/profile.h"
#include "online/rooms/state.h"
#include "tests/online/played_service.h"
#include "voice/state.h"

#include <gmock/gmock.h>

#include <ctime>

namespace {

using nlohmann::json;
using testing::ElementsAre;

constexpr i32 kVersion = 7;
constexpr u64 kContent = 0xABC;

// Moves the program's clock and doesn't sleep. What is due then happens in the next poll.
void wait(u64 seconds)
{
    Clock_Forward(seconds * 1'000 * kNsPerMs);
}

json member(u32 peer, const char *name, const char *role = "player")
{
    return {{"peer", peer}, {"name", name}, {"role", role}};
}

// The generation tells one room from another. News and signals count only if theirs is that of the
// present room.
json room(u32 self, const json &members, const char *mode = "duel")
{
    return {{"generation", "g-1"}, {"code", "ABC234"}, {"self", self}, {"mode", mode}, {"members", members}};
}

// The addresses are JSON, so that a test can also send a number or a text where a list belongs.
json signalFrom(u32 peer, const json &addresses, const char *generation = "g-1")
{
    return {{"generation", generation},
            {"from", peer},
            {"channel", "duel"},
            {"kind", "udp"},
            {"body", {{"addresses", addresses}}}};
}

// A test begins a search, answers the commands that the program has sent, and polls, after which
// status shows what came of it. service.take removes a command and gives its arguments, or null if
// there was none, so it also shows that nothing was sent.
class Rooms : public testing::Test {
protected:
    i32 begin(MatchMode mode, const char *name = "Ann", const char *addresses = R"(["1.2.3.4:7000"])",
              const char *rules = "D10")
    {
        // Every call uses a new session number, also one that is refused.
        return KlxDiscovery_Begin(++session, mode, kVersion, kContent, name, "ABC234", addresses, rules);
    }

    // With the room that the service gives.
    void enter(MatchMode mode, const json &given)
    {
        // The command to answer depends on the mode. This isn't meant for kMatchWatch, which asks
        // with "join" while the last branch answers "create".
        ASSERT_TRUE(begin(mode));
        service.answer(mode == kMatchQuick ? "queue" : mode == kMatchJoin ? "join" : "create", given);
        poll();
    }

    // And with nobody who gives relays.
    void meet(MatchMode mode, const json &given)
    {
        // Addresses are exchanged only once the question of an own relay is settled, so most tests
        // about peers begin here.
        enter(mode, given);
        service.answer("turn_credentials", {{"state", "disabled"}});
        poll();
    }

    void tell(const char *event, const json &body)
    {
        signalling::emitEvent(event, body);
        poll();
    }

    void refuseRelays()
    {
        // Each room asks for a relay of its own, so after a change of rooms several questions may
        // be open.
        while (!service.take("turn_credentials").is_null())
            service.answerLast({{"state", "disabled"}});
        poll();
    }

    i32 poll()
    {
        EXPECT_TRUE(KlxDiscovery_Poll(session, &status));
        return status.state;
    }

    PlayedService service;
    u32 session = 0;
    DiscoveryStatus status;
};

// Braces around a single object may copy it instead of making a list, depending on the compiler.
// With two objects, as below, they make a list.
const json kAlone = json::array({member(1, "Ann")});
const json kBoth = {member(1, "Ann"), member(2, "Bob")};

TEST_F(Rooms, AreAskedForAsThePlayerWants)
{
    const struct {
        MatchMode mode;
        const char *command;
        json wanted; // among other things
    } cases[] = {
        {kMatchHost, "create", {{"mode", "duel"}, {"wire", "klx-duel-7"}, {"capacity", 8}, {"rules", "D10"}}},
        {kMatchJoin, "join", {{"code", "ABC234"}, {"wire", "klx-duel-7"}, {"role", "player"}}},
        {kMatchWatch, "join", {{"code", "ABC234"}, {"content", "0000000000000abc"}, {"role", "spectator"}}},
        {kMatchQuick, "queue", {{"mode", "duel"}, {"rock_version", 1}, {"rules", "D10"}}},
        {kMatchLobby, "create", {{"mode", "lobby"}, {"capacity", 34}, {"listed", false}}},
    };
    for (const auto &[mode, command, wanted] : cases) {
        // The last letter takes bytes 19 and 20 of the name, so cutting between them would leave
        // broken UTF-8.
        ASSERT_TRUE(begin(mode, "a name of nineteen\xC3\xA9 letters"));
        // Each search first leaves whatever room there was.
        EXPECT_FALSE(service.take("leave").is_null());
        const json request = service.take(command);
        // Laying the wanted members over a copy changes nothing if the request has them all. Other
        // members may be there too.
        json merged = request;
        merged.update(wanted);
        EXPECT_EQ(request, merged);
        EXPECT_EQ(request["name"], "a name of nineteen") << "not half a letter";
    }
}

TEST_F(Rooms, OfALobbyAreListedOnlyOnce)
{
    // The wish holds for the next room only: the second request is back to the given rules and
    // isn't listed.
    KlxDiscovery_CreatePrivacy(1, 1);
    begin(kMatchLobby);
    json request = service.take("create");
    EXPECT_EQ(request["rules"], "public-tournament");
    EXPECT_EQ(request["listed"], true);
    begin(kMatchLobby);
    request = service.take("create");
    EXPECT_EQ(request["rules"], "D10");
    EXPECT_EQ(request["listed"], false);
}

TEST_F(Rooms, OfRankedPlayAreMarked)
{
    // The next search uses up rankedNext. rankedActive then stays true until that search ends.
    online::rankedRocksAvailable = online::rankedNext = true;
    begin(kMatchQuick);
    EXPECT_TRUE(online::rankedActive);
    const json request = service.take("ranked_queue");
    EXPECT_EQ(request["wire"], "klx-duel-7:result2:rock1");
    EXPECT_EQ(request["ruleset"], "solo");
    // Ranked play has its own rules, although begin passes "D10".
    EXPECT_EQ(request["rules"], "S");
    KlxDiscovery_End(session);
    EXPECT_FALSE(online::rankedActive);
    begin(kMatchQuick);
    EXPECT_FALSE(service.take("queue").is_null()) << "only the next one was ranked";
}

TEST_F(Rooms, BeginOnlyWithAPlayerWhoCanBeReached)
{
    begin(kMatchHost);
    // A player needs one to four addresses in a JSON list.
    for (const char *addresses : {"", "{}", "[]", R"(["1","2","3","4","5"])", static_cast<const char *>(nullptr)})
        EXPECT_FALSE(begin(kMatchHost, "Ann", addresses));
    EXPECT_FALSE(begin(kMatchHost, nullptr));
    EXPECT_FALSE(KlxDiscovery_Begin(0, kMatchHost, kVersion, kContent, "Ann", nullptr, R"(["1.2.3.4:5"])", nullptr));
    // The refused calls have counted session up, while the search that goes on is still the first.
    session = 1;
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting) << "the first one goes on";
}

TEST_F(Rooms, OwnersAndGuestsLearnOfEachOther)
{
    enter(kMatchHost, room(1, kAlone));
    EXPECT_EQ(status.state, DiscoveryStatus::kInRoom);
    EXPECT_STREQ(status.code, "ABC234");
    tell("klx.room", room(1, kBoth));
    // An IPv4 address in brackets stands for a relay and is passed on as "relay=". An IPv6 address
    // has brackets anyway and stays as it is.
    tell("klx.signal", signalFrom(2, {"5.6.7.8:7001", "[9.9.9.9]:3478", "[::1]:7001"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kInRoom) << "first comes this player's own relay";
    EXPECT_TRUE(service.take("signal").is_null());

    service.answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kPeerKnown);
    EXPECT_STREQ(status.peerName, "Bob");
    EXPECT_EQ(status.peerAddressCount, 3);
    EXPECT_STREQ(status.peerAddresses[0], "5.6.7.8:7001");
    EXPECT_STREQ(status.peerAddresses[1], "relay=9.9.9.9:3478");
    EXPECT_STREQ(status.peerAddresses[2], "[::1]:7001");
    const json signal = service.take("signal");
    EXPECT_EQ(signal["to"], 2);
    EXPECT_EQ(signal["body"], json({{"addresses", {"1.2.3.4:7000"}}, {"nonce", "g1"}}));

    // This answers the command with which the search began, so its failure says nothing about the
    // present room.
    service.answer("leave", {{"error", "INTERNAL_ERROR"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kPeerKnown);
}

TEST_F(Rooms, SignalsMayComeBeforeTheirSender)
{
    enter(kMatchJoin, room(2, json::array({member(2, "Bob")})));
    EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting);
    // Peer 1 isn't in the known room yet. His signal is kept until news of the room names him.
    tell("klx.signal", signalFrom(1, {"5.6.7.8:7001"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting);
    json described = room(2, kBoth);
    // News of another room must not bring him in.
    described["generation"] = "another room's";
    tell("klx.room", described);
    EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting);
    tell("klx.room", room(2, kBoth));
    service.answer("turn_credentials", {{"state", "disabled"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kPeerKnown);
    EXPECT_EQ(status.role, 2);
    EXPECT_STREQ(status.peerName, "Ann");
}

TEST_F(Rooms, NobodyCouldHaveMadeAreNotWorkedOff)
{
    enter(kMatchJoin, room(2, json::array({member(2, "Bob")})));
    tell("klx.signal", signalFrom(1, {"5.6.7.8:7001"}));
    json members = kBoth;
    // Fills the room up to 35 members, one more than the 34 that a lobby can have. News with so
    // many is ignored as a whole, so the early signal still has no sender.
    while (members.size() < 35)
        members.push_back(member(members.size() + 1, "Cem"));
    tell("klx.room", room(2, members));
    refuseRelays();
    EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting);
    // With 34 the same news counts, and the signal that was kept is used.
    members.erase(members.size() - 1);
    tell("klx.room", room(2, members));
    refuseRelays();
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);
}

TEST_F(Rooms, TheServiceKeepsAddressesForThoseWhoComeLater)
{
    json given = room(2, kBoth);
    // The list also has the player's own entry, which must not be taken for his rival's.
    given["udp"] = {{{"peer", 1}, {"addresses", {"5.6.7.8:7001"}}}, {{"peer", 2}, {"addresses", {"1.1.1.1:1"}}}};
    meet(kMatchJoin, given);
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);
    // The address that came with the room is only a start: a signal replaces it, and a later poll
    // doesn't bring it back.
    tell("klx.signal", signalFrom(1, {"5.6.7.8:7002"}));
    wait(10);
    poll();
    EXPECT_STREQ(status.peerAddresses[0], "5.6.7.8:7002") << "the newer one";
}

TEST_F(Rooms, BadSignalsChangeNothing)
{
    meet(kMatchJoin, room(2, kBoth));
    const std::string longest(63, '1');
    // In order: another room, a peer who isn't there, no peer, no address, five addresses, one of
    // 64 characters, a number, a text in place of the list, and no object at all.
    const json bad[] = {signalFrom(1, {"1.2.3.4:5"}, "another room's"),
                        signalFrom(3, {"1.2.3.4:5"}),
                        signalFrom(0, {"1.2.3.4:5"}),
                        signalFrom(1, json::array()),
                        signalFrom(1, {"1", "2", "3", "4", "5"}),
                        signalFrom(1, {longest + "1"}),
                        signalFrom(1, {1}),
                        signalFrom(1, "1.2.3.4:5"),
                        "no signal"};
    for (const json &signal : bad) {
        tell("klx.signal", signal);
        EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting) << signal;
    }
    // 63 characters are still allowed. This also shows that the bad signals have not spoiled the
    // search.
    tell("klx.signal", signalFrom(1, {longest}));
    EXPECT_EQ(status.peerAddresses[0], longest);
}

TEST_F(Rooms, WhoeverDidNotHearIsToldAgain)
{
    meet(kMatchHost, room(1, kBoth));
    // The wait depends on the answer: 15 seconds after a rate limit, 2 after a lost signal. A
    // signal that was sent isn't repeated.
    service.answer("signal", {{"error", "RATE_LIMITED"}});
    poll();
    wait(14);
    poll();
    EXPECT_TRUE(service.take("signal").is_null());
    wait(1);
    poll();
    service.answer("signal", {{"state", "lost"}});
    poll();
    wait(2);
    poll();
    service.answer("signal", {{"state", "sent"}});
    poll();
    wait(100);
    poll();
    EXPECT_TRUE(service.take("signal").is_null());
    // After a new connection nobody can be sure what arrived, so the addresses are sent once more.
    tell("klx.ready", json::object());
    EXPECT_FALSE(service.take("signal").is_null()) << "the connection was away";
}

TEST_F(Rooms, ThatTheServiceHasForgottenTellNobodyAnyMore)
{
    meet(kMatchLobby, room(1, kBoth, "lobby"));
    service.answer("signal", {{"error", "ROOM_NOT_FOUND"}});
    service.answer("get", {{"error", "ROOM_NOT_FOUND"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kFailed);
    // Two seconds are enough for another try after a lost signal, so silence here means that it
    // was given up.
    wait(2);
    poll();
    EXPECT_TRUE(service.take("signal").is_null());
}

TEST_F(Rooms, ThoseInAQueueKeepTheirPlace)
{
    ASSERT_TRUE(begin(kMatchQuick));
    service.answer("queue", {{"state", "waiting"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting);
    EXPECT_TRUE(service.take("queue").is_null());
    // The place in the queue is renewed by asking again after a minute.
    wait(60);
    poll();
    service.answer("queue", {{"state", "waiting"}});
    // The room may come as an event while the queue still says "waiting". Asking for a relay shows
    // that it was entered.
    tell("klx.room", room(2, kBoth));
    EXPECT_FALSE(service.take("turn_credentials").is_null());

    begin(kMatchQuick);
    service.answer("queue", {{"state", "waiting"}});
    poll();
    // Both searches began with a "leave". Those have to go first, or the check below would find
    // one of them.
    while (!service.take("leave").is_null())
        continue;
    KlxDiscovery_End(session);
    EXPECT_FALSE(service.take("cancel").is_null());
    // No room was given, so there is no generation to name.
    EXPECT_EQ(service.take("leave"), json::object());
}

TEST_F(Rooms, WhoseRivalLeavesBeforeTheMatchAreLeftForTheQueue)
{
    enter(kMatchQuick, room(1, kBoth));
    tell("klx.room", room(1, kAlone));
    // The answer belongs to the room that was just left. It must not end the search, which waits
    // in the queue again.
    service.answer("get", {{"error", "ROOM_NOT_FOUND"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting) << "that was the old room";
    service.answer("queue", room(2, kBoth));
    poll();
    // This time it is about the present room, so the player goes back to the queue instead of
    // failing.
    service.answer("get", {{"error", "ROOM_NOT_FOUND"}}); // its owner closed it
    poll();
    service.answer("queue", {{"state", "waiting"}});
    tell("klx.room", room(1, kBoth));
    refuseRelays();
    tell("klx.signal", signalFrom(2, {"5.6.7.8:7000"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);
    tell("klx.room", room(1, kAlone));
    EXPECT_EQ(status.state, DiscoveryStatus::kAdmitting);
    // Meet succeeds only while the rival is known. Here he has just left the room, so no match may
    // begin with him.
    EXPECT_FALSE(KlxDiscovery_Meet()) << "his answer comes too late";
    json known = room(2, kBoth);
    known["udp"] = {{{"peer", 1}, {"addresses", {"5.6.7.8:7000"}}}};
    service.answer("queue", known);
    // The addresses came with the room, but the relay question is asked anew for each room and
    // holds them back.
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting) << "first comes a relay for this room";
    refuseRelays();
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);
    service.take("get"); // while the third one had no addresses
    wait(4);
    tell("klx.closed", json::object());
    service.answer("get", {{"error", "ROOM_NOT_FOUND"}});
    poll();
    service.answer("queue", known);
    poll();
    refuseRelays();
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);

    // From here on the match counts as begun, and a rival who is missing from the room no longer
    // sends the player back to the queue.
    EXPECT_TRUE(KlxDiscovery_Meet());
    tell("klx.room", room(2, json::array({member(2, "Bob")})));
    // More than the 30 seconds after which a silent rival would be given up.
    wait(31);
    poll();
    EXPECT_TRUE(service.take("queue").is_null()) << "they have a match";
}

TEST_F(Rooms, WhoseRivalIsSilentAreLeftForTheQueue)
{
    enter(kMatchQuick, room(1, kBoth));
    // A rival from the queue has 30 seconds to send his addresses: after 29 the room is kept,
    // after 30 it is left.
    wait(29);
    EXPECT_EQ(poll(), DiscoveryStatus::kInRoom);
    wait(1);
    poll();
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting);
    EXPECT_FALSE(service.take("queue").is_null());

    // A room that was made for friends has no such limit.
    enter(kMatchHost, room(1, kAlone));
    wait(600);
    EXPECT_EQ(poll(), DiscoveryStatus::kInRoom) << "friends may take their time";
}

TEST_F(Rooms, RateLimitsAreWaitedOutTwice)
{
    begin(kMatchHost);
    // The first wait is 15 seconds and the second 30. The request must not come one second early,
    // and the third refusal ends the search.
    for (const u64 seconds : {15, 30}) {
        service.answer("create", {{"error", "RATE_LIMITED"}});
        EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting);
        wait(seconds - 1);
        poll();
        EXPECT_TRUE(service.take("create").is_null());
        wait(1);
        poll();
    }
    service.answer("create", {{"error", "RATE_LIMITED"}});
    EXPECT_EQ(poll(), DiscoveryStatus::kFailed);
    EXPECT_STREQ(status.message, "Too many requests. Wait a moment, then try again.");
}

TEST_F(Rooms, PlayersAreToldWhatIsWrong)
{
    // Codes are compared with their case, so "room_full" is unknown and gets the general text.
    const std::pair<const char *, const char *> texts[] = {
        {"ROOM_FULL", "Someone has already joined that room."},
        {"room_full", "The matchmaking service could not be reached (is the network up?)."},
        {"RANKED_NOT_ENABLED", "Ranked is temporarily unavailable. Please try again later."},
    };
    for (const auto &[code, text] : texts) {
        begin(kMatchJoin);
        service.answer("join", {{"error", code}});
        EXPECT_EQ(poll(), DiscoveryStatus::kFailed);
        EXPECT_STREQ(status.message, text);
    }
    begin(kMatchJoin);
    // Without a connection the search goes on for a while: it still waits after 44 seconds and has
    // failed after 46.
    signalling::state.status = -1;
    wait(44);
    EXPECT_EQ(poll(), DiscoveryStatus::kAdmitting);
    wait(2);
    EXPECT_EQ(poll(), DiscoveryStatus::kFailed);
}

TEST_F(Rooms, OwnersAskForNewsAndKeepTheirRoom)
{
    enter(kMatchHost, room(1, kAlone));
    // A failed question is no reason to leave the room. It is asked again after 8 seconds, not
    // after 7.
    service.answer("get", {{"error", "SIGNALING_UNAVAILABLE"}});
    poll();
    wait(7);
    poll();
    EXPECT_TRUE(service.take("get").is_null());
    wait(1);
    poll();
    // The answer brings the same news as a klx.room event: Bob is there, so a relay is asked for.
    service.answer("get", room(1, kBoth));
    poll();
    EXPECT_FALSE(service.take("turn_credentials").is_null());
    EXPECT_TRUE(service.take("lease").is_null());
    // The room is kept alive with a "lease", which is due after a minute and not before.
    wait(60);
    poll();
    EXPECT_FALSE(service.take("lease").is_null());
}

TEST_F(Rooms, AreLeftForGood)
{
    enter(kMatchHost, room(1, kAlone));
    while (!service.take("leave").is_null())
        continue;
    // The number of another session must not end this one, so the "leave" below comes from the
    // right call.
    KlxDiscovery_End(session + 1);
    poll();
    KlxDiscovery_End(session);
    EXPECT_EQ(service.take("leave")["generation"], "g-1");
    EXPECT_FALSE(KlxDiscovery_Poll(session, &status));

    begin(kMatchHost);
    KlxDiscovery_End(session);
    // The search ended before its room was made. The late answer must not bring the player into
    // it.
    service.answer("create", room(1, kBoth));
    i32 counts[5];
    KlxDiscovery_Counts(kVersion, kContent, counts);
    EXPECT_TRUE(service.take("turn_credentials").is_null()) << "the room came too late";
}

class RoomVoices : public Rooms {
protected:
    static json voiceRoom(const char *mode)
    {
        // The numbers are 1, 2 and 4, so a peer's number can't be mistaken for his place in the
        // list.
        json known = room(1, {member(1, "Ann"), member(2, "Cy"), member(4, "Bob")}, mode);
        known["generation"] = "00000001-89ab-4def-8123-456789abcdef";
        known["udp"] = {{{"peer", 2}, {"addresses", {"5.6.7.8:7000"}}},
                        {{"peer", 4}, {"addresses", {"192.168.0.4:7000", "5.6.7.8:7004", "[9.8.7.6]:3478"}}}};
        return known;
    }

    static const VoiceSession &voices() { return gVoice.wishes.session; }
};

TEST_F(RoomVoices, EndWithTheRoomHoweverThatEnds)
{
    json alone = voiceRoom("duel");
    alone["members"] = kAlone;
    const struct {
        const char *what;
        MatchMode mode;
        std::function<void()> end;
    } cases[] = {
        {"left", kMatchHost, [&] { KlxDiscovery_End(session); }},
        {"left while the search is busy", kMatchLobby, Match_Cancel},
        {"left for the next one", kMatchHost, [&] { begin(kMatchHost); }},
        {"left for the queue", kMatchQuick, [&] { tell("klx.room", alone); }},
    };
    // Every way out has to end the voices, also those that don't go through KlxDiscovery_End.
    for (const auto &[what, mode, end] : cases) {
        service.take("get");
        enter(mode, voiceRoom(mode == kMatchLobby ? "lobby" : "duel"));
        EXPECT_EQ(voices().kind, kDuelVoice) << what;
        end();
        EXPECT_EQ(voices().kind, 0) << what;
    }
}

TEST_F(RoomVoices, OfALobbyGoOnAfterItsMatches)
{
    enter(kMatchLobby, voiceRoom("lobby"));
    // Runs in the child process that EXPECT_EXIT starts, because Port_NetLeave ends the program.
    // What it changes doesn't reach the other tests.
    const auto leaveMatch = [](LobbyRole role) {
        sLobbyRole = role;
        Port_SessionPoll(); // from now on the program goes on without the session
        // The parent sees only the exit code and the errors, so the kind of voices is printed
        // there as the program ends.
        Port_AtExit([] { std::fprintf(stderr, "voices of kind %d", voices().kind); });
        Port_NetLeave();
    };
    // A guest of a lobby keeps talking after the match. Without a lobby the voices end with it.
    EXPECT_EXIT(leaveMatch(LobbyRole::kGuest), testing::ExitedWithCode(0), "voices of kind 1");
    EXPECT_EXIT(leaveMatch(LobbyRole::kNone), testing::ExitedWithCode(0), "voices of kind 0");
}

TEST_F(RoomVoices, KnowTheRivalByHisAddress)
{
    enter(kMatchLobby, voiceRoom("lobby"));
    const std::pair<const char *, u32> cases[] = {
        {"5.6.7.8:7004", 4}, {"5.6.7.8:7000", 2}, {"5.6.7.8:9", 0}, {"192.168.0.4:9", 4}, {"9.8.7.6:3478", 4}};
    for (const auto &[address, rival] : cases) {
        KlxDiscovery_Rival(address);
        EXPECT_EQ(voices().rival, rival) << address;
    }
    tell("klx.room", voiceRoom("lobby"));
    EXPECT_EQ(voices().rival, 4u) << "news of the room don't end the match";
    KlxDiscovery_Rival("");
    EXPECT_EQ(voices().rival, 0u);
}

// One member of a good answer that is replaced, and whether the relay may still be used.
struct RelayAnswer {
    const char *key;
    json value;
    bool isGood;
};

TEST_F(Rooms, RelaysAreUsedWhenTheirCredentialsAreInOrder)
{
    // The expiry is in seconds of real time, which wait doesn't move.
    const i64 time = std::time(nullptr);
    const json good = {{"state", "ready"},  {"hostname", "relay.example"}, {"udp_port", 3478},
                       {"username", "Ann"}, {"credential", "secret"},      {"expires_at", time + 1'000}};
    // The limits lie between neighbouring cases: 128 characters for a user but not 129, no port 0
    // or 65536. The credential needs its length of 3, or it would end at the zero inside it.
    const RelayAnswer cases[] = {
        {"hostname", "10.0.0.1", true},
        {"hostname", "re_lay", false},
        {"hostname", "r", false},
        {"hostname", std::string(254, 'r'), false},
        {"udp_port", 0, false},
        {"udp_port", 65'536, false},
        {"username", "", false},
        {"username", std::string(128, 'u'), true},
        {"username", std::string(129, 'u'), false},
        {"credential", std::string("a\0b", 3), false},
        {"expires_at", time + 110, false},
        {"state", "disabled", false},
    };
    for (const RelayAnswer &change : cases) {
        json answer = good;
        answer[change.key] = change.value;
        enter(kMatchHost, room(1, kBoth));
        service.answer("turn_credentials", answer);
        poll();
        RelayCredentials credentials;
        // Good credentials hold the signal back until the relay is ready. With bad ones it goes
        // out at once, without a relay.
        EXPECT_EQ(KlxDiscovery_TakeTurn(session, &credentials), change.isGood) << change.key << change.value;
        EXPECT_EQ(service.take("signal").is_null(), change.isGood);
        if (!change.isGood)
            continue;
        EXPECT_EQ(credentials.server, answer["hostname"].get<std::string>() + ":3478");
        EXPECT_EQ(credentials.user, answer["username"]);
        // Credentials are handed out once, so no second relay is opened with them.
        EXPECT_FALSE(KlxDiscovery_TakeTurn(session, &credentials));
        KlxDiscovery_TurnReady(session, "[9.9.9.9]:5");
        // The relay comes after the player's own addresses, in the brackets by which the other
        // side knows it.
        EXPECT_THAT(service.take("signal")["body"]["addresses"], ElementsAre("1.2.3.4:7000", "[9.9.9.9]:5"));
    }
}

TEST_F(Rooms, NobodyWaitsLongForARelay)
{
    enter(kMatchHost, room(1, kBoth));
    // The service never answers the question for a relay. After three seconds the addresses are
    // sent without one.
    wait(3);
    poll();
    EXPECT_FALSE(service.take("signal").is_null());
}

TEST_F(Rooms, OwnersKnowWhoWatches)
{
    const json members = {member(1, "Ann"), member(2, "Eve", "spectator"), member(3, "Bob")};
    meet(kMatchHost, room(1, members));
    tell("klx.signal", signalFrom(2, {"[9.9.9.9]:5", "5.6.7.8:7001"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kInRoom);
    // Two addresses make three entries: each as it is used, and the host of the direct one once
    // more as "seen=", without its port.
    ASSERT_EQ(status.watcherCount, 3);
    EXPECT_STREQ(status.watchers[0], "relay=9.9.9.9:5");
    EXPECT_STREQ(status.watchers[1], "5.6.7.8:7001");
    EXPECT_STREQ(status.watchers[2], "seen=5.6.7.8");
    const i32 changes = status.watcherChanges;
    // Peer 3 plays, so he becomes the rival and the count of changes stays as it was.
    tell("klx.signal", signalFrom(3, {"1.1.1.1:1"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kPeerKnown);
    EXPECT_STREQ(status.peerName, "Bob");
    EXPECT_EQ(status.watcherChanges, changes);
    // The address has 63 characters and just fits. "seen=" and its host of 61 would make 66, so
    // that entry is left out.
    tell("klx.signal", signalFrom(2, {std::string(61, 'h') + ":1"}));
    EXPECT_EQ(status.watcherCount, 1) << "such a host doesn't fit behind a word";
    EXPECT_EQ(status.watcherChanges, changes + 1);
}

TEST_F(Rooms, EverybodyInALobbyIsAWatcher)
{
    meet(kMatchLobby, room(1, kBoth, "lobby"));
    tell("klx.signal", signalFrom(2, {"5.6.7.8:7001"}));
    EXPECT_EQ(status.state, DiscoveryStatus::kInRoom);
    // In a lobby a plain player is listed like a spectator, with his address and his "seen="
    // entry, and he doesn't become the rival.
    EXPECT_EQ(status.watcherCount, 2);
}

TEST_F(Rooms, ShowWhoWaitsInTheQueues)
{
    i32 duels[5], teams[3];
    // The first calls only send the questions. They fail, but they still fill the arrays with
    // zeros.
    EXPECT_FALSE(KlxDiscovery_Counts(kVersion, kContent, duels));
    EXPECT_FALSE(KlxDiscovery_TagCounts(kContent, teams));
    EXPECT_THAT(duels, testing::Each(0));
    // The two open questions are answered in the order in which they were asked: duels, then
    // teams.
    service.answer("counts", {{"S", 2}, {"D20", 1}});
    service.answer("counts", {{"F6", 3}, {"T5", -1}});
    EXPECT_TRUE(KlxDiscovery_Counts(kVersion, kContent, duels));
    EXPECT_TRUE(KlxDiscovery_TagCounts(kContent, teams));
    EXPECT_THAT(duels, ElementsAre(2, 0, 0, 0, 1));
    // A count below zero is shown as 0.
    EXPECT_THAT(teams, ElementsAre(3, 0, 0));
    EXPECT_TRUE(service.take("counts").is_null());
    wait(30);
    KlxDiscovery_Counts(kVersion, kContent, duels);
    // After 30 seconds the numbers are asked for again. If that fails, the old ones stay.
    service.answer("counts", {{"error", "RATE_LIMITED"}});
    EXPECT_TRUE(KlxDiscovery_Counts(kVersion, kContent, duels));
    EXPECT_EQ(duels[0], 2);
}

TEST_F(Rooms, HaveRocksUntilTheirBattleIsOver)
{
    json given = room(1, kAlone);
    // This search isn't ranked, so the seed for quick play is taken although the room has both.
    given["quick_rock_seed"] = 8'388'608;
    given["ranked_rock_seed"] = 5;
    enter(kMatchQuick, given);
    EXPECT_EQ(online::rankedRockSeed, 8'388'608u);
    given["quick_rock_seed"] = 8'388'609;
    // The first seed stays. News of the room with another one must not change the rocks in the
    // middle of a battle.
    tell("klx.room", given);
    EXPECT_EQ(online::rankedRockSeed, 8'388'608u);
    online::state.rocks.battleOver = true;
    given["quick_rock_seed"] = 1;
    tell("klx.room", given);
    EXPECT_EQ(online::rankedRockSeed, 8'388'608u);
}

TEST(Presence, IsToldNowAndThen)
{
    PlayedService service;
    // Nothing is known yet, which is -1, and someone who isn't active doesn't ask.
    EXPECT_EQ(Port_OnlinePresence(0), -1);
    EXPECT_TRUE(service.take("presence").is_null());
    EXPECT_EQ(Port_OnlinePresence(1), -1);
    // A number above 100'000 is cut to that.
    service.answer("presence", {{"online", 200'000}});
    EXPECT_EQ(Port_OnlinePresence(1), 100'000);
    EXPECT_TRUE(service.take("presence").is_null());
    wait(300);
    Port_OnlinePresence(1);
    // A negative number is ignored, so the last good one is still shown.
    service.answer("presence", {{"online", -5}});
    EXPECT_EQ(Port_OnlinePresence(0), 100'000);
    // Whoever stops being active says so once, and the next call sends nothing.
    EXPECT_EQ(service.take("presence"), json({{"active", false}}));
    Port_OnlinePresence(0);
    EXPECT_TRUE(service.take("presence").is_null());
}

TEST(ServiceJson, ReadsWhatIsThere)
{
    // Negative numbers and fractions read as 0, while 4294967297 is 2 to the power of 32 plus 1
    // and keeps its lower 32 bits, which are 1. The text "true" is no flag.
    const json value = online::parse(R"({"a":-5,"b":12.5,"c":4294967297,"d":"true","e":7,"f":true})");
    EXPECT_EQ(online::number(value, "a"), 0u);
    EXPECT_EQ(online::number(value, "b"), 0u);
    EXPECT_EQ(online::number(value, "c"), 1u);
    EXPECT_FALSE(online::jsonFlag(value, "d"));
    EXPECT_TRUE(online::jsonFlag(value, "f"));
    EXPECT_EQ(online::text(value, "e"), "");
    EXPECT_EQ(online::text(online::parse("[1"), "e"), "");
    // A byte that isn't UTF-8 is written as U+FFFD, where the JSON library would throw by default.
    EXPECT_EQ(online::compact({{"name", "\xFF"}}), "{\"name\":\"\xEF\xBF\xBD\"}");
}

// Each level takes room on the stack of whoever copies or writes it.
TEST(ServiceJson, IsNoDeeperThanItsReadersCanGo)
{
    const std::string deep = std::string(1'000'000, '[') + std::string(1'000'000, ']');
    EXPECT_LT(online::compact(online::parse(deep)).size(), 100u);
    // The text has an escaped quote before its brackets and ends with an escaped backslash.
    // Whoever misreads either takes the brackets for levels or misses the end of the text.
    const json value = online::parse(R"({"a":"\"[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[\\","b":[[[[[[[7]]]]]]]})");
    EXPECT_EQ(value.size(), 2u) << "brackets in a text are no levels";
}

TEST(ServiceJson, ALongMessageTakesNoLongerThanItsLength)
{
    // With so many objects, work that grows with the square of the length would take far more than
    // the five seconds allowed.
    constexpr std::size_t kObjects = 200'000;
    std::string list = "[{}";
    for (std::size_t i = 1; i < kObjects; i++)
        list += ",{}";
    const std::clock_t begun = std::clock(); // the time that this process has computed
    EXPECT_EQ(online::parse(list + "]").size(), kObjects);
    EXPECT_LT(std::clock() - begun, 5 * CLOCKS_PER_SEC);
}

} // namespace
