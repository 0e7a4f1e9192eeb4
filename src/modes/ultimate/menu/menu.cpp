/*
 * Runs the menu that leads to the ultimate modes. UbMenu_Run builds gUbMenu, hands UbScreen_Run
 * four callbacks that all work on it, and frees it once the screen has returned its result. Input
 * moves the cursor and picks conversations by writing a number to talk.step; UbMenu_UpdateVoice
 * plays them from kScripts, and the line and guide that are current there decide the message shown
 * and which guide is animated as speaking. A result of 0 means cancelled, and any other is the
 * chosen entry plus 1.
 */
#include "modes/ultimate/menu/menu.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

Ref<UbMenuWork> gUbMenu;
i32 gUbMenuSurvivalOpen;

namespace {

constexpr const char *kPlateClip = "mc_menu_plate_%d";

constexpr ScreenPicture kPictures[] = {
    {3, 0}, {3, 1}, {3, 3}, {3, 6}, {3, 5}, {3, 4}, {3, 2}, {3, 7},  {5, 0},
    {5, 1}, {5, 3}, {5, 5}, {5, 6}, {5, 8}, {3, 8}, {3, 9}, {3, 10},
};

constexpr i32 kGreetings[] = {1, 11};
constexpr i32 kFirstDescription = 2; // of the entries' lines
// A step without a voice line, to which all three goodbyes lead. UbMenu_UpdateVoice watches for
// its end.
constexpr i32 kFadeOut = 82;
constexpr i32 sUbMenuIdleScript[] = {21, 41, 61};
constexpr i32 sUbMenuLeaveScript[] = {81, 101, 121};

constexpr UbTalkStep kScripts[] = {
    {1, 0, 0, 0},           {11, 1, 0, 1},
    {21, 7, 22, 0},         {22, 8, 0, 1},
    {41, 9, 42, 1},         {42, 10, 43, 0},
    {43, 11, 44, 0},        {44, 12, 0, 1},
    {61, 13, 0, 1},         {81, 14, kFadeOut, 0},
    {101, 15, kFadeOut, 1}, {121, 16, kFadeOut, 1},
    {kFadeOut, -1, 0},      {},
};

template <size_t count>
i32 pickScript(const i32 (&scripts)[count])
{
    return scripts[Rand_Range(count)];
}

void describeEntry()
{
    const i32 entry = gUbMenu->cursor;
    const bool second = entry == kUbEntrySim || entry == kUbEntrySurvival;
    UbTalk_Say(&gUbMenu->screen.talk, kFirstDescription + entry, second, gUbMenu->screen.lipTable);
}

void sendPlate(const char *label)
{
    Clip_Goto(&gUbMenu->screen.player, nullptr, Clip_Number(kPlateClip, gUbMenu->cursor + 1).text, label);
}

// The old plate must be switched off before the cursor changes, since sendPlate addresses the
// plate under the cursor. Adding kUbEntries keeps the remainder from going negative: from 0, a
// step of -1 reaches the last entry. The loop goes on in the same direction past survival while
// that is closed.
void moveCursor(i32 step)
{
    i32 *cursor = &gUbMenu->cursor;
    sendPlate("fl_off_start");
    do
        *cursor = (*cursor + step + kUbEntries) % kUbEntries;
    while (*cursor == kUbEntrySurvival && !gUbMenuSurvivalOpen);
    sendPlate("fl_on_start");
    describeEntry();
    Screen_PlaySound(kScreenMove);
}

// The result is the entry plus 1 because 0 stands for cancelling. The progress keeps the plain
// entry, where UbMenu_Init finds it for the next visit.
void confirm(i32 *result)
{
    UbScreen_Leave(&gUbMenu->screen);
    *result = gUbMenu->cursor + 1;
    gProgress->subMenu = gUbMenu->cursor;
    Screen_PlaySound(kScreenConfirm);
    Voice_StopWithLip();
}

// The guides say goodbye first; then their script fades the picture out.
void cancel(i32 *result)
{
    *result = 0;
    gUbMenu->screen.talk.step = pickScript(sUbMenuLeaveScript);
    Flash_GotoLabel(&gUbMenu->screen.player, "fl_menu_cancel", 1);
    Screen_PlaySound(kScreenCancel);
}

bool isGreeting()
{
    const i32 line = gUbMenu->screen.talk.line;
    return 0 <= line && line < kFirstDescription;
}

void drawPlates()
{
    constexpr i32 kHeight = 32, kClosedRow = 4;
    for (i32 entry = 0; entry < kUbEntries; entry++) {
        // While survival is closed, its plate shows row 4 of the text picture, at y = 128, instead
        // of its own row.
        const bool closed = entry == kUbEntrySurvival && !gUbMenuSurvivalOpen;
        const ClipCell words = {0, kHeight * (closed ? kClosedRow : entry), 512, kHeight};
        const ClipName plate = Clip_Number(kPlateClip, entry + 1);
        Clip_SetText(&gUbMenu->screen.player, plate.text, "mc_menu_text", words);
    }
}

void drawIcon()
{
    constexpr i32 kSize = 64;
    Clip_SetCell(&gUbMenu->screen.player, nullptr, "mc_icon_play1", {kSize * gUbMenu->iconFrame, 0, kSize, kSize});
    // Flips between 0 and 1 with every drawn frame, so the cell's x alternates between 0 and 64.
    gUbMenu->iconFrame ^= 1;
}

} // namespace

i32 UbMenu_Run(i32 member)
{
    UbMenu_Init(member);
    const i32 result = UbScreen_Run(&gUbMenu->screen, {UbMenu_Update, UbMenu_UpdateVoice, UbMenu_Draw, UbMenu_Input});
    UbMenu_Term();
    return result;
}

void UbMenu_Init(i32 member)
{
    gUbMenu = Heap_New<UbMenuWork>();
    UbMenuWork *menu = gUbMenu;
    // Comes before the rest because it provides the sprites from which the pictures, texts and
    // windows are taken.
    UbScreen_Init(&menu->screen, member);
    const u8 *sprites = menu->screen.sprites;
    Screen_BindPictures(sprites, kPictures, std::size(kPictures), menu->textures);
    UbScreen_Play(&menu->screen, 1, 2, menu->textures);
    UbGuide_Init(&menu->secondGuide);
    menu->messages = Archive_GetEntry<const TextTable>(sprites, 8);
    menu->screen.lipTable = Archive_GetEntry(sprites, 9);
    IconWin_Init(Archive_GetEntry(sprites, 7), Archive_BindTextures(sprites, 4));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 6), menu->messages, 0);
    MsgWin_Open();
    gUbMenuSurvivalOpen = gSaveData->ubFlags & kSurvivalOpen;
    // The stored entry is clamped, so that it is a valid index whatever the progress holds.
    menu->cursor = std::clamp<i32>(gProgress->subMenu, 0, kUbEntries - 1);
}

// The screen is part of gUbMenu and has to be ended before the memory is freed.
void UbMenu_Term()
{
    MsgWin_Term();
    IconWin_Term();
    UbScreen_Term(&gUbMenu->screen);
    Heap_Free(gUbMenu);
    gUbMenu = nullptr;
}

// Once the greeting has been spoken, the guides go on to the entry under the cursor. The
// description's line is no greeting, so this happens once. A screen that is already leaving starts
// no new line.
void UbMenu_Update()
{
    if (isGreeting() && Voice_IsStopped(0) && !(gUbMenu->screen.flags & kScreenLeaving))
        describeEntry();
    UbScreen_Update(&gUbMenu->screen);
}

void UbMenu_UpdateVoice()
{
    UbTalk *talk = &gUbMenu->screen.talk;
    // Noted before the update, which may move on to another step. Only the frame in which step 82
    // is left starts the fade, so it comes once per goodbye.
    const bool leaves = talk->step == kFadeOut;
    UbTalk_Update(talk, kScripts, gUbMenu->screen.lipTable);
    if (leaves && talk->step != kFadeOut)
        Screen_FadeOut();
}

void UbMenu_Draw()
{
    UbScreen *screen = &gUbMenu->screen;
    Port_MenuPage(kPageUltimate);
    Screen_DrawBackground(screen->background);
    UbGuide_Animate(&screen->player, &screen->guide, 0, screen->talk.guide == 0);
    UbGuide_Animate(&screen->player, &gUbMenu->secondGuide, 1, screen->talk.guide == 1);
    // Icon and plates change clips of the player and so come before Flash_Draw. The windows are
    // drawn after it and lie on top.
    drawIcon();
    drawPlates();
    Flash_Draw(&screen->player);
    IconWin_Draw();
    MsgWin_Draw(screen->talk.line);
    Port_MenuPage(0);
}

void UbMenu_Input(i32 *result)
{
    UbScreen *screen = &gUbMenu->screen;
    if (!(screen->player.flags & FlashPlayer::kPad))
        return;
    // Lights the plate under the cursor and greets once, when the animation first takes input.
    if (UbScreen_IsFirstInput(screen)) {
        sendPlate("fl_on_start");
        screen->talk.step = pickScript(kGreetings);
    }
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp) {
        moveCursor(-1);
    } else if (pad.gameRepeat & kGameDown) {
        moveCursor(1);
    } else if (pad.gamePressed & kGameCross) {
        confirm(result);
    } else if (pad.gamePressed & kGameTriangle) {
        cancel(result);
    } else {
        // Without a button the function returns before the reset below, so the idle time keeps
        // growing until the guides start to chat.
        if (UbScreen_IsIdle(screen))
            screen->talk.step = pickScript(sUbMenuIdleScript);
        return;
    }
    screen->idleFrames = 0;
}
