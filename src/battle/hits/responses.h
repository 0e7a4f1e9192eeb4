// What fighters do about the hits of techniques and ki blasts, how throws begin, and what they could do in this frame.
#pragma once

#include "core/math/types.h"

struct BtlChar;
struct EftHitRec;

// Shots and blasts ask these in order; each returns 1 when it has settled the hit.
i32 BtlColl_TryDodge(i32 objectId, const EftHitRec *hit); // it flies through him
i32 BtlColl_TryDeflect(i32 objectId, const EftHitRec *hit);
i32 BtlColl_TryReflect(i32 objectId, const EftHitRec *hit);
i32 BtlColl_TryAbsorb(i32 objectId, const EftHitRec *hit);
i32 BtlColl_TryGuard(i32 objectId, const EftHitRec *hit);
i32 BtlColl_Hit(i32 objectId, const EftHitRec *hit);
void BtlColl_PlayContactSound(const EftHitRec *hit); // with the stage

// The first of a technique's sequence. 1 when it has begun.
i32 BtlColl_StartThrow(BtlChar *thrower, BtlChar *victim, i32 slot, u32 flags);

// Pieces of the above.
Real BtlColl_GetHitDir(const BtlChar *fighter, const EftHitRec *hit, Vec4 *direction); // the yaw; null for no vector
i32 BtlColl_IsFacing(const BtlChar *fighter, Real yaw); // such a hit comes from behind
void BtlColl_PlayHitSound(BtlChar *fighter, const EftHitRec *hit, i32 kind);
void BtlColl_PlayBlastSound(const EftHitRec *hit);
bool BtlColl_IsBlastHeavy(const EftHitRec *hit);
void BtlColl_TakeRecoil(BtlChar *owner, i32 slot); // of his own technique
i32 BtlColl_StartRushCatch(BtlChar *victim, BtlChar *owner, const EftHitRec *hit, i32 reaction, Real yaw);

void BtlColl_UpdateGround(BtlChar *fighter);

// What he does and could do, for the computer that plays against him.
void BtlColl_ClearActionBits(BtlChar *fighter);
void BtlColl_AddActionBit(BtlChar *fighter, i32 action);
void BtlColl_SetFramesToReach(BtlChar *fighter, Real fraction); // of the motion
