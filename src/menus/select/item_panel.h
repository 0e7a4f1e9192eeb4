// The item panel: the item set that a select screen is about to give the fighter of a side, and what each item is.
//
// There is one panel for each side. A screen creates it hidden, loads it with a fighter, and passes it the pad while it
// is shown.
#pragma once

#include "battle/setup.h"
#include "core/ref.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct PadState;
struct TexRecord;

constexpr i32 kItemPlates = 8;

struct ItemPanelWork {
    static constexpr u32 kPositioned = 0x04; // the plates under the cursors have been lit once
    static constexpr u32 kShown = 0x08;
    static constexpr u32 kClosing = 0x10;

    FlashPlayer player;
    Ref<TexRecord> textures[13];
    u32 flags;
    i32 fighter;
    i32 set; // 1 to 3
    i32 level;
    i32 used;   // of the level, by the items shown
    i32 usable; // so many plates from the first; the last one always is
    i32 cursor;
    ItemSet items;
    TextBox name, form;
    TextBox itemNames[kItemPlates];
};
extern Ref<ItemPanelWork> gItemPanel[2];

void ItemPanel_Init(const void *resource, i32 row);
void ItemPanel_Term(i32 row);

// slot: which of the three sets of the record `index`; with `custom`, `index` is one of the stored custom characters.
void ItemPanel_SetChara(i32 row, i32 fighter, i32 index, i32 slot, i32 custom);
void ItemPanel_Show(i32 row);
void ItemPanel_Hide(i32 row);
void ItemPanel_Update(i32 row);
void ItemPanel_Draw(i32 row);

// -1 when the player closes the panel, the item's id (from 1) when he asks for its help, else 0.
i32 ItemPanel_Input(i32 row, const PadState *pad);

// kind: 0 the plate with the set's number, 1 the item plate under the cursor.
void ItemPanel_ClipGoto(i32 row, i32 kind, const char *label);
