// Reviving: a beaten fighter of a tag-team battle gets up again when his allies stand by him long enough.
#pragma once

#include "core/math/types.h"

struct TagReviveRecord {
    i32 progress; // of the fighter who is down
    i32 helpers;  // in this tick
    i32 revives;
    i32 settled; // ticks that he has lain still, up to 3
    i32 still;   // neither moved nor hurt since the last tick
    i32 lastHealth;
    i32 seen; // the last position and health are known
    // Of the computer's helpers.
    i32 rescueTarget; // -1 for none
    i32 rescuing;
    i32 giveUp; // ticks until he tries again
    Vec4 lastPosition;
};

extern TagReviveRecord sTagRevive[10];

void TagRevive_Reset();
void TagRevive_PrepareInput();
void TagRevive_Update();

i32 TagRevive_Busy(i32 actor); // on his way to a rescue
i32 TagRevive_Downed(i32 actor);
i32 TagRevive_Idle(i32 actor); // able to help
i32 TagRevive_InRange(i32 helper, i32 downed);

i32 TagRevive_Hud(i32 actor, i32 *progress, i32 *ticks, i32 *helpers);
i32 TagRevive_Opacity();
Real TagRevive_Radius();
