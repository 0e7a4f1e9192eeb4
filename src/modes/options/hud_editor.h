// The editor for the tag team's HUD, in the options: its blocks are moved over the picture of a battle.
#pragma once

#include "hud/tag/places.h"

void TagHudEditor_Open();
i32 TagHudEditor_IsOpen();
const char *TagHudEditor_GetBlock(); // the name of the one that is moved
void TagHudEditor_Input();
void TagHudEditor_Draw();

// 1 once a recording of the editor is complete.
i32 TagHudEditor_RecordDone();

// The picture of a battle, and a block as it looks there.
void TagHudPreview_DrawBattle();
void TagHudPreview_DrawBlock(i32 block, const TagHudRect &rect);
void TrRadarArrow(Real x, Real y, Real dx, Real dy, Real size, u32 colour);
