/*
 * Runs the menu as a loop of frames around one heap object, gMainMenu, which exists only from
 * MainMenu_Init to MainMenu_Term. The highlighted entry is not stored but worked out from the
 * carousel's first entry and the cursor, so scrolling and moving the cursor both change it. Each
 * move also picks a new guide and has the entry described. A choice writes the progress step and
 * starts the way out, but the loop goes on drawing until Screen_GetTurn reports the end; only then
 * are the windows, the player and the sprites released.
 */
#include "menus/main_menu/main_menu.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/main_menu/parts.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "ui/overlay.h"
#include "watch/traces/menu_switches.h"

#include <algorithm>

Ref<MainMenuWork> gMainMenu;

namespace {

constexpr i32 kArchive = 1;
constexpr i32 kPlates = 6; // that stay; a scroll takes the seventh out of sight
constexpr i32 kCursorPlaces = 4;

// The voice lines: greetings, then four for each entry, then greetings for a player who holds all seven balls.
constexpr i32 kGreetings = 12;
constexpr i32 kDescriptions = 16;
constexpr i32 kBallGreetings = 60;

// An entry's id, the progress step it leads to, and the port's screen to open there, or 0 for
// none.
struct Entry {
    i32 id;
    i32 step;
    i32 portScreen;
};
// The order here is the order on the carousel and is independent of the ids. fillEntries copies
// only ids, so confirm searches this table for the rest.
constexpr Entry kCarousel[kMainMenuEntries] = {
    {kEntryStory, kStepStory, 0},
    {kEntryUltimate, 13, 0},
    {kEntryTournament, 33, 0},
    {kEntryDuel, kStepDuelMenu, 0},
    {kEntryTagTeam, kStepPortScreen, kTagScreens},
    {kEntryOnline, kStepPortScreen, kOnlineHub},
    {kEntryNetBattle, kStepMainMenu, 0},
    {kEntryCustomise, 48, 0},
    {kEntryTraining, kStepTraining, 0},
    {kEntryDataCenter, 53, 0},
    {kEntryCharacters, 60, 0},
    {kEntryOptions, 62, 0},
    {kEntryWish, 70, 0},
};

// Slots 27 to 29 and 31 to 33 are empty here; bindRandomPictures fills them.
constexpr ScreenPicture kPictures[50] = {
    {2, 0},  {2, 1},  {4, 0},  {4, 1},  {3, 1},  {3, 0},  {8, 0},  {7, 0},  {5, 0},  {8, 2},  {8, 1},  {7, 1},  {6, 0},
    {15, 1}, {15, 2}, {15, 3}, {25, 3}, {25, 4}, {25, 5}, {25, 0}, {25, 1}, {25, 2}, {13, 0}, {16, 0}, {16, 2}, {17, 0},
    {17, 2}, {},      {},      {},      {15, 0}, {},      {},      {},      {18, 2}, {18, 0}, {19, 2}, {19, 0}, {24, 0},
    {24, 1}, {24, 2}, {9, 0},  {11, 0}, {10, 0}, {12, 0}, {12, 1}, {12, 2}, {12, 3}, {12, 4}, {12, 5},
};

// Two places show one of three sets each, which is drawn anew for every visit.
void bindRandomPictures(i32 firstBitmap, i32 firstEntry)
{
    // The sets of the two places alternate in the archive, hence the step of 2: a first entry of
    // 30 leads to 30, 32 or 34, and 29 to 31 or 33 besides itself.
    const i32 entry = firstEntry + 2 * static_cast<i32>(Rand_Range(3));
    for (i32 i = 0; i < 3; i++)
        gMainMenu->textures[firstBitmap + i] = Archive_GetTexture(gMainMenu->sprites, entry, i);
}

bool holdsAllBalls()
{
    constexpr u32 kAll = 0x7F;
    return (gSaveData->ballFlags & kAll) == kAll;
}

i32 wrap(i32 place)
{
    // Adding the count once keeps the remainder from going negative, for places down to minus the
    // count. With 12 entries, -1 becomes 11. The entries must be filled in first.
    return (place + gMainMenu->entryCount) % gMainMenu->entryCount;
}

bool isListed(i32 entry)
{
    return entry == kEntryWish ? holdsAllBalls() : entry != kEntryNetBattle || Port_NetMenuListed();
}

void fillEntries()
{
    gMainMenu->entryCount = 0;
    for (const Entry &entry : kCarousel)
        if (isListed(entry.id))
            gMainMenu->entries[gMainMenu->entryCount++] = entry.id;
}

// The entry that was chosen last is highlighted, which the second plate is at the start.
void placeCarousel()
{
    const i32 *entries = gMainMenu->entries, *end = entries + gMainMenu->entryCount;
    const i32 *last = std::find(entries, end, gProgress->mainMenuEntry);
    // The second plate shows first + 1, so first is one before the wanted entry. If that entry is
    // not listed now, -1 wraps to the last place and the list's first entry is highlighted.
    gMainMenu->first = wrap(last == end ? -1 : static_cast<i32>(last - entries) - 1);
}

void speak(i32 line)
{
    gMainMenu->voice = line;
    Voice_PlayWithSubtitle(gMainMenu->lipTable, kFrontEndVoices, line);
}

void changeGuide()
{
    gMainMenu->guide = static_cast<i32>(Rand_Range(kGuides));
}

void describeEntry()
{
    const i32 entry = MainMenu_GetHighlighted();
    // These three have no voice lines. The line that still plays is stopped, and kNoVoice keeps
    // isGreeting from taking it for a greeting.
    if (entry != kEntryTagTeam && entry != kEntryOnline && entry != kEntryNetBattle)
        return speak(kDescriptions + kGuides * entry + gMainMenu->guide);
    gMainMenu->voice = MainMenuWork::kNoVoice;
    Voice_StopWithLip();
}

void greet()
{
    // Called every frame, but speaks once, when the screen has come in.
    if (gMainMenu->flags & MainMenuWork::kGreeted || !Screen_HasCome(gMainMenu->player))
        return;
    gMainMenu->flags |= MainMenuWork::kGreeted;
    changeGuide();
    speak((holdsAllBalls() ? kBallGreetings : kGreetings) + gMainMenu->guide);
}

bool isGreeting()
{
    const i32 line = gMainMenu->voice;
    return (kGreetings <= line && line < kDescriptions) || line >= kBallGreetings;
}

void sendPlate(const char *label)
{
    // The plates are numbered from 1 and the cursor starts on the second, so places 0 to 3 are
    // plates 2 to 5.
    Clip_Goto(&gMainMenu->player, nullptr, Clip_Number("mc_menu_plate_%d", gMainMenu->cursor + 2).text, label);
}

void scroll(i32 step)
{
    MainMenuWork *menu = gMainMenu;
    // Has to be worked out before first changes. With 12 entries and first at 3, a step forward
    // sends out place 3 from the top, a step back place 8 from the bottom.
    menu->outgoing = step > 0 ? menu->first : wrap(menu->first - 1 + kPlates);
    menu->first = wrap(menu->first + step);
    Flash_GotoLabel(&menu->player, step > 0 ? "fl_menu_up" : "fl_menu_down", 1);
}

void moveCursor(i32 step)
{
    MainMenuWork *menu = gMainMenu;
    // Must come before the cursor changes, since sendPlate addresses the plate under it; the new
    // plate is lit afterwards. At either end the cursor stays and the list scrolls instead.
    sendPlate("fl_off_start");
    menu->iconTimer = menu->iconFrame = 0;
    const i32 cursor = menu->cursor + step;
    if (0 <= cursor && cursor < kCursorPlaces)
        menu->cursor = cursor;
    else
        scroll(step);
    sendPlate("fl_on_start");
    changeGuide();
    describeEntry();
    Screen_PlaySound(kScreenMove);
}

void leaveFor(i32 step, i32 portScreen)
{
    if (portScreen)
        gPortScreen = portScreen;
    gProgress->step = step;
    Screen_Leave(&gMainMenu->flags, &gMainMenu->leaveCountdown);
    Flash_GotoLabel(&gMainMenu->player, "fl_out", 1);
}

void confirm()
{
    constexpr i32 kHours = 24;
    const i32 id = MainMenu_GetHighlighted();
    // The window opens over the menu, which keeps running, so neither a progress step nor the way
    // out is set.
    if (id == kEntryNetBattle) {
        Screen_PlaySound(kScreenConfirm);
        return Port_NetMenuOpen();
    }
    // Always found, because the listed ids were copied from this table.
    const Entry *entry = std::ranges::find(kCarousel, id, &Entry::id);
    leaveFor(entry->step, entry->portScreen);
    gSaveData->tourClock = (gSaveData->tourClock + 1) % kHours;
    sendPlate("fl_ok");
    Screen_PlaySound(kScreenConfirm);
}

void cancel(i32 *result)
{
    Flash_GotoLabel(&gMainMenu->player, "fl_cancel", 1);
    IconWin_Close();
    MsgWin_Close();
    Screen_FadeOut();
    *result = 0;
    Screen_PlaySound(kScreenCancel);
}

} // namespace

i32 MainMenu_Run(i32 member)
{
    i32 result = 1;
    if (Port_NetSession()) {
        Port_UiNotice("The match has ended."); // each player goes on where he was before
        Port_NetLeave();
    }
    MainMenu_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        // The test hook runs before the input is read, so that its button presses count in the
        // same frame.
        Screen_BeginFrame();
        MainMenu_PlayTest();
        MainMenu_Update();
        MainMenu_Draw();
        Screen_EndFrame();
        greet();
        turn = Screen_GetTurn(gMainMenu->flags, &gMainMenu->leaveCountdown);
        if (turn == kTurnPlayer)
            MainMenu_Input(&result);
        else if (turn == kTurnChosen)
            gProgress->mainMenuEntry = MainMenu_GetHighlighted();
    }
    // Waits until the graphics hardware has finished drawing, since MainMenu_Term frees the
    // textures it may still be reading.
    sceGsSyncPath(0, 0);
    MainMenu_Term();
    Dma_ResetBuffers();
    return result;
}

void MainMenu_Init(i32 member)
{
    Screen_LoadArchive(kSlotTitle, kArchive);
    gMainMenu = Heap_New<MainMenuWork>();
    MainMenuWork *menu = gMainMenu;
    menu->sprites = Screen_Unpack(kSlotTitle, member);
    u8 *sprites = menu->sprites;
    menu->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kPictures, 50, menu->textures);
    bindRandomPictures(27, 30);
    bindRandomPictures(31, 29);
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 20), menu->textures);
    Flash_Play(&menu->player, 1);

    IconWin_Init(Archive_GetEntry(sprites, 22), Archive_BindTextures(sprites, 23));
    IconWin_Open();
    menu->messages = MainMenu_BuildMessages(Archive_GetEntry<const TextTable>(sprites, 28));
    menu->lipTable = Archive_GetEntry(sprites, 27);
    MsgWin_Init(Archive_GetEntry(sprites, 21), menu->messages, 1);
    MsgWin_Open();

    // Has to come before placeCarousel, as a test may replace the entry chosen last. fillEntries
    // must precede it too, because wrap divides by the count.
    MainMenu_PrepareTest();
    fillEntries();
    placeCarousel();
    menu->voice = MainMenuWork::kNoVoice;
    for (i32 &blink : menu->blinks)
        blink = static_cast<i32>(Rand_Range(32));
    MainMenu_ReportEntries();
}

void MainMenu_Term()
{
    MsgWin_Term();
    // The table is either part of the sprites or a copy of its own from MainMenu_BuildMessages,
    // and only a copy is freed here. The comparison needs the sprites, so they go later.
    if (gMainMenu->messages != Archive_GetEntry<const TextTable>(gMainMenu->sprites, 28))
        Heap_Free(const_cast<TextTable *>(gMainMenu->messages.get()));
    IconWin_Term();
    Flash_Destroy(&gMainMenu->player);
    Heap_Free(gMainMenu->sprites);
    Heap_Free(gMainMenu);
    gMainMenu = nullptr;
}

void MainMenu_Update()
{
    // When the greeting has been spoken, the highlighted entry is described. That replaces the
    // voice line, so this happens once.
    if (gMainMenu->flags & MainMenuWork::kGreeted && isGreeting() && Voice_IsStopped(0)) {
        changeGuide();
        describeEntry();
    }
    Flash_Advance(&gMainMenu->player);
}

void MainMenu_Input(i32 *result)
{
    MainMenuWork *menu = gMainMenu;
    if (!(menu->player.flags & FlashPlayer::kPad))
        return;
    // A lobby that wants the screen takes the player to the online hub without a press, ahead of
    // his own input.
    if (Port_LobbyWantsScreen())
        return leaveFor(kStepPortScreen, kOnlineHub);
    if (!(menu->flags & MainMenuWork::kInputBegun)) {
        menu->flags |= MainMenuWork::kInputBegun;
        sendPlate("fl_on_start");
        if (holdsAllBalls())
            MainMenu_StartBallLoops();
    }

    const PadState &pad = gPad[0];
    // One action a frame, with up and down first. Moving repeats while the button is held;
    // choosing and cancelling need a fresh press.
    if (pad.gameRepeat & kGameUp)
        moveCursor(-1);
    else if (pad.gameRepeat & kGameDown)
        moveCursor(1);
    else if (pad.gamePressed & kGameCross)
        confirm();
    else if (pad.gamePressed & kGameTriangle)
        cancel(result);
}

void MainMenu_StartBallLoops()
{
    for (i32 ball = 1; ball <= 7; ball++)
        Clip_Goto(&gMainMenu->player, nullptr, Clip_Number("mc_ch_a_qz_%d", ball).text, "fl_loop");
}

i32 MainMenu_GetHighlighted()
{
    // The 1 is there because the cursor starts on the second plate. With 12 entries, first at 11
    // and the cursor at 2, the sum of 14 wraps to place 2.
    return gMainMenu->entries[wrap(gMainMenu->first + gMainMenu->cursor + 1)];
}
