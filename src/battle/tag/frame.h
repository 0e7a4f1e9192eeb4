// What a tag-team battle does in each frame before its fighters read their input.
#pragma once

#include "core/math/types.h"

struct BtlChar;
struct PadState;

void TagFrame_Update();

// -1, 0 or 1: to which neighbour the pad sends the view.
i32 TagFrame_SpectatorDirection(const PadState *pad);

// Neither paused nor between two stages, and the fight is on.
bool TagFrame_IsFighting();

// Two teams that a room on this machine has put together; and while they fight.
bool TagFrame_IsTeamBattle();
bool TagFrame_IsTeamFight();

bool TagFrame_IsActor(i32 actor);

// Alive, there, and not in an exchange of two that others stay out of.
bool TagFrame_IsAvailable(i32 actor);

// Nothing runs or waits that would keep him from another action.
bool TagFrame_HasNothingQueued(const BtlChar *fighter);

// He could act, but nothing asks him for more than to stand still.
bool TagFrame_StaysAsHeIs(const BtlChar *fighter);

// Nothing of the stage lies between two points, each taken this much higher.
bool TagFrame_IsClear(const Vec4 *from, Real raiseFrom, const Vec4 *to, Real raiseTo);

// Of their positions.
Real TagFrame_DistanceSq(const Vec4 *a, const Vec4 *b);
