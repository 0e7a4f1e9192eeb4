// What other modules ask about the fighters of the running battle. Outside a battle there are none.
#pragma once

#include "core/real.h"
#include "sys/types.h"

struct BtlChar;
struct Vec4;

BtlChar *BtlChar_FindBySide(i32 side);
BtlChar *BtlChar_FindByObjId(i32 id);

i32 BtlCharApi_GetHp(i32 actor);
i32 BtlCharApi_GetChara(i32 actor);
i32 BtlCharApi_GetCostume(i32 actor);
void BtlCharApi_GetPos(i32 actor, Vec4 *out);
void BtlCharApi_GetBasePos(i32 objectId, Vec4 *out);
i32 BtlSide_GetKi(i32 actor);

// The effects that a fighter sounds with, at most four. Null is allowed for what isn't wanted.
i32 BtlCharApi_GetSoundCount(i32 fighter);
void BtlCharApi_GetSound(i32 fighter, i32 index, i32 *handle, i32 *banks, i32 *value);

// The animation that the fighter plays.
i32 BtlAnim_GetId(const BtlChar *fighter);

// By object, in a transformation, fusion or member change; and standing still.
i32 BtlCharApi_IsChanging(i32 objectId);
i32 BtlCharApi_IsFrozen(i32 objectId);

Real BtlAnim_GetFrame(const BtlChar *fighter);
Real BtlAnim_GetLength(const BtlChar *fighter);
Real BtlAnim_GetStep(const BtlChar *fighter);

void BtlChar_Place(BtlChar *fighter, const Vec4 *position, const Vec4 *rotation, i32 zone);

// A fighter that is not driven by the AI reads its pad.
void BtlChar_SetAiDriven(BtlChar *fighter, i32 on);
