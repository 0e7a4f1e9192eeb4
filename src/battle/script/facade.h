// What story scripts and battle events do to the battle, where it takes more than one step.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// A scene of the script takes the battle over.
void BtlFacade_SetOutsideFight();
void BtlFacade_ClearOutsideFight();
void BtlFacade_ClearFixedCamera();
i32 BtlFacade_AreBothInterruptible();

// Eight ids, counted from 0; -1 for an empty slot.
void BtlFacade_SetMemberItems(i32 side, i32 member, const i32 items[8]);
void BtlFacade_LowerHp(i32 side, i32 member, Real percent); // to 0: he has lost

// 0 when he can't. Otherwise the script waits until it is done.
i32 BtlFacade_Transform(i32 side, i32 character);
i32 BtlFacade_Fuse(i32 side, i32 character);
i32 BtlFacade_ChangeMember(i32 side, i32 member);

// The other side stands still for it.
void BtlFacade_ForceTechnique(i32 side, i32 slot);

void BtlFacade_SetResult(i32 result); // 0 to 3
void BtlFacade_EndTalk(i32 side);
