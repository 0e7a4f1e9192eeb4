// The list of a fighter's skills and techniques that the pause menu shows, with what the balance has changed.
#pragma once

#include "platform/types.h"

const u16 *SkillList_Get(i32 character);
void SkillList_FreeAll();
