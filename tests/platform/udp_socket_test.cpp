/*
 * Sends datagrams between two sockets on this machine and checks what receive() reports, who owns
 * a port and which address texts are accepted. Opening port 0 lets the system choose a free one,
 * which port() then tells, so tests don't collide with other programs.
 */
#include "platform/udp_socket.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Arrival = UdpSocket::Arrival;

Arrival receiveSoon(const UdpSocket &socket, Datagram *out)
{
    Arrival arrival;
    // Tries before it waits and gives up after 1000 waits, so a lost datagram ends as kNothing
    // instead of hanging the test.
    for (i32 i = 0; (arrival = socket.receive(out)) == Arrival::kNothing && i < 1000; i++)
        socket.wait(1'000'000);
    return arrival;
}

TEST(UdpSocket, TellsWhatToDropFromNothing)
{
    UdpSocket one, other;
    ASSERT_TRUE(one.open(0) && other.open(0));
    const NetAddress to = {0x7F000001, other.port()};
    Datagram datagram;
    EXPECT_EQ(other.receive(&datagram), Arrival::kNothing);

    // One byte more than fits, so the last case checks that a datagram too long is dropped rather
    // than cut to kRoom.
    const std::vector<u8> bytes(Datagram::kRoom + 1, 7);
    const struct {
        u32 length;
        Arrival arrival;
    } cases[] = {{0, Arrival::kDropped},
                 {1, Arrival::kTaken},
                 {Datagram::kRoom, Arrival::kTaken},
                 {Datagram::kRoom + 1, Arrival::kDropped}};
    for (const auto &c : cases) {
        EXPECT_TRUE(one.send(bytes.data(), c.length, to));
        EXPECT_EQ(receiveSoon(other, &datagram), c.arrival) << c.length;
        if (c.arrival == Arrival::kTaken) {
            EXPECT_EQ(datagram.length, c.length);
            EXPECT_EQ(datagram.from, NetAddress(0x7F000001, one.port()));
        }
    }
}

TEST(UdpSocket, SharesNoPort)
{
    UdpSocket one, other;
    ASSERT_TRUE(one.open(0));
    EXPECT_FALSE(other.open(one.port()));
    const u16 port = one.port();
    other = std::move(one);
    EXPECT_EQ(other.port(), port);
    other.close();
    // Succeeds only if close() freed the port and a socket that was moved from can be opened
    // again.
    EXPECT_TRUE(one.open(port));
}

TEST(NetAddress, IsReadWithItsPort)
{
    EXPECT_EQ(NetAddress_Parse("10.0.0.1:7000"), NetAddress(0x0A000001, 7000));
    EXPECT_EQ(NetAddress_Parse("10.0.0.1:7000")->text(), "10.0.0.1:7000");
    // 65536 is one more than 16 bits hold, and "somebody" shows that names aren't looked up.
    for (const char *text : {"", "10.0.0.1", "10.0.0.1:", "10.0.0.1:0", "10.0.0.1:65536", "10.0.0.1:7x", "10.0.0:7000",
                             "somebody:7000", ":7000"})
        EXPECT_EQ(NetAddress_Parse(text), std::nullopt) << text;
}

} // namespace
