// Numbers, angles and chance for everything that happens in a battle. Angles are radians.
#pragma once

#include "core/math/types.h"

Real BtlUtil_WrapAngle(Real angle); // by one turn at most
void BtlUtil_WrapAngles(Vec4 *out, const Vec4 *angles);
i32 BtlUtil_AngleToSector(Real angle); // 0 in front, 1 behind, 2 and 3 the sides
Real BtlUtil_LengthXZ(const Vec4 *v);
bool BtlUtil_DrawIn(Vec4 *place, Real radius); // of a circle around the centre; returns whether it lay outside

// Moves towards the target, but not past it.
Real BtlUtil_ApproachF(Real value, Real target, Real step);
i32 BtlUtil_Approach(i32 value, i32 target, i32 step);

Real BtlUtil_ClampF(Real value, Real low, Real high);
i32 BtlUtil_Clamp(i32 value, i32 low, i32 high);
Real BtlUtil_MinF(Real a, Real b);
Real BtlUtil_MaxF(Real a, Real b);
i32 BtlUtil_Min(i32 a, i32 b);
i32 BtlUtil_Max(i32 a, i32 b);
i32 BtlUtil_RoundUp(i32 value, i32 step); // to a multiple

// The battle's frames. They stand still while a fighter's change is being loaded.
i32 BtlChar_GetFrame();
i32 BtlChar_FrameMod(i32 n);

// The fighters' random numbers, below 150889 and below 1. All peers must draw them in the same order. While battle time
// stands still, the number stays the same.
i32 BtlChar_Rand();
Real BtlChar_RandF();

// The stages 4 and 27 have a ring.
i32 BtlChar_IsRingStage();
void BtlChar_AddStageTimer(Real seconds);
