// The steps of a frame that fighters go through.
//
// A fighter enters the frame's phases one after the other. One who is frozen enters none, so his one-frame flags and
// his timers stand still until he thaws.
#pragma once

#include "platform/types.h"

struct BtlChar;

// For all fighters, in the frame's order.
i32 BtlChars_CheckStart(); // 1 when the fight begins and everybody was put back
void BtlChars_SampleInput();
void BtlChars_UpdateInput();
void BtlChars_UpdateMain();
void BtlChars_PostScene();
void BtlChars_EndFrame();
void BtlChars_UpdateShown();

// Techniques stop the others' time while their scene is shown.
void BtlChars_UpdateFreeze();

// The battle's first hit.
void BtlChar_RaiseFirstHit(BtlChar *fighter);

// What a fighter's state tells the story and the result.
void BtlChar_RaiseEvents(BtlChar *fighter);

void BtlChar_UpdateLockOn(BtlChar *fighter);

// Whose cut a tag-team battle shows: to all who have no exchange of their own, and to everybody. -1 for nobody's.
i32 TagBattle_DefaultCutOwner();
i32 TagBattle_SharedCutOwner();
void TagBattle_ResetCutOwner();
