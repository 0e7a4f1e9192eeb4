/*
 * Plays the part of the online service for the tests. An action's name leads through the map at
 * the end to a function that takes the world, the asking player and his request, and returns the
 * answer as JSON. What lasts between calls is kept in the world's rooms and matches and in each
 * player's room and search. Failures are answers too, with a code under "error".
 */
#include "tests/online/ranked_play.h"

#include <algorithm>

using nlohmann::json;

namespace {

json refusal(const char *code)
{
    return {{"error", code}};
}

json create(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    // A player is in one room at a time, so the old one is left before the new one is opened.
    world.leave(player);
    OnlineRoom &room = world.open(request);
    world.enter(room, player, request);
    return room.shownTo(player);
}

json join(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    const auto room = std::ranges::find(world.rooms, request.value("code", ""), &OnlineRoom::code);
    if (room == world.rooms.end())
        return refusal("ROOM_NOT_FOUND");
    // This comes before the check for room, so that a member who asks again gets his room even
    // when it is full.
    if (player.room == &*room)
        return room->shownTo(player);
    if (room->members.size() >= room->request.value("capacity", 2u))
        return refusal("ROOM_FULL");
    // Only a join that will succeed costs the player his old room. The refusals above leave him
    // where he was.
    world.leave(player);
    world.enter(*room, player, request);
    return room->shownTo(player);
}

json get(OnlineWorld &, OnlinePlayer &player, const json &)
{
    return player.room ? player.room->shownTo(player) : refusal("ROOM_NOT_FOUND");
}

json leave(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    const std::string generation = request.value("generation", "");
    // A late request that names an earlier room must not throw the player out of his present one.
    // Without a generation he leaves whatever room he is in. The answer is the same in each case.
    if (generation.empty() || (player.room && player.room->generation == generation))
        world.leave(player);
    return {{"state", "left"}};
}

json cancel(OnlineWorld &, OnlinePlayer &player, const json &)
{
    // Ends only the search. A room that was already found is kept.
    player.search.reset();
    return {{"state", "cancelled"}};
}

// Those who look for the same, until there are enough of them.
json queue(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    const auto isSame = [&](const json &other) {
        return std::ranges::all_of(
            std::vector{"mode", "wire", "content", "rules", "ruleset", "capacity"},
            [&](const char *key) { return other.value(key, json()) == request.value(key, json()); });
    };
    // Those who wait ask again and again. The player whose request completes the group puts the
    // others into the room, and they learn of it here.
    if (player.room)
        return player.room->shownTo(player);
    player.search = request;
    std::vector<OnlinePlayer *> found;
    for (auto &[id, other] : world.players) {
        if (&other != &player && other.search && isSame(*other.search))
            found.push_back(&other);
    }
    // A duel takes two whatever capacity the request names, and a missing mode means a duel. With
    // another mode and a capacity of 4, three others must be waiting.
    const std::size_t wanted = request.value("mode", "duel") == "duel" ? 2 : request.value("capacity", 2u);
    if (found.size() + 1 < wanted)
        return {{"state", "waiting"}, {"generation", nullptr}}; // there is no room yet
    OnlineRoom &room = world.open(request);
    for (OnlinePlayer *const other : found)
        world.enter(room, *other, json(*other->search));
    world.enter(room, player, request);
    if (wanted == 2)
        world.matches[room.generation] = {.players = {found.front(), &player}};
    return room.shownTo(player);
}

// For the voices of two who have the same token.
json voice(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    // The token takes the place of the rules, so only equal tokens meet. No mode is given, which
    // makes it a group of two, and the wire keeps voices apart from searches for a game that name
    // another one.
    return queue(
        world, player,
        {{"wire", "klx-voice-direct-1"}, {"rules", request.value("token", "")}, {"name", request.value("name", "")}});
}

json signal(OnlineWorld &, OnlinePlayer &player, const json &message)
{
    // A signal counts only for the room the sender is in now. One that names an earlier generation
    // is refused, although the player has a room.
    if (!player.room || message.value("generation", "") != player.room->generation)
        return refusal("ROOM_NOT_FOUND");
    std::vector<OnlineMember> &members = player.room->members;
    const auto to = std::ranges::find(members, message.value("to", 0u), &OnlineMember::peer);
    if (to == members.end())
        return refusal("BAD_REQUEST");
    const auto from = std::ranges::find(members, &player, &OnlineMember::player);
    // The sender's addresses are noted in his own entry before the message goes on. A body without
    // any sets them to null.
    if (message.value("kind", "") == "udp" && message.contains("body"))
        from->addresses = message["body"].value("addresses", json());
    json passed = message;
    // The number comes from the room's list and replaces any that the message brought along.
    passed["from"] = from->peer;
    // A receiver who does not listen misses the message, but the sender is told that it was sent.
    if (to->player->tell)
        to->player->tell("klx.signal", passed);
    return {{"state", "sent"}};
}

json presence(OnlineWorld &, OnlinePlayer &player, const json &request)
{
    player.isHere = request.value("active", false);
    // The number of those online is fixed and does not follow the players' state.
    return {{"active", player.isHere}, {"online", 7}};
}

i32 kindOf(const json &room)
{
    enum Kind : i32 { kDuel, kTournament, kTagTeams };
    // The mode is looked at first, so a tag room with tournament rules is still one for tag teams.
    if (room.value("mode", "") == "tag")
        return kTagTeams;
    return room.value("rules", "") == "public-tournament" ? kTournament : kDuel;
}

json rooms(OnlineWorld &world, OnlinePlayer &, const json &)
{
    json list = json::array();
    for (const OnlineRoom &room : world.rooms) {
        // A room is shown only if its request asked for it.
        if (room.request.value("listed", false))
            list.push_back({{"code", room.code},
                            {"name", room.members.front().name},
                            {"capacity", room.request.value("capacity", 2)},
                            {"occupancy", room.members.size()},
                            {"kind", kindOf(room.request)}});
    }
    return {{"rooms", list}};
}

json nickname(OnlineWorld &world, OnlinePlayer &player, const json &request)
{
    constexpr std::size_t kShortestName = 2;
    // Serves both reading and setting. Without a name in the request the present one is used, so a
    // player who has none gets "required" and one who has a name gets it confirmed.
    const std::string name = request.value("name", player.nickname);
    // The player himself is left out, or he could not ask for the name he already has.
    const auto isOthers = [&](const auto &other) { return &other.second != &player && other.second.nickname == name; };
    if (name.empty())
        return {{"state", "required"}};
    if (name.size() < kShortestName)
        return refusal("INVALID_NICKNAME");
    if (std::ranges::any_of(world.players, isOthers))
        return refusal("NICKNAME_TAKEN");
    player.nickname = name;
    return {{"state", "ready"}, {"name", name}};
}

// The text is a template argument so that each fixed answer is a plain function like the others
// and fits the map. Such an argument cannot be a string literal, which is why the texts are named
// arrays.
template <const char *text>
json fixed(OnlineWorld &, OnlinePlayer &, const json &)
{
    return json::parse(text);
}

constexpr char kNothing[] = "{}";
constexpr char kNoSignals[] = R"({"signals":[],"cursor":0})";
constexpr char kNoRelay[] = R"({"state":"disabled"})";
constexpr char kCounts[] = R"({"S":1,"F6":2})";
constexpr char kRecorded[] = R"({"state":"recorded"})";

} // namespace

// Some actions share a function: a ranked search is queued like any other and is kept apart only
// by what its request says. The map is const, so a name has to be looked up with find or at, as
// the index operator would need to insert.
const std::map<std::string, OnlineAnswer> kOnlineAnswers = {
    {"create", create},
    {"join", join},
    {"get", get},
    {"get_signals", fixed<kNoSignals>},
    {"turn_credentials", fixed<kNoRelay>},
    {"lease", fixed<kNothing>},
    {"leave", leave},
    {"list", fixed<kNothing>},
    {"public_rooms", rooms},
    {"queue", queue},
    {"cancel", cancel},
    {"signal", signal},
    {"counts", fixed<kCounts>},
    {"voice", voice},
    {"presence", presence},
    {"ranked_status", rankedStatus},
    {"ranked_top", rankedTop},
    {"ranked_queue", queue},
    {"ranked_report", rankedReport},
    {"ranked_heartbeat", rankedHeartbeat},
    {"ranked_forfeit", rankedForfeit},
    {"ranked_rock", rock},
    {"quick_rock", rock},
    {"match_report", fixed<kRecorded>},
    {"nickname_get", nickname},
    {"nickname_set", nickname},
};
