/*
 * Keeps the list of stored characters, three of which are in view, and moves a cursor through it.
 * The slot under the cursor is the sum of the top slot in view and the cursor's row. DcSlots_Init
 * sets up the text boxes and copies the characters from the save data; the pad then changes only
 * top and row, and DcSlots_Draw fills the plates from them in each frame.
 */
#include "modes/data_center/slots.h"

#include "menus/clips.h"
#include "menus/screen.h"
#include "objects/files/character_files.h"
#include "sys/flash/player.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// The last top is the highest that still leaves no plate in view without a slot.
constexpr i32 kSlots = SaveData::kStoredCharacters, kShown = 3, kLastTop = kSlots - kShown;
constexpr i32 kLeft = 175, kTop = 106;
constexpr const char *kPlate = "mc_menu_plate2_%d";

void moveTop(DcSlots *slots, FlashPlayer *player, i32 step)
{
    slots->top = std::clamp(slots->top + step, 0, kLastTop);
    // The slot that scrolls out of view is kept for the extra plate. Down from top 5 gives top 6
    // and leaving 5; up from 5 gives top 4 and leaving 7.
    slots->leaving = step < 0 ? slots->top + kShown : slots->top - 1;
    Flash_GotoLabel(player, step < 0 ? "fl_chara_list_down" : "fl_chara_list_up", 1);
    Screen_PlaySound(kScreenMove);
}

void moveRow(DcSlots *slots, FlashPlayer *player, i32 step)
{
    // Labels go to the plate of the current row, so the old one is turned off before the row
    // changes and the new one lit after.
    DcSlots_SendPlate(slots, player, "fl_off_start");
    const i32 row = slots->row + step;
    if (0 <= row && row < kShown) {
        slots->row = row;
        Screen_PlaySound(kScreenMove);
    } else {
        // At the edge the row stays and the list moves beneath it.
        moveTop(slots, player, step);
    }
    DcSlots_SendPlate(slots, player, "fl_on_start");
}

void drawScrollBar(FlashPlayer *player, i32 top)
{
    constexpr i32 kLength = 181;
    const FlashClipRef knob = Clip_Find(player, nullptr, "mc_scroll_bar_point");
    Flash_ClipSetScale(player, &knob, 1.0_r, Real::fromBits(0x3F9B3EE6)); // 1.2128570
    // Multiplied first, because top / kSlots alone would be 0 in whole numbers.
    Flash_ClipSetOffset(player, &knob, 0, top * kLength / kSlots);
}

void drawPlate(DcSlots *slots, FlashPlayer *player, i32 plate)
{
    constexpr Real kDim = 0.5_r;
    const i32 slot = plate < kShown ? slots->top + plate : slots->leaving;
    // Before the first scrolling leaving is -1, which must not be used as an index and counts as
    // an empty slot.
    const i32 character = slot < 0 ? StoredCharacter::kEmpty : slots->characters[slot];
    const ClipName name = Clip_Number(kPlate, plate + 1);
    const FlashClipRef clip = Clip_Find(player, nullptr, name.text);
    Clip_SetWindow(player, &clip, &slots->window);
    // Empty slots are half transparent, except under the cursor.
    Flash_ClipSetAlpha(player, &clip, character >= 0 || plate == slots->row ? 1.0_r : kDim);

    Clip_SetLine(player, name.text, "mc_menu_text1_on", character, &slots->names[plate]);
    Clip_SetLine(player, name.text, "mc_menu_text2_on", character, &slots->forms[plate]);
}

} // namespace

void DcSlots_Init(DcSlots *slots, const TextTable *names, const TextTable *forms, i32 bottom)
{
    *slots = {};
    slots->leaving = -1;
    // The plates and their texts get the same bounds: left, right, top, bottom.
    slots->window = {kLeft, 511, kTop, bottom};
    for (i32 i = 0; i < kSlotPlates; i++) {
        TextBox_Init(&slots->names[i], names, 0);
        TextBox_Init(&slots->forms[i], forms, 0);
        TextBox_SetRect(&slots->names[i], kLeft, 511, kTop, bottom);
        TextBox_SetRect(&slots->forms[i], kLeft, 511, kTop, bottom);
    }
    DcSlots_Load(slots);
}

// The list shows this copy, so it has to be loaded again after the stored characters have changed.
void DcSlots_Load(DcSlots *slots)
{
    for (i32 slot = 0; slot < kSlots; slot++)
        slots->characters[slot] = DcSlots_GetStored(slot).character;
}

// Corrects a copy and leaves the save data as it is. A character out of range becomes empty, and
// items above kItems become 0, while kItems itself is still valid.
StoredCharacter DcSlots_GetStored(i32 slot)
{
    StoredCharacter stored = gSaveData->storedChars[slot];
    if (stored.character < 0 || stored.character >= kCharacters)
        stored.character = StoredCharacter::kEmpty;
    std::ranges::replace_if(
        stored.items.items, [](u16 item) { return item > SaveData::kItems; }, u16{0});
    return stored;
}

i32 DcSlots_GetCursor(const DcSlots *slots)
{
    return slots->top + slots->row;
}

i32 DcSlots_GetCharacter(const DcSlots *slots)
{
    return slots->characters[DcSlots_GetCursor(slots)];
}

void DcSlots_SendPlate(const DcSlots *slots, FlashPlayer *player, const char *label)
{
    Clip_Goto(player, nullptr, Clip_Number(kPlate, slots->row + 1).text, label);
}

bool DcSlots_Move(DcSlots *slots, FlashPlayer *player)
{
    const i32 slot = DcSlots_GetCursor(slots);
    const u32 buttons = gPad[0].gameRepeat;
    // Checking the ends of the whole list here means that moveRow scrolls only when there is a
    // slot to scroll to. Up comes first, but at slot 0 a held down still counts.
    const i32 step = buttons & kGameUp && slot > 0 ? -1 : buttons & kGameDown && slot < kSlots - 1 ? 1 : 0;
    if (step)
        moveRow(slots, player, step);
    return step != 0;
}

bool DcSlots_TurnPage(DcSlots *slots, FlashPlayer *player)
{
    const u32 buttons = gPad[0].gamePressed;
    // The row stays, so the cursor moves along with the page. Near an end the step is cut short:
    // from top 1, left leads to 0.
    const i32 step = buttons & kGameLeft && slots->top > 0           ? -kShown
                     : buttons & kGameRight && slots->top < kLastTop ? kShown
                                                                     : 0;
    if (step)
        moveTop(slots, player, step);
    return step != 0;
}

void DcSlots_Draw(DcSlots *slots, FlashPlayer *player)
{
    Clip_ShowArrows(player, slots->top > 0, slots->top < kLastTop);
    drawScrollBar(player, slots->top);
    for (i32 plate = 0; plate < kSlotPlates; plate++)
        drawPlate(slots, player, plate);
}
