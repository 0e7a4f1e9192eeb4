// A list of items with tabs, to move over: those that can be equipped, those on sale, the collection.
//
// All of them show it with clips of the same names: the rows "mc_list_plate_%d", the tabs "mc_tab_btn_%d", the arrows
// and the bar beside them. One more row than fits shows what scrolls out of sight.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/clips.h"
#include "menus/text_box.h"
#include "modes/save/save_data.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct PadState;

enum ItemTab : i32 {
    kTabAll = 0,
    kTabFirstKind = 1, // the others follow by the items' kinds
    kTabAi = 3,
    kItemTabs = 4,
};

struct ItemListStyle {
    i32 page; // rows in sight
    i32 end;  // a page down into so many last rows goes to the last one
    i32 firstPlate;
    i32 tabs; // that the player turns among
    Real barFactor;
    bool childrenAdvance;
    ClipWindow window; // for the rows
    i32 textBottom;
};

struct ItemList {
    static constexpr i32 kNone = -1;
    static constexpr i32 kMostRows = 8;

    Ref<FlashPlayer> player;
    Ref<const ItemListStyle> style;
    i32 tab;
    i32 leaving; // the row that scrolls out of sight
    i32 cursors[kItemTabs];
    i32 tops[kItemTabs];
    i32 counts[kItemTabs];
    i32 rows[kItemTabs][SaveData::kItems];
    TextBox names[kMostRows];
};

void ItemList_Init(ItemList *list, FlashPlayer *player, const ItemListStyle *style, const TextTable *names);

// To its kind's tab, and to the first one, where `all` says so.
void ItemList_Add(ItemList *list, i32 item, bool all);
i32 ItemList_GetItem(const ItemList *list); // under the cursor; kNone in an empty tab

// The player's moves. Returns whether he asked for one.
bool ItemList_Input(ItemList *list, const PadState *pad);

void ItemList_SendRow(ItemList *list, const char *label); // the plate under the cursor
void ItemList_SendTab(ItemList *list, const char *label);
void ItemList_Light(ItemList *list, bool on); // both

// How a row shows its item. `plate` is the picture's place behind that of the plain plate's bitmap.
struct ItemLook {
    i32 plate;
    bool isKnown; // its name and cost are told
    bool isDim;
    bool isNew;
};
void ItemList_Draw(ItemList *list, ItemLook (*look)(i32 item));
void ItemList_DrawTabs(ItemList *list); // and the bar: they may come into sight before the rows

// One plate with an item, or without one for kNone.
void ItemPlate_Draw(FlashPlayer *player, const char *plate, i32 item, const ItemLook &look, TextBox *name);

// Whether the player hasn't looked at it yet.
bool Item_IsNew(i32 item);
void Item_SetSeen(i32 item);

// Whether screens list it at all.
bool Item_IsListed(i32 item);
