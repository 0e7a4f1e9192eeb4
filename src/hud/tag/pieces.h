// The pieces of the tag-team display. A viewer is the fighter for whose player they are drawn.
#pragma once

#include "core/real.h"
#include "platform/types.h"

void TagHud_NativeGauge(i32 actor, Real x, Real y, Real scale, i32 isCompact, i32 isRightAligned);
void TagHud_Radar(i32 viewer);
void TagHud_Focus(i32 viewer);                     // marks whom his camera follows
void TagHud_ReviveCircles(i32 viewer);             // around his beaten allies
void TagHud_ReviveLine(i32 actor, Real x, Real y); // how far his own revival is
void TagHud_Assist(i32 actor, Real x);             // what he can do together with an ally

// The ally whom his camera follows, else his target.
i32 TagHud_GetFocused(i32 viewer);
