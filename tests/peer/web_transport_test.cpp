// A member's WebSocket to the coordinator of his room.
#include "peer/tag/web_transport.h"

#include "tests/peer/room_service.h"
#include "tests/platform/threads.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

std::optional<TagCommandRecord> next(TagTransport &transport)
{
    std::optional<TagArrival> arrival;
    comesTrue([&] { return (arrival = transport.receive()) || transport.failure(); });
    return arrival ? std::optional(arrival->record) : std::nullopt;
}

TEST(WebTransport, LeadsToTheRoomWithTheCode)
{
    RoomService service;
    TagWeb host(service.webAddress()), guest(service.webAddress());
    host.enter(nullptr);
    auto open = Ttw_New<TagOpenRecord>(kTagOpen, 0);
    open.teamSize = 2;
    open.serial = 5;
    host.send(std::bit_cast<TagCommandRecord>(open));
    const std::optional<TagNews> opened = Ttw_Decode(*next(host));
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->serial, 5u);
    EXPECT_EQ(opened->recipient, opened->room.host);
    EXPECT_EQ(next(host)->number, kTagTransport);

    guest.enter(opened->code);
    auto join = Ttw_New<TagJoinRecord>(kTagJoin, 0);
    std::strcpy(join.name, "Ben");
    guest.send(std::bit_cast<TagCommandRecord>(join));
    EXPECT_STREQ(Ttw_Decode(*next(guest))->room.seats[1].name, "Ben");
    EXPECT_STREQ(Ttw_Decode(*next(host))->room.seats[1].name, "Ben");

    auto chat = Ttw_New<TagChatRecord>(kTagChat, 1);
    std::ranges::fill(chat.text, 'x');
    host.send(std::bit_cast<TagCommandRecord>(chat));
    EXPECT_EQ(next(guest)->number, kTagTransport);
    const auto heard = std::bit_cast<TagChatRecord>(*next(guest));
    EXPECT_EQ(heard.member, opened->recipient);
    EXPECT_EQ(std::strlen(heard.text), 159u);
}

TEST(WebTransport, EndsWithWhoeverSendsNoRecords)
{
    const std::string record(sizeof(TagCommandRecord), 'r');
    const struct {
        const char *name;
        std::function<void(WebClient &)> serve;
        i32 records;
    } cases[] = {
        {"no WebSocket", [](WebClient &client) { client.answer(200, ""); }, 0},
        {"text", [&](WebClient &client) { client.acceptSocket() && client.send(record); }, 0},
        {"a byte too many", [&](WebClient &client) { client.acceptSocket() && client.send(record + "x", true); }, 0},
        {"two records and the end",
         [&](WebClient &client) {
             client.acceptSocket();
             client.send(record, true);
             client.send(record, true);
         },
         2},
    };
    for (const auto &bad : cases) {
        SCOPED_TRACE(bad.name);
        WebServer server(bad.serve);
        TagWeb transport(server.url());
        transport.enter("TEAMAB");
        for (i32 i = 0; i < bad.records; i++)
            EXPECT_TRUE(next(transport));
        EXPECT_FALSE(next(transport));
        EXPECT_STREQ(transport.failure(), "ZUV URAV connection was lost.");
        EXPECT_EQ(server.requests().at(0).path, "/v2/room/TEAMAB");
    }
}

TEST(WebTransport, CanEndWhileItWaits)
{
    WebServer server([](WebClient &client) {
        client.acceptSocket();
        client.receive();
    });
    const auto transport = std::make_unique<TagWeb>(server.url());
    transport->enter("TEAMAB");
    transport->wait();
    transport->enter("TEAMAB");
    EXPECT_STREQ(transport->failure(), "Cannot open secure ZUV URAV room.");
}

} // namespace
