// What the list of the stored characters draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/windows.h"
#include "modes/data_center/list.h"
#include "modes/data_center/password_window.h"
#include "sys/screen/dialog.h"

namespace {

// Sets up the character's own page. It changes only clips of the player; they reach the screen
// when DcList_Draw passes that player to Flash_Draw.
void drawDetails(DcListWork *list)
{
    constexpr i32 kPlates = 3, kWidth = 256, kHeight = 32;
    constexpr Real kStep = 0.05_r;
    FlashPlayer *player = &list->player;
    FacePicture_Show(&list->loaders.faces[0], player, "mc_single_chara_r", kStep);
    Clip_Show(player, "mc_name_plate_l", "ch_name_plate", false);
    Clip_Show(player, "mc_form_plate_l", "ch_form_plate", false);
    // The words of the plates are rows of one strip, each 32 high. Clips count from 1 and rows
    // from 0, so menu_plate_3 gets the row that begins at 64.
    for (i32 i = 0; i < kPlates; i++)
        Clip_SetText(player, Clip_Number("menu_plate_%d", i + 1).text, "mc_menu_text",
                     {0, i * kHeight, kWidth, kHeight});
    DcStatus_Draw(&list->status, player);
    Clip_SetLine(player, nullptr, "mc_name_text_l", list->stored.character, &list->name);
    Clip_SetLine(player, nullptr, "mc_form_text_l", list->stored.character, &list->form);
}

void drawItem(DcListWork *list, i32 i)
{
    // Pictures of a plate, by their place behind that of its bitmap.
    constexpr i32 kLitFull = 0, kFull = 1, kLitEmpty = 3, kAi = 4, kEmpty = 5;

    FlashPlayer *player = &list->itemPage;
    const ClipName plate = Clip_Number("mc_list_plate_%d", i + 1);
    // A stored number counts from 1 and 0 means none, so after this -1 stands for an empty place.
    const i32 item = list->stored.items.items[i] - 1;
    // The last place is for an AI item. It never counts as full here, so its plate has the AI
    // picture when unlit and the empty one when lit, whatever it holds.
    const bool isAi = i == DcListWork::kItems - 1, isFull = item >= 0 && !isAi;
    Clip_SetTex(player, plate.text, "mc_list_plate_off", isAi ? kAi : isFull ? kFull : kEmpty);
    Clip_SetTex(player, plate.text, "mc_list_plate_on", isFull ? kLitFull : kLitEmpty);
    // Of all the plates only the one under the cursor shows this icon.
    Clip_Show(player, plate.text, "mc_icon_custom", i == list->item);
    Clip_SetCell(player, plate.text, "mc_icon_custom", {64, 0, 64, 64});
    ItemIcons_Set(player, plate.text, item);
    Clip_SetLine(player, plate.text, "mc_dammy_text", item, &list->itemNames[i]);
}

void drawItemPage(DcListWork *list)
{
    FlashPlayer *player = &list->itemPage;
    Clip_SetLine(player, nullptr, "mc_name_text_l", list->stored.character, &list->itemName);
    Clip_SetLine(player, nullptr, "mc_form_text_l", list->stored.character, &list->itemForm);
    Clip_SetCell(player, nullptr, "mc_name_plate_l", {0, 0, 256, 32});
    for (i32 i = 0; i < DcListWork::kItems; i++)
        drawItem(list, i);

    // Stored characters have the highest level.
    Clip_SetCell(player, nullptr, "mc_ability_limit_big_num", {128, 128, 64, 64});
    Clip_SetCell(player, nullptr, "mc_ability_limit_s_num", {64, 64, 32, 32});
}

// Turns the stored number under the cursor into an index from 0: a stored 5 gives 4. An empty
// place gives 0, just as item 1 does, so the index is never negative.
i32 getHelpItem(const DcListWork *list)
{
    const i32 item = list->stored.items.items[list->item];
    return item ? item - 1 : 0;
}

} // namespace

// Sets the clips of both players before it draws either, so a frame shows one state of the list.
// The order of the draw calls matters too: background first, then the pages, then dialog, password
// window and help.
void DcList_Draw(DcListWork *list)
{
    FlashPlayer *player = &list->player;
    DcSlots_Draw(&list->slots, player);
    drawDetails(list);
    drawItemPage(list);
    MenuGuide_Animate(&list->guide, player, false);
    Dc_ScrollSky(player, &list->sky);

    Port_MenuPage(kPageStoredFighters);
    Screen_DrawBackground(list->background);
    Flash_Draw(player);
    MsgWin_Draw(list->guide.line);
    Flash_Draw(&list->itemPage);
    Dialog_Draw(1);
    PassWin_Draw();
    ItemHelp_Draw(getHelpItem(list));
    Port_MenuPage(0);
}
