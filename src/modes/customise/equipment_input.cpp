// What the player does on the equipment screen.
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/select/sounds.h"
#include "modes/customise/equipment.h"
#include "modes/customise/experience.h"
#include "modes/data_center/password_window.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// The same three labels light, dim and confirm the chips, plates, selector, slots, tabs and rows.
constexpr const char *kOn = "fl_on_start", *kOff = "fl_off_start", *kOk = "fl_ok";

void play(EvoZWork *work, const char *label)
{
    Flash_GotoLabel(&work->player, label, 1);
}

void playList(EvoZWork *work, const char *label)
{
    Flash_GotoLabel(&work->listPlayer, label, 1);
}

void lightMenu(EvoZWork *work, const char *plate, const char *selector)
{
    EvoZ_ClipGoto(work, kClipPlate, plate);
    EvoZ_ClipGoto(work, kClipSelector, selector);
}

// Expects the cursor to stand on its new place already: the chip to light and the id both go by
// work->column. The row isn't looked at, since the reel holds one row of ids.
void showCharacter(EvoZWork *work)
{
    EvoZ_ClipGoto(work, kClipChip, kOn);
    work->character = work->reel.ids[work->column];
    EvoZ_RefreshStatus(work);
    FacePicture_Request(&work->loaders, 0, work->character);
}

void moveColumn(EvoZWork *work, bool left)
{
    // EvoZ_ClipGoto picks the clip by the cursor, so the old chip must be dimmed before the column
    // changes. Afterwards it couldn't be reached and would stay lit.
    EvoZ_ClipGoto(work, kClipChip, kOff);
    (left ? ChrGrid_MoveLeft : ChrGrid_MoveRight)(work->cells, &work->column, work->row);
    showCharacter(work);
    Select_Play(kSoundColumn);
}

void moveRow(EvoZWork *work, bool up)
{
    if (work->rows < 2)
        return;
    // The reel turns against the button: up plays the movement down.
    Reel_Scroll(&work->reel, up ? "fl_reel_down" : "fl_reel_up");
    EvoZ_ClipGoto(work, kClipChip, kOff);
    (up ? ChrGrid_MoveUp : ChrGrid_MoveDown)(work->cells, &work->column, &work->row, work->rows);
    // showCharacter reads the id out of the reel, so the reel must be given the new row first, or
    // the old row's fighter would be chosen.
    Reel_ShowRow(&work->reel, work->cells, work->row);
    showCharacter(work);
    Select_Play(up ? kSoundRowUp : kSoundRowDown);
}

// One action per call. Directions win over Cross, and Cross over Triangle. Moves repeat while
// held, but the buttons need a new press.
void inputGrid(EvoZWork *work, const PadState &pad)
{
    if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        moveColumn(work, pad.gameRepeat & kGameLeft);
    } else if (pad.gameRepeat & (kGameUp | kGameDown)) {
        moveRow(work, pad.gameRepeat & kGameUp);
    } else if (pad.gamePressed & kGameCross) {
        play(work, "fl_menu_in");
        Flash_GotoLabel(&work->reel.player, "fl_out", 1);
        EvoZ_ClipGoto(work, kClipChip, kOk);
        lightMenu(work, kOn, kOn);
        work->slot = 0;
        work->state = kEvoZMenu;
        Screen_PlaySound(kScreenConfirm);
    } else if (pad.gamePressed & kGameTriangle) {
        EvoZ_ClipGoto(work, kClipChip, kOff);
        play(work, "fl_chara_sele_cansel");
        Screen_FadeOut();
        Screen_PlaySound(kScreenCancel);
    }
}

void openSet(EvoZWork *work)
{
    lightMenu(work, kOk, kOff);
    play(work, "fl_custom_list_in");
    // The main player's label says custom and the list's says costum. Both are names to look up in
    // a movie, so they must not be made alike.
    playList(work, "fl_costum_list_in");
    EvoZ_ClipGoto(work, kClipSlot, kOn);
    work->state = kEvoZSet;
    Screen_PlaySound(kScreenConfirm);
}

void openPassword(EvoZWork *work)
{
    lightMenu(work, kOk, kOff);
    // The window is handed the set in the save itself, not a copy.
    PassWin_OpenEx(EvoZ_GetSet(work), work->character, EvoZ_GetRecord(work)->levels);
    work->state = kEvoZPassword;
    Screen_PlaySound(kScreenConfirm);
}

void openExperience(EvoZWork *work)
{
    // A next level that costs 0 means there is none. Then just the refusal sounds, and the state
    // stays at the menu.
    const bool isHighest = EvoZ_GetNextLevelExp(work) == 0;
    Screen_PlaySound(isHighest ? kScreenRefused : kScreenConfirm);
    if (!isHighest)
        EvoZ_OpenPurchase(work);
}

void closeMenu(EvoZWork *work)
{
    play(work, "fl_menu_cansel");
    // EvoZ_Draw skips the reel while this flag is set, so it is cleared before the reel's way in
    // is played.
    work->flags &= ~EvoZWork::kReelHidden;
    Flash_GotoLabel(&work->reel.player, "fl_in", 1);
    EvoZ_ClipGoto(work, kClipChip, kOn);
    lightMenu(work, kOff, kOff);
    work->state = kEvoZGrid;
    Screen_PlaySound(kScreenCancel);
}

void inputMenu(EvoZWork *work, const PadState &pad)
{
    // In the order of EvoZPlate, as the plate is the index.
    constexpr void (*kOpen[kEvoZPlates])(EvoZWork *) = {openSet, openPassword, openExperience};
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        EvoZ_ClipGoto(work, kClipPlate, kOff);
        // Adding one less than the count steps back without going below 0: from plate 0, up gives
        // (0 + 2) % 3 = 2.
        work->plate = (work->plate + (pad.gameRepeat & kGameUp ? kEvoZPlates - 1 : 1)) % kEvoZPlates;
        EvoZ_ClipGoto(work, kClipPlate, kOn);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        work->set = (work->set + (pad.gameRepeat & kGameLeft ? EvoZWork::kSets - 1 : 1)) % EvoZWork::kSets;
        // The old place may lie behind a gap or past the usable slots of the new set. The first
        // slot can be chosen in any set.
        work->slot = 0;
        EvoZ_RefreshStatus(work);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        kOpen[work->plate](work);
    } else if (pad.gamePressed & kGameTriangle) {
        closeMenu(work);
    }
}

// Items fill the first slots without gaps. Behind them one more can be chosen, then the last slot.
i32 getSlotAbove(const EvoZWork *work)
{
    // Going up from a regular slot needs no check, because the slots before it are filled. The
    // first wraps to the last.
    if (work->slot != EvoZWork::kAiSlot)
        return work->slot == 0 ? EvoZWork::kAiSlot : work->slot - 1;
    const u16 *items = EvoZ_GetSet(work)->items;
    // Starts at the highest usable regular slot. The clamp keeps the result from 0 to 6, even if
    // no slot is usable.
    i32 slot = std::clamp(work->usable, 1, EvoZWork::kAiSlot) - 1;
    // Goes back until the slot or the one before it is filled, which ends on the first free place.
    // With items in slots 0 and 1 and five usable, it runs 4, 3, 2 and stops at 2. With two
    // usable, both filled, it stays at 1.
    while (slot > 0 && !items[slot] && !items[slot - 1])
        slot--;
    return slot;
}

i32 getSlotBelow(const EvoZWork *work)
{
    if (work->slot == EvoZWork::kAiSlot)
        return 0;
    // An empty slot ends the row, and so does the last usable one. With two usable slots, both
    // filled, down from slot 1 leads to slot 7.
    const bool canGoOn = EvoZ_GetSet(work)->items[work->slot] && work->slot + 1 < work->usable;
    return canGoOn ? work->slot + 1 : EvoZWork::kAiSlot;
}

void moveSlot(EvoZWork *work, i32 slot)
{
    EvoZ_ClipGoto(work, kClipSlot, kOff);
    work->slot = slot;
    EvoZ_ClipGoto(work, kClipSlot, kOn);
    Screen_PlaySound(kScreenMove);
}

void openItems(EvoZWork *work)
{
    // The last slot has a tab of its own. The others come back to the regular tab that was open
    // last.
    work->items.tab = work->slot == EvoZWork::kAiSlot ? i32{kTabAi} : work->itemTab;
    playList(work, "fl_list_in");
    // EvoZ_Input takes nothing while this is set, so no button acts between the two views.
    work->flags |= EvoZWork::kSwitching;
    ItemList_SendTab(&work->items, kOn);
    work->state = kEvoZItems;
}

// Plays no sound, since it is reached both by cancelling and by equipping, and each caller plays
// its own.
void closeItems(EvoZWork *work)
{
    playList(work, "fl_list_out");
    work->flags |= EvoZWork::kSwitching;
    ItemList_Light(&work->items, false);
    work->state = kEvoZSet;
}

void openHelp(EvoZWork *work, i32 item)
{
    ItemHelp_Open();
    work->helpItem = item;
    // Opening the help is what takes the mark of a new item away.
    Item_SetSeen(item);
    work->state = kEvoZHelp;
}

void runCommand(EvoZWork *work)
{
    const ItemSet &set = *EvoZ_GetSet(work);
    // The save counts items from 1, with 0 for an empty slot, so an empty slot gives -1 here.
    const i32 item = set.items[work->slot] - 1;
    const bool isSetEmpty = std::ranges::count(set.items, 0) == EvoZWork::kSlots;
    // What counts as empty depends on the command: the whole set for removing all, the selected
    // slot for help and removing, and nothing for equipping. On an empty slot with an item
    // elsewhere, removing is refused but removing all still asks.
    const bool isEmpty = work->command == kCommandRemoveAll ? isSetEmpty : work->command != kCommandEquip && item < 0;
    EvoZ_ClipGoto(work, kClipSlot, kOk);
    Screen_PlaySound(isEmpty ? kScreenRefused : kScreenConfirm);
    if (isEmpty)
        return;
    switch (work->command) {
    case kCommandEquip:
        return openItems(work);
    case kCommandHelp:
        // Tells inputHelp to return to the set, and that Cross closes the help instead of
        // equipping.
        work->flags |= EvoZWork::kHelpFromSet;
        return openHelp(work, item);
    case kCommandRemove:
        return EvoZ_RemoveItem(work);
    case kCommandRemoveAll:
        return EvoZ_Ask(work, kAskToRemoveAll);
    }
}

void inputSet(EvoZWork *work, const PadState &pad)
{
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        moveSlot(work, pad.gameRepeat & kGameUp ? getSlotAbove(work) : getSlotBelow(work));
    } else if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        work->command = (work->command + (pad.gameRepeat & kGameLeft ? kEvoZCommands - 1 : 1)) % kEvoZCommands;
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        runCommand(work);
    } else if (pad.gamePressed & kGameTriangle) {
        play(work, "fl_custom_list_cansel");
        playList(work, "fl_costum_list_cansel");
        lightMenu(work, kOn, kOn);
        EvoZ_ClipGoto(work, kClipSlot, kOff);
        work->state = kEvoZMenu;
        Screen_PlaySound(kScreenCancel);
    }
}

void inputPassword(EvoZWork *work, const PadState &pad)
{
    if (!(pad.gamePressed & kGameTriangle))
        return;
    PassWin_Close();
    lightMenu(work, kOn, kOn);
    work->state = kEvoZMenu;
    Screen_PlaySound(kScreenCancel);
}

void equip(EvoZWork *work)
{
    // If the item is refused, the help stays open and the set is left as it was.
    const bool canEquip = EvoZ_CanEquip(work, work->helpItem);
    Screen_PlaySound(canEquip ? kScreenConfirm : kScreenRefused);
    if (!canEquip)
        return;
    EvoZ_GetSet(work)->items[work->slot] = static_cast<u16>(work->helpItem + 1);
    gProgress->flags |= ProgressRecord::kUnsaved;
    // The level used must be counted again with the new item before the set is shown.
    EvoZ_RefreshStatus(work);
    ItemHelp_Close();
    closeItems(work);
}

void inputHelp(EvoZWork *work, const PadState &pad)
{
    // Read before the flag is cleared below, as the way back depends on it.
    const bool fromSet = work->flags & EvoZWork::kHelpFromSet;
    if (pad.gamePressed & kGameCross && !fromSet)
        return equip(work);
    // From the items, Cross has gone to equip by now, so Triangle alone gets further. From the
    // set, either button closes.
    if (!(pad.gamePressed & (kGameCross | kGameTriangle)))
        return;
    ItemHelp_Close();
    Screen_PlaySound(kScreenCancel);
    work->flags &= ~EvoZWork::kHelpFromSet;
    work->state = fromSet ? kEvoZSet : kEvoZItems;
    // Opening the help left the slot or the row at its confirmed label, so the same one is lit
    // again.
    if (fromSet)
        EvoZ_ClipGoto(work, kClipSlot, kOn);
    else
        ItemList_SendRow(&work->items, kOn);
}

void chooseItem(EvoZWork *work)
{
    const i32 item = ItemList_GetItem(&work->items);
    // The list also shows items that the player doesn't own. Their row reacts, but their help
    // stays closed.
    const bool isOwned = Save_HasItem(item);
    ItemList_SendRow(&work->items, kOk);
    Screen_PlaySound(isOwned ? kScreenConfirm : kScreenRefused);
    if (isOwned)
        openHelp(work, item);
}

void inputItems(EvoZWork *work, const PadState &pad)
{
    // True for any direction or page button, even if the cursor couldn't move, so Cross and
    // Triangle wait for a call without one.
    if (ItemList_Input(&work->items, &pad)) {
        // The last slot's tab isn't remembered, or the regular slots would open on it next time.
        if (work->items.tab != kTabAi)
            work->itemTab = work->items.tab;
    } else if (pad.gamePressed & kGameCross) {
        chooseItem(work);
    } else if (pad.gamePressed & kGameTriangle) {
        closeItems(work);
        Screen_PlaySound(kScreenCancel);
    }
}

} // namespace

void EvoZ_Input(EvoZWork *work)
{
    const bool isBusy = work->dialogState != kDialogNone || work->flags & EvoZWork::kSwitching;
    if (isBusy || !(work->player.flags & FlashPlayer::kPad))
        return;
    // The first chip is lit once, on the first call that gets past the check above.
    if (!(work->flags & EvoZWork::kChipLit)) {
        work->flags |= EvoZWork::kChipLit;
        EvoZ_ClipGoto(work, kClipChip, kOn);
    }
    const PadState &pad = gPad[0];
    // kEvoZLevelUp has no case, so buttons do nothing until EvoZ_UpdateExperience leaves that
    // state.
    switch (work->state) {
    case kEvoZGrid:
        return inputGrid(work, pad);
    case kEvoZMenu:
        return inputMenu(work, pad);
    case kEvoZSet:
        return inputSet(work, pad);
    case kEvoZPassword:
        return inputPassword(work, pad);
    case kEvoZPurchase:
        return EvoZ_InputPurchase(work);
    case kEvoZTransfer:
        if (pad.gamePressed & kGameCross)
            EvoZ_SkipTransfer(work);
        return;
    case kEvoZHelp:
        return inputHelp(work, pad);
    case kEvoZItems:
        return inputItems(work, pad);
    }
}
