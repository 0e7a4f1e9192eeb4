// The player's rules for a duel, as the fighter select and the team select hand them to the battle.
#pragma once

#include "platform/types.h"

// The first step of a battle's setup. opponent: a DuelPlate.
void DuelRules_SetRule(i32 opponent, i32 stage, i32 music);
void DuelRules_SetSide(i32 opponent, i32 side, i32 members);
i32 DuelRules_GetCpuLevel();
