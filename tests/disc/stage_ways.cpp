/*
 * Packs a count of places and a record for each into bytes, in the order given.
 */
#include "tests/disc/stage_ways.h"

#include "core/math/types.h"

Bytes writeWays(const std::vector<StageWay> &ways)
{
    constexpr i32 kVersion = 1;
    constexpr std::size_t kLinks = 8;
    constexpr i16 kNone = -1;

    Bytes plan = Bytes().put(kVersion).put(static_cast<i32>(ways.size())).zeros(8);
    for (auto [place, next, isClosed, object] : ways) {
        // Changes a copy: {3, 5} becomes 3, 5 and six times -1. Links past the eighth are dropped.
        next.resize(kLinks, kNone);
        plan.put(Vec4{Real(place.x), Real(place.y), Real(place.z), 1.0_r}).put(u32{isClosed}).put(object).zeros(8);
        for (const i16 link : next)
            plan.put(link);
    }
    return plan;
}
