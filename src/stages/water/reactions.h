// What fighters and shots do to a stage's water.
#pragma once

#include "core/math/types.h"

struct EftHitRec;

// All of these do nothing on stages without water and in split screens. Splashes rise from the surface, whatever the
// height of their position.
enum WaterSplashKind : i32 { kSplashOfFighter, kSplashOfShot, kSplashOfBeam };
void EftWater_AddSplashFor(i32 actor, const Vec4 *position, i32 kind, Real verticalSpeed);
i32 EftWater_AddSplashAt(const Vec4 *position, Real size);
void EftWater_SetWake(i32 actor, i32 off);          // while a fighter rushes through the water
void EftWater_UpdateBlast(const EftHitRec *record); // in each frame of a shot
i32 EftBubble_StartBurst(i32 actor);                // bubbles round who plunges in; 0 while the last ones still come
