/*
 * Runs the options screen from loading its archive to freeing it, and owns gOption, the one work
 * record that the pages, editors and drawing code share. OptMode_Main loads the archive and calls
 * Option_Run, which builds the record, then alternates input and drawing until Option_Input
 * returns 0. While a memory card dialogue is running, input is skipped and the dialogue is
 * advanced from the drawing side instead. The small helpers at the end are what the editors use to
 * move the movie, make the guide speak, note changes and start card dialogues.
 */
#include "modes/options/options.h"

#include "console/console.h"
#include "core/environment.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/grids.h"
#include "menus/windows.h"
#include "modes/modes.h"
#include "modes/options/hud_editor.h"
#include "modes/options/parts.h"
#include "modes/save/card_flow.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "sys/screen/dialog.h"

#include <algorithm>
#include <cstdio>

Ref<OptionWork> gOption;

namespace {

constexpr i32 kArchive = 5;

constexpr ScreenPicture kPictures[OptionWork::kTextures] = {
    {34, 1}, {34, 0}, {17, 0}, {16, 0}, {17, 2}, {17, 1}, {29, 0}, {16, 2}, {27, 0}, {27, 1}, {15, 0}, {14, 0}, {15, 2},
    {15, 1}, {14, 2}, {12, 0}, {10, 0}, {11, 0}, {10, 2}, {10, 1}, {11, 1}, {6, 0},  {5, 0},  {6, 2},  {6, 1},  {3, 0},
    {3, 1},  {4, 0},  {23, 0}, {23, 1}, {23, 3}, {1, 1},  {1, 0},  {2, 0},  {20, 0}, {28, 0}, {13, 0}, {9, 0},  {13, 1},
    {19, 1}, {19, 0}, {19, 9}, {19, 6}, {24, 0}, {26, 0}, {25, 0}, {21, 0}, {21, 1}, {21, 2}, {22, 0}, {21, 3},
};

// Needs gOption->resource. The ids aren't copied: bgmIds points into the unpacked archive and is
// valid only until Option_Term frees it.
void readAlbum()
{
    constexpr i32 kHeadWords = 5, kFirstSong = 16;
    u8 *album = Archive_GetEntry(gOption->resource, 37);
    gOption->bgmIds = reinterpret_cast<i32 *>(album + kFirstSong);
    const auto room = static_cast<i32>(File_GetRoom(gOption->bgmIds) / sizeof(i32));
    // The album's first word counts five more than there are songs, so 25 means 20. The clamp
    // keeps a short or wrong count from going below zero or past the room behind the ids.
    const i32 count = std::clamp(Mem_ReadS32(album) - kHeadWords, 0, room);
    BgmList_ApplyUnlocks(count, gOption->bgmIds);
    // The count that the rest of the screen uses is the one returned here, not the one read from
    // the album.
    gOption->bgmCount = Klx_BgmNormalize(count, gOption->bgmIds, 0);
    if (!Port_GetEnv("KLW_BGM_DEBUG"))
        return;
    std::fprintf(stderr, "bgm album: count %d, ids:", gOption->bgmCount);
    for (i32 i = 0; i < gOption->bgmCount; i++)
        std::fprintf(stderr, " %x", gOption->bgmIds[i]);
    std::fputs("\n", stderr);
}

// Called when a card dialogue reports kFlowDone; the only place here that takes back what
// Option_MarkIf noted.
void forgetChanges(void *, u32)
{
    gOption->changed = 0;
}

void openWindows()
{
    u8 *resource = gOption->resource;
    Dialog_Init(Archive_GetEntry(resource, 35), nullptr, 0);
    McFlow_Init(1);
    McFlow_SetDoneCb(kFlowDone, forgetChanges, nullptr);
    IconWin_Init(Archive_GetEntry(resource, 32), Archive_BindTextures(resource, 18));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(resource, 31), Archive_GetEntry<TextTable>(resource, 33), 0);
    MsgWin_Open();
}

} // namespace

void OptMode_Main()
{
    Screen_LoadArchive(kSlotOptions, kArchive);
    Bgm_Play(kMusicOfOptions);
    Option_Run(1);
    Adx_StopAll();
    gProgress->step = kStepMainMenu;
    // The drawing must have ended before the archive that it reads from is freed.
    sceGsSyncPath(0, 0);
    Screen_FreeArchive(kSlotOptions);
}

i32 Option_Run(i32 part)
{
    Option_Init(part);
    if (Port_GetTestEnv("KLX_HUD_EDITOR_TEST") && !Port_GetEnv("KLX_TAG_LONG_VIDEO"))
        TagHudEditor_Open();
    Screen_FadeIn();
    // The order of the test matters: while cardBusy is set, Option_Input isn't called at all, so
    // buttons meant for the dialogue can't move the page beneath it.
    while (gOption->cardBusy || Option_Input()) {
        Screen_BeginFrame();
        Option_Draw();
        Gfx_EndFrame(1);
        Dma_Flush();
    }
    sceGsSyncPath(0, 0);
    Option_Term();
    Dma_ResetBuffers();
    return 0;
}

// The order is fixed by what each step reads: the helpers go through gOption and its resource, and
// the movie takes the textures that Screen_BindPictures has just filled.
i32 Option_Init(i32 part)
{
    constexpr i32 kVoices = 34618;
    gOption = Heap_New<OptionWork>();
    OptionWork *option = gOption;
    option->resource = Screen_Unpack(kSlotOptions, part);
    u8 *resource = option->resource;
    option->background = Archive_BindTextures(resource, 30);
    MenuGuide_Init(&option->guide, Archive_GetEntry(resource, 36), kVoices);
    option->guide.line = 0; // the window shows it before he speaks
    option->dialogMessages = Archive_GetEntry<TextTable>(resource, 38);
    readAlbum();
    Screen_BindPictures(resource, kPictures, OptionWork::kTextures, option->textures);
    Flash_Create(&option->movie, Archive_GetEntry(resource, 8), option->textures);
    Flash_Play(&option->movie, 1);
    openWindows();

    option->cursor = kOptionCard;
    option->mode = kOptionOpening;
    option->shownMusicVolume = gSaveData->musicVolume;
    option->shownEffectVolume = gSaveData->effectVolume;
    // One past the last song to be seen, so the list starts with songs 0 to 5.
    option->bgmEnd = OptionWork::kShownSongs;
    option->heldAction = -1;
    option->keyIndex = 5;
    return 1;
}

// The windows and the movie were built from entries of the resource, so they end before it is
// freed. The record goes last because it holds the pointer to the resource.
void Option_Term()
{
    Dialog_Term();
    MsgWin_Term();
    IconWin_Term();
    McFlow_Term();
    Flash_Destroy(&gOption->movie);
    Heap_Free(gOption->resource);
    Heap_Free(gOption);
    gOption = nullptr;
}

void Option_GotoLabel(const char *label)
{
    Flash_GotoLabel(&gOption->movie, label, 1);
}

void Option_Speak(i32 line)
{
    MenuGuide_Say(&gOption->guide, line);
}

// Only ever sets the mark. A volume confirmed at 7 and then at 9 again still counts as changed.
void Option_MarkIf(bool isChanged)
{
    if (isChanged)
        gOption->changed = 1;
}

// From the next pass of Option_Run on, input rests and Option_Draw calls Option_UpdateCard in
// place of Dialog_Draw.
void Option_StartCard(i32 flow)
{
    McFlow_Start(flow);
    gOption->cardBusy = 1;
}

void Option_UpdateCard()
{
    gOption->cardBusy = McFlow_Update();
    // The dialogue is over, so the choice it was started from is lit again before input resumes.
    if (!gOption->cardBusy)
        Option_Light(kPlateChoice);
}
