// Which searches and matches are ranked, and what the game plays differently in them.
#include "net/session.h"
#include "online/profile.h"
#include "online/ranked_match.h"
#include "online/rooms/state.h"

#include <algorithm>

using namespace online;

void Port_RankedSearch(i32 isRanked)
{
    const std::lock_guard guard(lock);
    rankedNext = isRanked != 0;
}

// Who trains while he waits, or has just left the match, plays by the usual rules.
i32 Port_RankedActive()
{
    return rankedActive && Port_NetActive();
}

u32 Port_RankedRockSeed()
{
    return rankedRockSeed;
}

i32 Port_RankedRivalPoints(const char *name)
{
    constexpr u64 kMost = 100'000;
    if (!name || !*name)
        return -1;
    const std::lock_guard guard(lock);
    if (!state.isActive || !state.isRanked)
        return -1;
    for (const json &member : list(state.room, "members")) {
        const auto rating = member.find("rating");
        if (text(member, "name") == name && text(member, "role") == "player" && rating != member.end() &&
            rating->is_number_unsigned())
            return static_cast<i32>(std::min(rating->get<u64>(), kMost));
    }
    return -1;
}
