// The list of a fighter's skills, techniques and rushes: pages of entries with explanations.
//
// Its text has a line for each of them, with letters that say what it is and for which pads it holds.
#pragma once

#include "core/real.h"
#include "hud/menu/drawing.h"
#include "platform/types.h"

// The page that the menu's pad has open, and what is said about the entry under the cursor.
void BtlText_DrawList(u64 **cursor, const MenuBox &box);
void BtlText_DrawDescription(u64 **cursor, const MenuBox &box);
const char16_t *BtlText_FindLitName(); // of that entry; it ends with its line. Null without one
void BtlText_DrawScrollBar(u64 **cursor, i32 x, i32 top, i32 bottom);

// Counts the pages and entries of the menu's list for its pad.
void BtlText_CountEntries();

// Names for the battle's display, from the list set with BtlMenu_SetNameList, counted from 0 through all pages. A name
// ends with its line; null, and nothing is drawn, for one that isn't there.
const char16_t *BtlText_FindEntry(i32 entry);
void BtlText_DrawEntryName(i32 x, i32 y, i32 entry, i32 align, Real alpha); // 0 left, 1 right, else around x
