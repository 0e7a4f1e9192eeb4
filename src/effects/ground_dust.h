// Dust that fighters and shots stir up.
#pragma once

#include "core/math/types.h"

void EftGndDust_SetSlide(i32 actor, i32 off, Real scale);
void EftGndDust_SetDash(i32 actor, i32 off, Real scale);
void EftGndDust_SpawnBurst(i32 actor, Real size, Real strength);
void EftGndDust_SpawnLanding(i32 actor, const Vec4 *ground, const Vec4 *normal, Real scale);
void EftGndDust_SpawnImpact(i32 actor, const Vec4 *position, Real scale);
void EftGndDust_SpawnLandingScaled(i32 actor, const Vec4 *position, Real brightness, Real scale);
void EftGndDust_SpawnDebris(const Vec4 *position, Real scale, Real brightness);
