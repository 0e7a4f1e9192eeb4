/*
 * Runs the training menu and the fighter select that belongs to it. TrainMode_Main switches
 * between the two by gProgress->step until a battle is ready or the step points elsewhere. One
 * visit to the menu is Train_Run: Train_Init makes gTrain, which the functions here share, each
 * frame updates and draws before it takes input, and Train_Term frees it. The training flags in
 * gProgress tell what the player comes back from; enter picks the screen by them, and greet, in a
 * later frame, picks the spoken line and clears them.
 */
#include "modes/training/training.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/select/fighter_select.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/modes.h"
#include "modes/training/parts.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<TrainWork> gTrain;

namespace {

constexpr i32 kArchive = 13;
constexpr i32 kMusic = 2074;
constexpr MenuPictureRoom kPageRoom = {57344, 67584};

constexpr ScreenPicture kPictures[34] = {
    {7, 0}, {6, 0}, {6, 1}, {6, 2},  {6, 3},  {7, 1},  {7, 2},  {7, 3}, {},      {},      {4, 0}, {4, 4},
    {4, 2}, {3, 0}, {3, 4}, {3, 8},  {3, 2},  {3, 6},  {7, 4},  {7, 5}, {},      {7, 6},  {7, 7}, {7, 8},
    {7, 9}, {9, 0}, {9, 4}, {7, 10}, {7, 11}, {7, 12}, {7, 13}, {8, 0}, {7, 14}, {7, 15},
};

void gotoLabel(const char *label)
{
    Flash_GotoLabel(&gTrain->player, label, 1);
}

// The record holds the top cursor, the class cursor, then one saved row for each class.
void restoreCursors()
{
    const i32 *cursors = gProgress->training.cursors;
    gTrain->topCursor = cursors[0];
    gTrain->classCursor = cursors[1];
    std::copy_n(cursors + 2, kTrainClasses, gTrain->savedRows);
    Train_RestoreScroll();
}

void enterTop()
{
    gTrain->level = kTrainLevelTop;
    MsgWin_SetText(gTrain->topMessages);
    IconWin_Open();
    gotoLabel("fl_in_1");
}

void enterCleared()
{
    restoreCursors();
    gTrain->level = kTrainLevelCleared;
    gTrain->chosenRow = Train_GetRow();
    MsgWin_SetText(gTrain->lessonMessages);
    gotoLabel("fl_clear_in");
}

void enterNextLesson()
{
    restoreCursors();
    gTrain->level = kTrainLevelLessons;
    MsgWin_SetText(gTrain->lessonMessages);
    gotoLabel("fl_clear_in_2");
    Train_NextRow();
}

// A newly cleared lesson goes before a repeated one if both flags are set. The flags stay as they
// are, because greet still needs them.
void enter()
{
    const u32 from = gProgress->training.flags;
    gTrain->flags |= TrainWork::kEntered;
    Clip_Goto(&gTrain->player, nullptr, "mc_menu_plate_2_5", "fl_on_start"); // the chosen lesson
    if (from & kTrainNewlyCleared)
        enterCleared();
    else if (from & kTrainRepeated)
        enterNextLesson();
    else
        enterTop();
    MsgWin_Open();
}

void greet()
{
    const u32 from = gProgress->training.flags;
    // enter has read the flags in an earlier frame, so they can go now; the copy above serves the
    // choices below.
    gProgress->training.flags = 0;
    gTrain->flags |= TrainWork::kGreeted;
    if (from & kTrainNewlyCleared)
        return Train_Say(kTrainLineCleared);
    if (from & kTrainRepeated)
        return Train_SayRow();
    Train_Say(from & kTrainPractised ? gTrain->topCursor + 2 : 0);
    Train_CursorGoto("fl_on_start");
}

// A battle leaves the step alone and ends the loop in TrainMode_Main through the 1. Going back
// returns 0, but ends it too, because the main menu's step fails the loop's condition.
i32 runMenu()
{
    Bgm_Play(kMusic);
    const i32 result = Train_Run(1);
    Adx_StopAll();
    if (result == kTrainBattle)
        return 1;
    gProgress->step = result == kTrainPractice ? kStepTrainingSelect : kStepMainMenu;
    return 0;
}

i32 runSelect()
{
    const i32 chosen = CharSel_Run(2);
    Adx_StopAll();
    if (!chosen)
        gProgress->step = kStepTraining;
    return chosen;
}

} // namespace

i32 TrainMode_Main()
{
    Screen_LoadArchive(kSlotTraining, kArchive);
    i32 hasBattle = 0;
    while (!hasBattle && (gProgress->step == kStepTraining || gProgress->step == kStepTrainingSelect)) {
        hasBattle = gProgress->step == kStepTraining ? runMenu() : runSelect();
        // Waits for drawing still under way before the next screen loads or the archive is freed.
        sceGsSyncPath(0, 0);
    }
    Screen_FreeArchive(kSlotTraining);
    return hasBattle != 0;
}

i32 Train_Run(i32 member)
{
    Train_Init(member);
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        Train_Update();
        Train_Draw();
        Screen_EndFrame();
        // Once the screen is dark the loop ends here, before input or a page picture could start
        // anything new.
        if (Train_CheckLeave())
            break;
        Train_Input();
        Train_UpdateImage();
    }
    const i32 result = gTrain->result;
    Train_Leave(result);
    sceGsSyncPath(0, 0);
    Train_Term();
    Dma_ResetBuffers();
    return result;
}

void Train_Init(i32 member)
{
    gTrain = Heap_New<TrainWork>();
    TrainWork *work = gTrain;
    work->sprites = Screen_Unpack(kSlotTraining, member);
    u8 *sprites = work->sprites;
    work->background = Archive_BindTextures(sprites, 2);
    Screen_BindPictures(sprites, kPictures, 34, work->textures);
    Flash_Create(&work->player, Archive_GetEntry(sprites, 1), work->textures);
    Flash_Play(&work->player, 1);

    work->lipTables[0] = Archive_GetEntry(sprites, 12);
    work->lipTables[1] = Archive_GetEntry(sprites, 13);
    work->topMessages = Archive_GetEntry<const TextTable>(sprites, 14);
    work->lessonMessages = Archive_GetEntry<const TextTable>(sprites, 15);
    work->titleTexts = Archive_GetEntry<const TextTable>(sprites, 16);
    work->pageTexts = Archive_GetEntry<const TextTable>(sprites, 17);
    IconWin_Init(Archive_GetEntry(sprites, 10), Archive_BindTextures(sprites, 5));
    MsgWin_Init(Archive_GetEntry(sprites, 11), work->topMessages, 1);
    for (TextBox &title : work->titles) {
        TextBox_Init(&title, work->titleTexts, 2);
        TextBox_SetLineOffsets(&title, 9, 0, 0, 0, 0);
        TextBox_SetMaxSize(&title, 256, 64);
        TextBox_SetPos(&title, 10, 4);
    }

    MenuPicture_Init(&work->pagePicture, kPageRoom);
    // Random starts from 0 to 31 make it unlikely that the two guides blink in step.
    for (i32 &blink : work->blinks)
        blink = static_cast<i32>(Rand_Range(32));
    work->line = -1;
    Train_BuildLists();
}

void Train_Term()
{
    MenuPicture_Term(&gTrain->pagePicture);
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gTrain->player);
    Heap_Free(gTrain->sprites);
    Heap_Free(gTrain);
    gTrain = nullptr;
}

void Train_Update()
{
    Flash_Advance(&gTrain->player);
    if (!(gTrain->flags & TrainWork::kEntered))
        enter();
    else if (!(gTrain->flags & TrainWork::kGreeted) && gTrain->player.flags & FlashPlayer::kPad)
        greet();
}

// Guide 0 speaks on the top level and guide 1 on the others, so the level has to be set before
// this call. The stored line is also the text that Train_Draw shows and what Train_CheckLeave
// compares with the goodbye.
void Train_Say(i32 line)
{
    constexpr i32 kVoices[] = {34749, 33400};
    const i32 guide = gTrain->level != kTrainLevelTop;
    gTrain->line = line;
    Voice_PlayWithSubtitle(gTrain->lipTables[guide], kVoices[guide], line);
}

// Leaving takes several frames: kLeaving asks for it, the goodbye may hold it up, then kFading
// marks that the fade has begun, so that it is started only once. Only the dark screen gives 1.
i32 Train_CheckLeave()
{
    if (ColorFade_IsFadingOut()) {
        Voice_FadeOutStep(0);
        if (gTrain->result == kTrainBack)
            Bgm_FadeOutStep();
        return 0;
    }
    if (ColorFade_IsOutDone())
        return 1;
    if (!(gTrain->flags & TrainWork::kLeaving) || gTrain->flags & TrainWork::kFading)
        return 0;

    // Only going back waits for a voice, and only for the goodbye line; cross or triangle cuts it
    // short.
    const bool saysBye = gTrain->result == kTrainBack && gTrain->line == kTrainLineBye;
    const u32 pressed = gPad[0].gamePressed & (kGameCross | kGameTriangle);
    if (saysBye && !pressed && !Voice_IsStopped(0))
        return 0;
    if (saysBye && pressed)
        Screen_PlaySound(pressed & kGameCross ? kScreenConfirm : kScreenCancel);
    gTrain->flags |= TrainWork::kFading;
    Screen_FadeOut();
    return 0;
}

void Train_RequestPage(i32 line)
{
    constexpr i32 kFirstPage = 1026;
    gTrain->pageAlpha = 0.0_r;
    gTrain->flags |= TrainWork::kPageLoading;
    File_CancelRequests();
    MenuPicture_Request(&gTrain->pagePicture, kFirstPage + line);
}

void Train_UpdateImage()
{
    constexpr i32 kPage = 9;
    if (!(gTrain->flags & TrainWork::kPageLoading)) {
        // From 0 in steps of 0.05 a page takes about 20 frames to appear, starting in the frame
        // after its picture arrived.
        gTrain->pageAlpha = std::min(gTrain->pageAlpha + 0.05_r, 1.0_r);
        return;
    }
    if (!File_UpdateRequests())
        return;
    gTrain->flags &= ~TrainWork::kPageLoading;
    // Slot 9 is empty in kPictures and kept for the page; the animation was given this array when
    // it was created.
    gTrain->textures[kPage] = TexSet_Get(MenuPicture_Unpack(&gTrain->pagePicture), 0);
}
