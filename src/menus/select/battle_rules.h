// The player's rules for a duel, as the fighter select and the team select hand them to the battle.
#pragma once

#include "platform/types.h"

struct TeamPick;

// opponent: a DuelPlate.
void DuelRules_SetUpBattle(i32 opponent, i32 stage, i32 music, const TeamPick *const (&teams)[2],
                           const i32 (&members)[2]);
