// What changes of a team's member and of a fighter's form do alike: while a new model loads, the scene stands still
// around him, and nothing can happen to him.
#pragma once

#include "actions/units.h"
#include "battle/fighter/movement.h"

struct BtlChar;

void BtlActChange_SetFlags(BtlChar *fighter);
void BtlActChange_PushBack(BtlChar *fighter);
void BtlActChange_Finish(BtlChar *fighter); // requests what follows

// In place, keeping the pitch or level.
void BtlActChange_Stand(BtlChar *fighter, i32 pitchGoal);
void BtlActChange_ReturnToPlace(BtlChar *fighter); // unless the story has given him another

// The member who comes in after a knock-out.
void BtlActSwitch_SaveEntryPlacement(BtlChar *fighter);
