// Strikes that grow stronger the longer they are held. Hits fill the momentum, and momentum makes charging faster.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

Real BtlAct_GetChargeRate(const BtlChar *fighter);
i32 BtlAct_StepCharge(BtlChar *fighter); // 1 when it is full
Real BtlAct_SetChargeFromAnim(BtlChar *fighter);
void BtlAct_CountFullCharge(BtlChar *fighter); // it sounds in the first of these frames

// How fast the motions of charging run.
void BtlAct_SetChargeAnimDuration(BtlChar *fighter);
void BtlAct_SetChargeAnimStep(BtlChar *fighter);
