/*
 * Lets the player choose a chapter of the current saga, hear its narration and go on to its
 * battle. Each frame of ModeMenu_Run moves the picture loading, the animation and the confirm
 * steps on, draws, and reads the pad last, if Story_GetTurn gives the player the turn. confirmStep
 * leads from the choice through the guide's answer to the narration, and level tells
 * ModeMenu_Input whether the list or the narration is in front. pictureStep loads the chapter's
 * picture beside all this.
 */
#include "modes/story/chapter_menu.h"

#include "battle/load.h"
#include "battle/setup.h"
#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/story/background.h"
#include "modes/story/story.h"
#include "modes/story/test.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"

#include <algorithm>
#include <cstring>

Ref<ModeMenuWork> gModeMenu;

namespace {

constexpr MenuPictureRoom kPictureRoom = {114688, 133120};
// Slot 9 holds the picture of the chapter under the cursor. From 10 on each saga's guide has three
// slots, so saga 2 uses 16 to 18.
constexpr i32 kPictureSlot = 9, kFirstGuideSlot = 10;

// What the guide says, counted from the saga's own first line.
enum GuideLine : i32 {
    kLineOpening = 0,
    kLineConfirmed = 1,
    kLineNews = 3,
    kLineChapters = 4,
};

constexpr u32 kSignalWindow = 2;

// Together with kSagaPictures this fills slots 0 to 8 and 34 to 38. Those between belong to the
// chapter's picture and the guides.
constexpr StoryPicture kOwnPictures[] = {{0, {1, 5}}, {2, {2, 0}}, {3, {1, 8}},  {5, {1, 7}},  {6, {1, 6}},
                                         {7, {1, 1}}, {8, {1, 0}}, {34, {1, 2}}, {35, {7, 1}}, {38, {1, 4}}};
constexpr StoryPicture kSagaPictures[] = {{1, {3, 1}}, {4, {2, 0}}, {36, {2, 1}}, {37, {3, 0}}};

i32 saga()
{
    return gProgress->story.saga;
}

// Face, eyes and mouth of the saga's guide.
void bindGuide()
{
    // This saga's data holds the last two guide pictures in the other order, so they are swapped
    // to land in the usual slots.
    constexpr i32 kTurnedSaga = 3;
    constexpr ScreenPicture kGuide[3] = {{7, 0}, {7, 1}, {7, 3}}, kTurned[3] = {{7, 0}, {7, 3}, {7, 1}};
    Screen_BindPictures(gModeMenu->sagaData, saga() == kTurnedSaga ? kTurned : kGuide, 3,
                        gModeMenu->textures + kFirstGuideSlot + 3 * saga());
}

// One saga shows its second chapter last.
void fillList()
{
    constexpr i32 kSagaWithLateChapter = 4, kLateChapter = 1;
    ModeMenuWork *menu = gModeMenu;
    // One bit for each chapter. With bits 0, 1 and 3 set the list begins 0, 1, 3, but in saga 4 it
    // begins 0, 3, 1.
    const u32 unlocked = gSaveData->sagas[saga()].episodes[kUnlocked];
    const bool isLate = saga() == kSagaWithLateChapter;
    const auto add = [&](i32 chapter) {
        if (unlocked >> chapter & 1)
            menu->list[menu->count++] = chapter;
    };
    for (i32 chapter = 0; chapter < menu->chapters; chapter++) {
        if (!isLate || chapter != kLateChapter)
            add(chapter);
    }
    if (isLate)
        add(kLateChapter);
    // Fills the spare plates with a number one past the last chapter. moveCursor stops at it, and
    // placeCursor can count on at least kPlates entries.
    while (menu->count < ModeMenuWork::kPlates)
        menu->list[menu->count++] = menu->chapters;
}

void placeCursor()
{
    ModeMenuWork *menu = gModeMenu;
    const i32 before = gProgress->previousStep;
    // Only coming back from a chapter's result or from saving puts the cursor on the last chapter.
    // If that one is not listed, it goes to the top.
    if (before == kStepChapterResult || before == kStepStorySave) {
        const i32 *list = menu->list, *end = list + menu->count;
        const i32 *last = std::find(list, end, gProgress->story.chapter);
        menu->cursor = last == end ? 0 : static_cast<i32>(last - list);
    }
    // Keeps the window inside the list. With 10 entries and 4 plates, a cursor at 8 gives first 6,
    // and plates 6 to 9 are shown.
    menu->first = std::min(menu->cursor, menu->count - ModeMenuWork::kPlates);
}

void say(i32 line)
{
    const StorySaga &own = kStorySagas[saga()];
    // Kept for isOpening, which works out from it whether the guide is still at his greeting.
    gModeMenu->line = own.chapterLines + line;
    Voice_PlayWithSubtitle(gModeMenu->lips, own.voices, gModeMenu->line);
}

void sayChapter()
{
    say(kLineChapters + gModeMenu->list[gModeMenu->cursor]);
}

bool isOpening()
{
    const i32 line = gModeMenu->line - kStorySagas[saga()].chapterLines;
    return line == kLineOpening || line == kLineNews;
}

// Called every frame but acts once, when the screen has come in. The news line is chosen before
// its flag is cleared, so the next visit gets the usual greeting.
void open()
{
    if (!Screen_HasCome(gModeMenu->player) || gModeMenu->flags & ModeMenuWork::kOpened)
        return;
    gModeMenu->flags |= ModeMenuWork::kOpened;
    u32 &flags = gSaveData->sagas[saga()].flags;
    say(flags & kSagaHasNews ? kLineNews : kLineOpening);
    flags &= ~kSagaHasNews;
}

// The sample data lists all chapters, but tells only some.
void start()
{
    const i32 script = ModeMenu_GetLine(saga(), gModeMenu->list[gModeMenu->cursor]);
    // Without the script's file the choice is refused with a sound, and the menu stays as it is.
    if (!File_IsOnDisc(BtlLoad_GetScriptFile(script)))
        return Screen_PlaySound(kScreenRefused);
    Screen_Leave(&gModeMenu->flags, &gModeMenu->leaveCountdown);
    gModeMenu->confirmStep = kConfirmNone;
    Screen_PlaySound(kScreenConfirm);
}

void scroll(i32 step)
{
    ModeMenuWork *menu = gModeMenu;
    // The plate that leaves the view: the first when going down, the last when going up. It has to
    // be read before first changes.
    menu->outgoing = step > 0 ? menu->first : menu->first + ModeMenuWork::kPlates - 1;
    menu->first += step;
    Flash_GotoLabel(&menu->player, step > 0 ? "fl_battle_left" : "fl_battle_right", 1);
}

void moveCursor(i32 step)
{
    ModeMenuWork *menu = gModeMenu;
    const i32 next = menu->cursor + step;
    // The cursor does not wrap. It stops at both ends and before the filler entries.
    if (next < 0 || next >= menu->count || menu->list[next] == menu->chapters)
        return;
    // ModeMenu_PlateGoto counts from both cursor and first. So the old plate goes off before
    // either changes, and the new one is lit after the scroll; otherwise the labels would reach
    // the wrong plates.
    ModeMenu_PlateGoto("fl_off_start");
    menu->cursor = next;
    if (next < menu->first || next >= menu->first + ModeMenuWork::kPlates)
        scroll(step);
    ModeMenu_PlateGoto("fl_on_start");
    sayChapter();
    ModeMenu_ChangeImage();
    Screen_PlaySound(kScreenMove);
}

void confirm()
{
    constexpr i32 kRoom = 160;
    ModeMenuWork *menu = gModeMenu;
    ModeMenu_PlateGoto("fl_ok");
    Narration_Begin(&menu->narration, menu->sagaData, menu->list[menu->cursor], kRoom);
    // Only the start of the sequence: ModeMenu_UpdateStep speaks the guide's answer in the next
    // frame.
    menu->confirmStep = kConfirmSays;
    menu->level = 1;
    Screen_PlaySound(kScreenConfirm);
}

void backToChapters()
{
    ModeMenuWork *menu = gModeMenu;
    ModeMenu_PlateGoto("fl_on_start");
    Flash_GotoLabel(&menu->player, "fl_battle_cansel", 1);
    MsgWin_Open();
    sayChapter();
    menu->narration.isScrolling = 0;
    // Not kConfirmNone at once: when ModeMenu_UpdateStep calls this, ModeMenu_Input still runs in
    // the same frame. With level already 0, the same press of triangle would then leave the whole
    // menu.
    menu->confirmStep = kConfirmEnds;
    menu->level = 0;
    Screen_PlaySound(kScreenCancel);
}

void setUpBattle()
{
    const i32 chapter = gProgress->story.chapter;
    // A chapter stops being new as soon as its battle is set up, whatever comes of it.
    gSaveData->sagas[saga()].episodes[kNew] &= ~(1u << chapter);
    BattleSetup_Clear();
    BattleSetup_SetScript(ModeMenu_GetLine(saga(), chapter));
}

} // namespace

i32 ModeMenu_Run(i32 member)
{
    // Stays 1 unless ModeMenu_Input writes 0 on backing out; only 1 sets up a battle.
    i32 result = 1;
    ChapterMenu_PrepareTest();
    ModeMenu_Init(member);
    // Fades in from white after the story step, otherwise from black.
    const u8 colour = gProgress->previousStep == kStepStory ? 255 : 0;
    ColorFade_StartIn(colour, colour, colour, kScreenFade);
    // The end also waits for the picture to come to rest, so that ModeMenu_Term does not take its
    // room away in the middle of loading.
    const auto isOver = [](ScreenTurn turn) { return turn == kTurnOver && gModeMenu->pictureStep == kPictureRests; };
    for (ScreenTurn turn = kTurnNone; !isOver(turn);) {
        Screen_BeginFrame();
        ModeMenu_UpdateImage();
        ModeMenu_Update();
        ModeMenu_UpdateStep();
        ModeMenu_Draw();
        Screen_EndFrame();
        open();
        ChapterMenu_PlayTest();
        turn = Story_GetTurn(gModeMenu->flags, &gModeMenu->leaveCountdown);
        // The choice is copied out here because setUpBattle runs when gModeMenu is already gone.
        if (turn == kTurnChosen)
            gProgress->story.chapter = gModeMenu->list[gModeMenu->cursor];
        else if (turn == kTurnPlayer)
            ModeMenu_Input(&result);
    }
    // Waits until the drawing under way is finished, before the textures it may use are freed.
    sceGsSyncPath(0, 0);
    ModeMenu_Term();
    Dma_ResetBuffers();
    if (result)
        setUpBattle();
    return result;
}

void ModeMenu_Init(i32 member)
{
    constexpr i32 kMiscountedSaga = 7, kMiscountedLines = 2, kChapterTexts = 6;
    gModeMenu = Heap_New<ModeMenuWork>();
    ModeMenuWork *menu = gModeMenu;
    menu->sprites = Screen_Unpack(kSlotStory, member);
    menu->sagaData = Story_LoadSaga(saga());
    const u8 *sprites = menu->sprites, *sagaData = menu->sagaData;
    ModeBg_Init(sagaData);
    // The textures are bound before Flash_Create receives them. Slot 9 is left to
    // ModeMenu_UpdateImage.
    Story_BindPictures(sprites, kOwnPictures, menu->textures);
    Story_BindPictures(sagaData, kSagaPictures, menu->textures);
    bindGuide();
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 3), menu->textures);
    Flash_Play(&menu->player, 1);
    MsgWin_Init(Archive_GetEntry(sprites, 8), Archive_GetEntry<const TextTable>(sagaData, 4), 0);
    menu->lips = Archive_GetEntry(sagaData, 5);
    // Writes 2 over the first number of this saga's entry 6, in the loaded copy only, before a
    // narration gets the data.
    if (saga() == kMiscountedSaga)
        std::memcpy(Archive_GetEntry(sagaData, kChapterTexts), &kMiscountedLines, sizeof kMiscountedLines);

    // fillList needs the number of chapters, and placeCursor the finished list.
    menu->chapters = kStorySagas[saga()].chapters;
    fillList();
    placeCursor();
    MenuPicture_Init(&menu->picture, kPictureRoom);
    menu->line = ModeMenuWork::kNoVoice;
    Narration_Init(&menu->narration, Archive_GetEntry<const TextTable>(sprites, 6));
    Story_PlayAmbience(saga(), kStorySagas[saga()].music);
}

void ModeMenu_Term()
{
    MenuPicture_Term(&gModeMenu->picture);
    MsgWin_Term();
    Flash_Destroy(&gModeMenu->player);
    ModeBg_Term();
    // The window, the animation and the background were built on these two archives, so the
    // archives go after them.
    Heap_Free(gModeMenu->sagaData);
    Heap_Free(gModeMenu->sprites);
    Heap_Free(gModeMenu);
    gModeMenu = nullptr;
}

void ModeMenu_Update()
{
    constexpr Real kScrollSpeed = 0.233333333_r;
    ModeMenuWork *menu = gModeMenu;
    // When the greeting has ended, the guide goes on to the chapter under the cursor. That changes
    // the line, so this happens once.
    if (isOpening() && Voice_IsStopped(0))
        sayChapter();
    Flash_Advance(&menu->player);
    // The signal opens the window on the way in only. Once input has begun, confirming closes it
    // and backToChapters opens it again.
    if (menu->player.triggers & kSignalWindow && !(menu->flags & ModeMenuWork::kInputBegun))
        MsgWin_Open();
    Narration_Scroll(&menu->narration, kScrollSpeed);
}

// Moves the confirmation on by at most one step per frame: the guide's answer, the wait until it
// is heard, the change of view, the narration.
void ModeMenu_UpdateStep()
{
    ModeMenuWork *menu = gModeMenu;
    const u32 pressed = gPad[0].gamePressed;
    switch (menu->confirmStep) {
    case kConfirmSays:
        say(kLineConfirmed);
        menu->confirmStep = kConfirmIsHeard;
        break;
    case kConfirmIsHeard:
        if (!Screen_IsHeard())
            break;
        Voice_StopWithLip();
        menu->confirmStep = kConfirmShows;
        break;
    case kConfirmShows:
        Flash_GotoLabel(&menu->player, "fl_battle_ok", 1);
        MsgWin_Close();
        menu->confirmStep = kConfirmNarrates;
        break;
    case kConfirmNarrates:
        // When the narration is over the step goes back to none but level stays 1, so
        // ModeMenu_Input takes over the same choice of starting or going back. While it speaks,
        // only start and triangle count.
        if (Narration_Speak(&menu->narration, &menu->player) == kNarrationOver)
            menu->confirmStep = kConfirmNone;
        else if (menu->narration.step != kNarrationSpeaks)
            break;
        else if (pressed & kGameStart)
            start();
        else if (pressed & kGameTriangle)
            backToChapters();
        break;
    case kConfirmEnds:
        menu->confirmStep = kConfirmNone;
        break;
    default:
        break;
    }
}

void ModeMenu_UpdateImage()
{
    ModeMenuWork *menu = gModeMenu;
    if (menu->pictureStep == kPictureIsWanted) {
        // Drops what is still being read for an earlier chapter, so after quick moves the picture
        // of the last one is loaded.
        File_CancelRequests();
        MenuPicture_Request(&menu->picture, kStorySagas[saga()].pictures + menu->list[menu->cursor]);
        menu->pictureStep = kPictureLoads;
    } else if (menu->pictureStep == kPictureLoads && File_UpdateRequests()) {
        menu->textures[kPictureSlot] = TexSet_Get(MenuPicture_Unpack(&menu->picture), 0);
        menu->flags |= ModeMenuWork::kPictureReady;
        menu->pictureStep = kPictureRests;
    }
}

// Takes the old picture out of its slot before its room is used again. Setting the step back also
// works during loading: the next ModeMenu_UpdateImage cancels that request and makes a new one.
void ModeMenu_ChangeImage()
{
    gModeMenu->flags &= ~ModeMenuWork::kPictureReady;
    gModeMenu->textures[kPictureSlot] = nullptr;
    gModeMenu->pictureStep = kPictureIsWanted;
}

void ModeMenu_Input(i32 *result)
{
    ModeMenuWork *menu = gModeMenu;
    const bool isPlayersTurn = menu->flags & ModeMenuWork::kOpened && menu->confirmStep == kConfirmNone;
    if (!isPlayersTurn || !(menu->player.flags & FlashPlayer::kPad))
        return;
    // The plate is lit with the first input taken, not in ModeMenu_Init, since the animation gives
    // the pad free only later.
    if (!(menu->flags & ModeMenuWork::kInputBegun)) {
        menu->flags |= ModeMenuWork::kInputBegun;
        ModeMenu_PlateGoto("fl_on_start");
    }

    const PadState &pad = gPad[0];
    // Level 1 with no confirm step running means that the narration has ended and the battle still
    // waits for an answer.
    if (menu->level == 1) {
        if (pad.gamePressed & (kGameCross | kGameStart))
            start();
        else if (pad.gamePressed & kGameTriangle)
            backToChapters();
    } else if (pad.gameRepeat & kGameUp) {
        moveCursor(-1);
    } else if (pad.gameRepeat & kGameDown) {
        moveCursor(1);
    } else if (pad.gamePressed & kGameCross) {
        confirm();
    } else if (pad.gamePressed & kGameTriangle) {
        // Backing out starts the fade and leaves 0 as the result; the loop itself ends when
        // Story_GetTurn reports it.
        Screen_FadeOut();
        *result = 0;
        Screen_PlaySound(kScreenCancel);
    }
}

void ModeMenu_PlateGoto(const char *label)
{
    // The plates are numbered by their place in view, from 1: cursor 5 with first 3 is plate 3.
    const i32 plate = gModeMenu->cursor - gModeMenu->first + 1;
    Clip_Goto(&gModeMenu->player, nullptr, Clip_Number("mc_menu_plate_%d", plate).text, label);
}
