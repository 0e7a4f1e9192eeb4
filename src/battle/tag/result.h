// The menu after a tag-team battle. Online, the host chooses for all.
#pragma once

#include "platform/types.h"

struct BtlMenuDef;

extern u8 sTagResultActive;

void TagBattle_ResultBegin();
i32 TagBattle_ResultUpdate(); // 1 when it is decided
void TagBattle_ResultDraw();
const BtlMenuDef *TagBattle_ResultMenu(); // null while it isn't open; its first row tells the winner

// The texts of the menu's rows, by their ids.
const u16 *TagBattle_ResultText(i32 id);
