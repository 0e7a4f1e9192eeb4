// Moves a fighter to a point near his target or away from it, around what is in the way.
#pragma once

#include "ai/commands/sequence.h"
#include "core/math/types.h"

// How it goes on.
enum BtlAiWay : i32 { kWayLost, kWayArrived, kWayStraight, kWayPath, kWayJump };

void BtlAiMove_Dispatch(BtlAiSide *side);
void BtlAiMove_Init(BtlAiSide *side);
void BtlAiMove_Start(BtlAiSide *side);
void BtlAiMove_Run(BtlAiSide *side);
void BtlAiMove_End(BtlAiSide *side);
extern const BtlAiPhase gBtlAiMovePhases[4];

i32 BtlAiMove_PickDir(const BtlAiSide *side, i32 heightMode);
void BtlAiMove_CalcTarget(BtlAiSide *side);
BtlAiWay BtlAiMove_Check(BtlAiSide *side);
i32 BtlAiMove_BuildPath(BtlAiSide *side); // 1 when there is none
i32 BtlAiMove_IsNear(const BtlAiSide *side, const Vec4 *point, i32 flat);
void BtlAiMove_Steer(BtlAiSide *side, const Vec4 *point, i32 approach);
void BtlAiMove_Hold(BtlAiSide *side);
