/*
 * Passes voice frames and signals between the guests of a room over web sockets. serve lasts as
 * long as one connection: it checks the key, lists the guest, greets everybody, hands each message
 * to take and finally removes the guest. Connections share the rooms, so their keys and guests are
 * touched only under lock_. Binary messages go to the seats they name, and signals to a single
 * guest.
 */
#include "tests/voice/voice_relay.h"

#include <algorithm>
#include <cstring>
#include <curl/curl.h>
#include <nlohmann/json.hpp>
#include <random>

using nlohmann::json;

namespace {

constexpr std::string_view kRooms = "/v3/voice/";

std::string unescaped(const std::string &text)
{
    // A length of 0 lets curl measure the text itself. The result is curl's memory, so it is
    // copied and given back with curl_free.
    char *const plain = curl_easy_unescape(nullptr, text.c_str(), 0, nullptr);
    const std::string copy = plain;
    curl_free(plain);
    return copy;
}

} // namespace

bool VoiceRelay::isFor(const WebClient &client)
{
    return client.request().path.starts_with(kRooms);
}

std::string VoiceRelay::keyOf(const std::string &room)
{
    constexpr std::size_t kLength = 64;

    const std::lock_guard guard(lock_);
    std::string &key = rooms_[room].key;
    // Adds digits only while the key is too short, so asking again returns the same key.
    for (std::random_device random; key.size() < kLength;)
        key += "0123456789abcdef"[random() % 16];
    return key;
}

void VoiceRelay::cut()
{
    const std::lock_guard guard(lock_);
    // Only ends the connections. The list stays as it is, because each serve removes its own guest
    // when its receiving stops.
    for (auto &[name, room] : rooms_) {
        for (const Guest &guest : room.guests)
            guest.client->end();
    }
}

void VoiceRelay::serve(WebClient &client)
{
    std::map<std::string, std::string> headers = client.request().headers;
    const std::string key = headers["authorization"];
    const i32 seat = std::atoi(headers["x-klx-seat"].c_str());
    Room *room;
    {
        const std::lock_guard guard(lock_);
        // The pointer is used after the lock is released. That works because a std::map doesn't
        // move its entries and no room is ever erased.
        room = &rooms_[client.request().path.substr(kRooms.size())];
        // The first guest decides the key: "Bearer abc" leaves "abc".
        if (room->key.empty())
            room->key = key.substr(key.find(' ') + 1);
        if (key != "Bearer " + room->key || !client.acceptSocket())
            return client.answer(403, "");
        std::erase_if(room->guests, [=](const Guest &guest) { return guest.seat == seat; }); // he has come again
        room->guests.push_back({&client, seat, unescaped(headers["x-klx-name"])});
        greetAll(*room);
    }
    // Waits without the lock, so that others can come and talk meanwhile. take locks for each
    // message.
    while (const std::optional<WebClient::Message> message = client.receive())
        take(*room, seat, *message);
    const std::lock_guard guard(lock_);
    // Looks for the connection and not the seat. If he has come again, his old entry is already
    // gone, and the new one must stay.
    if (std::erase_if(room->guests, [&](const Guest &guest) { return guest.client == &client; }))
        greetAll(*room);
}

// The caller must hold lock_. Everyone gets a new hello, with all others but not himself among the
// peers.
void VoiceRelay::greetAll(Room &room)
{
    for (const Guest &guest : room.guests) {
        json others = json::array();
        for (const Guest &other : room.guests) {
            if (&other != &guest)
                others.push_back(
                    {{"id", other.seat + 1}, {"seat", other.seat}, {"team", other.seat % 2}, {"name", other.name}});
        }
        guest.client->send(json{
            {"type", "hello"},
            {"self", guest.seat + 1},
            {"seat", guest.seat},
            {"host", guest.seat == 0},
            {"allowRoom", true},
            {"peers", others}}.dump());
    }
}

void VoiceRelay::take(Room &room, i32 seat, const WebClient::Message &message)
{
    const std::lock_guard guard(lock_);
    if (message.isBinary) {
        constexpr std::size_t kSeats = 12; // where a frame names them
        u16 seats = 0;
        // One bit a seat: 5 means seats 0 and 2. The sender is skipped even if his bit is set.
        std::memcpy(&seats, message.bytes.data() + kSeats, sizeof(seats));
        // With lost_ at 3, the third, sixth and ninth frames are dropped and not counted as
        // passed. At 0 frames_ stands still.
        if (lost_ && ++frames_ % lost_ == 0)
            return;
        passed_++;
        for (const Guest &guest : room.guests) {
            if (guest.seat != seat && seats & 1 << guest.seat)
                guest.client->send(message.bytes, true);
        }
        return;
    }
    const json control = json::parse(message.bytes);
    if (control["type"] != "signal")
        return;
    // Signals name an id, which is one more than the seat: 3 finds seat 2.
    const auto to = std::ranges::find(room.guests, control["to"].get<i32>() - 1, &Guest::seat);
    if (to != room.guests.end())
        to->client->send(json{{"type", "signal"}, {"from", seat + 1}, {"signal", control["signal"]}}.dump());
}
