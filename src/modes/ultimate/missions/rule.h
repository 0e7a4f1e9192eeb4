// What the row of every prepared battle begins with.
#pragma once

#include "platform/types.h"

struct UbRuleRow {
    i32 announcer; // kAny, here and below, for a random one
    i32 stageChange;
    i32 timeLimit;
    i32 stage;
    i32 music;
    i32 foesChange; // the computer may change its member
};
static_assert(sizeof(UbRuleRow) == 24);

// After Battle_ClearWork: the battle's rule, and the computer's side without its members.
void UbRuleRow_Apply(const UbRuleRow &rule, i32 mode, i32 foes);
