// The scripts of the story battles.
#pragma once

#include "platform/types.h"

void BtlScript_Init();
void BtlScript_Free();
void BtlScript_Restart(); // also ends what it still does
void BtlScript_ScanEvents(u32 file);
void BtlScript_StartWaitEvents();

// A line of the script sounds on the side's voice slot, so nothing else may.
i32 BtlScript_IsSlotBusy(i32 side, i32 slot);
i32 BtlScript_IsTextShown();

void BtlScript_Update();
void BtlScript_UpdateView(); // its camera, shake and text line
i32 BtlScript_IsEventRunning();
i32 BtlScript_HasEnded(); // and what the fighters do for it
void BtlScript_AbortEvents();
const u8 *BtlScript_GetCurrentEvent(); // its state byte; null for none
