/*
 * Runs the duel menu from unpacking its archive to freeing it, and owns gDuelMenu, the state that
 * input, settings and drawing share. DuelMenu_Run creates it, then in each frame advances the
 * animation and the start sequence, draws, and carries on the question about defaults. Input is
 * read at the end of the frame, when it is the player's turn and neither sequence is under way.
 * The choices go into gProgress once the screen reports a choice, while gDuelMenu still exists.
 */
#include "console/console.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/dialog.h"

Ref<DuelMenuWork> gDuelMenu;

namespace {

constexpr i32 kVoices = 34247;
enum DuelLine : i32 {
    kLineOpening = 0,
    kLineIdle = 8,
    kLineConfirmed = 9, // single, team and points battle
};

constexpr ScreenPicture kPictures[49] = {
    {2, 0},  {2, 1},  {5, 0},  {5, 1},  {5, 2},  {5, 3},  {5, 4},  {5, 5},  {2, 2},  {8, 2},  {7, 1},  {8, 3},  {6, 0},
    {8, 0},  {6, 2},  {6, 1},  {8, 1},  {7, 2},  {12, 1}, {12, 2}, {13, 0}, {13, 1}, {15, 0}, {15, 1}, {16, 0}, {16, 1},
    {18, 0}, {18, 1}, {17, 2}, {17, 3}, {17, 4}, {17, 5}, {17, 0}, {17, 1}, {14, 0}, {4, 0},  {4, 1},  {4, 3},  {3, 0},
    {3, 1},  {3, 3},  {9, 0},  {10, 0}, {12, 0}, {14, 1}, {11, 1}, {11, 0}, {10, 1}, {10, 2},
};

void greet()
{
    // The flag lets the opening be spoken a single time, once the screen has come.
    if (gDuelMenu->flags & DuelMenuWork::kGreeted || !Screen_HasCome(gDuelMenu->player))
        return;
    gDuelMenu->flags |= DuelMenuWork::kGreeted;
    DuelMenu_Speak(0, kLineOpening);
}

void storeChoices()
{
    // DuelMenu_Init reads these back, so the menu opens next time with its cursors where they
    // were.
    gProgress->duelOpponent = gDuelMenu->plate;
    gProgress->duelKind = gDuelMenu->kind;
    gProgress->duelPoints = gDuelMenu->points;
}

} // namespace

i32 DuelMenu_Run(i32 member)
{
    // Stands for going on to a fighter selection; the input replaces it when the player goes back
    // or picks tag team.
    i32 result = 1;
    DuelMenu_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        DuelMenu_Update();
        // Sets button presses in gPad, so it has to run before DuelMenu_Input reads them.
        DuelMenu_PlayTest();
        DuelMenu_UpdateStart();
        DuelMenu_Draw();
        // Draws the dialog too, and so follows the menu that the dialog lies over.
        DuelMenu_UpdateReset();
        Screen_EndFrame();
        greet();
        turn = Screen_GetTurn(gDuelMenu->flags, &gDuelMenu->leaveCountdown);
        if (turn == kTurnChosen)
            storeChoices();
        else if (turn == kTurnPlayer && !gDuelMenu->startState && !gDuelMenu->resetState)
            DuelMenu_Input(&result);
    }
    // Waits for the transfers to the graphics hardware to end before the memory they may read is
    // freed.
    sceGsSyncPath(0, 0);
    DuelMenu_Term();
    Dma_ResetBuffers();
    return result;
}

void DuelMenu_Init(i32 member)
{
    gDuelMenu = Heap_New<DuelMenuWork>();
    DuelMenuWork *menu = gDuelMenu;
    menu->sprites = Screen_Unpack(kSlotDuel, member);
    u8 *sprites = menu->sprites;
    menu->background = Archive_BindTextures(sprites, 1);
    menu->valuePage = Archive_BindTextures(sprites, 10);
    Screen_BindPictures(sprites, kPictures, 49, menu->textures);
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 19), menu->textures);
    Flash_Play(&menu->player, 1);

    menu->messages = Archive_GetEntry<const TextTable>(sprites, 21);
    menu->lipTable = Archive_GetEntry(sprites, 26);
    menu->settingMessages = Archive_GetEntry<const TextTable>(sprites, 27);
    IconWin_Init(Archive_GetEntry(sprites, 23), Archive_BindTextures(sprites, 24));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 22), menu->messages, 1);
    MsgWin_Open();
    Dialog_Init(Archive_GetEntry(sprites, 25), menu->settingMessages, 0);
    Dialog_SetLayout(0);

    // 0 would mean the opening line, and DuelMenu_Update would then take the silence before the
    // greeting for its end.
    menu->line = -1;
    // Random starting points let the two guides blink out of step.
    for (i32 &blink : menu->blinks)
        blink = static_cast<i32>(Rand_Range(32));
    menu->plate = gProgress->duelOpponent;
    menu->kind = gProgress->duelKind;
    menu->points = gProgress->duelPoints;
}

void DuelMenu_Term()
{
    Dialog_Term();
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gDuelMenu->player);
    // The windows, the dialog and the player were set up from entries of this memory, so they are
    // ended first.
    Heap_Free(gDuelMenu->sprites);
    Heap_Free(gDuelMenu);
    gDuelMenu = nullptr;
}

void DuelMenu_Speak(i32 speaker, i32 line)
{
    gDuelMenu->speaker = speaker;
    gDuelMenu->line = line;
    Voice_PlayWithSubtitle(gDuelMenu->lipTable, kVoices, line);
}

void DuelMenu_Update()
{
    DuelMenuWork *menu = gDuelMenu;
    // Checked in every frame, so the flag follows a controller that is plugged in or pulled out.
    if (gPad[1].status == PadState::kMissing)
        menu->flags |= DuelMenuWork::kOnePad;
    else
        menu->flags &= ~DuelMenuWork::kOnePad;
    // Once the opening has ended, the chosen plate is described. Speaking changes the line, so
    // this happens once.
    if (menu->line == kLineOpening && Voice_IsStopped(0))
        DuelMenu_Speak(0, menu->plate + 1);
    Flash_Advance(&menu->player);
}

void DuelMenu_UpdateStart()
{
    DuelMenuWork *menu = gDuelMenu;
    if (menu->startState == kDuelStartSpeak) {
        DuelMenu_Speak(menu->kind == kDuelTeams, kLineConfirmed + menu->kind);
        menu->startState = kDuelStartWait;
    } else if (menu->startState == kDuelStartWait) {
        if (Screen_IsHeard())
            menu->startState = kDuelStartLeave;
    } else if (menu->startState == kDuelStartLeave) {
        Screen_Leave(&menu->flags, &menu->leaveCountdown);
        menu->startState = kDuelStartNone;
    }
}

void DuelMenu_Idle()
{
    constexpr i32 kPatience = 3600;
    // The count starts again after the line, so it is repeated after another 3600 frames without a
    // button, a minute at 60 frames a second.
    if (++gDuelMenu->idleFrames < kPatience)
        return;
    gDuelMenu->idleFrames = 0;
    DuelMenu_Speak(1, kLineIdle);
}
