// What the display shows of a side's fighter. Sides without one get neutral answers.
#pragma once

#include "platform/types.h"

i32 BtlSide_GetHp(i32 side);
i32 BtlSide_GetKi(i32 side);
i32 BtlSide_GetBlast(i32 side);
i32 BtlSide_GetBlastMax(i32 side);
i32 BtlSide_GetMaxPower(i32 side);
i32 BtlSide_GetSwitchGauge(i32 side);
i32 BtlSide_GetActiveMember(i32 side); // -1 without one
i32 BtlSide_CountAlive(i32 side);      // the same
i32 BtlSide_GetSwitchTarget(i32 side); // -1 when nobody else lives
i32 BtlSide_GetSwitchTargetHp(i32 side);
i32 BtlSide_GetSwitchTargetHpMax(i32 side);
i32 BtlSide_GetKiRecoverTo(i32 side);
i32 BtlSide_IsPoweredUp(i32 side);
i32 BtlSide_IsExhausted(i32 side);

// The combo that he lands on his target.
i32 BtlSide_GetComboHits(i32 side);
i32 BtlSide_GetComboDamage(i32 side); // -1 while it isn't counted
i32 BtlSide_IsComboShown(i32 side);
i32 BtlSide_IsComboHitNew(i32 side);
