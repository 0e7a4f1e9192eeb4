// How the balls of a volley spread, and how they fly after the opponent.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlTask;

struct VolleyBall {
    Ref<BtlTask> task; // null for a free place
    i32 isLast;        // of those that his motion throws
    i32 isAimed;       // else it flies by itself
    i32 script;        // of gEftVolleyAimScripts; -1 for none
    Real speed, turnRate;
    Real age; // frames
    Vec4 position, direction;
    Vec4 offset; // from the opponent, of where it flies
};

struct VolleySpread {
    i32 type;
    i32 isRight; // it comes from the right arm
    i32 index, count;
};

// Returns the ball's script.
i32 EftVolleyAim_Spread(Vec4 *direction, i32 actor, const VolleySpread &spread);

void EftVolleyAim_Update(VolleyBall *ball, i32 actor, Real speed, Real turnRate);
