/*
 * Runs an item panel for each side, held in gItemPanel by row. ItemPanel_SetChara copies an item
 * set and works out how many plates the fighter's level allows; the cursor, the input and the
 * drawing all go by that number. ItemPanel_Show and ItemPanel_Hide start the movie and set flags,
 * while ItemPanel_Update advances it and ends a closing when the movie signals. ItemPanel_Draw
 * only fills and draws, so Update has to run in each frame too.
 */
#include "menus/select/item_panel.h"

#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/select/sounds.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <algorithm>

Ref<ItemPanelWork> gItemPanel[2];

namespace {

constexpr i32 kLastPlate = kItemPlates - 1; // for what steers a computer fighter; any level may use it
constexpr u32 kClosed = 1 << 1;             // the movie's signal
constexpr i32 kStoredCharacterLevel = 10;

constexpr SelectSound kSoundPanel = {2, 4};

constexpr const char *kSelectPlate = "mc_select_plate", *kListPlate = "mc_list_plate_%d";
constexpr const char *kOn = "fl_on_start", *kOff = "fl_off_start";

constexpr i32 kPictures = 13;
constexpr ScreenPicture kPicture[2][kPictures] = {
    {{1, 0}, {2, 0}, {2, 1}, {3, 0}, {3, 1}, {6, 0}, {7, 0}, {8, 0}, {9, 0}, {10, 0}, {11, 0}, {12, 0}, {16, 0}},
    {{1, 0}, {2, 0}, {2, 1}, {3, 0}, {3, 1}, {6, 1}, {7, 0}, {8, 0}, {9, 0}, {10, 0}, {11, 0}, {12, 0}, {16, 0}},
};

// The usable plates are 0 to usable - 1 and, whatever the level, the last one. With usable 3 they
// are 0, 1, 2 and 7.
bool isUsable(const ItemPanelWork *panel, i32 plate)
{
    return plate == kLastPlate || plate < panel->usable;
}

void lightPlates(i32 row)
{
    ItemPanel_ClipGoto(row, 0, kOn);
    ItemPanel_ClipGoto(row, 1, kOn);
}

void play(i32 row, const char *label)
{
    Flash_GotoLabel(&gItemPanel[row]->player, label, 1);
    Select_Play(kSoundPanel);
}

// Going up from the last plate skips those beyond the level: with usable 3 it leads to plate 2.
// The clamp keeps plate 0 within reach when usable is 0, and stops at plate 6 when all 8 are
// usable, so that the cursor doesn't stay where it is.
i32 plateAbove(const ItemPanelWork *panel)
{
    if (panel->cursor == 0)
        return kLastPlate;
    return panel->cursor == kLastPlate ? std::clamp(panel->usable, 1, kLastPlate) - 1 : panel->cursor - 1;
}

// The first plate that isn't usable sends the cursor to the last one: with usable 3, plate 2 is
// followed by 7, and 7 by 0.
i32 plateBelow(const ItemPanelWork *panel)
{
    if (panel->cursor == kLastPlate)
        return 0;
    return isUsable(panel, panel->cursor + 1) ? panel->cursor + 1 : kLastPlate;
}

// ItemPanel_ClipGoto finds the plate by the cursor, so the old plate must be turned off before the
// cursor changes and the new one lit after it.
void moveCursor(i32 row, i32 plate)
{
    ItemPanel_ClipGoto(row, 1, kOff);
    gItemPanel[row]->cursor = plate;
    ItemPanel_ClipGoto(row, 1, kOn);
    Select_Play(kSoundMove);
}

// Item ids count from 1. An empty plate holds 0, which gets the refusing sound and tells the
// caller of ItemPanel_Input that there is no help to open.
i32 chooseItem(i32 row)
{
    ItemPanel_ClipGoto(row, 1, "fl_ok");
    const i32 item = gItemPanel[row]->items.items[gItemPanel[row]->cursor];
    Select_Play(item ? kSoundConfirm : kSoundRefused);
    return item;
}

// The numbers lie four to a row on their sheet: 10 is in column 2 of row 2, which at size 64 is
// the cell at (128, 128).
void drawNumber(FlashPlayer *player, const char *name, i32 value, i32 size)
{
    constexpr i32 kColumns = 4;
    Clip_SetCell(player, nullptr, name, {value % kColumns * size, value / kColumns * size, size, size});
}

void drawHead(ItemPanelWork *panel, i32 row)
{
    constexpr i32 kArrow = 32, kTextWidth = 256, kTextHeight = 32;
    FlashPlayer *player = &panel->player;
    Clip_SetCell(player, kSelectPlate, row ? "mc_yajirusi_right" : "mc_yajirusi_left",
                 {row * kArrow, 0, kArrow, kArrow});
    Clip_SetText(player, kSelectPlate, "mc_select_text", {0, panel->set * kTextHeight, kTextWidth, kTextHeight});
    Clip_SetLine(player, nullptr, "mc_name_text", panel->fighter, &panel->name);
    Clip_SetLine(player, nullptr, "mc_form_text", panel->fighter, &panel->form);
    drawNumber(player, "mc_ability_limit_big_num", panel->used, 64);
    drawNumber(player, "mc_ability_limit_s_num", panel->level, 32);
}

// The set has ids from 1 and the item table counts from 0, so an empty plate becomes item -1, for
// which ItemIcons_Set hides both icons. A plate beyond the level has its own picture when off,
// whether or not it holds an item.
void drawPlate(ItemPanelWork *panel, i32 plate)
{
    // Pictures of a plate, by their place behind that of its bitmap.
    constexpr i32 kLitFull = 0, kLitEmpty = 1, kFull = 4, kEmpty = 5, kBeyondLevel = 7;

    FlashPlayer *player = &panel->player;
    const ClipName name = Clip_Number(kListPlate, plate + 1);
    const i32 item = panel->items.items[plate] - 1;
    const i32 plain = item >= 0 ? kFull : kEmpty;
    Clip_SetTex(player, name.text, "mc_list_plate_off", isUsable(panel, plate) ? plain : kBeyondLevel);
    Clip_SetTex(player, name.text, "mc_list_plate_on", item >= 0 ? kLitFull : kLitEmpty);
    Clip_Show(player, name.text, "mc_icon_custom", plate == panel->cursor);
    Clip_SetCell(player, name.text, "mc_icon_custom", {64, 0, 64, 64});
    ItemIcons_Set(player, name.text, item);
    Clip_SetLine(player, name.text, "mc_dammy_text", item, &panel->itemNames[plate]);
}

} // namespace

// The row chooses the side's movie, entry 4 or 5, and the text presets. Pictures are bound before
// the movie is created with them.
void ItemPanel_Init(const void *resource, i32 row)
{
    gItemPanel[row] = Heap_New<ItemPanelWork>();
    ItemPanelWork *panel = gItemPanel[row];
    Screen_BindPictures(resource, kPicture[row], kPictures, panel->textures);
    Flash_Create(&panel->player, Archive_GetEntry(resource, 4 + row), panel->textures);
    Screen_ComparePictures(panel->player, kPicture[row], kPictures);
    Flash_Play(&panel->player, 1);

    TextBox_Init(&panel->name, Archive_GetEntry<const TextTable>(resource, 13), 1 + row);
    TextBox_Init(&panel->form, Archive_GetEntry<const TextTable>(resource, 14), 3 + row);
    TextBox_SetDeferred(&panel->name, 1);
    TextBox_SetDeferred(&panel->form, 1);
    for (TextBox &box : panel->itemNames) {
        TextBox_Init(&box, Archive_GetEntry<const TextTable>(resource, 15), 6);
        TextBox_SetDeferred(&box, 1);
    }
}

void ItemPanel_Term(i32 row)
{
    Flash_Destroy(&gItemPanel[row]->player);
    Heap_Free(gItemPanel[row]);
    gItemPanel[row] = nullptr;
}

// The set is copied into the panel, so fitting it to the level works on the copy and not on the
// save data.
void ItemPanel_SetChara(i32 row, i32 fighter, i32 index, i32 slot, i32 custom)
{
    ItemPanelWork *panel = gItemPanel[row];
    panel->items = custom ? gSaveData->storedChars[index].items : gSaveData->charRecords[index].equipment[slot];
    panel->fighter = fighter;
    panel->set = slot + 1;
    panel->level = ChrTbl_GetLevel(fighter, index, custom);
    panel->used = ItemSet_Fit(&panel->items, ItemTbl_Get(), panel->level, &panel->usable);
    // This comes after the fitting: a stored character shows 10 of 10, but his usable plates still
    // follow from the level that ChrTbl_GetLevel gave.
    if (custom)
        panel->level = panel->used = kStoredCharacterLevel;
    panel->cursor = 0;
}

// Clearing kClosing lets a panel be shown again while it is still closing; otherwise the movie's
// signal could hide it. Before the first update the plates aren't lit here, since ItemPanel_Update
// does that once the movie has advanced.
void ItemPanel_Show(i32 row)
{
    ItemPanelWork *panel = gItemPanel[row];
    play(row, "fl_evo_in");
    panel->flags = (panel->flags | ItemPanelWork::kShown) & ~ItemPanelWork::kClosing;
    if (panel->flags & ItemPanelWork::kPositioned)
        lightPlates(row);
}

// The panel stays shown, and goes on being updated and drawn, until its closing movie gives the
// signal.
void ItemPanel_Hide(i32 row)
{
    play(row, "fl_evo_cansel");
    gItemPanel[row]->flags |= ItemPanelWork::kClosing;
}

void ItemPanel_Update(i32 row)
{
    ItemPanelWork *panel = gItemPanel[row];
    if (!(panel->flags & ItemPanelWork::kShown))
        return;
    Flash_Advance(&panel->player);
    if (!(panel->flags & ItemPanelWork::kPositioned)) {
        lightPlates(row);
        panel->flags |= ItemPanelWork::kPositioned;
    }
    // The signal counts only during a closing, and is read after the advance in the same call.
    if (panel->flags & ItemPanelWork::kClosing && panel->player.triggers & kClosed)
        panel->flags &= ~(ItemPanelWork::kShown | ItemPanelWork::kClosing);
}

// One action is taken per call, in the order up, down, cross, back. Moves repeat while the button
// is held, the others need a new press. Closing with triangle or the side's own direction only
// unlights the plates and returns -1; the panel stays shown until ItemPanel_Hide.
i32 ItemPanel_Input(i32 row, const PadState *pad)
{
    const u32 back = kGameTriangle | (row ? kGameRight : kGameLeft);
    if (pad->gameRepeat & kGameUp) {
        moveCursor(row, plateAbove(gItemPanel[row]));
    } else if (pad->gameRepeat & kGameDown) {
        moveCursor(row, plateBelow(gItemPanel[row]));
    } else if (pad->gamePressed & kGameCross) {
        return chooseItem(row);
    } else if (pad->gamePressed & back) {
        ItemPanel_ClipGoto(row, 1, kOff);
        ItemPanel_ClipGoto(row, 0, kOff);
        return -1;
    }
    return 0;
}

void ItemPanel_Draw(i32 row)
{
    ItemPanelWork *panel = gItemPanel[row];
    if (!(panel->flags & ItemPanelWork::kShown))
        return;
    drawHead(panel, row);
    for (i32 plate = 0; plate < kItemPlates; plate++)
        drawPlate(panel, plate);
    // The text boxes are deferred, so their text is flushed after the movie and lands on top of
    // it.
    Flash_Draw(&panel->player);
    Font_FlushAll();
}

void ItemPanel_ClipGoto(i32 row, i32 kind, const char *label)
{
    ItemPanelWork *panel = gItemPanel[row];
    const ClipName plate = Clip_Number(kListPlate, panel->cursor + 1);
    Clip_Goto(&panel->player, nullptr, kind == 0 ? kSelectPlate : plate.text, label);
}
