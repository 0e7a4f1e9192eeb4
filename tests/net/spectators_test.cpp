/*
 * Checks what a host sends to those who watch, from the log of blanks up to whole programs. The
 * log is coded into packets and read back, and damaged streams and packets are fed to both sides.
 * The last test runs two players and a spectator over a bad line and compares their battles. The
 * log and the session are global, so the fixtures set them up before each test.
 */
#include "net/spectators.h"

#include "net/link/link.h"
#include "net/match/fingerprint.h"
#include "net/match/match.h"
#include "net/spectators/watching.h"
#include "tests/hostile/outside.h"
#include "tests/net/players.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <future>
#include <random>

namespace {

using namespace std::chrono_literals;

class MatchLog : public testing::Test {
protected:
    MatchLog() { MatchLog_Clear(); }

    // Pads that change now and then.
    static std::vector<MatchBlank> record(u32 count)
    {
        // The fixed seed makes the same match each time. Most blanks repeat the one before, which
        // is what lets many of them fit into one packet.
        std::mt19937 random(3);
        std::vector<MatchBlank> blanks(count, {{kNeutralPad, kNeutralPad}});
        for (u32 i = 1; i < count; i++) {
            blanks[i] = blanks[i - 1];
            if (random() % 5 == 0)
                blanks[i].pads[random() % 2].leftX = static_cast<u8>(random());
        }
        return blanks;
    }

    static bool isSame(const MatchBlank &a, const MatchBlank &b) { return !std::memcmp(&a, &b, sizeof a); }
};

TEST_F(MatchLog, ComesBackFromItsPackets)
{
    const std::vector<MatchBlank> match = record(3000);
    std::vector<std::vector<u8>> streams;
    std::vector<u32> counts;
    for (const MatchBlank &blank : match)
        MatchLog_Append(blank);
    for (u32 sent = 0; sent < match.size(); sent += counts.back()) {
        u8 stream[WatchDataPacket::kMostStream];
        const CodedBlanks coded = MatchLog_Encode(sent, stream);
        // The loop advances by this count, so a zero would keep it going for ever.
        ASSERT_GT(coded.count, 0u);
        streams.emplace_back(stream, stream + coded.length);
        counts.push_back(coded.count);
    }
    // 3000 blanks in fewer than 20 packets means more than 150 in each on average.
    EXPECT_LT(streams.size(), 20u);

    MatchLog_Clear();
    // The increment adds the count of the stream just read and only then moves to the next one.
    for (std::size_t i = 0, first = 0; i < streams.size(); first += counts[i++]) {
        MatchLog_Decode(static_cast<u32>(first), counts[i], streams[i]);
        MatchLog_Decode(static_cast<u32>(first), counts[i], streams[i]); // twice does no harm
    }
    ASSERT_EQ(MatchLog_Length(), match.size());
    for (u32 i = 0; i < match.size(); i++)
        ASSERT_TRUE(isSame(MatchLog_Get(i), match[i])) << i;
}

TEST_F(MatchLog, TakesOfADamagedStreamWhatComesBefore)
{
    // These 37 bytes make one blank, and each case puts something behind them. 0x81 brings the log
    // to 3 blanks and 0x80 to 2, while an unfinished blank adds nothing. 0xFF would go on for
    // longer but stops at the 100 that were announced.
    std::vector<u8> whole(37);
    whole[0] = 3;
    const struct {
        std::vector<u8> behind;
        u32 blanks;
    } cases[] = {{{0x81}, 3}, {{0x81, 0}, 3}, {{0x80, 4, 0x80}, 2}, {{1, 0, 0}, 1}, {{0xFF}, 100}};
    for (const auto &c : cases) {
        MatchLog_Clear();
        std::vector<u8> stream = whole;
        stream.insert(stream.end(), c.behind.begin(), c.behind.end());
        MatchLog_Decode(0, 100, stream);
        EXPECT_EQ(MatchLog_Length(), c.blanks);
    }
    // At the very start there is no earlier blank to build on, and none of these first bytes may
    // yield one.
    for (const u8 first : {0x80, 1, 2, 0}) {
        MatchLog_Clear();
        whole[0] = first;
        MatchLog_Decode(0, 100, whole);
        EXPECT_EQ(MatchLog_Length(), 0u);
    }
}

// Packets of a host and of those who watch him: random ones, and valid ones with a few wrong bytes.
class HostileWatching : public testing::Test {
protected:
    HostileWatching()
    {
        sSock.open(0);
        sSession = true;
        Spectators_Begin();
        for (i32 i = 0; i < 3000; i++)
            MatchLog_Append({{kNeutralPad, kNeutralPad}});
        WatchPacket hello = Packet_New<WatchPacket>();
        hello.one = 1;
        hello.version = kNetVersion;
        hello.fingerprintMark = FingerprintPacket::kMark;
        fprint_mine(&hello.fingerprint);
        // The order matters: WhoGreetsAgainGetsTheMatchFromItsStart takes the greeting as
        // known_[0] and the receipt as known_[1].
        know(hello);
        know(Packet_New<WatchTakenPacket>());
        WatchSetupPacket setup = Packet_New<WatchSetupPacket>();
        setup.one = 1;
        setup.version = kNetVersion;
        know(setup);
        WatchDataPacket data = Packet_New<WatchDataPacket>();
        const CodedBlanks coded = MatchLog_Encode(0, data.content);
        data.count = coded.count;
        data.streamLength = coded.length;
        data.noteCount = 1;
        know(data);
    }

    template <class Record>
    void know(const Record &record)
    {
        Datagram &datagram = known_.emplace_back();
        datagram.length = sizeof(record);
        std::memcpy(datagram.bytes, &record, sizeof(record));
    }

    // Hands a packet straight to the spectators' code without a socket, so the sender can be any
    // address.
    void attack(NetAddress from)
    {
        Datagram datagram = known_[random_() % known_.size()];
        datagram.from = from;
        // One packet in four is random behind its header, and its length may have nothing to do
        // with its type.
        if (random_() % 4 == 0) {
            std::generate(datagram.bytes + sizeof(PacketHeader), std::end(datagram.bytes), std::ref(random_));
            datagram.length = static_cast<u32>(sizeof(PacketHeader) + random_() % 2000);
        } else {
            for (i32 i = random_() % 3; i > 0; i--)
                datagram.bytes[sizeof(PacketHeader) + random_() % 80] = static_cast<u8>(random_());
            // Half of the others are shortened, but at least one byte stays behind the header.
            // This needs known packets that are longer than the header, as the remainder would
            // otherwise divide by zero.
            datagram.length -= random_() % 2 * (random_() % (datagram.length - sizeof(PacketHeader)));
        }
        // In one case of four the type is drawn anew and needn't fit the content.
        const u32 type = random_() % 4 ? Packet_Type(datagram) : kPacketWatch + random_() % 9;
        Spectators_Packet(datagram, type);
    }

    std::vector<Datagram> known_;
    std::mt19937 random_;
};

TEST_F(HostileWatching, HarmsNoHost)
{
    sMode = kHost;
    Spectators_Open();
    i32 most = 0;
    tryHostile(7'500, [&] {
        // Ten ports take turns, so the same sender comes back often enough to get through the
        // greeting.
        for (i32 i = 0; i < 4; i++)
            attack({0x7F000001, static_cast<u16>(60'000 + random_() % 10)});
        Clock_Forward(16 * kNsPerMs);
        Spectators_Service();
        most = std::max(most, Port_NetWatchers());
    });
    // The places must all have been filled at some time, or the test would have proved little, and
    // never exceeded. The log must not grow from what spectators send.
    EXPECT_EQ(most, static_cast<i32>(kMostSpectators));
    EXPECT_EQ(MatchLog_Length(), 3000u);
}

// A game that was started again behind the same port: its goodbye may have been lost.
TEST_F(HostileWatching, WhoGreetsAgainGetsTheMatchFromItsStart)
{
    sMode = kHost;
    Spectators_Open();
    UdpSocket spectator;
    ASSERT_TRUE(spectator.open(0));
    Datagram hello = known_[0], taken = known_[1];
    hello.from = taken.from = {0x7F000001, spectator.port()};
    // Gives the first blank of the next data packet that the spectator gets, or -1 if there is
    // none. Old packets are emptied out before the clock moves, so the result belongs to this
    // service alone.
    const auto firstSent = [&] {
        Datagram datagram;
        while (spectator.receive(&datagram) != UdpSocket::Arrival::kNothing) // what came before
            continue;
        Clock_Forward(16 * kNsPerMs);
        Spectators_Service();
        while (spectator.receive(&datagram) == UdpSocket::Arrival::kTaken)
            if (Packet_Type(datagram) == kPacketWatchData)
                return static_cast<i32>(Packet_Read<WatchDataPacket>(datagram).first);
        return -1;
    };
    // Tells the host that the spectator has everything before this blank.
    const auto take = [&](u32 blanks) {
        auto packet = Packet_New<WatchTakenPacket>();
        packet.blanks = blanks;
        std::memcpy(taken.bytes, &packet, sizeof(packet));
        Spectators_Packet(taken, kPacketWatchTaken);
    };
    Spectators_Packet(hello, kPacketWatch);
    EXPECT_EQ(firstSent(), -1) << "anybody can greet in his name";
    // A receipt from the same address shows that somebody is really there, and only then does the
    // match get sent.
    take(0);
    EXPECT_EQ(firstSent(), 0);
    take(2000);
    EXPECT_EQ(firstSent(), 2000);
    // The new greeting discards the 2000 blanks already acknowledged, so the sending begins at 0
    // again. He keeps his place and isn't counted twice.
    Spectators_Packet(hello, kPacketWatch);
    take(0);
    EXPECT_EQ(firstSent(), 0);
    EXPECT_EQ(Port_NetWatchers(), 1);
}

TEST_F(HostileWatching, HarmsNoSpectator)
{
    sMode = kSpectator;
    // The packets come from the host's own address, so they aren't dropped as a stranger's.
    sNet.peer = {0x7F000001, 60'000};
    tryHostile(30'000, [&] {
        if (random_() % 100 == 0) {
            sNet.isConnected = false;
            Spectators_Begin();
        }
        attack(sNet.peer);
        // A failed check leaves only this call of the lambda, and the remaining packets are still
        // tried.
        ASSERT_LE(sNet.delay, 30);
        ASSERT_LE(MatchLog_Length(), 1'000'000u);
    });
}

// He comes when the match is on, and must see the same battle.
TEST(Spectators, SeeWhatThePlayersSee)
{
    const TestFolder folder;
    BadNetwork network({.loss = 10, .doubled = 5, .fastest = 1ms, .slowest = 5ms});
    const TwoCopies copies = {.environment = {{"KLW_NET_SCRIPT", writeFight(folder / "script")},
                                              {"KLW_NET_SESSION", "1"},
                                              {"KLW_NET_ROLLBACK", "8"}},
                              .port = freePort(),
                              .until = "vb    4500 "};
    // The spectator runs beside the players on a thread of its own. The lambda refers to copies
    // and network, which is sound because the future waits for it before they are destroyed.
    auto watching = std::async(std::launch::async, [&] {
        return watch(copies, {{"KLW_NET_NAME", "Cid"}}, "check values compared", network);
    });
    const auto [host, joiner] = play(copies, network);
    const NetCopy spectator = watching.get();
    // The number of things compared is checked too, since an empty comparison would also find no
    // difference.
    EXPECT_GT(expectSameBattles(host, spectator), 300) << spectator.run.errors;
    EXPECT_TRUE(spectator.said(", 0 differed")) << spectator.run.errors;
    EXPECT_TRUE(joiner.said("1 watching this match, the first Cid")) << joiner.run.errors;
}

} // namespace
