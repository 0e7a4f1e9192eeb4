// A member's line straight to a coordinator.
#include "peer/tag/line_transport.h"

#include "tests/platform/line_server.h"
#include "tests/platform/threads.h"

#include <gtest/gtest.h>

namespace {

using Serve = LineServer::Serve;

NetAddress at(const LineServer &server)
{
    return {0x7F000001, server.port()};
}

std::optional<TagArrival> next(TagTransport &line)
{
    // Stays empty if the line fails first, so a caller can expect either a record or the end of
    // the line.
    std::optional<TagArrival> arrival;
    comesTrue([&] { return (arrival = line.receive()) || line.failure(); });
    return arrival;
}

TEST(LineTransport, CarriesRecordsHoweverTheirBytesCome)
{
    std::string records, heard;
    for (i32 number = 1; number <= 3; number++)
        records += Ttw_Bytes(Ttw_Request(number, 1));
    std::atomic<bool> isHalf = true;
    const Serve serve = [&](Line &line) {
        // The cut leaves the first record whole and a later one in pieces. The test must get
        // number 1 from these bytes and nothing more until the rest has come.
        constexpr std::size_t kHalf = 700;
        // A read may bring less than a record. The server answers only once it has a whole one, so
        // the test may look at heard after it has received number 1.
        while (heard.size() < sizeof(TagCommandRecord))
            heard += line.read();
        line.write(records.substr(0, kHalf));
        isHalf.wait(true);
        line.write(records.substr(kHalf));
    };
    LineServer server(serve, nullptr, 0);
    TagLine line(at(server));
    line.send(Ttw_Request(kTagKeepAlive, 1)); // before the connection is there
    EXPECT_EQ(next(line)->record.number, 1);
    EXPECT_EQ(Ttw_Receive(heard)->number, kTagKeepAlive);
    EXPECT_FALSE(line.receive());
    // The value must change before the notification. A waiter that woke and still saw true would
    // go back to sleep.
    isHalf = false;
    isHalf.notify_all();
    EXPECT_EQ(next(line)->record.number, 2);
    EXPECT_EQ(next(line)->record.number, 3);
    // The server's function has returned after its second write, which ends the connection.
    EXPECT_FALSE(next(line));
    EXPECT_STREQ(line.failure(), "ZUV URAV connection was lost.");
}

TEST(LineTransport, SaysWhyItFails)
{
    std::optional<LineServer> server(
        std::in_place, [](Line &) {}, nullptr, u16{0});
    const NetAddress place = at(*server);
    TagLine full(place);
    for (i32 i = 0; i < 32; i++) // which wait for the connection
        full.send({});
    EXPECT_FALSE(full.failure());
    full.send({});
    EXPECT_STREQ(full.failure(), "ZUV URAV send queue overflow.");

    // Nobody listens at the port any more, while place still holds its number.
    server.reset();
    TagLine refused(place);
    EXPECT_FALSE(next(refused));
    EXPECT_STREQ(refused.failure(), "ZUV URAV server is unavailable.");
}

} // namespace
