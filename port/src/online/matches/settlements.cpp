/*
 * Keeps what matches were worth until the game asks, and hands it out one at a time, oldest first.
 * queueSettlement fills the list and Port_RankedTakeSettlement empties it, both under `lock`.
 */
#include "online/matches/settlements.h"

#include "online/ranked_match.h"
#include "online/rooms/state.h"

namespace online {

namespace {

std::deque<RankedSettlement> &rankedSettlements = *new std::deque<RankedSettlement>;
std::atomic<bool> settlementReady; // so that nobody takes the lock in every blank
Repeat telling;

} // namespace

void queueSettlement(const RankedSettlement &settlement)
{
    constexpr std::size_t kMost = 4;
    // A fifth settlement pushes out the oldest, which the player then isn't told.
    if (rankedSettlements.size() == kMost)
        rankedSettlements.pop_front();
    rankedSettlements.push_back(settlement);
    settlementReady = true;
}

} // namespace online

i32 Port_RankedTakeSettlement(i32 *total, i32 *change)
{
    using namespace online;
    constexpr u64 kInterval = 2'000;
    enum { kNone, kOne, kOneUnderReview };
    if (!settlementReady)
        return kNone;
    const std::lock_guard guard(lock);
    if (!telling.isDue(kInterval))
        return kNone;
    const RankedSettlement settlement = rankedSettlements.front();
    rankedSettlements.pop_front();
    // Has to follow every change of the list, because front() above relies on this flag and not on
    // a check of its own.
    settlementReady = !rankedSettlements.empty();
    *total = settlement.rating;
    *change = settlement.delta;
    return settlement.underReview ? kOneUnderReview : kOne;
}
