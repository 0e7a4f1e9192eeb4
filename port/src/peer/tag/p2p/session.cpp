/*
 * Brings a player from his game's first command into a room and then keeps that room running. The
 * command becomes a request to the service; its reply, or in a queue a later klx.room event, goes
 * through describe to enter, which makes the Host or Guest. From then on the game's records go to
 * the room and new descriptions to its follow. A refusal or a silent service is left in the
 * mailbox as a failure, which ends the loop in TagPeers::run.
 */
#include "peer/tag/p2p/session.h"

#include "online/rooms/state.h"
#include "online/signalling/client.h"
#include "peer/tag/p2p/guest.h"
#include "peer/tag/p2p/host.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace p2p {

namespace {

constexpr char kWire[] = "klx-p2p-2";

template <std::size_t size>
std::string textOf(const char (&field)[size])
{
    // A text may fill its field without a closing zero, so the field's size bounds the search for
    // the end.
    return {field, strnlen(field, size)};
}

const char *rulesOf(const TagOpenRecord &wanted)
{
    // Only quick matches are told apart by their rules. Free-for-all goes before the team size,
    // and any size but 2 counts as 5v5.
    if (!wanted.isQuickMatch)
        return "tag-114";
    if (wanted.isFreeForAll)
        return "ffa6-114";
    return wanted.teamSize == 2 ? "2v2-114" : "5v5-114";
}

json requestOf(const TagOpenRecord &wanted)
{
    json request = {{"mode", "tag"},
                    {"wire", kWire},
                    {"content", online::contentName(wanted.fingerprint)},
                    {"rules", rulesOf(wanted)},
                    {"name", textOf(wanted.name)},
                    {"capacity", 2 * wanted.teamSize}};
    if (!wanted.isQuickMatch)
        request["listed"] = wanted.isListed == 1;
    return request;
}

json requestOf(const TagJoinRecord &wanted)
{
    return {{"code", textOf(wanted.code)},
            {"wire", kWire},
            {"content", online::contentName(wanted.fingerprint)},
            {"name", textOf(wanted.name)}};
}

const char *reasonOf(const std::string &code)
{
    // The mailbox keeps the bare pointer, so the reasons have to be literals that outlive the
    // call.
    static constexpr struct {
        std::string_view code;
        const char *reason;
    } kReasons[] = {
        {"BAD_CODE", "Use the six characters shown in the Zuv Urav lobby. Room codes do not contain I, O, 0 or 1."},
        {"ROOM_NOT_FOUND", "Room not found. Ask the host for a new online room code."},
        {"ROOM_ROUTE_EXPIRED", "Room not found. Ask the host for a new online room code."},
        {"INCOMPATIBLE_DATA", "Both players need the latest Zuv Urav test patch to join this room."},
        {"UPDATE_REQUIRED", "Both players need the latest Zuv Urav test patch to join this room."},
        {"ROOM_FULL", "This Zuv Urav room is full."},
        {"ROOM_BUSY", "This Zuv Urav room has already started. Ask the host to return to the lobby."},
        {"NICKNAME_REQUIRED", "Set your online nickname in Profile before joining a Zuv Urav room."},
        {"RATE_LIMITED", "Too many requests. Wait a moment, then try again."},
    };
    const auto known = std::ranges::find(kReasons, code, [](const auto &row) { return row.code; });
    return known != std::end(kReasons) ? known->reason
                                       : "Could not reach the Zuv Urav matchmaking service. Try again shortly.";
}

} // namespace

// The others hear of it by their links, too.
Session::~Session()
{
    // The generation is copied before the room goes, since the leave still needs it. A queue that
    // has brought no room is cancelled instead.
    const std::string generation = room_ ? room_->admission().generation : "";
    room_.reset();
    if (isQuick_ && generation.empty())
        ask("cancel", json::object());
    if (!generation.empty())
        ask("leave", {{"generation", generation}});
}

void Session::pass()
{
    // The service comes first, so a room that it grants now already gets the game's records of
    // this same pass.
    hearService();
    for (const TagCommandRecord &record : mailbox_.takeAll())
        hearGame(record);
    if (room_)
        room_->pass();
    else if (opening_)
        wait();
}

void Session::hearGame(const TagCommandRecord &record)
{
    // Until there is a room only the first open or join counts. takeAll has already emptied the
    // queue, so other records are dropped and not kept for the room.
    if (room_)
        room_->hearGame(record);
    else if (!opening_ && (record.number == kTagOpen || record.number == kTagJoin))
        open(record);
}

void Session::open(const TagCommandRecord &first)
{
    opening_ = first;
    ask("leave", json::object());
    if (first.number == kTagJoin) {
        request_ = requestOf(std::bit_cast<TagJoinRecord>(first));
    } else {
        const auto wanted = std::bit_cast<TagOpenRecord>(first);
        isQuick_ = wanted.isQuickMatch;
        request_ = requestOf(wanted);
    }
    enqueue();
}

void Session::enqueue()
{
    const char *const create = isQuick_ ? "queue" : "create";
    // The number is new each time, so a late reply to the request before it no longer matches
    // serial_.
    serial_ = newSerial();
    asked_.restart();
    if (!ask(opening_->number == kTagJoin ? "join" : create, request_, serial_))
        mailbox_.fail();
}

// Who waits in a queue has to say so once a minute.
void Session::wait()
{
    constexpr u64 kLongest = 60'000;

    if (!asked_.reached(kLongest))
        return;
    // After a waiting reply the request is made again about every 60 s until there is a room.
    // Without such a reply 60 s of silence are a failure.
    if (isWaiting_)
        enqueue();
    else
        mailbox_.fail();
}

void Session::hearService()
{
    // A burst of messages is spread over several passes, so that the room's own work isn't held
    // up.
    constexpr i32 kAtOnce = 64;

    for (i32 i = 0; i < kAtOnce; i++) {
        const std::optional<json> message = online::nextMessage(kSignalTagTeam);
        if (!message)
            return;
        const auto body = message->find("body");
        if (body != message->end() && body->is_object())
            hearEvent(online::text(*message, "event"), *message, *body);
    }
}

void Session::hearEvent(const std::string &event, const json &message, const json &body)
{
    if (event == "reply") {
        hearReply(online::number(message, "serial"), body);
    } else if (event == "klx.ready" && room_) { // it may have lost what it had to tell
        refreshSerial_ = newSerial();
        ask("get", json::object(), refreshSerial_);
    } else if (event == "klx.room" && (room_ || isQuick_)) {
        // For a room opened or joined by code the reply admits the player, so the event counts
        // only afterwards. In a queue the event may itself be the admission.
        describe(body);
    } else if (event == "klx.signal") {
        signals_.receive(body);
    }
}

void Session::hearReply(u32 serial, const json &body)
{
    // Signals and relay know their replies by their own numbers and take them first. Zero must not
    // match, since serial_ and refreshSerial_ hold it until they are used.
    if (signals_.takeReply(serial, body) || (room_ && room_->takeReply(serial, body)) || !serial ||
        (serial != serial_ && serial != refreshSerial_))
        return;
    const std::string error = online::text(body, "error");
    if (!error.empty()) {
        // An error in answer to a refresh leaves a running room alone.
        if (!room_)
            refuse(error);
    } else if (online::text(body, "state") == "waiting") {
        isWaiting_ = true;
    } else {
        describe(body);
    }
}

void Session::refuse(const std::string &code)
{
    std::fprintf(stderr, "tag P2P admission failed: %s\n", code.c_str());
    mailbox_.fail(reasonOf(code));
}

void Session::describe(const json &room)
{
    if (online::text(room, "room").empty() || online::text(room, "generation").empty())
        return;
    if (!room_)
        enter(room);
    // enter may have failed, and a description of another room or generation must not change the
    // members of this one.
    if (room_ && online::text(room, "room") == room_->admission().room &&
        online::text(room, "generation") == room_->admission().generation)
        room_->follow(room);
}

// Whoever has opened a room is its host; who hosts players that a queue has brought together is up to the service.
void Session::enter(const json &room)
{
    constexpr std::ptrdiff_t kDigits = 32;

    const Admission admission = {online::number(room, "self"), online::text(room, "room"),
                                 online::text(room, "generation"), online::text(room, "code")};
    if (!admission.self || online::number(room, "host") != kHost) {
        std::fputs("P2P admission identity is invalid\n", stderr);
        return mailbox_.fail();
    }
    // A generation of 36 characters with four dashes has these 32 digits; markOf in room.cpp reads
    // the first 16 and relies on them.
    if (std::ranges::count_if(admission.generation, [](char digit) { return digit != '-'; }) != kDigits)
        return mailbox_.fail();
    isWaiting_ = false;
    // isQuick_ is set by an open record alone, so opening_ holds one whenever a Host is made from
    // it.
    const bool isHost = isQuick_ ? admission.self == kHost : opening_->number == kTagOpen;
    if (isHost)
        room_ = std::make_unique<Host>(mailbox_, signals_, admission, *opening_);
    else
        room_ = std::make_unique<Guest>(mailbox_, signals_, admission);
}

} // namespace p2p
