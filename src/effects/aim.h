// Where shots fly.
#pragma once

#include "core/math/types.h"

struct EftShotSlot;

// From a point towards the actor's opponent while he is locked on, else the way the actor looks.
void EftAim_GetDir(Vec4 *out, const Vec4 *from, i32 actor);

// The same for the shots of a technique, never more than 60 degrees off the way he looks. Some keep their first aim.
// Without a slot, `out` keeps the aim it has while he is locked on.
void EftAim_GetDirKeep(EftShotSlot *slot, Vec4 *out, const Vec4 *from, i32 actor);

// Where a point of the opponent will be when half of a shot's way to it is over, at most 15 frames. `frames` is the
// whole time.
void EftAim_Lead(Vec4 *target, const Vec4 *position, i32 actor, Real speed, Real *frames);

// A frame's turn of a direction towards where the opponent will be.
void EftAim_Home(Vec4 *out, const Vec4 *position, const Vec4 *direction, i32 actor, Real speed, Real maxTurn);
