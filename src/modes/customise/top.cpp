/*
 * Runs the customise menu, with its three plates and its talking guide, frame by frame until the
 * player leaves, and returns the exit he chose. Each frame is updated, drawn, tested for leaving
 * and only then given the pad, so a choice to leave is acted on in the next frame. Such a choice
 * sets kLeaving and the exit code in EvoTopWork. EvoTop_Leave then waits for a running save, fades
 * out and keeps the plate in gProgress for the next visit.
 */
#include "modes/customise/top.h"

#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/data_center/save_step.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

#include <utility>

Ref<const EvoTopWork> gEvoTop;

namespace {

constexpr i32 kVoices = 34505;
constexpr i32 kWind = 349;
constexpr const char *kPlateClip = "mc_menu_plate_%d";
constexpr i32 kPlates = 3;
constexpr i32 kIdleFrames = 3600;

enum Line : i32 {
    kGreeting = 0,
    kFirstPlate = 1,
    kAboutExplanation = 3,
    kFirstExplanation = 4,
    kLastExplanation = 16,
    kPrompt = 17,
};

constexpr ScreenPicture kPictures[13] = {
    {4, 0}, {4, 1}, {4, 2}, {4, 3}, {2, 0}, {2, 1}, {2, 3}, {4, 4}, {5, 0}, {4, 5}, {4, 6}, {4, 7}, {5, 1},
};

void play(EvoTopWork *top, const char *label)
{
    Flash_GotoLabel(&top->player, label, 1);
}

// Clips are numbered from 1 and plates from 0, so a plate must be set before this is called.
void sendPlate(EvoTopWork *top, const char *label)
{
    Clip_Goto(&top->player, nullptr, Clip_Number(kPlateClip, top->plate + 1).text, label);
}

void describePlate(EvoTopWork *top)
{
    MenuGuide_Say(&top->guide, kFirstPlate + top->plate);
}

void greet(EvoTopWork *top)
{
    top->flags |= EvoTopWork::kGreeted;
    if (top->plate < 0) {
        top->plate = 0;
        MenuGuide_Say(&top->guide, kGreeting);
    } else {
        describePlate(top);
    }
    sendPlate(top, "fl_on_start");
}

void movePlate(EvoTopWork *top, i32 step)
{
    // The old plate goes off before the number changes, because sendPlate addresses whichever
    // plate is current.
    sendPlate(top, "fl_off_start");
    // kPlates is added because the remainder of a negative number would be negative: up from plate
    // 0 gives (0 - 1 + 3) % 3 = 2.
    top->plate = (top->plate + step + kPlates) % kPlates;
    sendPlate(top, "fl_on_start");
    Screen_PlaySound(kScreenMove);
    describePlate(top);
}

void leave(EvoTopWork *top, i32 exitCode)
{
    top->exitCode = exitCode;
    top->flags |= EvoTopWork::kLeaving;
}

void confirm(EvoTopWork *top)
{
    sendPlate(top, "fl_ok");
    Screen_PlaySound(kScreenConfirm);
    if (top->plate < kPlates - 1) {
        play(top, "fl_out");
        return leave(top, top->plate == 0 ? kEvoToEquipment : kEvoToShop);
    }
    play(top, "fl_evo_z_ets_in");
    top->flags |= EvoTopWork::kExplaining;
    MenuGuide_Say(&top->guide, kFirstExplanation);
}

void cancel(EvoTopWork *top)
{
    leave(top, kEvoToMainMenu);
    Screen_PlaySound(kScreenCancel);
    // The save goes on in EvoTop_Draw, and EvoTop_Leave holds back the fade until it is done.
    if (gProgress->flags & ProgressRecord::kUnsaved)
        DcSave_Start();
}

void choose(EvoTopWork *top)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp)
        movePlate(top, -1);
    else if (pad.gameRepeat & kGameDown)
        movePlate(top, 1);
    else if (pad.gamePressed & kGameCross)
        confirm(top);
    else if (pad.gamePressed & kGameTriangle)
        cancel(top);
}

void endExplanation(EvoTopWork *top)
{
    top->flags &= ~EvoTopWork::kExplaining;
    play(top, "fl_evo_z_ets_out");
    MenuGuide_Say(&top->guide, kAboutExplanation);
}

void explain(EvoTopWork *top)
{
    if (Screen_IsHeard()) {
        if (top->guide.line == kLastExplanation)
            endExplanation(top);
        else
            MenuGuide_Say(&top->guide, top->guide.line + 1);
    } else if (gPad[0].gamePressed & kGameTriangle) {
        Screen_PlaySound(kScreenCancel);
        endExplanation(top);
    }
}

// The guide speaks to those who wait, and once he has spoken the waiting begins anew.
void countIdleFrames(EvoTopWork *top)
{
    top->idleFrames++;
    // Testing for equality speaks the prompt once. The count then runs on past 3600 and returns to
    // 0 when voice 0 has stopped.
    if (top->idleFrames == kIdleFrames)
        MenuGuide_Say(&top->guide, kPrompt);
    else if (top->idleFrames > kIdleFrames && Voice_IsStopped(0))
        top->idleFrames = 0;
}

void beginFade(EvoTopWork *top)
{
    constexpr i32 kFrames = 30;
    play(top, top->exitCode == kEvoToMainMenu ? "fl_cancel" : "fl_out");
    Screen_FadeOut();
    MsgWin_Close();
    IconWin_Close();
    top->leaveCountdown = kFrames;
    top->flags |= EvoTopWork::kFading;
}

void fadeSound(const EvoTopWork *top)
{
    Voice_FadeOutStep(0);
    StreamSe_FadeOutStep(0);
    if (top->exitCode == kEvoToMainMenu)
        Bgm_FadeOutStep();
}

void drawClouds(EvoTopWork *top)
{
    // Static, so that the addresses of the windows stay valid after the return.
    static constexpr ClipWindow kLeft = {0, 256, 18, 274}, kRight = {384, 512, 18, 274};
    constexpr i32 kSheet[4] = {0, 0, 512, 256};
    for (const auto &[name, window] : {std::pair("mc_bg_cloud_1", &kLeft), std::pair("mc_bg_cloud_2", &kRight)}) {
        const FlashClipRef cloud = Clip_Find(&top->player, nullptr, name);
        Clip_SetWindow(&top->player, &cloud, window);
        FlashAnim_Scroll(&top->player, &cloud, kSheet, &top->clouds, nullptr, 0.284444444_r, 0.0_r);
    }
}

} // namespace

i32 EvoTop_Run(i32 member)
{
    EvoTopWork top;
    EvoTop_Init(&top, member);
    gEvoTop = &top;
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        EvoTop_Update(&top);
        EvoTop_Draw(&top);
        Screen_EndFrame();
        if (EvoTop_Leave(&top))
            break;
        EvoTop_Input(&top);
    }
    // The pointer is cleared because top lives on this stack. The wait below lets drawing
    // transfers finish before EvoTop_Term frees the sprites.
    gEvoTop = nullptr;
    sceGsSyncPath(0, 0);
    EvoTop_Term(&top);
    Dma_ResetBuffers();
    return top.exitCode;
}

void EvoTop_Init(EvoTopWork *top, i32 member)
{
    *top = {};
    top->sprites = Screen_Unpack(kSlotCustomise, member);
    u8 *sprites = top->sprites;
    top->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kPictures, 13, top->textures);
    IconWin_Init(Archive_GetEntry(sprites, 9), Archive_BindTextures(sprites, 3));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 8), Archive_GetEntry<const TextTable>(sprites, 7), 1);
    MsgWin_Open();
    Flash_Create(&top->player, Archive_GetEntry(sprites, 6), top->textures);
    Flash_Play(&top->player, 1);
    DcSave_Init(Archive_GetEntry(sprites, 11));
    MenuGuide_Init(&top->guide, Archive_GetEntry(sprites, 10), kVoices);
    top->guide.blink = static_cast<i32>(Rand_Range(32));
    top->plate = gProgress->evoPlate;
    StreamSe_PlayDefault(0, kWind);
}

void EvoTop_Term(EvoTopWork *top)
{
    IconWin_Term();
    MsgWin_Term();
    Flash_Destroy(&top->player);
    DcSave_Term();
    // Freed last, since the textures, the windows and the player were set up from entries of this
    // block.
    Heap_Free(top->sprites);
}

void EvoTop_Update(EvoTopWork *top)
{
    Flash_Advance(&top->player);
    if (!(top->flags & EvoTopWork::kStarted)) {
        top->flags |= EvoTopWork::kStarted;
        play(top, "fl_in");
    }
    // EvoTop_Input waits for the same flag and runs later in the frame, so greet has replaced a
    // negative plate before a button can move it.
    if (!(top->flags & EvoTopWork::kGreeted) && top->player.flags & FlashPlayer::kPad)
        greet(top);
}

void EvoTop_Draw(EvoTopWork *top)
{
    constexpr i32 kWidth = 512, kHeight = 32;
    FlashPlayer *player = &top->player;
    MenuGuide_Animate(&top->guide, player, DcSave_IsStarted());
    // Each plate takes its own strip of the text sheet, 32 high: plate 2 uses the one that begins
    // at 64.
    for (i32 i = 0; i < kPlates; i++)
        Clip_SetText(player, Clip_Number(kPlateClip, i + 1).text, "mc_menu_text", {0, i * kHeight, kWidth, kHeight});
    drawClouds(top);

    Port_MenuPage(kPageCustomise);
    Screen_DrawBackground(top->background);
    Flash_Draw(player);
    IconWin_Draw();
    MsgWin_Draw(top->guide.line);
    DcSave_Update();
    Port_MenuPage(0);
}

void EvoTop_Input(EvoTopWork *top)
{
    const PadState &pad = gPad[0];
    const bool isBlocked = top->flags & EvoTopWork::kLeaving || gProgress->flags & ProgressRecord::kInputHeld;
    if (!(top->player.flags & FlashPlayer::kPad) || isBlocked || DcSave_GetState())
        return;
    // The press that cuts the greeting short is not used up: with Down, the plate also moves in
    // this frame.
    if (top->guide.line == kGreeting && (pad.gamePressed || Voice_IsStopped(0)))
        describePlate(top);
    if (pad.gamePressed | pad.gameRepeat)
        top->idleFrames = 0;
    if (top->flags & EvoTopWork::kExplaining)
        return explain(top);
    choose(top);
    countIdleFrames(top);
}

i32 EvoTop_Leave(EvoTopWork *top)
{
    if (!(top->flags & EvoTopWork::kLeaving))
        return 0;
    if (!(top->flags & EvoTopWork::kFading)) {
        if (DcSave_IsStarted())
            Voice_FadeOutStep(0);
        if (!DcSave_IsDone())
            return 0;
        beginFade(top);
    }
    if (ColorFade_IsFadingOut())
        fadeSound(top);
    // beginFade sets 30 and the same call already takes one off, so the 30th call, counting that
    // one, returns 1.
    if (--top->leaveCountdown > 0)
        return 0;
    gProgress->evoPlate = top->plate;
    return 1;
}
