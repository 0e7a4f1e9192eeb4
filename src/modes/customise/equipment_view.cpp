// What the equipment screen draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "modes/customise/equipment.h"
#include "modes/customise/experience.h"
#include "modes/data_center/password_window.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/flash/draw.h"
#include "sys/font/font.h"

namespace {

constexpr i32 kBig = 64, kSmall = 32; // cells of numbers
constexpr const char *kSelector = "mc_select_plate", *kLevelUp = "mc_ability_limit_up";

// The whole value is one cell of a picture with four cells to a row, not a string of digits. With
// size 32, value 6 is column 2 of row 1, so the cell starts at 64, 32.
void drawNumber(FlashPlayer *player, const char *parent, const char *name, i32 value, i32 size)
{
    constexpr i32 kColumns = 4;
    Clip_SetCell(player, parent, name, {value % kColumns * size, value / kColumns * size, size, size});
}

void drawMenu(EvoZWork *work, bool isHighest)
{
    constexpr i32 kWidth = 256, kHeight = 32, kSetWidth = 512, kArrow = 32;
    constexpr Real kDim = 0.4_r;
    FlashPlayer *player = &work->player;
    for (i32 i = 0; i < kEvoZPlates; i++) {
        const ClipName name = Clip_Number("menu_plate_%d", i + 1);
        Clip_SetText(player, name.text, "mc_menu_text", {0, i * kHeight, kWidth, kHeight});
        // Dimmed at the highest level, where openExperience refuses.
        Clip_SetColor(player, nullptr, name.text, i == kPlateExperience && isHighest ? kDim : 1.0_r);
    }
    // Behind the sets' names stands that of the purchase.
    const bool buys = kEvoZPurchase <= work->state && work->state <= kEvoZLevelUp;
    // The range test needs the purchase, transfer and level-up states to stay next to each other
    // in EvoZState. Set 1 takes the strip at 32, the purchase the one at 96.
    Clip_SetText(player, kSelector, "mc_select_text",
                 {0, (buys ? EvoZWork::kSets : work->set) * kHeight, kSetWidth, kHeight});
    Clip_SetCell(player, kSelector, "mc_yajirusi_left", {0, 0, kArrow, kArrow});
    Clip_SetCell(player, kSelector, "mc_yajirusi_right", {kArrow, 0, kArrow, kArrow});
}

void drawPurchase(EvoZWork *work)
{
    constexpr i32 kDigits = 5, kArrow = 32;
    constexpr const char *kDigit = "mc_num_zp_%d";
    FlashPlayer *player = &work->player;
    // The arrows are children of the selected digit's clip, so they move along with it.
    const ClipName digit = Clip_Number(kDigit, work->digit);
    Clip_SetCell(player, nullptr, "mc_text_power_2", {0, 0, 256, 32});
    Clip_SetCell(player, digit.text, "mc_yajirusi_num_up", {0, kArrow, kArrow, kArrow});
    Clip_SetCell(player, digit.text, "mc_yajirusi_num_dwn", {kArrow, kArrow, kArrow, kArrow});
    // Here the number is in the parent's name and the child is called the same in each. In the
    // other calls it is the child's name that is numbered.
    Num_DrawChild(player, kDigit, "mc_num_use_zp", 0, kDigits, work->amount, kSmall, kSmall, kZerosShown, 1);
}

void drawExperience(EvoZWork *work, bool isHighest)
{
    constexpr const char *kBase = "mc_status_power_base";
    constexpr i32 kDigits = 7;
    constexpr Real kFull = 6.66_r;
    FlashPlayer *player = &work->player;
    const i32 experience = EvoZ_GetRecord(work)->experience;
    const i32 next = EvoZ_GetNextLevelExp(work), previous = EvoZ_GetLevelExp(work);
    // At the highest level, next is 0 and means nothing, so both numbers are left blank.
    const NumZeros zeros = isHighest ? kAllBlank : kZerosHidden;
    Clip_SetCell(player, nullptr, "mc_text_power_1", {0, 32, 256, 32});
    Num_DrawChild(player, kBase, "mc_exp_num_%d", 0, kDigits, experience, kSmall, kSmall, zeros, 0);
    Num_DrawChild(player, kBase, "mc_next_num_%d", 0, kDigits, next, kSmall, kSmall, zeros, 0);
    // The share of the current level that is done, stretched to the full bar. From 100 to 300 with
    // 150 points, it is 50 / 200 * 6.66 = 1.665. The highest level has no next value to divide by
    // and gets the full bar.
    const Real bar = isHighest ? kFull : Real(experience - previous) / Real(next - previous) * kFull;
    const FlashClipRef point = Clip_Find(player, nullptr, "mc_exp_bar_point");
    Flash_ClipSetScale(player, &point, bar, 1.0_r);
}

void drawStatus(EvoZWork *work)
{
    constexpr i32 kWidth = 128, kHeight = 20, kValues = 4, kMoneyDigits = 7;
    FlashPlayer *player = &work->player;
    DcStatus_DrawMarks(&work->status.bonus, player);
    for (i32 i = 1; i <= kValues; i++)
        Clip_SetCell(player, Clip_Number("mc_status_ability_base1_%d", i).text, "mc_text_ability_1",
                     {0, i * kHeight, kWidth, kHeight});
    // Strip 0 of the same height is for this clip, and strips 1 to 4 went to the values above.
    Clip_SetCell(player, "mc_status_ability_base2_1", "mc_text_ability_2", {0, 0, kWidth, kHeight});
    Clip_SetTex(player, nullptr, "mc_status_attribute", work->status.attribute);
    Num_DrawChild(player, "mc_status_base_1", "mc_pay_num_%d", 0, kMoneyDigits, gSaveData->money, kSmall, kSmall,
                  kZerosHidden, 0);

    const i32 level = EvoZ_GetLevel(work);
    drawNumber(player, nullptr, "mc_ability_limit_big_num", level, kBig);
    // Level and used points are set twice, once on the screen and once inside the level-up clip,
    // so that both show the same numbers.
    drawNumber(player, kLevelUp, "mc_ability_limit_big_num_1", level, kBig);
    drawNumber(player, nullptr, "mc_ability_limit_s_num", work->used, kSmall);
    drawNumber(player, kLevelUp, "mc_ability_limit_s_num_1", work->used, kSmall);
}

// Pictures of a plate, by their place behind that of its bitmap.
enum PlatePicture : i32 {
    kLitFull = 0,
    kLitEmpty = 1,
    kOwned = 2,
    kFull = 4,
    kEmpty = 5,
    kUnknown = 6,
    kBeyondLevel = 7,
};

void drawSlot(EvoZWork *work, i32 slot)
{
    constexpr i32 kIcon = 64;
    FlashPlayer *player = &work->listPlayer;
    const ClipName name = Clip_Number("mc_list_plate_%d", slot + 1);
    const i32 item = EvoZ_GetSet(work)->items[slot] - 1;
    // The last slot doesn't depend on the level. The others are usable from the first up to
    // work->usable.
    const bool isUsable = slot == EvoZWork::kAiSlot || slot < work->usable;
    const i32 plain = item >= 0 ? kFull : kEmpty;
    ItemPlate_Draw(player, name.text, item,
                   {.plate = isUsable ? plain : i32{kBeyondLevel}, .isKnown = true, .isDim = false, .isNew = false},
                   &work->slotNames[slot]);
    Clip_SetTex(player, name.text, "mc_list_plate_on", item >= 0 ? kLitFull : kLitEmpty);
    // Removing all concerns the whole set, so each slot gets the icon. The other commands mark the
    // selected slot alone.
    Clip_Show(player, name.text, "mc_icon_custom", work->command == kCommandRemoveAll || slot == work->slot);
    Clip_SetCell(player, name.text, "mc_icon_custom", {work->command * kIcon, 0, kIcon, kIcon});
}

// ItemList_Draw calls this with nothing but the item, so the work has to come from gEvoZ.
ItemLook getLook(i32 item)
{
    // An item not owned gets the unknown picture and no name, and isn't dimmed. Dimming is for
    // owned items that don't fit the selected slot or the level.
    const bool isOwned = Save_HasItem(item);
    return {.plate = isOwned ? kOwned : kUnknown,
            .isKnown = isOwned,
            .isDim = isOwned && !EvoZ_CanEquip(gEvoZ, item),
            .isNew = Item_IsNew(item)};
}

// Above the items stands the slot that one of them is for.
void drawItems(EvoZWork *work)
{
    FlashPlayer *player = &work->listPlayer;
    const i32 item = EvoZ_GetSet(work)->items[work->slot] - 1;
    // The first plate, which drawSlot uses for slot 0, shows the selected slot here. It has a text
    // box of its own, so slot 0's text isn't touched.
    ItemPlate_Draw(player, "mc_list_plate_1", item,
                   {.plate = item >= 0 ? kFull : kEmpty, .isKnown = true, .isDim = false, .isNew = false},
                   &work->slotItem);
    ItemList_Draw(&work->items, getLook);
    // Set and items share these plates. What drawSlot left on them, the picture for empty slots
    // and the command icon, would otherwise stay visible among the items.
    for (i32 plate = 1; plate <= EvoZWork::kSlots; plate++) {
        const ClipName name = Clip_Number("mc_list_plate_%d", plate);
        Clip_SetTex(player, name.text, "mc_list_plate_on", kLitFull);
        Clip_Show(player, name.text, "mc_icon_custom", false);
    }
}

void drawList(EvoZWork *work)
{
    constexpr const char *kCommands = "mc_custom_yajirusi";
    constexpr i32 kWidth = 256, kHeight = 64;
    constexpr Real kDim = 0.4_r;
    FlashPlayer *player = &work->listPlayer;
    if (work->showsItems) {
        drawItems(work);
    } else {
        for (i32 slot = 0; slot < EvoZWork::kSlots; slot++)
            drawSlot(work, slot);
        ItemList_DrawTabs(&work->items);
    }
    // Dimmed when the tab fits on one page and there is nothing to scroll.
    const bool scrolls = work->items.counts[work->items.tab] > work->items.style->page;
    Clip_SetColor(player, nullptr, "mc_scroll_bar_point", scrolls ? 1.0_r : kDim);
    // The other way round from drawStatus: here the level is the small number and the used points
    // the big one.
    drawNumber(player, nullptr, "mc_ability_limit_s_num", EvoZ_GetLevel(work), kSmall);
    drawNumber(player, nullptr, "mc_ability_limit_big_num", work->used, kBig);
    Clip_SetCell(player, kCommands, "mc_yajirusi_left", {0, 0, 32, 32});
    Clip_SetCell(player, kCommands, "mc_yajirusi_right", {32, 0, 32, 32});
    Clip_SetCell(player, kCommands, "mc_text_custm", {0, work->command * kHeight, kWidth, kHeight});
}

// Sets up the clips of all three players and draws nothing itself, so it must run before the first
// Flash_Draw.
void prepare(EvoZWork *work)
{
    const bool isHighest = EvoZ_GetNextLevelExp(work) == 0;
    FacePicture_Show(&work->loaders.faces[0], &work->player, "mc_single_chara_l");
    Clip_SetLine(&work->player, nullptr, "mc_name_text_l", work->character, &work->name);
    Clip_SetLine(&work->player, nullptr, "mc_form_text_l", work->character, &work->form);
    drawMenu(work, isHighest);
    drawPurchase(work);
    drawExperience(work, isHighest);
    drawStatus(work);
    drawList(work);
    Reel_Prepare(&work->reel, 0, work->rows > 1);
}

} // namespace

void EvoZ_Draw(EvoZWork *work)
{
    Port_MenuPage(kPageEquipment);
    Screen_DrawBackground(work->background);
    prepare(work);
    Flash_PortPortraits(work->textures[EvoZWork::kPortrait], nullptr);
    Flash_Draw(&work->player);
    // Drawn between the main player and the list, so the list covers the reel where they meet.
    if (!(work->flags & EvoZWork::kReelHidden))
        Flash_Draw(&work->reel.player);
    Flash_Draw(&work->listPlayer);
    // Text still waiting goes out here, before the password window and the help, which are to lie
    // over it.
    Font_FlushAll();
    Flash_PortPortraits(nullptr, nullptr);
    PassWin_Draw();
    ItemHelp_Draw(work->helpItem);
    Port_MenuPage(0);
}
