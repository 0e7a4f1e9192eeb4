// Menus inside a battle: framed boxes in the middle of the screen, one level at a time, which one pad drives.
//
// Who has a menu updates its top level in every frame and names it with BtlMenu_SetTop; BtlMenu_DrawAll shows it.
#pragma once

#include "core/ref.h"
#include "hud/menu/tree.h"
#include "platform/types.h"

struct TexSet;

// Where a pad's player reads in the skill list.
struct BtlSkillListState {
    static constexpr i32 kPages = 9;

    struct Page {
        i32 entries;
        i32 top; // the first row that is seen
        i32 cursor;
    };

    i32 pageCount;
    i32 page;
    Page pages[kPages];
};

struct BtlMenuWork {
    Ref<TexSet> textures;
    i32 isActive; // shown, and takes input
    i32 pad;
    i32 padType; // for pictures of buttons
    Ref<BtlMenuDef> top;
    Ref<const char16_t> skillList; // that the menu shows; null for none
    i32 listActor;                 // whose it is
    Ref<const char16_t> nameList;  // in which the display looks names up
    BtlSkillListState lists[2];
};
extern Ref<BtlMenuWork> gBtlMenu; // null outside battles
extern i32 gPortBtlMenuLive;      // others than the pause menu may draw with it

void BtlMenu_Init();
void BtlMenu_Term();
inline BtlMenuWork *BtlMenu_GetWork()
{
    return gBtlMenu;
}

void BtlMenu_SetTop(BtlMenuDef *level);
void BtlMenu_SetActive();
void BtlMenu_ClearActive();
i32 BtlMenu_IsActive();

// A fighter's skill list, as his object has it.
void BtlMenu_SetScript(const u16 *list);
const char16_t *BtlMenu_GetScript();
void BtlMenu_SetNameList(const u16 *list);
const char16_t *BtlMenu_GetNameList();

// A frame of a level and of those below it. Returns 1 when it has closed. A top level has no parent and is kept open by
// `keepOpen`; without a pad (-1) nobody drives it.
i32 BtlMenu_Update(i32 keepOpen, const BtlMenuDef *parent, BtlMenuDef *level, i32 pad);
void BtlMenu_Reset(BtlMenuDef *level); // and those below it; null does nothing

// With borders; 0 for null.
i32 BtlMenu_GetWidth(const BtlMenuDef *level);
i32 BtlMenu_GetHeight(const BtlMenuDef *level);

void BtlMenu_DrawAll();

// For menus of the port during a battle.
i32 BtlMenu_PortLive();
void BtlMenu_PortSize(const BtlMenuDef *level, i32 *width, i32 *height);
void BtlMenu_PortDrawMenu(const BtlMenuDef *level);
