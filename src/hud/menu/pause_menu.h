// The pause menu and the menu after a battle.
#pragma once

#include "platform/types.h"

extern i32 gPauseMenuWhich; // 0 the pause menu, 1 the result menu

void PauseMenu_Init();
void PauseMenu_Term();
void PauseMenu_Reset();

void BtlPause_Init(i32 pads);
void BtlPause_Term();
void BtlPause_Reset();
i32 BtlPause_GetMenuPad();
i32 BtlPause_CheckStart();
i32 BtlPause_CheckOpen();

void BtlPause_SetPad(i32 pad);
i32 BtlPause_GetPad();
i32 BtlPause_GetPadCount();

// `which` as in gPauseMenuWhich. 0 when the menu has closed.
i32 PauseMenu_Update(i32 pad, i32 which);
void PauseMenu_Draw();
