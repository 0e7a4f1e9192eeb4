// What the fighters do. Each is at every moment in one action, a number from 1 to 315; the action's handler moves him.
//
// A frame of an action: its handler decides what may follow, then what others did to the fighter is heard, then the
// action changes or goes on, and the handler updates it. `handlers.h` says where the handler of an action is.
#pragma once

#include "actions/ids.h"
#include "platform/types.h"

struct BtlChar;

void BtlAct_Update(BtlChar *fighter);
void BtlAct_CheckForced(BtlChar *fighter); // what others, the battle and the story make him do

// The change comes with the next frame's decisions; the last request counts. -1 is no request, so that an empty queue
// needs no test.
void BtlAct_Request(BtlChar *fighter, i32 action);

// Up to four actions that shall follow one another. Every change drops the head, whatever caused it.
void BtlAct_SetQueue(BtlChar *fighter, i32 index, i32 action); // those behind it are dropped
void BtlAct_ClearQueue(BtlChar *fighter);
void BtlAct_PopQueue(BtlChar *fighter);
i32 BtlAct_HasQueued(const BtlChar *fighter);
i32 BtlAct_GetQueued(const BtlChar *fighter); // the head, or -1

i32 BtlAct_GetCurrent(const BtlChar *fighter);
i32 BtlAct_GetRequested(const BtlChar *fighter); // or -1
i32 BtlAct_GetPrev(const BtlChar *fighter);      // when the frame began

i32 BtlAct_IsTechniqueId(i32 action);
i32 BtlAct_IsAttackId(i32 action);
// The slot of the skill (0, 1) or technique (2 to 4) that an action carries out, or -1.
i32 BtlAct_GetIdClass(i32 action);
i32 BtlAct_GetCurrentClass(const BtlChar *fighter);
i32 BtlAct_GetPrevClass(const BtlChar *fighter);
