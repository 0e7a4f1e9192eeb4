// The connection front, with the test as the other player.
#include "core/game_thread.h"
#include "core/start/exit.h"
#include "net/front/attempt.h"
#include "net/front/view.h"
#include "net/link/link.h"
#include "net/lobby/requests.h"
#include "net/net_io.h"
#include "net/relay.h"
#include "net/spectators/packets.h"
#include "tests/hostile/outside.h"
#include "tests/net/match_service.h"
#include "tests/net/relay_server.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>

#include <functional>
#include <set>

namespace {

constexpr u32 kHere = 0x7F000001;

// Plays the other side with a socket of its own, peer_, whose packets go to the front's socket
// sSock. The front reads them when it is polled, so a test sends first, then polls, and then looks
// at the state.
class Front : public testing::Test {
protected:
    Front() { peer_.open(0); }
    // The attempt is global and would otherwise go on into the next test.
    ~Front() override { Port_LobbyCancel(); }

    i32 join() const { return Port_LobbyStart(0, "127.0.0.1", peer_.port()); }

    // Time goes on, too.
    static i32 poll(u64 milliseconds = 250)
    {
        Clock_Forward(milliseconds * kNsPerMs);
        return Port_LobbyPoll();
    }

    // A length below the record's size sends a packet that is cut off. The port is read from sSock
    // at each call, since a new start may have opened another one.
    template <class Record>
    static void send(const UdpSocket &from, const Record &record, u32 length = sizeof(Record))
    {
        from.send(&record, length, {kHere, sSock.port()});
    }

    // Empties the socket: packets of other types are taken and dropped as well, so a second count
    // sees only what came after the first.
    i32 count(u32 type, const UdpSocket &at) const
    {
        i32 found = 0;
        Datagram datagram;
        while (at.receive(&datagram) == UdpSocket::Arrival::kTaken)
            found += Packet_Type(datagram) == type;
        return found;
    }

    static ShortHelloPacket hello(u32 version = kNetVersion)
    {
        auto packet = Packet_New<ShortHelloPacket>();
        packet.version = version;
        packet.mark = ShortHelloPacket::kMark;
        return packet;
    }

    static ShortAnswerPacket answer(u32 version = kNetVersion)
    {
        auto packet = Packet_New<ShortAnswerPacket>();
        packet.version = version;
        return packet;
    }

    static FingerprintPacket otherData()
    {
        auto packet = Packet_New<FingerprintPacket>();
        packet.mark = FingerprintPacket::kMark;
        packet.fingerprint = 1;
        return packet;
    }

    UdpSocket peer_;
};

TEST_F(Front, AHostWaitsForTheRightVersion)
{
    ASSERT_EQ(Port_LobbyStart(1, "", 0), kSearchConnecting);
    EXPECT_EQ(poll(100'000), kSearchConnecting) << "as long as he likes";
    // A wrong version doesn't end the host's wait. It is only noted for Port_LobbyOther, and the
    // right one still connects afterwards.
    send(peer_, hello(kNetVersion + 1));
    EXPECT_EQ(poll(), kSearchConnecting);
    EXPECT_TRUE(Port_LobbyOther());
    send(peer_, hello());
    EXPECT_EQ(poll(), kSearchConnected);
    EXPECT_EQ(count(kPacketAnswer, peer_), 3);
}

TEST_F(Front, AJoinerTakesOnlyTheHostsAnswer)
{
    UdpSocket stranger;
    stranger.open(0);
    ASSERT_EQ(join(), kSearchConnecting);
    EXPECT_EQ(poll(100'000), kSearchConnecting);
    // One long step of the clock brings one greeting, not one for each interval that has passed.
    EXPECT_EQ(count(kPacketHello, peer_), 1);
    // A bare header with a lobby's packet type. From a stranger it changes nothing, but from the
    // host's address it means that he is in a lobby.
    const PacketHeader lobby = {kPacketMagic, kPacketFirstOfLobby + 10};
    send(stranger, lobby);
    EXPECT_EQ(poll(), kSearchConnecting);
    send(peer_, answer());
    EXPECT_EQ(poll(), kSearchConnected);

    join();
    // Cut to 11 bytes, the answer counts as one of another version instead of being ignored.
    send(peer_, answer(), 11);
    EXPECT_EQ(poll(), kSearchOtherVersion);
    join();
    send(peer_, answer(1));
    EXPECT_EQ(poll(), kSearchOtherVersion);
    join();
    send(peer_, lobby);
    EXPECT_EQ(poll(), kSearchInLobby);
    EXPECT_TRUE(sSock.isOpen()) << "for the lobby";
}

TEST_F(Front, BothSidesHearOfOtherData)
{
    ASSERT_EQ(Port_LobbyStart(1, "", 0), kSearchConnecting);
    send(peer_, otherData());
    EXPECT_EQ(poll(), kSearchRefused);
    EXPECT_THAT(Port_LobbyError(), testing::StartsWith("Your game data and the other player's are not the same"));
    // The refusing side sends its own fingerprint back, by which the other one learns the reason
    // too.
    EXPECT_EQ(count(kPacketFingerprint, peer_), 1);
    EXPECT_EQ(poll(), kSearchRefused);
    join();
    EXPECT_STREQ(Port_LobbyError(), "");
    send(peer_, otherData());
    EXPECT_EQ(poll(), kSearchRefused);
}

TEST_F(Front, SurvivesWhoeverAnswers)
{
    const auto bytesOf = [](const auto &packet) {
        return std::string(reinterpret_cast<const char *>(&packet), sizeof(packet));
    };
    const std::string packets[] = {
        bytesOf(hello()),
        bytesOf(answer()),
        bytesOf(otherData()),
        bytesOf(Packet_New<PunchPacket>()),
        bytesOf(Packet_New<WatchPacket>()),
        bytesOf(Packet_New<WatchWaitPacket>()),
        bytesOf(Packet_New<WatchRefusalPacket>()),
        bytesOf(Packet_New<WatchSeatPacket>()),
        bytesOf(PacketHeader{kPacketMagic, kPacketFirstOfLobby + 10}),
    };
    const std::function<i32()> starts[] = {
        [] { return Port_LobbyStart(1, "", 0); },
        [this] { return join(); },
        [this] { return Port_LobbySpectate("127.0.0.1", peer_.port()); },
    };
    Outside outside;
    std::set<i32> seen;
    // An attempt that has ended is replaced by a random new one, so the changed packets meet
    // hosts, joiners and watchers in many states.
    tryHostile(1'000, [&] {
        if (Port_LobbyPoll() != kSearchConnecting) {
            ASSERT_EQ(outside.any(starts)(), kSearchConnecting);
        }
        std::string packet = outside.change(outside.any(packets));
        // The magic is put back after the change, since packets without it would hardly get past
        // the first check. A packet that has become shorter than four bytes grows to four here.
        packet.replace(0, sizeof(u32), bytesOf(kPacketMagic));
        peer_.send(packet.data(), static_cast<u32>(packet.size()), {kHere, sSock.port()});
        seen.insert(poll(10));
    });
    // Shows that some packets still got through to a result. Without this the test would also pass
    // if the front ignored them all.
    EXPECT_THAT(seen, testing::IsSupersetOf({kSearchConnected, kSearchRefused, kSearchInLobby}));
}

TEST_F(Front, WhatCantBeReachedFailsAtOnce)
{
    EXPECT_EQ(Port_LobbyStart(1, "", peer_.port()), kSearchNotStarted) << "in use";
    // Ports end at 65535.
    EXPECT_EQ(Port_LobbyStart(0, "127.0.0.1", 70000), kSearchNotStarted);
    EXPECT_EQ(Port_LobbyStartQuick(5), kSearchNotStarted);
    // Looking up a name takes time, so the start succeeds and a later poll reports the failure.
    // Names under .invalid never resolve, and poll(0) adds no time.
    EXPECT_EQ(Port_LobbyStart(0, "nobody.invalid", 7000), kSearchConnecting);
    EXPECT_TRUE(comesTrue([] { return poll(0) == kSearchNotStarted; }));
}

// Searches go through a match service and STUN servers that run in the test itself. The
// environment is set before a test starts its first search.
class FrontByService : public Front {
protected:
    FrontByService()
    {
        for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
            setenv(server, stun_.place().c_str(), 1);
        setenv("KLW_MATCH_URL", service_.url().c_str(), 1);
    }
    ~FrontByService() override
    {
        Port_LobbyCancel();
        Match_Cancel(); // as a lobby would
        // The thread must have ended before the members are destroyed, since service_ is what it
        // talks to.
        EXPECT_TRUE(comesTrue([] { return !isThreadAlive("klw-match"); }));
    }

    // A room, whose host's addresses are these.
    void openRoom(const std::string &addresses, const std::string &more = "")
    {
        // The first bracket and brace close the addresses and the peer, so more lands beside the
        // peer and must bring its own comma, as ,"lobby":true does.
        service_.answerWith("join", R"({"key":"k","region":"EU","peer":{"name":"Bob","addrs":[)" + addresses + "]}" +
                                        more + "}");
    }
    static std::string quoted(const UdpSocket &socket, const std::string &kind = "")
    {
        return "\"" + kind + "127.0.0.1:" + std::to_string(socket.port()) + "\"";
    }
    static bool reaches(i32 state)
    {
        return comesTrue([state] { return Port_LobbyPoll() == state; });
    }

    StunServer stun_;
    MatchService service_;
};

TEST_F(FrontByService, TheRelayIsGreetedAfterThreeSeconds)
{
    UdpSocket relay;
    relay.open(0);
    // Two of the four entries have no port and must not disturb the others.
    openRoom(quoted(peer_) + ",\"seen=127.0.0.1\",\"1.2.3.4\"," + quoted(relay, "relay="));
    ASSERT_EQ(Port_LobbyStartCode(0, "ABC234"), kSearchSearching);
    ASSERT_TRUE(reaches(kSearchConnecting));
    EXPECT_STREQ(Port_LobbyRivalRegion(), "Europe");
    poll(2'000);
    EXPECT_EQ(count(kPacketHello, peer_), 1);
    EXPECT_EQ(count(kPacketHello, relay), 0);
    poll(1'000);
    EXPECT_EQ(count(kPacketHello, relay), 1);
    EXPECT_EQ(poll(20'000), kSearchConnecting);
    // After 2 + 1 + 20 = 23 seconds the front still tries, and after 24.1 it has given up.
    EXPECT_EQ(poll(1'100), kSearchUnreachable);
}

TEST_F(FrontByService, AWatcherWhoMustWaitGoesOnAskingThroughTheRelay)
{
    UdpSocket relay;
    relay.open(0);
    service_.answerWith("watch", R"({"peer":{"name":"Bob","addrs":[)" + quoted(relay, "relay=") + "]}}");
    Port_LobbySpectateCode("ABC234");
    ASSERT_TRUE(reaches(kSearchConnecting));
    poll(3'000);
    send(relay, Packet_New<WatchWaitPacket>());
    poll();
    EXPECT_TRUE(Port_LobbySpectateWaiting());
    // Throws away the earlier requests, so that the next count shows what a single further poll
    // sends.
    count(kPacketWatch, relay);
    poll();
    EXPECT_EQ(count(kPacketWatch, relay), 1);
    // Somebody who was told to wait isn't given up, though 100 seconds are far more than an
    // unanswered joiner gets.
    EXPECT_EQ(poll(100'000), kSearchConnecting);
}

TEST_F(FrontByService, TheHostsPunchIsGreetedWhereverItComesFrom)
{
    UdpSocket other;
    other.open(0);
    openRoom(quoted(peer_));
    Port_LobbyStartCode(0, "ABC234");
    ASSERT_TRUE(reaches(kSearchConnecting));
    // The service never named this port. The punch alone makes the front greet it, and the answer
    // is then accepted from there and remembered in sAttempt.met.
    send(other, Packet_New<PunchPacket>());
    poll();
    EXPECT_EQ(count(kPacketHello, other), 1);
    send(other, answer());
    EXPECT_EQ(poll(), kSearchConnected);
    EXPECT_EQ(sAttempt.met, (NetAddress{kHere, other.port()}));
}

TEST_F(FrontByService, SearchesEndWithTheirReason)
{
    service_.answerWith("join", R"({"error":"no room"})");
    Port_LobbyStartCode(0, "ABC234");
    ASSERT_TRUE(reaches(kSearchRefused));
    EXPECT_STREQ(Port_LobbyError(), "No room with that code (codes last ten minutes).");
    // The only address has no port, so there is nobody to greet, and the search ends without any
    // time having to pass.
    openRoom("\"1.2.3.4\"");
    Port_LobbyStartCode(0, "ABC234");
    EXPECT_TRUE(reaches(kSearchUnreachable));
    openRoom(quoted(peer_), ",\"lobby\":true");
    Port_LobbyStartCode(0, "ABC234");
    EXPECT_TRUE(reaches(kSearchInLobby));
}

TEST_F(FrontByService, ASearchDuringTrainingGoesOnAndEndsByItself)
{
    openRoom(quoted(peer_));
    Port_LobbyStartCode(0, "ABC234");
    Port_LobbyBackground(1);
    // In the background Port_LobbyAuto does the polling. The comma makes it run before the state
    // is looked at.
    ASSERT_TRUE(comesTrue([] { return (Port_LobbyAuto(), Front_Shown().search) == kSearchConnecting; }));
    EXPECT_TRUE(Port_LobbyInBackground());
    send(peer_, otherData());
    Port_LobbyAuto();
    EXPECT_FALSE(Port_LobbyInBackground());
    EXPECT_THAT(Front_Shown().error, testing::StartsWith("Your game data"));
}

TEST_F(FrontByService, ALobbyThatOpensEndsTheSearch)
{
    Port_LobbyStartQuick(0);
    // Waits for the code, for only then is there a room whose removal can be seen below.
    ASSERT_TRUE(comesTrue([] { return Port_LobbyPoll() && *Port_LobbyCode(); }));
    EXPECT_GT(NetIo_Open(0), 0);
    EXPECT_EQ(Port_LobbyPoll(), kSearchIdle);
    EXPECT_TRUE(comesTrue([this] { return service_.rooms() == 0; }));
    NetIo_Close();
}

TEST(FrontPunches, AreForCandidatesAtAnotherPort)
{
    // The flag marks a relay. A punch counts if its address belongs to a candidate that is no
    // relay, and if its port is neither 0 nor the one already known.
    const HostCandidate candidates[] = {{{kHere, 7000}, false}, {{0x01020304, 7000}, true}};
    EXPECT_FALSE(NetIo_HostPunch({kHere, 7000}, candidates)) << "greeted anyhow";
    EXPECT_TRUE(NetIo_HostPunch({kHere, 7001}, candidates));
    EXPECT_FALSE(NetIo_HostPunch({0x01020304, 7001}, candidates)) << "a relay has only one";
    EXPECT_FALSE(NetIo_HostPunch({0x05060708, 7000}, candidates));
    EXPECT_FALSE(NetIo_HostPunch({kHere, 0}, candidates));
}

TEST(FrontName, HasNineteenLettersAndSurvivesItsSettings)
{
    const TestFolder folder;
    std::filesystem::current_path(folder.path());
    folder.write("online_name.txt", "Quillan\r\nis not read");
    EXPECT_STREQ(Port_NetNameGet(), "Quillan");
    // The name has 25 characters, and the first 19 end within the last word, after "le". The file
    // gets the shortened name too.
    EXPECT_TRUE(Port_NetNameSave("Somebody with 25 letters."));
    EXPECT_STREQ(Port_NetNameGet(), "Somebody with 25 le");
    EXPECT_EQ(folder.read("online_name.txt"), "Somebody with 25 le");
    Port_NetNameSet("");
    EXPECT_STREQ(Port_NetNameGet(), "Player");
    // The working folder belongs to the whole process, so later tests must not be left in this
    // one's.
    std::filesystem::current_path("/");
}

// The overlay draws on another thread.
TEST_F(Front, OtherThreadsLeaveWishesAndSeeCopies)
{
    // The thread has ended before the next line, so the idle state there proves that the start was
    // only left for GameThread_Work and not carried out.
    std::thread([] { GameThread_Do([] { Port_LobbyStart(0, "127.0.0.1", 1); }); }).join();
    EXPECT_EQ(Port_LobbyPoll(), kSearchIdle);
    GameThread_Work();
    Port_LobbyAuto();
    EXPECT_EQ(Front_Shown().search, kSearchConnecting);
}

TEST(GameEnd, AHungGameEndsNevertheless)
{
    // Runs in a process of its own. The loop never returns, as in a hung game, so only something
    // outside it can end the process with the code asked for.
    EXPECT_EXIT(
        {
            Port_AskExit(3);
            for (;;) {
                // A second of game time passes in every 10 real milliseconds, which keeps the test
                // short, and the sleep lets other threads run.
                Clock_Forward(1'000 * kNsPerMs);
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            }
        },
        testing::ExitedWithCode(3), "");
}

} // namespace
