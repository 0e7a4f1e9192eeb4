/*
 * Leads from the start of the program through the wait for a controller, the boot load, the
 * language question and the logos to the opening movie. The game partition is requested first, and
 * its loading goes on behind these steps: the frame loops here poll it in every pass. What is left
 * of it is covered by a loading screen before the movie. The pad watch is off from the end of the
 * controller wait until the movie is over.
 */
#include "menus/start/first_run.h"

#include "console/console.h"
#include "core/settings.h"
#include "menus/screen.h"
#include "menus/start/language_picker.h"
#include "modes/save/card_flow.h"
#include "modes/save/flow_screen.h"
#include "net/session.h"
#include "sound/movie.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/loading.h"

namespace {

constexpr i32 kArchive = 25;
constexpr i32 kBootCardMember = 2, kDialog = 1, kLogoMember = 3;
constexpr i32 kGamePartition = 2;

// What a player has switched off. Both sides of an online session start alike.
bool isSkipped(const char *setting)
{
    // In an online session with a fixed start the setting is ignored, so neither side runs ahead
    // of the other.
    return Port_Setting(setting, 0) && !Port_NetFixedStart();
}

// The caller passes the fade's start function, so that one helper serves fades in and out; the
// level is used for all three colours.
void startFade(void (*start)(u8, u8, u8, i32), bool black, i32 frames)
{
    const u8 level = black ? 0 : 255;
    start(level, level, level, frames);
}

void showLogos()
{
    void *list = Screen_Unpack(kSlotStart, kLogoMember);
    if (!isSkipped("skip_logos"))
        Logo_ShowAll(list);
    Heap_Free(list);
}

} // namespace

void FirstRun_Main()
{
    File_LoadPartitionNw(kGamePartition);
    FirstRun_WaitPad();
    // Comes after FirstRun_WaitPad, which does its own waiting for a missing controller.
    PadWatch_SetEnabled(0);
    Screen_LoadArchive(kSlotStart, kArchive);
    FlowScreen_Init(kSlotStart, kBootCardMember, kDialog);
    PortLanguage_Run();
    FlowScreen_Run(kFlowBootLoad);
    showLogos();
    // The dialog, the boot load and the logos use this slot, so it is freed only after the last of
    // them.
    Screen_FreeArchive(kSlotStart);
    FirstRun_WaitPartition(kGamePartition);
    if (!isSkipped("skip_intro"))
        Movie_PlayOpening();
    PadWatch_SetEnabled(1);
}

void FirstRun_WaitPad()
{
    Pad_Update();
    // Remembered before the loop, because afterwards the status no longer tells whether frames
    // were drawn and the buffers need a reset.
    const bool missing = Pad_GetStatus(0) == PadState::kMissing;
    while (Pad_GetStatus(0) == PadState::kMissing) {
        Gfx_BeginFrame();
        Pad_Update();
        File_WaitPartitionTimeout(kGamePartition);
        Gfx_EndFrame(1);
        Dma_Flush();
    }
    if (missing)
        Dma_ResetBuffers();
    sceGsSyncPath(0, 0);
}

void FirstRun_WaitPartition(i32 partition)
{
    constexpr i32 kFade = 15;
    // With the partition already there, no loading screen flashes up.
    if (File_IsPartitionLoaded(partition))
        return;
    Dma_ResetBuffers();
    Load_InitScreen();
    ColorFade_StartIn(0, 0, 0, kFade);
    bool shown = false, leaving = false;
    for (;;) {
        Snd_Update();
        Gfx_BeginFrame();
        Pad_Update();
        ColorFade_Update();
        File_WaitPartitionTimeout(partition);
        // Even if loading ends early, the fade in is completed first; leaving keeps the fade out
        // from being started again in each frame.
        if (File_IsPartitionLoaded(partition) && shown && !leaving) {
            ColorFade_StartOut(0, 0, 0, kFade);
            leaving = true;
        }
        Load_UpdateScreen();
        Load_DrawScreen();
        ColorFade_Draw();
        Gfx_EndFrame(2);
        Dma_Flush();
        if (ColorFade_IsOutDone())
            break;
        Load_ReadInput();
        shown = ColorFade_IsInDone();
    }
    Dma_ResetBuffers();
}

void Logo_Show(const void *list, i32 entry, i32 hold, i32 fade, i32 skippable, i32 inFromBlack, i32 outToBlack)
{
    const TexSet *picture = Archive_BindTextures(list, entry);
    bool isShown = false;
    i32 frame = 0;
    startFade(ColorFade_StartIn, inFromBlack, fade);
    for (;;) {
        Screen_BeginFrame();
        Screen_DrawStill(picture);
        File_WaitPartitionTimeout(kGamePartition);
        Screen_EndFrame();

        // Latched, so the hold keeps counting once the picture has been fully shown.
        isShown |= ColorFade_IsInDone() != 0;
        if (ColorFade_IsFadingOut())
            continue;
        if (ColorFade_IsOutDone())
            break;
        // A skip works during the fade in as well, and fades out in half the time: 30 frames
        // instead of 60.
        if (skippable && gPad[0].gamePressed & (kGameCross | kGameStart))
            startFade(ColorFade_StartOut, outToBlack, fade / 2);
        else if (isShown && ++frame == hold + 2)
            startFade(ColorFade_StartOut, outToBlack, fade);
    }
    sceGsSyncPath(0, 0);
    Dma_ResetBuffers();
}

void Logo_ShowAll(const void *list)
{
    constexpr i32 kEntries[] = {6, 7, 8, 3, 4, 5};
    constexpr i32 kHold = 120, kFade = 60;
    const i32 first = kEntries[0], last = kEntries[5];
    // Entry 6 comes in from black and entry 5 goes out to black; the fades between them are white.
    // The last logo can't be skipped.
    for (const i32 entry : kEntries)
        Logo_Show(list, entry, kHold, kFade, entry != last, entry == first, entry == last);
}
