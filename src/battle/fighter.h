// What other modules ask about the fighters of the running battle. Outside a battle there are none.
#pragma once

#include "battle/control.h"
#include "battle/queries/body.h"
#include "battle/queries/gauges.h"
#include "battle/queries/state.h"
#include "battle/side.h"

struct BtlChar;
struct BtlObj;
struct BtlPose;
struct PadState;
struct Vec4;

i32 BtlChar_GetCount();
BtlChar *BtlChar_Get(i32 actor);
// Null for one that isn't there, and without a battle.
BtlChar *BtlChar_FindBySide(i32 side);
BtlChar *BtlChar_FindByObjId(i32 id);

BtlObj *BtlChar_GetObj(const BtlChar *fighter); // the one that is shown for him
const BtlPose *BtlChar_GetPos(const BtlChar *fighter);
PadState *BtlChar_GetPad(const BtlChar *fighter);
i32 BtlChar_IsFrozen(const BtlChar *fighter);
i32 BtlChar_IsDead(const BtlChar *fighter);
i32 BtlChar_IsFree(const BtlChar *fighter);           // to act
i32 BtlChar_UsesCommonTables(const BtlChar *fighter); // he uses the model tables that all share

void BtlChar_SetAiDriven(BtlChar *fighter, i32 on); // one who isn't reads his pad
