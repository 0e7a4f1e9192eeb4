#include "tests/online/world.h"

#include <algorithm>
#include <cstdio>

using nlohmann::json;

json OnlineRoom::shownTo(const OnlinePlayer &player) const
{
    json list = json::array(), udp = json::array();
    u32 self = 0;
    for (const OnlineMember &member : members) {
        list.push_back(
            {{"peer", member.peer}, {"role", member.role}, {"name", member.name}, {"rating", member.player->rating}});
        // Stays 0 for a player who is not a member.
        if (member.player == &player)
            self = member.peer;
        if (!member.addresses.is_null())
            udp.push_back({{"peer", member.peer}, {"addresses", member.addresses}});
    }
    // Reads the digits before the first dash, so the generation 00000012-89ab... gives 12.
    const int rockSeed = std::atoi(generation.c_str());
    return {{"ranked_rock_seed", rockSeed},
            {"quick_rock_seed", rockSeed},
            {"room", "r-" + code},
            {"generation", generation},
            {"code", code},
            {"host", 1},
            {"self", self},
            {"mode", request.value("mode", "duel")},
            {"wire", request.value("wire", "")},
            {"members", list},
            {"udp", udp}};
}

OnlineRoom &OnlineWorld::open(const json &request)
{
    // 36 characters and the terminating zero.
    char generation[37];
    std::snprintf(generation, sizeof(generation), "%08d-89ab-4def-8123-456789abcdef", ++opened);
    // The first room gets 234 after the prefix, because opened has already been raised. The list
    // keeps the returned reference valid while other rooms come and go.
    return rooms.emplace_back(codes + std::to_string(233 + opened), generation, request);
}

void OnlineWorld::enter(OnlineRoom &room, OnlinePlayer &player, const json &request)
{
    player.search.reset();
    player.room = &room;
    player.name = request.value("name", "");
    room.members.push_back({&player, room.nextPeer++, request.value("role", "player"), player.name});
    for (const OnlineMember &member : room.members) {
        if (member.player != &player && member.player->tell)
            member.player->tell("klx.room", room.shownTo(*member.player));
    }
}

void OnlineWorld::leave(OnlinePlayer &player)
{
    player.search.reset();
    // Cleared first, so that leaving a second time does nothing more.
    OnlineRoom *const room = std::exchange(player.room, nullptr);
    if (!room)
        return;
    // Has to be asked before the erasing, which would move the next member to the front.
    const bool isOver = room->members.front().player == &player;
    std::erase_if(room->members, [&](const OnlineMember &member) { return member.player == &player; });
    for (const OnlineMember &member : room->members) {
        if (isOver)
            member.player->room = nullptr;
        if (member.player->tell)
            member.player->tell(isOver ? "klx.closed" : "klx.room",
                                isOver ? json{{"generation", room->generation}} : room->shownTo(*member.player));
    }
    // Comes last, since the messages above still read the room.
    if (isOver)
        rooms.remove_if([=](const OnlineRoom &other) { return &other == room; });
}
