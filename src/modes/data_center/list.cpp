/*
 * Shows the stored characters and lets the player open one to look at its items, read its password
 * or delete it. DcList_Run drives the frames, and DcList_Input hands the pad to the function that
 * belongs to list->state; those functions change the state and start the animations that go with
 * it. Opening a slot copies its character into list->stored, from which the items and the password
 * are then taken. Leaving sets kLeaving, which blocks the input while DcList_Run fades out.
 */
#include "modes/data_center/list.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/windows.h"
#include "modes/data_center/password_window.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"

Ref<const DcListWork> gDcList;

namespace {

constexpr i32 kListBottom = 313;
constexpr i32 kPicture = 7; // the bitmap that shows the character

// Entry 7 is empty because that texture, textures[kPicture], is given to FacePicture_Load. The
// count of 38 must agree with DcListWork::textures and the call in DcList_Init.
constexpr ScreenPicture kPictures[38] = {
    {19, 0}, {19, 1}, {19, 2}, {19, 3}, {19, 4}, {19, 5}, {19, 6}, {},      {3, 0},  {3, 1}, {3, 2}, {3, 3}, {4, 0},
    {20, 0}, {4, 1},  {3, 4},  {4, 2},  {3, 5},  {3, 6},  {4, 3},  {3, 7},  {3, 8},  {},     {},     {3, 9}, {3, 10},
    {4, 4},  {3, 11}, {3, 12}, {3, 13}, {},      {},      {3, 14}, {3, 15}, {3, 16}, {2, 0}, {2, 1}, {2, 3},
};
constexpr ScreenPicture kItemPictures[17] = {
    {7, 0}, {7, 1}, {7, 2}, {8, 0}, {7, 3}, {7, 4},  {7, 5}, {6, 0}, {6, 0},
    {},     {7, 6}, {7, 7}, {7, 8}, {7, 9}, {7, 10}, {},     {},
};

enum Line : i32 {
    kChoose = 26,
    kGone = 27,
};

void play(DcListWork *list, const char *label)
{
    Flash_GotoLabel(&list->player, label, 1);
}

void openDetails(DcListWork *list)
{
    // The copy comes first, because the status and the picture are taken from it. It also keeps
    // the character at hand after a deletion has emptied the slot.
    list->stored = DcSlots_GetStored(DcSlots_GetCursor(&list->slots));
    DcStatus_Calc(&list->status, &list->stored.items, list->stored.character, list->itemTable);
    FacePicture_Request(&list->loaders, 0, list->stored.character);
    play(list, "fl_chara_details_in");
    MsgWin_Close();
    // The old plate goes off before plate becomes 0, since DcList_SendPlate addresses the current
    // one.
    DcList_SendPlate(list, "fl_off_start");
    list->plate = 0;
    DcList_SendPlate(list, "fl_on_start");
    list->state = kListDetails;
}

void inputSlots(DcListWork *list)
{
    // A move uses up the frame, so a button pressed together with it is passed over. Pages are
    // turned only when neither button was pressed.
    if (DcSlots_Move(&list->slots, &list->player))
        return;
    const u32 pressed = gPad[0].gamePressed;
    if (pressed & kGameCross) {
        // A negative character marks an empty slot, which is refused and leaves the state as it
        // is.
        const bool isEmpty = DcSlots_GetCharacter(&list->slots) < 0;
        DcSlots_SendPlate(&list->slots, &list->player, "fl_ok");
        Screen_PlaySound(isEmpty ? kScreenRefused : kScreenConfirm);
        if (!isEmpty)
            openDetails(list);
    } else if (pressed & kGameTriangle) {
        list->flags |= DcListWork::kLeaving;
        play(list, "fl_chara_list_cancel");
        MsgWin_Close();
        Screen_PlaySound(kScreenCancel);
    } else {
        DcSlots_TurnPage(&list->slots, &list->player);
    }
}

// Walks over empty places in the direction of step, which is 1 or -1. With items in places 0 and 4
// only, going down leads from 0 to 4, then to 7 and back to 0. The loop ends because
// DcList_IsSkipped lets the last place through even when it is empty.
void moveItem(DcListWork *list, i32 step)
{
    DcList_SendItem(list, "fl_off_start");
    do
        list->item = (list->item + step + DcListWork::kItems) % DcListWork::kItems;
    while (DcList_IsSkipped(list, list->item));
    DcList_SendItem(list, "fl_on_start");
}

void openItems(DcListWork *list)
{
    list->state = kListItems;
    Flash_GotoLabel(&list->itemPage, "fl_evo_in", 1);
    DcList_SendItem(list, "fl_off_start");
    // Starting from the last place, a step of 1 wraps to 0 and finds the first filled place. If
    // the character carries nothing, it comes back to place 7.
    list->item = DcListWork::kItems - 1;
    moveItem(list, 1);
}

void openPassword(DcListWork *list)
{
    list->state = kListPassword;
    PassWin_OpenEx(&list->stored.items, list->stored.character, list->stored.levels);
}

void askToDelete(DcListWork *list)
{
    constexpr i32 kQuestion = 2;
    list->state = kListDelete;
    Dc_Ask(kQuestion);
}

void inputDetails(DcListWork *list)
{
    // Indexed by list->plate, so the order must be that of the plates.
    constexpr void (*kOpen[])(DcListWork *) = {openItems, openPassword, askToDelete};
    constexpr i32 kPlates = 3;
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        DcList_SendPlate(list, "fl_off_start");
        // Up adds 2 instead of taking 1 away, which avoids a negative remainder: from plate 0 it
        // gives 2, from plate 2 it gives (2 + 2) % 3 = 1.
        list->plate = (list->plate + (pad.gameRepeat & kGameUp ? kPlates - 1 : 1)) % kPlates;
        DcList_SendPlate(list, "fl_on_start");
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        DcList_SendPlate(list, "fl_ok");
        Screen_PlaySound(kScreenConfirm);
        kOpen[list->plate](list);
    } else if (pad.gamePressed & kGameTriangle) {
        play(list, "fl_chara_details_out");
        MsgWin_Open();
        list->state = kListSlots;
        Screen_PlaySound(kScreenCancel);
    }
}

void inputItems(DcListWork *list)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        moveItem(list, pad.gameRepeat & kGameUp ? -1 : 1);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        DcList_SendItem(list, "fl_ok");
        const bool isItem = list->stored.items.items[list->item];
        Screen_PlaySound(isItem ? kScreenConfirm : kScreenRefused);
        // Only the last place can be reached while empty, as moveItem passes over the others.
        // There is nothing to explain then, so the state stays.
        if (!isItem)
            return;
        ItemHelp_Open();
        list->state = kListItemHelp;
    } else if (pad.gamePressed & kGameTriangle) {
        Flash_GotoLabel(&list->itemPage, "fl_evo_cansel", 1);
        DcList_SendItem(list, "fl_off_start");
        list->state = kListDetails;
        Screen_PlaySound(kScreenCancel);
    }
}

void inputItemHelp(DcListWork *list)
{
    const u32 pressed = gPad[0].gamePressed;
    if (!(pressed & (kGameCross | kGameTriangle)))
        return;
    ItemHelp_Close();
    list->state = kListItems;
    Screen_PlaySound(pressed & kGameCross ? kScreenConfirm : kScreenCancel);
}

void inputPassword(DcListWork *list)
{
    if (!(gPad[0].gamePressed & (kGameCross | kGameTriangle)))
        return;
    PassWin_Close();
    list->state = kListDetails;
    Screen_PlaySound(kScreenCancel);
}

// The record is only marked as empty, and the slots are loaded again so that they show it. With
// kUnsaved set, the customise menu starts a save when the player cancels out of it.
void deleteCharacter(DcListWork *list)
{
    gSaveData->storedChars[DcSlots_GetCursor(&list->slots)].character = StoredCharacter::kEmpty;
    DcSlots_Load(&list->slots);
    gProgress->flags |= ProgressRecord::kUnsaved;
}

// An answer takes effect in two steps. Yes deletes at once, but the next state only waits in
// answeredState until the dialog has closed. After yes the details then slide out and the guide
// speaks; after no the details take the pad again.
void inputDelete(DcListWork *list)
{
    if (Dialog_IsClosed()) {
        list->state = list->answeredState;
        if (list->state != kListDeleted)
            return;
        play(list, "fl_chara_details_out");
        MenuGuide_Say(&list->guide, kGone);
        MsgWin_Open();
        return;
    }
    const DcAnswer answer = Dc_GetAnswer();
    if (answer == kDcYes)
        deleteCharacter(list);
    if (answer != kDcNone)
        list->answeredState = answer == kDcYes ? kListDeleted : kListDetails;
}

void inputDeleted(DcListWork *list)
{
    // The slots get no input until the guide's line has been heard, since kChoose would replace
    // it.
    if (!Screen_IsHeard())
        return;
    list->state = kListSlots;
    MenuGuide_Say(&list->guide, kChoose);
}

// The text tables are entries of list->sprites, so the block must have been unpacked before this
// runs.
void initBoxes(DcListWork *list)
{
    const auto text = [list](i32 entry) { return Archive_GetEntry<const TextTable>(list->sprites, entry); };
    const TextTable *names = text(17), *forms = text(18);
    DcSlots_Init(&list->slots, names, forms, kListBottom);
    TextBox_Init(&list->name, names, 2);
    TextBox_Init(&list->form, forms, 4);
    TextBox_Init(&list->itemName, names, 2);
    TextBox_Init(&list->itemForm, forms, 4);
    for (TextBox &box : list->itemNames)
        TextBox_Init(&box, text(21), 6);
}

} // namespace

i32 DcList_Run(i32 member)
{
    DcListWork list;
    DcList_Init(&list, member);
    gDcList = &list;
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        DcList_Update(&list);
        DcList_Draw(&list);
        Screen_EndFrame();
        // Dc_FadeOut is reached only when kLeaving is set, and then once a frame until it reports
        // that the picture is black.
        if (list.flags & DcListWork::kLeaving && Dc_FadeOut())
            break;
        DcList_Input(&list);
        // Comes after the input, so that a picture which openDetails has just requested is already
        // known to the loaders.
        Loaders_Update(&list.loaders);
    }
    // The work lives on this stack, so the pointer must not outlast it. Transfers are waited for
    // before DcList_Term frees what they may still read.
    gDcList = nullptr;
    sceGsSyncPath(0, 0);
    DcList_Term(&list);
    Dma_ResetBuffers();
    return 0;
}

void DcList_Init(DcListWork *list, i32 member)
{
    *list = {};
    list->sprites = Screen_Unpack(kSlotDataCenter, member);
    u8 *sprites = list->sprites;
    list->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kPictures, 38, list->textures);
    Screen_BindPictures(sprites, kItemPictures, 17, list->itemTextures);
    Loaders_Init(&list->loaders, 1, false);
    FacePicture_Load(&list->loaders, 0, 0, &list->textures[kPicture]);
    Flash_Create(&list->player, Archive_GetEntry(sprites, 5), list->textures);
    Flash_Play(&list->player, 1);
    Flash_Create(&list->itemPage, Archive_GetEntry(sprites, 9), list->itemTextures);
    Flash_Play(&list->itemPage, 1);

    initBoxes(list);
    // Clearing the struct left 0 here, so the field is marked as empty until a slot is opened.
    list->stored.character = StoredCharacter::kEmpty;
    list->itemTable = Archive_GetEntry<const ItemTblEntry>(sprites, 15);
    Dc_InitGuide(&list->guide, Archive_GetEntry(sprites, 14));
    MsgWin_Init(Archive_GetEntry(sprites, 11), Archive_GetEntry<const TextTable>(sprites, 13), 1);
    MsgWin_Open();
    Dialog_Init(Archive_GetEntry(sprites, 12), Archive_GetEntry<const TextTable>(sprites, 22), 0);
    PassWin_Init(Archive_GetEntry(sprites, 10));
    ItemHelp_Init(Archive_GetEntry(sprites, 16));
}

void DcList_Term(DcListWork *list)
{
    Flash_Destroy(&list->player);
    Flash_Destroy(&list->itemPage);
    PassWin_Term();
    Dialog_Term();
    MsgWin_Term();
    ItemHelp_Term();
    Loaders_Term(&list->loaders);
    // Goes last, because the players, the windows and the text tables were all set up from this
    // block.
    Heap_Free(list->sprites);
}

void DcList_Update(DcListWork *list)
{
    Flash_Advance(&list->player);
    Flash_Advance(&list->itemPage);
    if (!(list->flags & DcListWork::kEntered)) {
        list->flags |= DcListWork::kEntered;
        play(list, "fl_chara_list_in");
    }
    // Waits until the opening animation lets the pad through, then lights the current plates and
    // speaks, once for the whole run.
    if (list->flags & DcListWork::kGreeted || !(list->player.flags & FlashPlayer::kPad))
        return;
    list->flags |= DcListWork::kGreeted;
    DcSlots_SendPlate(&list->slots, &list->player, "fl_on_start");
    DcList_SendPlate(list, "fl_on_start");
    DcList_SendItem(list, "fl_on_start");
    MenuGuide_Say(&list->guide, kChoose);
}

void DcList_Input(DcListWork *list)
{
    // Indexed by list->state, so the order must be that of DcListState.
    constexpr void (*kInput[])(DcListWork *) = {inputSlots,    inputDetails, inputItems,  inputItemHelp,
                                                inputPassword, inputDelete,  inputDeleted};
    const bool isBlocked = list->flags & DcListWork::kLeaving || gProgress->flags & ProgressRecord::kInputHeld;
    if (list->player.flags & FlashPlayer::kPad && !isBlocked)
        kInput[list->state](list);
}

void DcList_SendPlate(DcListWork *list, const char *label)
{
    Clip_Goto(&list->player, nullptr, Clip_Number("menu_plate_%d", list->plate + 1).text, label);
}

void DcList_SendItem(DcListWork *list, const char *label)
{
    Clip_Goto(&list->itemPage, nullptr, Clip_Number("mc_list_plate_%d", list->item + 1).text, label);
}

bool DcList_IsSkipped(const DcListWork *list, i32 item)
{
    // The last place is exempt, which gives moveItem a place to stop at when all the others are
    // empty.
    return item < DcListWork::kItems - 1 && list->stored.items.items[item] == 0;
}
