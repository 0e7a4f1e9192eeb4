// Fighters as a self-test leads them.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// The number in an environment variable, or the fallback. Pass what Port_GetEnv returned.
i32 numberIn(const char *text, i32 fallback);

i32 Puppets_Count();
void Puppets_Place(i32 actor, Real x, Real y, Real z, Real yaw);
void Puppets_StopAi(i32 actor);
void Puppets_StopAllAi();
void Puppets_FillGauge(i32 actor);
i32 Puppets_Action(i32 actor);
