/*
 * Lets the player type a password on a drawn keyboard and put the character it describes into a
 * slot. Two animations take turns, and pass->page tells which one is in use, while pass->state
 * picks the function that gets the pad. The states lead from typing to a wrong or a found
 * character, then to the slots with their two questions, and at last to the stored message. A
 * decoded character waits in pass->found and reaches the save data only through store. Leaving is
 * a flag, and DcPass_Run ends once the fade that follows is over.
 */
#include "modes/data_center/password_entry.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/grids.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/data_center/password_check.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"

#include <algorithm>

// Points to a local of DcPass_Run and is null outside its loop.
Ref<const DcPassWork> gDcPass;

namespace {

constexpr i32 kListBottom = 306;
constexpr i32 kPicture = 7; // the bitmap that shows the character

constexpr ScreenPicture kKeyboardPictures[30] = {
    {15, 0}, {15, 1}, {15, 2}, {15, 3}, {15, 4}, {15, 5}, {15, 6}, {1, 0},  {2, 0},  {2, 1},
    {1, 1},  {2, 2},  {1, 2},  {2, 3},  {1, 3},  {1, 4},  {1, 5},  {2, 4},  {1, 6},  {1, 7},
    {1, 8},  {2, 5},  {1, 9},  {2, 6},  {16, 0}, {16, 1}, {16, 2}, {11, 0}, {11, 1}, {11, 3},
};
// Entry 7 is empty because DcPass_Init gives that texture to the loader of the character's
// picture, so it must stay in step with kPicture.
constexpr ScreenPicture kCharacterPictures[37] = {
    {15, 0}, {15, 1}, {15, 2}, {15, 3}, {15, 4}, {15, 5}, {15, 6}, {},     {3, 0},  {3, 1},  {3, 2},  {3, 3},  {4, 0},
    {5, 0},  {4, 1},  {3, 4},  {3, 5},  {},      {},      {3, 6},  {3, 7}, {4, 2},  {3, 8},  {3, 9},  {3, 10}, {3, 11},
    {3, 12}, {},      {},      {3, 13}, {16, 0}, {16, 1}, {16, 2}, {4, 3}, {11, 0}, {11, 1}, {11, 3},
};

enum Line : i32 {
    kLineWrong = 19,
    kLineChoose = 20,
    kLineStored = 21,
};

enum Question : i32 {
    kAskOverwrite = 0,
    kAskStop = 1,
};

void play(DcPassWork *pass, DcPassPage page, const char *label)
{
    Flash_GotoLabel(&pass->players[page], label, 1);
}

void leave(DcPassWork *pass)
{
    pass->flags |= DcPassWork::kLeaving;
    play(pass, kPassKeyboard, "fl_input_out");
}

// The old key has to go dark before pass->key changes, because DcPass_SendKey gets no key of its
// own and works on the current one.
void goToKey(DcPassWork *pass, const DcKeyCursor &key)
{
    DcPass_SendKey(pass, "fl_off_start");
    pass->key = key;
    DcPass_SendKey(pass, "fl_on_start");
}

// Keeps the keyboard's page, so the letters shown do not change.
void goToOk(DcPassWork *pass)
{
    goToKey(pass, {pass->key.page, 4, 12});
}

// When DcPassText_Delete reports that it did nothing, the same button leaves the screen.
void deleteLetter(DcPassWork *pass)
{
    if (!DcPassText_Delete(&pass->text))
        leave(pass);
}

void checkText(DcPassWork *pass)
{
    if (DcPass_Decode(pass)) {
        // The state changes at once, but inputFound does nothing until handOver has switched to
        // the character's page.
        pass->state = kPassFound;
        play(pass, kPassKeyboard, "fl_new_character");
        return;
    }
    pass->state = kPassWrong;
    MenuGuide_Say(&pass->guide, kLineWrong);
    play(pass, kPassKeyboard, "fl_failure_in");
    MsgWin_Open();
}

void moveTextCursor(DcPassWork *pass, i32 step)
{
    // Holds the cursor within the 34 places of the longer password, 0 to 33.
    pass->text.cursor = std::clamp(pass->text.cursor + step, 0, kPasswordLength - 1);
}

void pressKey(DcPassWork *pass)
{
    // Sent before the key is acted on, since that may change the page or move the cursor
    // elsewhere.
    DcPass_SendKey(pass, "fl_ok");
    Screen_PlaySound(kScreenConfirm);
    const char key = DcKey_Get(pass->key);
    switch (key) {
    case kKeyEnd:
        return leave(pass);
    case kKeyCase:
        // There are two pages, 0 and 1, so this goes back and forth between them.
        pass->key.page ^= 1;
        return;
    case kKeyOk:
        return checkText(pass);
    case kKeyDelete:
        return deleteLetter(pass);
    case kKeyLeft:
        return moveTextCursor(pass, -1);
    case kKeyRight:
        return moveTextCursor(pass, 1);
    default:
        // When DcPassText_Put returns true the cursor jumps to the OK key, and the next Cross
        // checks the text.
        if (DcPassText_Put(&pass->text, key))
            goToOk(pass);
    }
}

// The shoulder buttons move over the text. Nothing else happens while one is held.
bool useShoulderButtons(DcPassWork *pass)
{
    constexpr u32 kBack = kGameL1 | kGameL2, kForth = kGameR1 | kGameR2;
    const PadState &pad = gPad[0];
    const i32 step = pad.gameRepeat & kBack ? -1 : pad.gameRepeat & kForth ? 1 : 0;
    const i32 before = pass->text.cursor;
    moveTextCursor(pass, step);
    if (pass->text.cursor != before)
        Screen_PlaySound(kScreenMove);
    // True even at an end of the text, where the cursor stays and no sound plays, so a held button
    // still keeps the other input out. If both directions are held, back wins.
    return step != 0;
}

bool moveKey(DcPassWork *pass)
{
    constexpr struct {
        u32 button;
        i32 rows, columns;
    } kMoves[] = {{kGameLeft, 0, -1}, {kGameRight, 0, 1}, {kGameUp, -1, 0}, {kGameDown, 1, 0}};
    // Takes one direction a frame, the first in the table: with left and up together only left
    // counts.
    for (const auto &move : kMoves) {
        if (!(gPad[0].gameRepeat & move.button))
            continue;
        DcKeyCursor key = pass->key;
        DcKey_Move(&key, move.rows, move.columns);
        goToKey(pass, key);
        Screen_PlaySound(kScreenMove);
        return true;
    }
    return false;
}

void inputTyping(DcPassWork *pass)
{
    // The order gives the shoulder buttons precedence over the directions, and those over the
    // buttons below. While the other page is still on screen nothing is typed.
    if (pass->page != kPassKeyboard || useShoulderButtons(pass) || moveKey(pass))
        return;
    const u32 pressed = gPad[0].gamePressed;
    if (pressed & kGameCircle) {
        pass->key.page ^= 1;
        Screen_PlaySound(kScreenConfirm);
    } else if (pressed & kGameStart) {
        // Start only moves to the OK key; it takes a Cross to check the text.
        goToOk(pass);
        Screen_PlaySound(kScreenConfirm);
    } else if (pressed & kGameCross) {
        pressKey(pass);
    } else if (pressed & kGameTriangle) {
        deleteLetter(pass);
        Screen_PlaySound(kScreenCancel);
    }
}

// The typed text is left as it is, so the player can correct a single letter.
void inputWrong(DcPassWork *pass)
{
    if (!Screen_IsHeard())
        return;
    Voice_StopWithLip();
    pass->state = kPassTyping;
    play(pass, kPassKeyboard, "fl_failure_out");
    MsgWin_Close();
}

void inputFound(DcPassWork *pass)
{
    if (pass->page != kPassCharacter || !Screen_IsConfirmed())
        return;
    pass->state = kPassSlots;
    play(pass, kPassCharacter, "fl_chara_list_in");
    MenuGuide_Say(&pass->guide, kLineChoose);
    MsgWin_Open();
}

// Overwrites whatever the slot under the cursor holds, so a filled one must be asked about first.
// The slots are loaded again to show the change, and kUnsaved makes the menu save when the player
// leaves the data center.
void store(DcPassWork *pass)
{
    gSaveData->storedChars[DcSlots_GetCursor(&pass->slots)] = pass->found;
    DcSlots_Load(&pass->slots);
    gProgress->flags |= ProgressRecord::kUnsaved;
}

void sayStored(DcPassWork *pass)
{
    MenuGuide_Say(&pass->guide, kLineStored);
    pass->state = kPassStored;
}

void confirmSlot(DcPassWork *pass)
{
    DcSlots_SendPlate(&pass->slots, &pass->players[kPassCharacter], "fl_ok");
    // A character of 0 or more means that the slot is taken. The question is then left to
    // inputOverwrite; an empty slot is filled at once.
    if (DcSlots_GetCharacter(&pass->slots) >= 0) {
        pass->state = kPassAskOverwrite;
        Dc_Ask(kAskOverwrite);
        return;
    }
    store(pass);
    sayStored(pass);
    Screen_PlaySound(kScreenConfirm);
}

void inputSlots(DcPassWork *pass)
{
    FlashPlayer *player = &pass->players[kPassCharacter];
    // A move or a turn of the page uses up the frame, so Cross cannot confirm a slot that the
    // cursor has only just reached.
    if (DcSlots_Move(&pass->slots, player) || DcSlots_TurnPage(&pass->slots, player))
        return;
    if (gPad[0].gamePressed & kGameTriangle) {
        pass->state = kPassAskStop;
        Dc_Ask(kAskStop);
        Voice_StopWithLip();
    } else if (gPad[0].gamePressed & kGameCross) {
        confirmSlot(pass);
    }
}

// Works in two steps: the answer is kept in answeredState, and the state changes only when the
// dialog has closed. Yes goes back to typing, no to the slots.
void inputStop(DcPassWork *pass)
{
    if (Dialog_IsClosed()) {
        pass->state = pass->answeredState;
        if (pass->state != kPassTyping)
            return;
        play(pass, kPassCharacter, "fl_chara_list_out");
        play(pass, kPassCharacter, "fl_input_in");
        MsgWin_Close();
        return;
    }
    if (const DcAnswer answer = Dc_GetAnswer())
        pass->answeredState = answer == kDcYes ? kPassTyping : kPassSlots;
}

void inputOverwrite(DcPassWork *pass)
{
    if (Dialog_IsClosed()) {
        pass->state = pass->answeredState;
        if (pass->state == kPassStored)
            sayStored(pass);
        return;
    }
    const DcAnswer answer = Dc_GetAnswer();
    // The character is stored as soon as yes is given, but the guide tells of it only after the
    // dialog has closed.
    if (answer == kDcYes)
        store(pass);
    // Zero means that there is no answer yet, so answeredState must not be touched.
    if (answer)
        pass->answeredState = answer == kDcYes ? kPassStored : kPassSlots;
}

void inputStored(DcPassWork *pass)
{
    if (!Screen_IsHeard())
        return;
    MsgWin_Close();
    play(pass, kPassCharacter, "fl_chara_list_out");
    pass->flags |= DcPassWork::kLeaving;
}

// Swaps the pages when the current animation signals that it has gone. The keyboard gives way to
// the character after a good password, and the character to the keyboard after a yes in inputStop.
void handOver(DcPassWork *pass)
{
    constexpr u32 kGone = 1 << 0;
    if (pass->players[kPassKeyboard].triggers & kGone) {
        pass->page = kPassCharacter;
        play(pass, kPassCharacter, "fl_new_character");
    } else if (pass->players[kPassCharacter].triggers & kGone) {
        pass->page = kPassKeyboard;
        play(pass, kPassKeyboard, "fl_input_in");
    }
}

i32 decodeText(const DcPassText *text, CharPassRecord *record)
{
    char password[kPasswordLength + 1];
    if (!DcPassText_Pack(text, password))
        return 0;
    // Index 32 tells the kinds apart: a text of 34 letters still has a letter there, one of 32 has
    // its end.
    if (password[kOldPasswordLength])
        return ChrPass_Decode(record, password) && PassChk_IsValid(record);
    OldPassRecord old;
    // The check must come before the conversion, which reads its tables by these numbers.
    if (!OldPass_DecodeChar(&old, password) || !PassChk_IsOldValid(&old))
        return 0;
    PassChk_ConvertOld(record, &old);
    return 1;
}

} // namespace

i32 DcPass_Run(i32 member)
{
    DcPassWork pass;
    DcPass_Init(&pass, member);
    gDcPass = &pass;
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        DcPass_Update(&pass);
        DcPass_Draw(&pass);
        Screen_EndFrame();
        // Dc_FadeOut is called only once kLeaving is set, and then every frame until it reports
        // the end.
        if (pass.flags & DcPassWork::kLeaving && Dc_FadeOut())
            break;
        DcPass_Input(&pass);
        Loaders_Update(&pass.loaders);
    }
    gDcPass = nullptr;
    // Waits for the drawing to finish before DcPass_Term frees the textures it uses.
    sceGsSyncPath(0, 0);
    DcPass_Term(&pass);
    Dma_ResetBuffers();
    return 0;
}

void DcPass_Init(DcPassWork *pass, i32 member)
{
    *pass = {};
    // All entries below come from this block, so it is unpacked first and freed last.
    pass->sprites = Screen_Unpack(kSlotDataCenter, member);
    u8 *sprites = pass->sprites;
    const auto text = [sprites](i32 entry) { return Archive_GetEntry<const TextTable>(sprites, entry); };
    pass->background = Archive_BindTextures(sprites, 10);
    Screen_BindPictures(sprites, kKeyboardPictures, 30, pass->keyboardTextures);
    Screen_BindPictures(sprites, kCharacterPictures, 37, pass->characterTextures);
    Loaders_Init(&pass->loaders, 1, false);
    FacePicture_Load(&pass->loaders, 0, 0, &pass->characterTextures[kPicture]);
    Flash_Create(&pass->players[kPassKeyboard], Archive_GetEntry(sprites, 17), pass->keyboardTextures);
    Flash_Create(&pass->players[kPassCharacter], Archive_GetEntry(sprites, 18), pass->characterTextures);
    for (FlashPlayer &player : pass->players)
        Flash_Play(&player, 1);

    DcSlots_Init(&pass->slots, text(13), text(14), kListBottom);
    for (i32 i = 0; i < 2; i++) {
        TextBox_Init(&pass->names[i], text(13), 2 - i);
        TextBox_Init(&pass->forms[i], text(14), 4 - i);
    }
    DcPassText_Clear(&pass->text);
    // The cleared work would leave 0 here, which counts as a character, so the empty mark is set
    // by hand.
    pass->found.character = StoredCharacter::kEmpty;
    Dc_InitGuide(&pass->guide, Archive_GetEntry(sprites, 9));
    MsgWin_Init(Archive_GetEntry(sprites, 6), text(8), 1);
    Dialog_Init(Archive_GetEntry(sprites, 7), text(21), 0);
    PassChk_Init(Archive_GetEntry(sprites, 19));
    pass->itemTable = Archive_GetEntry<const ItemTblEntry>(sprites, 12);
}

void DcPass_Term(DcPassWork *pass)
{
    MsgWin_Term();
    Dialog_Term();
    PassChk_Term();
    for (FlashPlayer &player : pass->players)
        Flash_Destroy(&player);
    Loaders_Term(&pass->loaders);
    Heap_Free(pass->sprites);
}

void DcPass_Update(DcPassWork *pass)
{
    // Both animations move on, the hidden one too, so that each can play its way in or out.
    for (FlashPlayer &player : pass->players)
        Flash_Advance(&player);
    if (!(pass->flags & DcPassWork::kEntered)) {
        pass->flags |= DcPassWork::kEntered;
        play(pass, kPassKeyboard, "fl_input_in");
    }
    // Keys are only there once the animation has begun.
    if (pass->flags & DcPassWork::kCursorsLit || !(pass->players[kPassKeyboard].flags & FlashPlayer::kPad))
        return;
    pass->flags |= DcPassWork::kCursorsLit;
    DcPass_SendKey(pass, "fl_on_start");
    DcSlots_SendPlate(&pass->slots, &pass->players[kPassCharacter], "fl_on_start");
}

void DcPass_Input(DcPassWork *pass)
{
    // Indexed by pass->state, so the order must match the states; a new state needs its function
    // at the same place.
    constexpr void (*kInput[])(DcPassWork *) = {inputTyping, inputWrong,     inputFound, inputSlots,
                                                inputStop,   inputOverwrite, inputStored};
    const bool isBlocked = pass->flags & DcPassWork::kLeaving || gProgress->flags & ProgressRecord::kInputHeld;
    if (!(pass->players[kPassKeyboard].flags & FlashPlayer::kPad) || isBlocked)
        return;
    // Runs first, so the state's function already sees the new page in the frame of the change.
    handOver(pass);
    kInput[pass->state](pass);
}

i32 DcPass_Decode(DcPassWork *pass)
{
    CharPassRecord record{};
    if (!decodeText(&pass->text, &record))
        return 0;
    const auto offered = Archive_GetList<const GridCell>(pass->sprites, 20); // characters that a password may describe
    // A record may pass all checks and still be refused, because its character must also be on
    // this list.
    if (std::ranges::find(offered, record.character, &GridCell::id) == offered.end())
        return 0;

    StoredCharacter &found = pass->found;
    // Changed only after every check, so a wrong password leaves the last found character alone.
    found = {};
    found.character = record.character;
    found.levels = static_cast<u16>(record.levels);
    // The numbers keep counting from 1 with 0 for none, as stored characters do, and nine bits fit
    // easily into a u16.
    std::ranges::transform(record.slots, found.items.items, [](i32 item) { return static_cast<u16>(item); });
    DcStatus_Calc(&pass->status, &found.items, found.character, pass->itemTable);
    FacePicture_Request(&pass->loaders, 0, found.character);
    DcSlots_Load(&pass->slots);
    return 1;
}
