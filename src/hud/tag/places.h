// Where the player has put the blocks of the tag team's display: in the options, over the picture of a battle.
//
// A block's place is kept in the settings, as the way from where it stands at first. That holds for every display,
// though the page's margins differ.
#pragma once

#include "core/real.h"
#include "platform/types.h"

enum TagHudBlock : i32 {
    kTagHudAllies,
    kTagHudTargets,
    kTagHudRadar,
    kTagHudScore,
    kTagHudBlocks,
};

struct TagHudRect {
    Real x, y, width, height;
};
TagHudRect TagHud_GetFirstPlace(i32 block);
TagHudRect TagHud_GetPlace(i32 block);
bool TagHud_IsMoved(i32 block);
void TagHud_KeepInside(TagHudRect *rect);
void TagHud_SavePlace(i32 block, const TagHudRect &rect);
