// The exchanges of blows of a tag-team battle, any number at the same time.
#pragma once

#include "battle/fighter/record.h"
#include "battle/tag/state.h"

struct TagExchange {
    enum State : i32 { kNone, kAdmitted = 9, kRuns, kOver, kFinishes };

    i32 owner = -1; // the lower actor of the exchange that he is in

    // Of the owner.
    i32 peer = -1;
    i32 state = kNone;
    i32 ticks = 0;
    BtlExchange exchange{};
};

extern TagExchange sTagExchanges[kTagActors];
