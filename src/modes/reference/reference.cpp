/*
 * Sets up the character reference, runs its frame loop and takes it down again. CharRef_Init
 * allocates the one work block, gCharRef, which all pages share, and CharRef_Term frees it, so
 * nothing here may touch it outside that span. Each pass of the loop updates the loaders, draws
 * the page or the model, and only then lets the current state read the pad. The loop ends once the
 * state is kRefLeaving and isOver agrees.
 */
#include "modes/reference/reference.h"

#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/viewer/viewer.h"
#include "menus/windows.h"
#include "modes/modes.h"
#include "modes/reference/parts.h"
#include "modes/save/belongings.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

Ref<CharRefWork> gCharRef;

namespace {

constexpr i32 kArchive = 15;
constexpr i32 kMusic = 2108;

// The place in this table is the texture slot, so the order must match the movie. Slot 2 is empty
// because FacePicture_Load gets its address, and slot 32 because drawGuide copies slot 42 or 43
// into it.
constexpr ScreenPicture kPictures[44] = {
    {16, 0}, {16, 5}, {},      {13, 0}, {13, 1}, {13, 2}, {13, 3}, {9, 0},  {8, 0},  {9, 5},  {9, 1},
    {14, 0}, {8, 1},  {7, 0},  {16, 3}, {16, 2}, {9, 2},  {},      {},      {9, 4},  {9, 3},  {5, 2},
    {5, 0},  {5, 1},  {5, 3},  {24, 0}, {16, 1}, {},      {11, 0}, {11, 1}, {11, 2}, {},      {},
    {12, 6}, {12, 8}, {12, 1}, {12, 3}, {3, 0},  {3, 1},  {16, 4}, {10, 0}, {2, 0},  {12, 0}, {12, 5},
};

const TextTable *getTexts(i32 entry)
{
    return Archive_GetEntry<const TextTable>(gCharRef->sprites, entry);
}

// The screen writes all texts at once, above its animation.
void initBox(TextBox *box, i32 texts, i32 preset)
{
    TextBox_Init(box, getTexts(texts), preset);
    TextBox_SetDeferred(box, 1);
}

void initTexts()
{
    constexpr i32 kNames = 22, kForms = 23, kDescriptions = 25;
    CharRefWork *work = gCharRef;
    initBox(&work->nameBox, kNames, 2);
    initBox(&work->formBox, kForms, 4);
    initBox(&work->captionBox, kDescriptions, 2);
    initBox(&work->profileBox, kDescriptions, 0);
    TextBox_SetRect(&work->profileBox, 0, 512, 296, 408);
    for (i32 row = 0; row < CharRefWork::kRows; row++) {
        initBox(&work->rowNames[row], kNames, 2);
        initBox(&work->rowForms[row], kForms, 4);
        // The same edges as the window in clipRows: change both together, or texts and plates get
        // cut at different heights.
        TextBox_SetRect(&work->rowNames[row], 0, 512, 73, 309);
        TextBox_SetRect(&work->rowForms[row], 0, 512, 73, 309);
    }
}

void initWindows()
{
    constexpr i32 kLeftSide = 0;
    const u8 *sprites = gCharRef->sprites;
    IconWin_Init(Archive_GetEntry(sprites, 19), Archive_BindTextures(sprites, 4));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 18), gCharRef->messages, kLeftSide);
    MsgWin_Open();
}

// Called on each frame of leaving, as it also moves the fades of voice and music on by a step. It
// waits for idle loaders because CharRef_Term takes them down next.
bool isOver()
{
    if (ColorFade_IsFadingOut()) {
        Voice_FadeOutStep(0);
        Bgm_FadeOutStep();
    }
    return ColorFade_IsOutDone() && Loaders_AreIdle(&gCharRef->loaders);
}

} // namespace

void CharRefMode_Main()
{
    Screen_LoadArchive(kSlotReference, kArchive);
    Bgm_Play(kMusic);
    CharRef_Run(1);
    Adx_StopAll();
    gProgress->step = kStepMainMenu;
    // Waits for the transfers to the GS to end before the archive's memory is released.
    sceGsSyncPath(0, 0);
    Screen_FreeArchive(kSlotReference);
}

i32 CharRef_Run(i32 member)
{
    CharRef_Init(member);
    Screen_FadeIn();
    while (gCharRef->state != kRefLeaving || !isOver()) {
        Loaders_Update(&gCharRef->loaders);
        Screen_BeginFrame();
        CharRef_PlayTest();
        // Read after the test, which may switch to kRefView, and kept for the whole frame: a state
        // change made below shows on the next one.
        const bool showsModel = gCharRef->state == kRefView;
        Port_MenuScene3D(showsModel);
        if (showsModel)
            ChrView_Update();
        else
            CharRef_Draw();
        Screen_EndFrame();
        // While input is held the page still draws, but no state runs.
        if (!(gProgress->flags & ProgressRecord::kInputHeld))
            CharRef_RunState();
    }
    Port_MenuScene3D(0);
    sceGsSyncPath(0, 0);
    Dma_ResetBuffers();
    CharRef_Term();
    return 0;
}

void CharRef_Init(i32 member)
{
    gCharRef = Heap_New<CharRefWork>();
    CharRefWork *work = gCharRef;
    work->sprites = Screen_Unpack(kSlotReference, member);
    u8 *sprites = work->sprites;
    // Must be set before initWindows, which hands it to the message window.
    work->messages = getTexts(21);
    work->lipTable = Archive_GetEntry(sprites, 20);
    work->background = Archive_BindTextures(sprites, 15);
    Screen_BindPictures(sprites, kPictures, 44, work->textures);
    initTexts();

    Loaders_Init(&work->loaders, 1, false);
    FacePicture_Load(&work->loaders, 0, 0, &work->textures[CharRefWork::kBigPicture]);
    Flash_Create(&work->player, Archive_GetEntry(sprites, 1), work->textures);
    Flash_Play(&work->player, 1);
    Flash_GotoLabel(&work->player, "fl_chara_list_in", 1);
    initWindows();
    ChrView_Init();

    work->line = -1;
    CharRef_BuildList();
}

// The archive goes after the windows, the player and the loaders, as the windows and the player
// were built on its entries. The work block goes last, since the lines above still read it.
void CharRef_Term()
{
    ChrView_Term();
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gCharRef->player);
    Loaders_Term(&gCharRef->loaders);
    Heap_Free(gCharRef->sprites);
    Heap_Free(gCharRef);
    gCharRef = nullptr;
}

// Three tables run in parallel, and fighters not yet owned are left out. If numbers 0 and 2 are
// owned but 1 isn't, they take places 0 and 1, yet their comments still come from 0 and 2.
void CharRef_BuildList()
{
    const auto getNumber = [](i32 entry, i32 place) {
        return Mem_ReadS32(Archive_GetEntry(gCharRef->sprites, entry) + 4 * place);
    };
    constexpr i32 kCharacters = 17, kFirstComments = 26, kComments = 28;
    gCharRef->count = 0;
    for (i32 i = 0; i < CharRefWork::kEntries; i++) {
        const i32 character = getNumber(kCharacters, i);
        if (Save_HasCharacter(character))
            gCharRef->entries[gCharRef->count++] = {character, getNumber(kFirstComments, i), getNumber(kComments, i)};
    }
}

const CharRefEntry &CharRef_GetEntry(i32 place)
{
    const i32 count = gCharRef->count;
    // A remainder keeps its sign in C++, hence the added count: of 10 entries, place -1 gives -1,
    // then 9, and place 12 gives 2.
    return gCharRef->entries[(place % count + count) % count];
}

i32 CharRef_GetCharacter()
{
    return gCharRef->count ? CharRef_GetEntry(gCharRef->cursor).character : -1;
}
