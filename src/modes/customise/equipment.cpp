/*
 * Runs the screen on which a fighter's item sets are filled and emptied. EvoZ_Run owns the frame
 * loop, and one EvoZWork, reached through gEvoZ, holds the cursor, movies, lists and dialog state
 * between EvoZ_Init and EvoZ_Term. Changes go straight into the save data's character records and
 * mark the progress as unsaved. After a change, EvoZ_RefreshStatus has to run, because
 * EvoZ_CanEquip relies on the cost it stores. Questions are answered over several frames by a
 * small state machine.
 */
#include "modes/customise/equipment.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "modes/customise/experience.h"
#include "modes/data_center/password_window.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

#include <algorithm>

Ref<EvoZWork> gEvoZ;

namespace {

constexpr ScreenPicture kPictures[43] = {
    {12, 0}, {5, 0},  {5, 1},  {5, 2},  {6, 0},  {5, 3},  {6, 1},  {7, 0},  {7, 1},  {7, 2},  {11, 2},
    {7, 4},  {7, 3},  {7, 5},  {9, 0},  {9, 1},  {9, 2},  {3, 0},  {4, 0},  {3, 2},  {3, 1},  {4, 1},
    {3, 3},  {4, 2},  {22, 1}, {3, 4},  {4, 3},  {8, 0},  {8, 1},  {8, 2},  {17, 0}, {17, 2}, {},
    {},      {10, 0}, {11, 0}, {10, 1}, {10, 2}, {10, 3}, {10, 4}, {11, 1}, {16, 0}, {},
};
constexpr ScreenPicture kReelPicture[kReelPictures] = {
    {18, 0}, {19, 1}, {18, 1}, {21, 0}, {19, 2}, {19, 4}, {19, 3}, {20, 0}, {}, {}, {22, 0}, {}, {},
    {},      {},      {},      {},      {22, 1}, {},      {},      {},      {}, {}, {},      {},
};
constexpr ScreenPicture kListPictures[26] = {
    {14, 1}, {14, 0}, {11, 0}, {10, 1}, {10, 2}, {10, 3}, {14, 2}, {30, 0}, {22, 1}, {15, 0}, {25, 4}, {26, 0}, {28, 0},
    {28, 0}, {},      {29, 0}, {27, 1}, {27, 0}, {26, 1}, {25, 0}, {25, 2}, {25, 1}, {25, 3}, {24, 1}, {24, 0}, {24, 2},
};

constexpr ItemListStyle kItemStyle = {
    .page = 6,
    .end = 5,
    .firstPlate = 2,
    .tabs = kTabAi,
    .barFactor = 6.16_r,
    .childrenAdvance = true,
    .window = {0, 512, 198, 412},
    .textBottom = 408,
};

void createMovie(FlashPlayer *player, const void *sprites, i32 entry, FlashTextures textures)
{
    Flash_Create(player, Archive_GetEntry(sprites, entry), textures);
    Flash_Play(player, 1);
}

void loadBackground(EvoZWork *work)
{
    constexpr i32 kBackground = 1756;
    work->backgroundFile = Sprite_LoadFile(kBackground);
    work->background = TexSet_Open(work->backgroundFile);
}

// The other screens share the cursor, so it may stand where this one has nobody.
void initCursor(EvoZWork *work)
{
    TeamPick &pick = gProgress->teams[0][0];
    const i32 cell = pick.row * GridCell::kColumns + pick.column;
    // The range is tested first, so that ChrGrid_IsSelectable never gets a cell outside the grid.
    // The correction is written to the shared pick itself, so the other screens see it too.
    if (cell < 0 || cell >= work->cellCount || !ChrGrid_IsSelectable(work->cells, cell)) {
        pick.column = pick.row = 0;
        ChrGrid_FixCursor(work->cells, &pick.column, &pick.row, work->rows);
    }
    work->column = pick.column;
    work->row = pick.row;
}

void initGrid(EvoZWork *work)
{
    const auto layout = Archive_GetList<GridCell>(work->sprites, 33);
    // EvoZ_GetRecord uses a cell's number as an index into the character records, so the layout is
    // cut to the number of character slots.
    ChrGrid_Build(&work->cellCount, work->cells,
                  layout.first(std::min<size_t>(layout.size(), SaveData::kCharacterSlots)), nullptr, nullptr);
    // This has to be set before initCursor, which hands it to ChrGrid_FixCursor.
    work->rows = work->cellCount / GridCell::kColumns;
    initCursor(work);
    Reel_Init(&work->reel, work->sprites, kReelPicture, 23, Archive_GetEntry(work->sprites, 36));
    Reel_ShowRow(&work->reel, work->cells, work->row);
    // The reel's ids belong to the row that it shows, so the row has to be shown before the
    // character is read.
    work->character = work->reel.ids[work->column];
}

void initTexts(EvoZWork *work)
{
    const auto text = [work](i32 entry) { return Archive_GetEntry<const TextTable>(work->sprites, entry); };
    TextBox_Init(&work->name, text(34), 1);
    TextBox_Init(&work->form, text(35), 3);
    TextBox_Init(&work->slotItem, text(37), 6);
    TextBox_SetDeferred(&work->slotItem, 1);
    for (TextBox &box : work->slotNames) {
        TextBox_Init(&box, text(37), 6);
        TextBox_SetDeferred(&box, 1);
    }
}

void initItems(EvoZWork *work)
{
    ItemList_Init(&work->items, &work->listPlayer, &kItemStyle, Archive_GetEntry<const TextTable>(work->sprites, 37));
    for (i32 item = 0; item < SaveData::kItems; item++) {
        if (Item_IsListed(item))
            ItemList_Add(&work->items, item, ItemTbl_Get()[item].kind != ItemTblEntry::kAi);
    }
}

bool isSlotOfRow(i32 slot)
{
    return slot < EvoZWork::kAiSlot;
}

} // namespace

i32 EvoZ_Run(i32 member)
{
    EvoZ_Init(member);
    Screen_FadeIn();
    EvoZWork *work = gEvoZ;
    for (;;) {
        Loaders_Update(&work->loaders);
        Screen_BeginFrame();
        const bool isHeld = gProgress->flags & ProgressRecord::kInputHeld;
        if (!isHeld)
            EvoZ_Update(work);
        EvoZ_Draw(work);
        EvoZ_UpdateDialog(work);
        Screen_EndFrame();
        if (isHeld || ColorFade_IsFadingOut())
            continue;
        // Input stops once the fade-out begins. When it is done, the loop still goes on until the
        // loaders are idle, so that EvoZ_Term doesn't free what a load is using. While input is
        // held, the screen is drawn but neither updated nor left.
        if (!ColorFade_IsOutDone())
            EvoZ_Input(work);
        else if (Loaders_AreIdle(&work->loaders))
            break;
    }
    // Waits for the drawing under way before the memory behind it is freed.
    sceGsSyncPath(0, 0);
    EvoZ_Term();
    Dma_ResetBuffers();
    return 0;
}

void EvoZ_Init(i32 member)
{
    gEvoZ = Heap_New<EvoZWork>();
    EvoZWork *work = gEvoZ;
    work->sprites = Screen_Unpack(kSlotCustomise, member);
    loadBackground(work);
    Screen_BindPictures(work->sprites, kPictures, 43, work->textures);
    Screen_BindPictures(work->sprites, kListPictures, 26, work->listTextures);
    createMovie(&work->player, work->sprites, 13, work->textures);
    createMovie(&work->listPlayer, work->sprites, 31, work->listTextures);
    ItemHelp_Init(Archive_GetEntry(work->sprites, 2));
    PassWin_Init(Archive_GetEntry(work->sprites, 38));
    Dialog_Init(Archive_GetEntry(work->sprites, 32), Archive_GetEntry<const TextTable>(work->sprites, 39), 0);
    Dialog_SetLayout(0);

    // The grid chooses the character, which the portrait and the status below depend on.
    initGrid(work);
    Loaders_Init(&work->loaders, 1, false);
    FacePicture_Load(&work->loaders, 0, work->character, &work->textures[EvoZWork::kPortrait]);
    initTexts(work);
    initItems(work);
    EvoZ_RefreshStatus(work);
}

void EvoZ_Term()
{
    EvoZWork *work = gEvoZ;
    PassWin_Term();
    Dialog_Term();
    ItemHelp_Term();
    Flash_Destroy(&work->player);
    Reel_Term(&work->reel);
    Flash_Destroy(&work->listPlayer);
    Loaders_Term(&work->loaders);
    Heap_Free(work->backgroundFile);
    Heap_Free(work->sprites);
    Heap_Free(work);
    gEvoZ = nullptr;
}

void EvoZ_Update(EvoZWork *work)
{
    constexpr u32 kListSwitched = 1 << 0, kReelGone = 1 << 1;
    Flash_Advance(&work->player);
    if (!(work->flags & EvoZWork::kReelHidden)) {
        Reel_Update(&work->reel);
        if (work->reel.player.triggers & kReelGone)
            work->flags |= EvoZWork::kReelHidden;
    }
    Flash_Advance(&work->listPlayer);
    // The lists change places at the frame where the movie gives its trigger, not when the switch
    // is asked for. EvoZ_ToggleList clears kSwitching, so one request switches once.
    if (work->flags & EvoZWork::kSwitching && work->listPlayer.triggers & kListSwitched)
        EvoZ_ToggleList(work);
    EvoZ_UpdateExperience(work);
}

void EvoZ_Ask(EvoZWork *work, EvoZQuestion question)
{
    work->question = question;
    work->answer = 0;
    work->dialogState = kDialogAsks;
    Dialog_Start(kDialogOpen);
    Dialog_SetCursor(1);
    Dialog_SetChoices(2);
}

// A yes shows for a moment before it counts.
static void EvoZ_UpdateAnswer(EvoZWork *work)
{
    constexpr i32 kDelay = 12;
    if (work->answer == 0) {
        work->answer = Dialog_Input(1);
        // The delay is set anew on each frame without an answer. After a yes, twelve calls return
        // early, counting the one that got it, and the thirteenth acts. A no (below 0) acts at
        // once.
        work->answerDelay = kDelay;
    }
    if (work->answer == 0 || (work->answer > 0 && work->answerDelay-- > 0))
        return;
    if (work->answer < 0)
        Dialog_SetCursor(1);
    else if (work->question == kAskToBuy)
        EvoZ_StartTransfer(work);
    else
        EvoZ_RemoveAll(work);
    Dialog_Start(kDialogClose);
    work->dialogState = kDialogCloses;
}

void EvoZ_UpdateDialog(EvoZWork *work)
{
    if (work->dialogState == kDialogAsks)
        EvoZ_UpdateAnswer(work);
    else if (work->dialogState == kDialogCloses && Dialog_IsClosed())
        work->dialogState = kDialogNone;
    // The question's value doubles as the number of its message. Message and drawing are handled
    // in every state, so that the closing movement shows as well.
    Dialog_SetMsg(work->question);
    Dialog_Draw(1);
}

CharacterRecord *EvoZ_GetRecord(const EvoZWork *work)
{
    return &gSaveData->charRecords[work->row * GridCell::kColumns + work->column];
}

ItemSet *EvoZ_GetSet(const EvoZWork *work)
{
    return &EvoZ_GetRecord(work)->equipment[work->set];
}

i32 EvoZ_GetLevel(const EvoZWork *work)
{
    return ChrTbl_Get(work->character)->level + EvoZ_GetRecord(work)->levels;
}

void EvoZ_RefreshStatus(EvoZWork *work)
{
    ItemSet *set = EvoZ_GetSet(work);
    // Call this after any change to the set, the character or the level: `used` is the cost that
    // EvoZ_CanEquip counts with.
    work->used = ItemSet_Fit(set, ItemTbl_Get(), EvoZ_GetLevel(work), &work->usable);
    DcStatus_Calc(&work->status, set, work->character, ItemTbl_Get());
}

i32 EvoZ_CanEquip(const EvoZWork *work, i32 item)
{
    const ItemTblEntry *items = ItemTbl_Get();
    const ItemSet &set = *EvoZ_GetSet(work);
    if (!Save_HasItem(item) || !ItemTbl_CanEquip(item, work->character, items))
        return 0;
    // Slots hold the item's number plus 1, and 0 means empty. The item being replaced gives its
    // cost back: at level 10 with 9 used, swapping a cost of 3 for 4 gives 10 and fits, while 5
    // gives 11 and is refused.
    const i32 replaced = set.items[work->slot];
    const i32 gained = replaced ? items[replaced - 1].cost : 0;
    if (EvoZ_GetLevel(work) < work->used - gained + items[item].cost)
        return 0;
    // Two items of the same kind and group can't share the row. The chosen slot is left out, since
    // its item is about to go.
    for (i32 slot = 0; isSlotOfRow(slot); slot++) {
        const i32 other = set.items[slot] - 1;
        if (slot != work->slot && other >= 0 && items[other].kind == items[item].kind &&
            items[other].group == items[item].group)
            return 0;
    }
    return 1;
}

void EvoZ_RemoveItem(EvoZWork *work)
{
    u16 *items = EvoZ_GetSet(work)->items;
    if (isSlotOfRow(work->slot)) {
        // Later items move down, so the row keeps no gap: A B C without B becomes A C and an empty
        // slot. For the row's last slot nothing is copied, and it is just emptied. The AI slot
        // stands apart and never moves.
        std::copy(items + work->slot + 1, items + EvoZWork::kAiSlot, items + work->slot);
        items[EvoZWork::kAiSlot - 1] = 0;
    } else {
        items[work->slot] = 0;
    }
    gProgress->flags |= ProgressRecord::kUnsaved;
    EvoZ_RefreshStatus(work);
}

void EvoZ_RemoveAll(EvoZWork *work)
{
    *EvoZ_GetSet(work) = {};
    gProgress->flags |= ProgressRecord::kUnsaved;
    EvoZ_RefreshStatus(work);
    // EvoZ_ClipGoto finds the plate through work->slot, so the old plate has to be switched off
    // before the slot changes.
    EvoZ_ClipGoto(work, kClipSlot, "fl_off_start");
    work->slot = 0;
    EvoZ_ClipGoto(work, kClipSlot, "fl_on_start");
}

// Both lists show in the same clips.
void EvoZ_ToggleList(EvoZWork *work)
{
    work->flags &= ~EvoZWork::kSwitching;
    work->showsItems = !work->showsItems;
    EvoZ_ClipGoto(work, kClipSlot, work->showsItems ? "fl_off_start" : "fl_on_start");
    if (work->showsItems)
        return ItemList_SendRow(&work->items, "fl_on_start");
    // Back at the slots, the plates lose their clipping windows. Clip names count from 1, hence
    // the loop's range.
    for (i32 plate = 1; plate <= EvoZWork::kSlots; plate++) {
        const FlashClipRef clip = Clip_Find(&work->listPlayer, nullptr, Clip_Number("mc_list_plate_%d", plate).text);
        Clip_SetWindow(&work->listPlayer, &clip, nullptr);
    }
}

void EvoZ_ClipGoto(EvoZWork *work, EvoZClip clip, const char *label)
{
    // Each clip is found from the cursor's present place, so send a label before moving the
    // cursor. Plate and slot count from 0 but their clips from 1: slot 0 is mc_list_plate_1. The
    // digit is used as it stands.
    switch (clip) {
    case kClipChip:
        return Reel_SendChip(&work->reel, work->column, label);
    case kClipPlate:
        return Clip_Goto(&work->player, nullptr, Clip_Number("menu_plate_%d", work->plate + 1).text, label);
    case kClipSelector:
        return Clip_Goto(&work->player, nullptr, "mc_select_plate", label);
    case kClipSlot:
        return Clip_Goto(&work->listPlayer, nullptr, Clip_Number("mc_list_plate_%d", work->slot + 1).text, label);
    case kClipDigit:
        return Clip_Goto(&work->player, nullptr, Clip_Number("mc_num_zp_%d", work->digit).text, label);
    }
}
