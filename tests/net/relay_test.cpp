/*
 * Tests the relay client against a RelayServer in the same process, over real sockets on
 * 127.0.0.1. The game socket holds the allocation, and other is the peer who writes to the relayed
 * address. Relay_Tick() sends what is due and hear() passes the server's answers to
 * Relay_Unwrap(), so tests about renewal alternate the two. They move the clock forward instead of
 * waiting for minutes.
 */
#include "net/relay.h"

#include "core/timing.h"
#include "net/matchmaking.h"
#include "net/relay/allocation.h"
#include "tests/net/relay_server.h"
#include "tests/platform/threads.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

namespace {

using namespace std::chrono_literals;

class RelayClient : public testing::Test {
protected:
    RelayClient()
    {
        game.open(0);
        other.open(0);
    }
    // The relay's state belongs to no object of the fixture, so it is closed here for the next
    // test, while server and socket still exist.
    ~RelayClient() override { Relay_Close(&game); }

    bool allocate(const RelayAccess &access)
    {
        const std::shared_ptr<Relay> room = Relay_PrepareRoom(SocketLoan(game), access);
        if (!room)
            return false;
        // Reached only on success, so a failed attempt leaves the earlier address in place.
        relayed = Relay_Address(*room);
        Relay_FinishRoom(room);
        return true;
    }
    bool allocate() { return allocate({server.place(), "u", "p"}); }

    // What the game hears next, and from whom; "" for nothing.
    std::string hear(NetAddress *from = nullptr, std::chrono::milliseconds limit = 1s)
    {
        Datagram datagram;
        // Whatever isn't relayed data, such as the server's answers, is unwrapped and passed over,
        // so the client gets to handle it. Silence takes the whole limit, hence the short ones
        // where nothing is expected.
        for (const auto end = std::chrono::steady_clock::now() + limit; std::chrono::steady_clock::now() < end;) {
            if (game.receive(&datagram) != UdpSocket::Arrival::kTaken ||
                Relay_Unwrap(&datagram) != RelayVerdict::kRelayed)
                continue;
            if (from)
                *from = datagram.from;
            return {reinterpret_cast<char *>(datagram.bytes), datagram.length};
        }
        return "";
    }

    std::string otherHears()
    {
        Datagram datagram;
        for (i32 i = 0; i < 1000; i++, other.wait(1'000'000)) {
            // A packet straight from the game's socket doesn't count, only one that went through
            // the server.
            if (other.receive(&datagram) == UdpSocket::Arrival::kTaken && datagram.from == relayed)
                return {reinterpret_cast<char *>(datagram.bytes), datagram.length};
        }
        return "";
    }

    RelayServer server;
    UdpSocket game, other;
    NetAddress relayed;
};

TEST_F(RelayClient, CarriesPacketsBothWays)
{
    ASSERT_TRUE(allocate());
    EXPECT_TRUE(Relay_Active());
    const NetAddress peer = {0x7F000001, other.port()};
    other.send("early", 5, relayed);
    EXPECT_EQ(hear(nullptr, 50ms), "") << "nobody has permitted him";

    Relay_RoomPeer(game, peer);
    EXPECT_TRUE(Relay_IsPeer(peer));
    EXPECT_TRUE(Relay_Send(game, "hello", 5, peer));
    EXPECT_EQ(otherHears(), "hello");
    // He has no channel yet, so it went as a Send indication.
    EXPECT_EQ(server.indications, 1);

    Relay_Tick(game); // gives him a channel, whose packets are shorter
    other.send("answer", 6, relayed);
    NetAddress from;
    EXPECT_EQ(hear(&from), "answer");
    // The datagram itself came from the server; Relay_Unwrap() puts the peer in its place.
    EXPECT_EQ(from, peer);
    EXPECT_TRUE(Relay_Send(game, "short", 5, peer));
    EXPECT_EQ(otherHears(), "short");
    EXPECT_EQ(server.channelPackets, 1);

    // One byte more than the limit, so that both sizes can be sent from it.
    const std::string longest(1401, 'l');
    EXPECT_TRUE(Relay_Send(game, longest.data(), 1400, peer));
    EXPECT_EQ(otherHears().size(), 1400u);
    EXPECT_FALSE(Relay_Send(game, longest.data(), 1401, peer));

    Relay_SawDirect(peer);
    EXPECT_FALSE(Relay_IsPeer(peer));
    Relay_Close(&game);
    EXPECT_FALSE(Relay_Active());
    // The server learns of it a little later, so this waits.
    EXPECT_TRUE(comesTrue([this] { return !server.clients(); }));
}

TEST_F(RelayClient, RenewsWhatItHasBeforeThatRunsOut)
{
    const auto pass = [this](i32 minutes) {
        while (minutes--) {
            Clock_Forward(60'000 * kNsPerMs);
            Relay_Tick(game);
            hear(nullptr, 50ms); // answers
        }
    };
    ASSERT_TRUE(allocate());
    const NetAddress peer = {0x7F000001, other.port()};
    Relay_Permit(game, peer);
    // Longer than the 5 minutes of a permission, but short of the allocation's 10.
    pass(9);
    other.send("there?", 6, relayed);
    EXPECT_EQ(hear(), "there?"); // from now on he has a channel
    // This makes 21 minutes, for which an allocation of 10 has to be renewed at least twice, and
    // the channel once.
    pass(12);
    EXPECT_TRUE(Relay_Send(game, "yes", 3, peer));
    EXPECT_EQ(otherHears(), "yes");
    EXPECT_EQ(server.channelPackets, 1);
}

TEST_F(RelayClient, StaysThereWhenTheServerWantsANewLogin)
{
    ASSERT_TRUE(allocate());
    const NetAddress peer = {0x7F000001, other.port()};
    Relay_RoomPeer(game, peer);
    server.changeNonce();
    Clock_Forward(250'000 * kNsPerMs); // time to say everything again
    Relay_Tick(game);
    EXPECT_EQ(hear(nullptr, 50ms), ""); // the refusals
    // Counted after the refusals, so that the repeated requests are what raises it.
    const i32 before = server.requests;
    Relay_Tick(game);
    other.send("there?", 6, relayed);
    EXPECT_EQ(hear(), "there?");
    EXPECT_GT(server.requests, before);
}

TEST_F(RelayClient, AServerThatRefusesForEverIsNotFlooded)
{
    ASSERT_TRUE(allocate());
    const i32 before = server.requests;
    Relay_RoomPeer(game, {0x7F000001, other.port()});
    // This request has to arrive before the server begins to refuse.
    ASSERT_TRUE(comesTrue([&] { return server.requests > before; }));
    server.refusesAll = true;
    Clock_Forward(250'000 * kNsPerMs);
    const Stopwatch took;
    for (i32 i = 0; i < 20; i++) {
        Relay_Tick(game);
        hear(nullptr, 5ms);
    }
    // Three requests in each of 20 ticks would make 60, while half a second allows 7 + 2 = 9.
    const u64 most = 7 + took.ms() / 250; // that one, all three requests and all once more, then four a second
    EXPECT_LE(static_cast<u64>(server.requests - before), most);
}

TEST_F(RelayClient, TheAddressInUseOutlivesFailures)
{
    ASSERT_TRUE(allocate());
    const NetAddress first = relayed;
    EXPECT_FALSE(allocate({server.place(), "u", "wrong password"}));
    server.refusesAll = true;
    EXPECT_FALSE(allocate());
    EXPECT_FALSE(allocate({"127.0.0.1", "u", "p"}));
    EXPECT_TRUE(Relay_Active());
    server.refusesAll = false;
    // The server answers a second allocation from the same socket with 437 while the first one
    // stands, so success means that the old one was given back on the way.
    EXPECT_TRUE(allocate()) << "the server gives the socket a new address in place of the old one";
    EXPECT_NE(relayed, first);
}

TEST_F(RelayClient, ASearchThatEndsLeavesTheSocketAtOnce)
{
    server.isSilent = true;
    const Stopwatch took;
    std::thread ending([] {
        std::this_thread::sleep_for(50ms);
        SocketLoan::end();
    });
    // Not an ASSERT, which would return before join() and destroy a running thread.
    EXPECT_EQ(Relay_Allocate(SocketLoan(game), {server.place(), "u", "p"}), nullptr);
    EXPECT_LT(took.ms(), 500u);
    ending.join();
}

TEST_F(RelayClient, WhatCameForTheGameMeanwhileIsKept)
{
    // Sent first, so it lies in the socket ahead of the server's answers and the allocation has to
    // read past it.
    other.send("for the game", 12, {0x7F000001, game.port()});
    ASSERT_TRUE(allocate());
    Datagram datagram;
    ASSERT_TRUE(Match_TakeDatagram(&datagram));
    EXPECT_EQ(std::string_view(reinterpret_cast<char *>(datagram.bytes), datagram.length), "for the game");
    EXPECT_EQ(datagram.from.port, other.port());
    EXPECT_FALSE(Match_TakeDatagram(&datagram));
}

Datagram packet(const StunMessage &message, NetAddress from)
{
    Datagram datagram = {from, static_cast<u32>(message.bytes().size()), {}};
    std::ranges::copy(message.bytes(), datagram.bytes);
    return datagram;
}

TEST_F(RelayClient, WhoeverWasQuietLongestMakesRoomForOthers)
{
    ASSERT_TRUE(allocate());
    const NetAddress serverAddress = *NetAddress_Parse(server.place());
    constexpr u16 kPeers = 64;
    for (u16 port = 1; port <= kPeers + 1; port++) {
        // Gives each peer a time of his own, or it would be open who was quiet longest.
        Clock_Forward(kNsPerMs);
        Datagram datagram =
            packet(StunMessage(StunType::kData).add(StunField::kPeer, NetAddress{1, port}).add(StunField::kData, "x"),
                   serverAddress);
        EXPECT_EQ(Relay_Unwrap(&datagram), RelayVerdict::kRelayed);
        EXPECT_EQ(datagram.from, (NetAddress{1, port}));
    }
    // 65 peers came for 64 places: port 1 was heard first and had to go, while 2 to 65 stay.
    EXPECT_FALSE(Relay_IsPeer({1, 1}));
    for (u16 port = 2; port <= kPeers + 1; port++)
        EXPECT_TRUE(Relay_IsPeer({1, port}));
}

TEST_F(RelayClient, RubbishFromTheServerIsDropped)
{
    ASSERT_TRUE(allocate());
    Relay_RoomPeer(game, {1, 7000}); // channel 0x4000
    const NetAddress from = *NetAddress_Parse(server.place());
    // A fixed seed, so a failure comes again in the next run.
    std::mt19937 random(1);
    // A Data indication, answers about channels, allocations and permissions, and packets of a
    // channel in use and of one that isn't.
    const u16 types[] = {0x0017, 0x0109, 0x0113, 0x0118, 0x4000, 0x4001};
    for (i32 i = 0; i < 200'000; i++) {
        const StunMessage message = StunMessage(StunType::kData)
                                        .add(StunField::kPeer, NetAddress{1, 7000})
                                        .add(StunField::kData, std::string(random() % 40, 'x'));
        Datagram datagram = packet(message, from);
        const u16 type = types[random() % std::size(types)];
        datagram.bytes[0] = type >> 8;
        datagram.bytes[1] = static_cast<u8>(type);
        // Up to three bytes are changed, from the third on, so the chosen type stays.
        for (u32 change = random() % 4; change; change--)
            datagram.bytes[2 + random() % (datagram.length - 2)] = static_cast<u8>(random());
        // About half are cut, to any length from 0 to the full one.
        datagram.length = random() % 2 ? datagram.length : random() % (datagram.length + 1);
        if (!datagram.length)
            continue;
        const u32 length = datagram.length;
        // Whatever counts as relayed must have lost its header, which is at least 4 bytes, and so
        // be shorter than before.
        EXPECT_TRUE(Relay_Unwrap(&datagram) != RelayVerdict::kRelayed || datagram.length < length);
    }
}

} // namespace
