// What breaks on a stage: rocks, pillars, houses. Whole and broken they are different parts of its model.
#pragma once

#include "core/math/types.h"

struct StgObjState;
struct StgPart;

void BtlStage_ResetObjs(); // all are whole again
void BtlStage_UpdateObjs();

i32 BtlStage_IsObjBroken(i32 object);
u32 BtlStage_GetObjType(i32 object);            // the flags of StgObjDef, 0 when it is broken
i32 BtlStage_DamageObj(i32 object, i32 damage); // 1 when that is more than it stands

// `motion` is that of what hits it: its pieces fly on that way. Both return 1.
i32 BtlStage_DestroyObj(i32 fighter, i32 object, const Vec4 *motion);
i32 BtlStage_DestroyObjByAttack(i32 owner, i32 object, const Vec4 *motion);

// Ranked matches hide a rock in one of the objects. Who found it where, 0 for nobody yet.
i32 Port_RankedRockEvent();

// Puts a part to where its own animation has it at a frame.
void StgPart_Animate(StgPart *part, i32 frame);
