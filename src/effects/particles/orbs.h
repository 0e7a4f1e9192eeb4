// Balls of light with a tail, which flows out of them while they fly.
#pragma once

#include "core/math/types.h"

struct BtlTask;

BtlTask *EftOrbTail_Create(i32 actor, i32 auraType); // null when too many fly
i32 EftOrbTail_IsActive(const BtlTask *orb);
void EftOrbTail_SetPos(BtlTask *orb, const Vec4 *position);
void EftOrbTail_Burst(BtlTask *orb);
void EftOrbTail_End(BtlTask *orb); // when its tail has flown out
void EftOrbTail_Kill(BtlTask *orb);
