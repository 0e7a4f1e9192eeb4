/*
 * Keeps the score of ranked matches for the test service, with all of its state in the OnlineWorld
 * that is handed in. Reports, heartbeats and forfeits share one path: answer finds the match, lets
 * the command settle it, and then tells the player how the match stands for him. settle moves
 * ratings at most once for each match, so the first command that settles it decides. Rocks have a
 * flag of their own and leave the rating alone.
 */
#include "tests/online/ranked_play.h"

#include <algorithm>

using nlohmann::json;

namespace {

constexpr char kSeason[] = "s1";
// The sides of a match are 0 and 1, so this is the first number that is no side. It also stands in
// for an outcome that a report leaves out.
constexpr u32 kNobody = 2;

// Null both for an unknown match and for one between other players. Players are compared by
// address, so the caller has to pass the player in the world and not a copy.
OnlineMatch *matchOf(OnlineWorld &world, const OnlinePlayer &player, const json &message)
{
    const auto match = world.matches.find(message.value("match", ""));
    const bool isHis = match != world.matches.end() && std::ranges::count(match->second.players, &player);
    return isHis ? &match->second : nullptr;
}

void settle(OnlineMatch &match, u32 winner)
{
    constexpr i32 kStake = 16;
    // The exchange comes first, so a report without a winner settles the match as well: after
    // outcome 2, a later outcome 0 changes nothing.
    if (std::exchange(match.isSettled, true) || winner >= kNobody)
        return;
    match.change[winner] = kStake;
    match.change[1 - winner] = -kStake;
    match.players[winner]->wins++;
    match.players[1 - winner]->losses++;
    for (u32 side = 0; side < 2; side++)
        match.players[side]->rating += match.change[side];
}

json answer(OnlineWorld &world, const OnlinePlayer &player, const json &message,
            const std::function<void(OnlineMatch &match, u32 side)> &take)
{
    OnlineMatch *const match = matchOf(world, player, message);
    if (!match)
        return {{"error", "NOT_A_PARTICIPANT"}};
    // matchOf has made sure that he is one of the two, so whoever isn't player 1 is player 0.
    const u32 side = match->players[1] == &player;
    take(*match, side);
    // This is asked after the command had its turn, so whoever settles the match gets his new
    // rating at once. His rival gets it with his next command.
    if (!match->isSettled)
        return {{"state", "waiting"}};
    return {{"state", "applied"}, {"rating", player.rating}, {"delta", match->change[side]}};
}

} // namespace

json rankedStatus(OnlineWorld &, OnlinePlayer &player, const json &)
{
    return {{"enabled", true},      {"season", kSeason},       {"rating", player.rating},     {"wins", player.wins},
            {"ranked_rocks", true}, {"losses", player.losses}, {"zephra_balls", player.stars}};
}

json rankedTop(OnlineWorld &world, OnlinePlayer &, const json &)
{
    json entries = json::array();
    for (const auto &[id, player] : world.players) {
        if (player.wins + player.losses)
            entries.push_back({{"name", player.name},
                               {"rating", player.rating},
                               {"wins", player.wins},
                               {"losses", player.losses},
                               {"zephra_balls", player.stars}});
    }
    // Best first. Players with equal ratings come in no particular order.
    std::sort(entries.begin(), entries.end(),
              [](const json &one, const json &other) { return one["rating"] > other["rating"]; });
    return {{"season", kSeason}, {"entries", entries}};
}

json rankedReport(OnlineWorld &world, OnlinePlayer &player, const json &report)
{
    // The outcome is the number of the winning side, whichever side reports it.
    return answer(world, player, report,
                  [&](OnlineMatch &match, u32) { settle(match, report.value("outcome", kNobody)); });
}

json rankedHeartbeat(OnlineWorld &world, OnlinePlayer &player, const json &beat)
{
    return answer(world, player, beat, [&](OnlineMatch &match, u32 side) {
        if (beat.value("peer_gone", false))
            settle(match, side);
    });
}

json rankedForfeit(OnlineWorld &world, OnlinePlayer &player, const json &forfeit)
{
    return answer(world, player, forfeit, [](OnlineMatch &match, u32 side) { settle(match, 1 - side); });
}

json rock(OnlineWorld &world, OnlinePlayer &player, const json &proof)
{
    constexpr i32 kMostStars = 7;
    OnlineMatch *const match = matchOf(world, player, proof);
    const u32 event = proof.value("event", 0u);
    if (!match || !event)
        return {{"error", match ? "BAD_ROCK_EVENT" : "NOT_A_PARTICIPANT"}};
    // The number of the event decides who found the rock, not who sends the proof: 1 and 3 belong
    // to player 0, 2 to player 1.
    OnlinePlayer &finder = *match->players[(event - 1) % 2];
    // Only the first proof in a match gives a star. After the seventh the count begins again at 1,
    // since 7 % 7 + 1 is 1.
    if (!std::exchange(match->isRockFound, true))
        finder.stars = finder.stars % kMostStars + 1;
    return {{"state", "applied"}, {"stars", finder.stars}, {"finder", finder.name}};
}
