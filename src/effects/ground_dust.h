// Dust that fighters and shots stir up. Its pieces are as bright as the stage's light times `brightness`.
#pragma once

#include "core/math/types.h"

// Trails behind a fighter.
void EftGndDust_SetSlide(i32 actor, i32 off, Real brightness);
void EftGndDust_SetDash(i32 actor, i32 off, Real brightness);

void EftGndDust_SpawnBurst(i32 actor, Real size, Real brightness); // from his whole body
void EftGndDust_SpawnLanding(i32 actor, const Vec4 *ground, const Vec4 *normal, Real brightness);
void EftGndDust_SpawnLandingScaled(i32 actor, const Vec4 *position, Real brightness, Real scale);
void EftGndDust_SpawnImpact(i32 actor, const Vec4 *position, Real brightness);
void EftGndDust_SpawnDebris(const Vec4 *position, Real scale, Real brightness);

void EftGndDust_InitTemplate(); // for the pieces of broken stage objects, when the stage is new
