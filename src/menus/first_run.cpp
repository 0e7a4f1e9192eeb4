/*
 * Leads through the start as one blocking sequence, in which a stage returns only when it is over.
 * FirstRun_Main first starts loading the game partition, and the loops for the controller and the
 * logos keep polling that load, so that the wait before the movie can be short or fall away. The
 * card screen and the logos take their pictures from one archive, which has to be loaded before
 * them and freed after them.
 */
#include "menus/first_run.h"

#include "console/console.h"
#include "core/settings.h"
#include "menus/language_picker.h"
#include "menus/screen.h"
#include "modes/save/card_flow.h"
#include "net/session.h"
#include "sound/movie.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"
#include "sys/progress.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"
#include "sys/screen/loading.h"

Ref<BootCardWork> gBootCard;

namespace {

constexpr i32 kArchiveSlot = 0, kArchive = 25;
constexpr i32 kBootCardMember = 2, kLogoMember = 3;
constexpr i32 kGamePartition = 2;

// What a player has switched off. Both sides of an online session start alike.
bool isSkipped(const char *setting)
{
    return Port_Setting(setting, 0) && !Port_NetFixedStart();
}

void startFade(void (*start)(u8, u8, u8, i32), bool black, i32 frames)
{
    const u8 level = black ? 0 : 255;
    start(level, level, level, frames);
}

void endScreen()
{
    // The drawing must have finished before the DMA buffers it reads from are reset.
    sceGsSyncPath(0, 0);
    Dma_ResetBuffers();
}

void showLogos()
{
    void *list = Sprite_Unpack(Archive_GetEntry(gMenuArc[kArchiveSlot], kLogoMember), nullptr, nullptr);
    if (!isSkipped("skip_logos"))
        Logo_ShowAll(list);
    Heap_Free(list);
}

} // namespace

void FirstRun_Main()
{
    File_LoadPartitionNw(kGamePartition);
    FirstRun_WaitPad();
    PadWatch_SetEnabled(0);
    Screen_LoadArchive(kArchiveSlot, kArchive);
    // Made before the language picker runs; BootCard_Run then finds it and does not make it again.
    BootCard_Init(kBootCardMember);
    PortLanguage_Run();
    BootCard_Run(kBootCardMember);
    showLogos();
    Heap_Free(gMenuArc[kArchiveSlot]);
    gMenuArc[kArchiveSlot] = nullptr;
    FirstRun_WaitPartition(kGamePartition);
    if (!isSkipped("skip_intro"))
        Movie_PlayOpening();
    PadWatch_SetEnabled(1);
}

void FirstRun_WaitPad()
{
    Pad_Update();
    // Remembered because the status has changed once the loop ends; the buffers are reset here
    // only if frames were drawn.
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
        // Even a load that ends at once lets the fade-in finish first. Without the second flag the
        // fade-out would start afresh in every frame and never get done.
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

void BootCard_Init(i32 member)
{
    gBootCard = Heap_New<BootCardWork>();
    gBootCard->member = Archive_GetEntry(gMenuArc[kArchiveSlot], member);
    gBootCard->sprites = static_cast<u8 *>(Sprite_Unpack(gBootCard->member, nullptr, nullptr));
    Dialog_Init(Archive_GetEntry(gBootCard->sprites, 1), nullptr, 0);
    McFlow_Init(1);
    // Success and failure share one callback, so the start goes on in both cases.
    McFlow_SetDoneCb(kFlowDone, BootCard_OnFlowDone, nullptr);
    McFlow_SetDoneCb(kFlowFailed, BootCard_OnFlowDone, nullptr);
}

void BootCard_Run(i32 member)
{
    if (!gBootCard)
        BootCard_Init(member);
    BootCardWork *card = gBootCard;
    ColorFade_StartIn(0, 0, 0, kScreenFade);
    do {
        Screen_BeginFrame();
        card->flowResult = McFlow_Update();
        Screen_EndFrame();
        // The flow waits for the fade-in, and the flag keeps it from being started again in each
        // later frame.
        if (ColorFade_IsInDone() && !(card->flags & BootCardWork::kFlowStarted)) {
            card->flags |= BootCardWork::kFlowStarted;
            McFlow_Start(kFlowBootLoad);
        }
    } while (Screen_GetTurn(card->flags, &card->leaveCountdown) != kTurnOver);

    endScreen();
    // Both are shut down before the sprites are freed, since the dialogue was set up with one of
    // their entries, and before gBootCard goes, which the flow's callback uses.
    Dialog_Term();
    McFlow_Term();
    Heap_Free(card->sprites);
    Heap_Free(card);
    gBootCard = nullptr;
}

void BootCard_OnFlowDone(void *, u32)
{
    Screen_Leave(&gBootCard->flags, &gBootCard->leaveCountdown);
}

void Logo_Show(const void *list, i32 entry, i32 hold, i32 fade, i32 skippable, i32 inFromBlack, i32 outToBlack)
{
    LogoWork *logo = Heap_New<LogoWork>();
    logo->picture = Archive_BindTextures(list, entry);
    logo->holdFrames = hold;
    startFade(ColorFade_StartIn, inFromBlack, fade);
    for (;;) {
        Screen_BeginFrame();
        Sprite_DrawPicture(logo->picture, 0, 0, 128);
        File_WaitPartitionTimeout(kGamePartition);
        Screen_EndFrame();

        if (ColorFade_IsInDone())
            logo->flags |= LogoWork::kShown;
        // No input is taken during the fade-out, so a second press cannot start it again.
        if (ColorFade_IsFadingOut())
            continue;
        if (ColorFade_IsOutDone())
            break;
        // A press works even during the fade-in and halves the fade-out, from 60 frames to 30. The
        // frame count starts only once the logo is fully shown: a hold of 120 ends when the count
        // reaches 122.
        if (skippable && gPad[0].gamePressed & (kGameCross | kGameStart))
            startFade(ColorFade_StartOut, outToBlack, fade / 2);
        else if (logo->flags & LogoWork::kShown && ++logo->frame == logo->holdFrames + 2)
            startFade(ColorFade_StartOut, outToBlack, fade);
    }
    endScreen();
    Heap_Free(logo);
}

void Logo_ShowAll(const void *list)
{
    constexpr i32 kEntries[] = {6, 7, 8, 3, 4, 5};
    constexpr i32 kHold = 120, kFade = 60;
    // The first logo comes from black and the last goes to black; the changes between them pass
    // through white. The last one cannot be skipped.
    const i32 first = kEntries[0], last = kEntries[5];
    for (const i32 entry : kEntries)
        Logo_Show(list, entry, kHold, kFade, entry != last, entry == first, entry == last);
}
