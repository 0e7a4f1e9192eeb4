// What earlier ranked matches were worth, for the player to be told when he has time.
#pragma once

#include "platform/types.h"

namespace online {

struct RankedSettlement {
    i32 rating, delta;
    bool underReview;
};
void queueSettlement(const RankedSettlement &settlement); // the caller holds `lock`

} // namespace online
