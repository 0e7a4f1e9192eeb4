// The picture streaks away from a point; one blur for each view, and in team battles for each fighter.
#pragma once

#include "core/math/types.h"

void StgBlur_Reset();
void StgBlur_DrawAll();

void StgBlur_SetPasses(i32 view, i32 passes);
// In each pass the picture grows by `strength` and moves away from the centre by the others; twice as much each time.
void StgBlur_SetScale(i32 view, Real strength, Real x, Real y);
void StgBlur_SetCenter(i32 view, const Vec4 *direction, i32 isOnScreen); // else in the world
// 0 the centre, 1 around it, 2 the corners, 3 every pass. Alpha 128 is full.
void StgBlur_SetColor(i32 view, i32 colour, u32 r, u32 g, u32 b, u32 a);
