// What fighters and shots do to a stage's water.
#pragma once

#include "core/math/types.h"

struct EftHitRec;

void EftWater_AddSplashFor(i32 actor, const Vec4 *position, i32 kind, Real verticalSpeed);
i32 EftWater_AddSplashAt(const Vec4 *position, Real size);
void EftWater_SetWake(i32 actor, i32 off);
void EftWater_UpdateBlast(const EftHitRec *record);
void EftBubble_StartBurst(i32 actor);
