// The two pages of one fighter's rules, for the screen that holds them.
#pragma once

#include "menus/hub/tag/options.h"

struct TagPlace {
    i32 team, place;
};
TagPlace FighterRules_GetPlace(); // whose rules are edited
HubOption FighterRules_GetSlotOption();

// How a value is changed: left or right, or Cross.
struct RuleChange {
    i32 side;
    bool isConfirmed;
};

constexpr i32 kHealthRows = 8, kCombatRows = 7;

bool HealthRules_IsExact(i32 row);
void HealthRules_ChangeStep(i32 by); // of the exact values
void HealthRules_SetAutomatic(i32 row);
void HealthRules_Change(i32 row, RuleChange change);
HubOption HealthRules_GetOption(i32 row);

void CombatRules_Change(i32 row, RuleChange change);
HubOption CombatRules_GetOption(i32 row);
