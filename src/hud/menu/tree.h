// The levels of a battle's menu and their items: what stands where, and what the player has done with it.
//
// The disc holds such records, and speech output reads them.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct BtlMenuDef;

struct BtlMenuCallArgs {
    Ref<BtlMenuDef> level; // in which the item stands
    i32 result;
    i32 argument;
    i32 isFirst;
    i32 isConfirmed; // in the frame after the press
};

// Runs in every frame until it returns 1.
using BtlMenuCall = i32(const BtlMenuCallArgs *args);

struct BtlMenuItem {
    enum Kind : i32 { kToggle, kResult, kClose, kSkillList, kControls };

    i16 texts[2]; // for each pad; a negative one is a row of the menu's lettering
    i32 result;   // also the item's name in searches
    Ref<BtlMenuDef> subMenu;
    Ref<BtlMenuCall> call;
    i32 argument;
    i32 kind; // that of the first item is also the level's
    i32 value;
    i32 isDisabled;
    i32 isPending; // its call runs
    i32 wasCalled;
    i32 isConfirmed;
    i32 isPicked;
};
static_assert(sizeof(BtlMenuItem) == 48);

struct BtlMenuDef {
    enum Selection : i32 { kEachAlone, kOne, kOneOrNone }; // of toggles
    enum State : i32 { kOpens, kGrows, kCloses, kShrinks, kOpen };

    Ref<BtlMenuItem> items;
    i32 count;
    Real scale;
    i16 borderX, borderY;
    i32 selection;
    i32 openItem; // whose sub-menu is open; -1 for none
    i32 cursor;
    i32 state;

    // While it grows or shrinks.
    Real width, height;
    Real widthStep, heightStep;
    i32 steps;
};
static_assert(sizeof(BtlMenuDef) == 52);

BtlMenuDef BtlMenu_PlainLevel(BtlMenuItem *items, i32 count);

i32 BtlMenu_IsSkillList(const BtlMenuDef *level);
i32 BtlMenu_IsControls(const BtlMenuDef *level);
BtlMenuDef *BtlMenu_GetOpenSub(const BtlMenuDef *level); // null for none
i32 BtlMenu_HasOpenSub(const BtlMenuDef *level);
i32 BtlMenu_IsSubOpen(BtlMenuDef *level, i32 result); // that of the item

// Searches go through the sub-menus, too, each right after its item.
BtlMenuItem *BtlMenu_FindItem(BtlMenuDef *level, i32 result);
BtlMenuDef *BtlMenu_FindOwner(BtlMenuDef *level, i32 result);
i32 BtlMenu_GetValue(BtlMenuDef *level, i32 result);
i32 BtlMenu_GetPicked(BtlMenuDef *level, i32 result);
void BtlMenu_SetValue(BtlMenuDef *level, i32 result, i32 value);
void BtlMenu_SetPicked(BtlMenuDef *level, i32 result, i32 isPicked);
void BtlMenu_SetDisabled(BtlMenuDef *level, i32 result, i32 isDisabled);

// The picked item that ends the menu. For one in a sub-menu, such as "yes", it is the top level's item that led there.
BtlMenuItem *BtlMenu_FindResult(BtlMenuDef *top);

// The cursor never stands on a disabled item, unless all are.
void BtlMenu_FixCursor(BtlMenuDef *level);
void BtlMenu_MoveCursor(BtlMenuDef *level, i32 step); // 1 or -1
void BtlMenu_ResetLevels(BtlMenuDef *level);
