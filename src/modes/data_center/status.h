// What a character's items do for him, as marks in a menu's animation.
#pragma once

#include "menus/roster.h"
#include "platform/types.h"

struct FlashPlayer;

struct DcStatus {
    ItemBonus bonus;
    i32 attribute; // 1 for one of the two classes of characters
};

// The items by the screen's own table.
void DcStatus_Calc(DcStatus *status, const ItemSet *set, i32 character, const ItemTblEntry *items);
void DcStatus_Draw(const DcStatus *status, FlashPlayer *player);

// Only the marks: each value has some for more and some for less than usual.
void DcStatus_DrawMarks(const ItemBonus *bonus, FlashPlayer *player);
