// Balls of light with a tail.
#pragma once

#include "core/math/types.h"

struct BtlTask;

BtlTask *EftOrbTail_Create(i32 actor, i32 auraType); // null when too many fly
void EftOrbTail_SetPos(BtlTask *orb, const Vec4 *position);
void EftOrbTail_Burst(BtlTask *orb);
void EftOrbTail_Kill(BtlTask *orb);
