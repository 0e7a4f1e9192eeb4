// The menus that the running battle shows: copies of the disc's, without what an online match can't do, and with what
// the port adds.
#pragma once

#include "hud/menu/tree.h"
#include "platform/types.h"

void PauseLists_Build();
void PauseLists_Clear();
BtlMenuDef *PauseLists_Get(i32 which); // as in gPauseMenuWhich; null when the battle has none

// The owner of a lobby may do more than his guest. The menu keeps its cursor.
void PauseLists_SetPad(i32 pad);
