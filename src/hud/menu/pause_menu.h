// The pause menu, and the menu after a battle of two, through which it ends.
#pragma once

#include "hud/menu/tree.h"
#include "platform/types.h"

// What the items of both menus ask for, as the disc numbers them.
enum PauseResult : i32 {
    kResultAgain = 12,
    kResultSelection = 13,
    kResultDuelMenu = 14,
    kResultMainMenu = 15,
    kResultRematch = 19,
    kResultGiveUp = 20,
    kResultSaveReplay = 23,
    kResultWatchReplay = 24,
    kResultLeaveTournament = 29,
};

extern i32 gPauseMenuWhich; // 0 the pause menu, 1 the result menu

void PauseMenu_Init();
void PauseMenu_Term();
void PauseMenu_Reset();
BtlMenuDef *PauseMenu_GetMenu(i32 which); // null when the battle has none

// `which` as in gPauseMenuWhich. 0 when the menu has closed.
i32 PauseMenu_Update(i32 pad, i32 which);
void PauseMenu_Draw();
bool PauseMenu_IsHidden(); // online, while it is another player's

// The pad that left a ranked match from its pause menu, -1 for none.
i32 PauseMenu_ConfirmedQuitPad();

// The box that asks "yes" or "no", for menus of the port; null without one.
BtlMenuDef *PauseMenu_PortConfirmBox();

// Calls of items.
BtlMenuCall PauseMenu_ConfirmFunc, PauseMenu_SkillListFunc, PauseMenu_CpuLevelFunc, PauseMenu_HudToggle;

// Who may open the menu, and who has.
void BtlPause_Init(i32 pads);
void BtlPause_Term();
void BtlPause_Reset();
i32 BtlPause_GetMenuPad(); // who drives it: in a loaded replay always the first
bool BtlPause_IsOthers();  // online; to spectators, both players' are
i32 BtlPause_CheckStart(); // 1 when somebody skips what runs
i32 BtlPause_CheckOpen();  // 1 when somebody opens it

void BtlPause_SetPad(i32 pad);
i32 BtlPause_GetPad();
i32 BtlPause_GetPadCount();
