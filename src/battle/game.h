// What a battle shows besides its world: display, menus, sequence; and the input that it records and replays.
#pragma once

#include "platform/types.h"

struct BtlChar;

void BtlGame_Init();
void BtlGame_Term();
void BtlGame_Reset();
void BtlGame_PreUpdate();
i32 BtlGame_Update(); // 1 when the battle is over
void BtlGame_Draw();
i32 BtlGame_IsFighting();
i32 BtlGame_IsReplay();

// Of the first two fighters. Sticks are x and y as bytes.
void BtlReplay_Rewind(BtlChar *fighter);
void BtlReplay_Record(const BtlChar *fighter, u32 buttons, const u8 sticks[2]);
void BtlReplay_Play(const BtlChar *fighter, u32 *buttons, u8 sticks[2]);

// Whoever watches a replay can choose its display and the side that is followed.
void BtlReplay_ResetViewer();
void BtlReplay_UpdateViewer();
i32 BtlReplay_GetViewSide();
