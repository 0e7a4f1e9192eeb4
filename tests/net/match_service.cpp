/*
 * Plays the matchmaking service for the tests, with rooms kept in memory. serve() notes each
 * question under its operation, then sends either the text fixed by answerWith() or what answer()
 * makes of the rooms. A room begins in open(), others come in through enter(), and both sides then
 * learn of each other by poll(), told apart by their keys. Requests and the test's own calls meet
 * at lock_: the public methods that touch this state take it, and the private ones below serve()
 * count on its being held.
 */
#include "tests/net/match_service.h"

#include <ctime>

using nlohmann::json;

namespace {

// Who opened a room has its first key, all others the second.
constexpr const char *kHostKey = "k1", *kGuestKey = "k2";

const json kNoRoom = {{"error", "no room"}};

} // namespace

// server_ is the last member, so it is built after the lock and the maps that serve() uses, and
// destroyed before them.
MatchService::MatchService() : server_([this](WebClient &client) { serve(client); }) {}

void MatchService::setRelay(const std::string &place)
{
    const std::lock_guard guard(lock_);
    relay_ = place;
}

void MatchService::answerWith(const std::string &operation, const std::string &text)
{
    const std::lock_guard guard(lock_);
    texts_[operation] = text;
}

std::vector<json> MatchService::asked(const std::string &operation)
{
    const std::lock_guard guard(lock_);
    return asked_[operation];
}

std::size_t MatchService::rooms()
{
    const std::lock_guard guard(lock_);
    return rooms_.size();
}

void MatchService::serve(WebClient &client)
{
    const std::string operation = client.request().path.substr(std::string("/v1/").size());
    std::string text;
    {
        // A unique_lock, because the wait for a join must let go of it: only then can the request
        // that opens the room get in. After five seconds without that room, answer() says that
        // there is none.
        std::unique_lock guard(lock_);
        const json question = json::parse(client.request().body);
        asked_[operation].push_back(question);
        // Players learn a code from whoever has opened its room.
        if (operation == "join" && texts_[operation].empty())
            hasOpened_.wait_for(guard, std::chrono::seconds(5), [&] { return rooms_.contains(question.at("code")); });
        text = texts_[operation].empty() ? answer(operation, question).dump() : texts_[operation];
    }
    // Sent after the lock is released, so a slow client does not hold up other requests.
    client.answer(200, text);
}

json MatchService::answer(const std::string &operation, const json &question)
{
    if (operation == "hello")
        return {{"min", 1}, {"latest", 139}, {"now", std::time(nullptr)}};
    if (operation == "queues")
        return {{"waiting", {{"S", 1}, {"T", 0}, {"D15", 0}, {"D20", 2}}}};
    if (operation == "host")
        return open(question);
    if (operation == "quick")
        return quick(question);
    // The operations above need no code; those below do, and at() throws without one.
    const std::string code = question.at("code");
    const auto room = rooms_.find(code);
    if (room == rooms_.end())
        return kNoRoom;
    if (operation == "join" || operation == "watch")
        return enter(code, question, operation == "watch");
    // Whoever lacks the host's key counts as the guest. A guest's leave changes nothing, while the
    // host's removes the room.
    const bool isHost = question.at("key") == kHostKey;
    if (operation == "addrs")
        (isHost ? room->second.host : *room->second.guest).addresses = question.at("addrs");
    else if (operation == "poll")
        return poll(room->second, question);
    else if (operation == "relay")
        return relay();
    else if (operation == "leave" && isHost)
        rooms_.erase(room);
    return json::object();
}

json MatchService::relay() const
{
    if (relay_.empty())
        return {{"noRelay", "none"}};
    return {{"turn", {{"server", relay_}, {"username", "u"}, {"credential", "p"}}}};
}

json MatchService::open(const json &question)
{
    // Codes count up from ABC234, and tests rely on the first room having just that one.
    const std::string code = "ABC" + std::to_string(234 + opened_++);
    Room &room = rooms_[code];
    room.isLobby = question.value("lobby", false);
    room.host = {question.at("name"), question.at("addrs")};
    room.queue = question.value("queue", "");
    room.who = question.value("who", "");
    hasOpened_.notify_all();
    return {{"code", code}, {"key", kHostKey}};
}

// A question with a code only asks whether that room still stands. Otherwise the searcher enters
// the first room of the same queue that has no guest and another who, or opens one himself and
// becomes its host.
json MatchService::quick(const json &question)
{
    if (question.contains("code"))
        return rooms_.contains(question.at("code")) ? json::object() : kNoRoom;
    for (const auto &[code, room] : rooms_) {
        if (room.queue != question.at("queue") || room.who == question.at("who") || room.guest)
            continue;
        json answer = enter(code, question, false);
        answer["role"] = "join";
        return answer;
    }
    json answer = open(question);
    answer.update({{"role", "host"}, {"again", 5}, {"widen", 0}});
    return answer;
}

json MatchService::enter(const std::string &code, const json &question, bool watches)
{
    Room &room = rooms_.at(code);
    const Player player = {question.at("name"), question.at("addrs")};
    if (watches || room.isLobby) {
        json addresses = player.addresses;
        addresses.push_back("seen=127.0.0.1");
        room.watchers.push_back(addresses);
    } else if (room.guest) {
        return {{"error", "full"}};
    } else {
        room.guest = player;
    }
    json answer = {{"code", code},
                   {"key", kGuestKey},
                   {"region", "EU"},
                   {"peer", {{"name", room.host.name}, {"addrs", room.host.addresses}}}};
    if (room.isLobby)
        answer["lobby"] = true;
    return answer;
}

json MatchService::poll(Room &room, const json &question) const
{
    json answer = json::object();
    const bool isHost = question.at("key") == kHostKey;
    if (isHost && question.contains("watch"))
        answer["watchers"] = room.watchers;
    // Read from the room at each poll, so addresses sent later by "addrs" reach the other side
    // with its next poll. A host without a guest gets no peer.
    const std::optional<Player> other = isHost ? room.guest : room.host;
    if (other)
        answer.update({{"region", "EU"}, {"peer", {{"name", other->name}, {"addrs", other->addresses}}}});
    return answer;
}
