// What the files of the draft's tests share.
#pragma once

#include "platform/types.h"

struct FighterPicker;
struct GridCell;

// Runs of a scenario (KLX_TAG_SELECT_TEST): called with the frames that the player has been at the current seat, or at
// the map. True while the scenario alone has the pad.
bool TagScenario_Play(const char *name, i32 frame);
void TagScenario_CheckUndo(); // in every frame; ends the program once it knows

void TagDraft_PrintCatalog(); // everything that can be chosen, and ends the program

// To the first cell that fits; stays when there is none.
void TagDraft_GoToCell(FighterPicker *picker, bool (*fits)(const GridCell &cell));
