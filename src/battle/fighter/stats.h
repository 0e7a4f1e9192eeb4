// A fighter's seven stat levels, what raises and lowers them, and what they are worth.
//
// Group 0 is attack (level 1), 1 defence (level 2), 2 ki and speed (levels 0 and 3), 3 techniques (levels 4 to 6).
// Slots are the skill slots 0 and 1.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

// Each sets a value or adds to it.
void BtlStat_SetBase(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds);
void BtlStat_SetTimed(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds, i32 frames);
void BtlStat_SetTechniqueMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds);
void BtlStat_SetPowerMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds);
void BtlStat_SetDrainMod(BtlChar *fighter, i32 group, i32 slot, i32 value, i32 adds);
void BtlStat_SetPenalty(BtlChar *fighter, i32 group, i32 slot, i32 value);
void BtlStat_SetFrameMod(BtlChar *fighter, i32 group, i32 value, i32 adds);

void BtlStat_EndTechniqueMods(BtlChar *fighter);
void BtlStat_EndPowerMods(BtlChar *fighter);
void BtlStat_EndDrainMods(BtlChar *fighter);
void BtlStat_ClearSlotOn(BtlChar *fighter, i32 slot, i32 kind); // if the slot's skill is of that kind
void BtlStat_ClearPenalty(BtlChar *fighter);
void BtlStat_ClearFrameMods(BtlChar *fighter);
void BtlStat_Reset(BtlChar *fighter);
void BtlStat_Update(BtlChar *fighter);

i32 BtlStat_GetMod(const BtlChar *fighter, i32 group); // -20 to 20

// -20 to 80.
i32 BtlStat_GetKiLevel(const BtlChar *fighter);
i32 BtlStat_GetAttackLevel(const BtlChar *fighter);
i32 BtlStat_GetDefenceLevel(const BtlChar *fighter);
i32 BtlStat_GetSpeedLevel(const BtlChar *fighter);
i32 BtlStat_GetBlastGainLevel(const BtlChar *fighter);
i32 BtlStat_GetTechniqueLevel(const BtlChar *fighter);
i32 BtlStat_GetUltimateLevel(const BtlChar *fighter);

// What a curve gives at the highest level, at 0 and at the lowest. It is straight in between.
struct BtlStatCurve {
    Real high, middle, low;
};
extern BtlStatCurve gBtlStatCurve[13];

Real BtlStat_EvalCurve(i32 level, i32 curve);

// Each frame.
i32 BtlStat_GetKiChargeBonus(const BtlChar *fighter);
i32 BtlStat_GetKiRegenBonus(const BtlChar *fighter);
i32 BtlStat_GetKiRecoverBonus(const BtlChar *fighter);
i32 BtlStat_GetBlastGainBonus(const BtlChar *fighter);

Real BtlStat_GetMeleeDamageScale(const BtlChar *fighter);
Real BtlStat_GetGuardKiCostScale(const BtlChar *fighter);
Real BtlStat_GetKiBlastDamageScale(const BtlChar *fighter);
Real BtlStat_GetDefenceScale(const BtlChar *fighter); // defence: of the damage that he takes
Real BtlStat_GetSpeedScale(const BtlChar *fighter);
Real BtlStat_GetTechniqueDamageScale(const BtlChar *fighter);
Real BtlStat_GetUltimateDamageScale(const BtlChar *fighter);
Real BtlStat_GetMaxPowerChargeScale(const BtlChar *fighter);
Real BtlStat_GetMaxPowerExtraTime(const BtlChar *fighter);
