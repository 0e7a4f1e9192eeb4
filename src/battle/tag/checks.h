// What the parts of a tag-team battle ask about the fight and its fighters.
#pragma once

#include "core/math/types.h"

struct BtlChar;

// Neither paused nor between two stages, and the fight is on.
bool TagCheck_IsFighting();

// Two teams that a room on this machine has put together; and while they fight.
bool TagCheck_IsTeamBattle();
bool TagCheck_IsTeamFight();

bool TagCheck_IsActor(i32 actor);

// Alive, there, and not in an exchange of two that others stay out of.
bool TagCheck_IsAvailable(i32 actor);

// Nothing runs or waits that would keep him from another action.
bool TagCheck_HasNothingQueued(const BtlChar *fighter);

// He could act, but nothing asks him for more than to stand still.
bool TagCheck_StaysAsHeIs(const BtlChar *fighter);

// Nothing of the stage lies between two points, each taken this much higher.
bool TagCheck_IsClear(const Vec4 *from, Real raiseFrom, const Vec4 *to, Real raiseTo);

// Of their positions.
Real TagCheck_DistanceSq(const Vec4 *a, const Vec4 *b);
