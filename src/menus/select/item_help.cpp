/*
 * Shows one help window, kept in gItemHelp between ItemHelp_Init and ItemHelp_Term. Opening and
 * closing only send the movie to a label; ItemHelp_Draw advances it, fills its texts, icons and
 * picture for the given item, and draws it. ItemIcons_Set works on any movie with the two icon
 * clips, so the item panel uses it for its plates too.
 */
#include "menus/select/item_help.h"

#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/heap.h"

#include <algorithm>

Ref<ItemHelpWork> gItemHelp;

namespace {

constexpr ScreenPicture kPictures[7] = {{1, 9}, {1, 0}, {1, 4}, {1, 8}, {}, {3, 1}, {3, 0}};

} // namespace

// The pictures are bound first, because the movie is created with the texture list.
void ItemHelp_Init(const void *resource)
{
    gItemHelp = Heap_New<ItemHelpWork>();
    ItemHelpWork *help = gItemHelp;
    Screen_BindPictures(resource, kPictures, 7, help->textures);
    Flash_Create(&help->player, Archive_GetEntry(resource, 2), help->textures);
    Flash_Play(&help->player, 1);
    TextBox_Init(&help->name, Archive_GetEntry<const TextTable>(resource, 6), 6);
    TextBox_Init(&help->description, Archive_GetEntry<const TextTable>(resource, 5), 0);
    TextBox_SetAlign(&help->description, 0);
    TextBox_SetDeferred(&help->name, 1);
    TextBox_SetDeferred(&help->description, 1);
}

void ItemHelp_Term()
{
    Flash_Destroy(&gItemHelp->player);
    Heap_Free(gItemHelp);
    gItemHelp = nullptr;
}

void ItemHelp_Open()
{
    Flash_GotoLabel(&gItemHelp->player, "fl_details_in", 1);
}

void ItemHelp_Close()
{
    Flash_GotoLabel(&gItemHelp->player, "fl_details_out", 1);
}

void ItemHelp_Draw(i32 item)
{
    constexpr i32 kIcon = 64, kLastPicture = 3;
    FlashPlayer *player = &gItemHelp->player;
    const i32 partBefore = Port_MenuPart(kPartPanel);
    Flash_Advance(player);
    Clip_SetLine(player, nullptr, "mc_dammy_text_1", item, &gItemHelp->name);
    Clip_SetLine(player, nullptr, "mc_dammy_text_2", item, &gItemHelp->description);
    ItemIcons_Set(player, nullptr, item);
    // The picture is a place on a sheet two cells wide: 1 is at (64, 0), 2 at (0, 64), and 3 or
    // more at (64, 64). The table is read without a check, so the item must not be negative here.
    const i32 picture = std::min<i32>(ItemTbl_Get()[item].picture, kLastPicture);
    Clip_SetCell(player, nullptr, "mc_item_details_icon", {picture % 2 * kIcon, picture / 2 * kIcon, kIcon, kIcon});
    Clip_SetTex(player, nullptr, "mc_item_details", picture);
    Flash_Draw(player);
    Font_FlushAll();
    Port_MenuPart(partBefore);
}

void ItemIcons_Set(FlashPlayer *player, const char *parent, i32 item)
{
    constexpr const char *kKind = "mc_icon_item_orrelin", *kCost = "mc_icon_item_cost";
    constexpr i32 kKindSize = 64, kCostWidth = 32, kCostHeight = 42;
    const ItemTblEntry *items = ItemTbl_Get();
    const i32 cost = item >= 0 ? items[item].cost : 0;
    Clip_Show(player, parent, kKind, item >= 0);
    Clip_Show(player, parent, kCost, cost != 0);
    // Costs count from 1 across the sheet and classes go down it: cost 3 of class 1 is the cell at
    // (64, 42). Cost 0 has no cell, so its clip is hidden above.
    if (item >= 0)
        Clip_SetCell(player, parent, kKind, {items[item].kind * kKindSize, 0, kKindSize, kKindSize});
    if (cost)
        Clip_SetCell(player, parent, kCost,
                     {(cost - 1) * kCostWidth, ItemTbl_GetClass(item, items) * kCostHeight, kCostWidth, kCostHeight});
}
