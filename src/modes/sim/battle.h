// The battle at the end of ten days.
#pragma once

#include "modes/ultimate/missions/rule.h"
#include "platform/types.h"

struct SimBattleRow {
    UbRuleRow rule;
    i32 rival;
};
static_assert(sizeof(SimBattleRow) == 28);

void SimDay_SetupBattle();
