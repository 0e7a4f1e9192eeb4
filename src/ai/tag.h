// What the computer does for its team mates.
#pragma once

#include "core/math/types.h"

// Walks a fighter to a point; null: he stands.
void BtlAi_TagAssistInput(i32 actor, const Vec4 *point);

// The same to an ally who is down, around obstacles. 0 when it gives up. Null ends the way.
i32 BtlAi_TagRescueInput(i32 actor, const Vec4 *goal, i32 inRange, i32 revive);
i32 BtlAi_RescueClear(const Vec4 *from, const Vec4 *to);
