// The disc's pause and result menus, one for each kind of battle.
//
// Battles show copies of them (pause_lists.h): online matches lack some items, and the port adds others.
#pragma once

#include "hud/menu/tree.h"
#include "platform/types.h"

// As they lie in the boot program.
template <i32 kItems>
struct PauseLevel {
    BtlMenuItem items[kItems];
    BtlMenuDef level;
    u32 padding;
};

// What other items open. "Yes" in the box ends the menu with the item that opened it.
extern PauseLevel<3> gPauseMenuConfirm;
extern PauseLevel<7> gPauseMenuCpuLevel;

// Sets the items' sub-menus and calls, which the disc can't know.
void PauseLevels_Bind();

BtlMenuDef *PauseLevels_GetPause(i32 mode);  // null for a mode that has none
BtlMenuDef *PauseLevels_GetResult(i32 mode); // the same

// Ends the program with code 4 when a menu is damaged, for a test that asks for it.
void PauseLevels_Test();
