/*
 * Runs the story's menu of plates, sagas and difficulty levels, and reports through a result where
 * the player goes next. HistSel_Init fills gHistSel, the state that the functions here share until
 * HistSel_Term frees it. Each frame of HistSel_Run updates, moves the talk on and draws, then
 * passes the pad to HistSel_Input if no talk is under way. The handler of the current level moves
 * its cursor, starts clips and lets the host speak. A choice either begins to leave at once or
 * sets guideStep, from which HistGuide_Update carries on.
 */
#include "modes/story/saga_select.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/story/test.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

#include <algorithm>
#include <bit>

Ref<HistSelWork> gHistSel;

namespace {

constexpr i32 kAmbience = 344;
constexpr i32 kPictures = 83;

enum SelectSound : i32 {
    kSoundTurn = 10,
    kSoundChoose = 11,
    kSoundSplash = 13,
    kSoundMenu = 14,
    kSoundAnimation = 15,
};

// The host's lines.
constexpr i32 kPlateLines = 5, kDifficultyLines = 7, kIdleLines = 10, kOpeningLines = 14, kSagaLines = 19;
constexpr i32 kNewSagaLine = 42, kEndingLine = 47;
constexpr i32 kOpenings = 5;
constexpr i32 kNameLines[kSagas] = {22, 24, 26, 28, 32, 30, 34, 36}; // two for each

// A picture's place in this table is its place in HistSelWork::textures, so the order matters, and
// the length must agree with that array.
constexpr ScreenPicture kTextures[kPictures] = {
    {2, 3},  {3, 0},  {3, 1},  {3, 2},  {3, 3},  {5, 2},  {5, 7},  {5, 8},  {5, 9},  {5, 10}, {5, 11}, {5, 12},
    {5, 13}, {5, 14}, {5, 15}, {5, 16}, {5, 17}, {5, 18}, {5, 19}, {5, 20}, {5, 21}, {5, 22}, {2, 2},  {4, 0},
    {4, 1},  {4, 2},  {4, 3},  {4, 4},  {4, 5},  {2, 1},  {2, 0},  {6, 0},  {6, 1},  {6, 3},  {9, 2},  {9, 3},
    {7, 0},  {8, 4},  {9, 6},  {9, 0},  {8, 1},  {9, 4},  {8, 3},  {8, 2},  {8, 0},  {9, 5},  {33, 0}, {33, 1},
    {33, 3}, {33, 0}, {33, 1}, {33, 3}, {33, 0}, {33, 1}, {33, 3}, {33, 0}, {33, 3}, {33, 1}, {33, 0}, {33, 1},
    {33, 3}, {33, 0}, {33, 1}, {33, 3}, {33, 0}, {33, 1}, {33, 3}, {33, 0}, {33, 1}, {33, 3}, {5, 4},  {5, 3},
    {5, 6},  {5, 5},  {5, 0},  {5, 1},  {8, 5},  {9, 8},  {8, 7},  {8, 6},  {12, 1}, {8, 8},  {9, 1},
};

// The cursor of the current level. Code that changes level must do so before or after this call on
// purpose, since the same call then means another cursor.
i32 &cursor()
{
    return gHistSel->cursors[gHistSel->level];
}

void restartAmbience()
{
    constexpr i32 kShortest = 300, kStep = 60;
    // Counted in frames: a draw of 4 gives 300 + 60 * 4 = 540 frames until the next splash.
    gHistSel->ambienceTimer = kShortest + kStep * static_cast<i32>(Rand_Range(10));
}

void bindTexts(const u8 *sprites)
{
    constexpr i32 kHostTexts = 15, kHostLips = 24;
    for (i32 set = 0; set < kVoiceSets; set++) {
        // The host has the last voice set but the first archive entry of each group: set 8 reads
        // entries 15 and 24, saga 0 reads 16 and 25, saga 7 reads 23 and 32.
        const i32 place = set == kHostVoice ? 0 : set + 1;
        gHistSel->texts[set] = Archive_GetEntry<const TextTable>(sprites, kHostTexts + place);
        gHistSel->lips[set] = Archive_GetEntry(sprites, kHostLips + place);
    }
}

// Battles and other modes only unlock chapters.
void openSagas()
{
    for (i32 saga = 0; saga < kSagas; saga++) {
        SagaRecord &record = gSaveData->sagas[saga];
        if (record.episodes[kUnlocked] == 0 || record.flags & kSagaOpen)
            continue;
        record.flags |= kSagaOpen | kSagaIsNew;
        gSaveData->ballFlags |= kStorySagaOpened;
    }
}

// Needs count to be 0 on entry, and openSagas to have run. With only sagas 0 and 2 open the list
// becomes 0, 2, 9.
void fillList()
{
    constexpr i32 kFewest = 3;
    HistSelWork *menu = gHistSel;
    for (i32 entry = 0; entry <= kEnding; entry++) {
        if (gSaveData->sagas[entry].flags & kSagaOpen)
            menu->list[menu->count++] = entry;
    }
    // Three places fill the left, middle and right of the carousel. They also keep count above 0,
    // which HistSel_Wrap divides by.
    while (menu->count < kFewest)
        menu->list[menu->count++] = HistSelWork::kFiller;
    const i32 *end = menu->list + menu->count;
    const i32 *last = std::find<const i32 *>(menu->list, end, gProgress->story.saga);
    menu->cursors[kLevelSagas] = last == end ? 0 : static_cast<i32>(last - menu->list);
}

i32 countCompletion()
{
    i32 cleared = 0;
    for (i32 saga = 0; saga < kSagas; saga++) {
        // The mask drops bits beyond the saga's chapters: 5 chapters give (1 << 5) - 1 = 31.
        const u32 all = (1u << kStorySagas[saga].chapters) - 1;
        cleared += std::popcount(gSaveData->sagas[saga].episodes[kCleared] & all);
    }
    // The division rounds down, so 100 isn't reached while even one of kChapters is missing.
    return cleared * 100 / kChapters;
}

// Called every frame but acts once, when the screen has come. The two talks set guideStep, which
// keeps input away from the player until they end. Congratulations go before the welcome, and
// kStoryVisited then stays as it was.
void open()
{
    HistSelWork *menu = gHistSel;
    if (menu->flags & HistSelWork::kOpened || !Screen_HasCome(menu->player))
        return;
    menu->flags |= HistSelWork::kOpened;
    if (menu->flags & HistSelWork::kAllCleared) {
        gSaveData->ballFlags |= kStoryCompletionTold;
        menu->guideStep = kGuideCongratulates;
    } else if (menu->flags & HistSelWork::kFirstVisit) {
        gSaveData->ballFlags |= kStoryVisited;
        menu->guideStep = kGuideWelcomes;
    } else {
        Flash_GotoLabel(&menu->player, "fl_menu_in", 1);
        HistSel_Say(kOpeningLines + static_cast<i32>(Rand_Range(kOpenings)));
        Screen_PlayEffect(kSoundMenu);
    }
}

void keepChoice(i32 result)
{
    if (result == kSagaChapters)
        ColorFade_StartOut(255, 255, 255, kScreenFade);
    gProgress->story.saga = HistSel_GetEntry(0);
    // Takes the confirmed level from the save, not the difficulty cursor, which may have been
    // moved and then cancelled.
    gProgress->story.difficulty = gSaveData->storyLevel;
}

void moveCursor(i32 step, i32 count, i32 firstLine)
{
    // HistSel_PlateGoto finds the plate by the cursor, so the old plate must be switched off
    // before the cursor moves and the new one on after.
    HistSel_PlateGoto(gHistSel->level, "fl_off_start");
    // Adding count keeps the sum from going negative: from 0 up in a list of 3, (0 - 1 + 3) % 3 =
    // 2.
    cursor() = (cursor() + step + count) % count;
    HistSel_PlateGoto(gHistSel->level, "fl_on_start");
    HistSel_Say(firstLine + cursor());
    Screen_PlaySound(kScreenMove);
}

void openDifficulty()
{
    Flash_GotoLabel(&gHistSel->player, "fl_level_in", 1);
    // The level changes first so that cursor() means the difficulty's. It starts from the saved
    // level, which forgets a cancelled choice.
    gHistSel->level = kLevelDifficulty;
    cursor() = gSaveData->storyLevel;
    HistSel_PlateGoto(kLevelDifficulty, "fl_on_start");
    HistSel_Say(kDifficultyLines + cursor());
}

void openSagaList()
{
    Flash_GotoLabel(&gHistSel->player, "fl_scenario_in", 1);
    gHistSel->level = kLevelSagas;
    const bool isNew = gSaveData->ballFlags & kStorySagaOpened;
    // Cleared on opening the list, so the line about a new saga is spoken once for each time the
    // flag is set.
    gSaveData->ballFlags &= ~kStorySagaOpened;
    HistSel_Say(isNew ? kNewSagaLine : kSagaLines + static_cast<i32>(Rand_Range(3)));
}

void backToPlates(ScreenSound sound)
{
    gHistSel->level = kLevelPlates;
    HistSel_PlateGoto(kLevelPlates, "fl_on_start");
    HistSel_Say(kPlateLines + cursor());
    Screen_PlaySound(sound);
}

void usePlates(u32 moves, u32 pressed, i32 *result)
{
    if (moves & (kGameUp | kGameDown)) {
        // With two plates, up and down both lead to the other one, so a single step serves both.
        moveCursor(1, 2, kPlateLines);
    } else if (pressed & kGameCross) {
        HistSel_PlateGoto(kLevelPlates, "fl_ok");
        if (cursor() == kPlateDifficulty)
            openDifficulty();
        else
            openSagaList();
        Screen_PlaySound(kScreenConfirm);
    } else if (pressed & kGameTriangle) {
        // The screen isn't left here: the parting talk begins, and a guideStep other than
        // kGuideRests stops further input meanwhile.
        gHistSel->guideStep = kGuideParts;
        *result = kSagaMainMenu;
        Screen_PlaySound(kScreenCancel);
    }
}

void turnCarousel(i32 step)
{
    HistSelWork *menu = gHistSel;
    if (HistSel_GetEntry(step) == HistSelWork::kFiller)
        return;
    Flash_GotoLabel(&menu->player, step < 0 ? "fl_scenario_right" : "fl_scenario_left", 1);
    // Both places are taken before the cursor moves. With 5 entries, cursor 0 and step 1, previous
    // is 0, outgoing is 4 and the cursor becomes 1. HistSel_SayItem must follow, as it names the
    // entry under the new cursor.
    menu->previous = cursor();
    menu->outgoing = HistSel_Wrap(cursor() - step);
    cursor() = HistSel_Wrap(cursor() + step);
    HistSel_SayItem();
    Screen_PlayEffect(kSoundTurn);
}

void chooseSaga(i32 *result)
{
    HistSelWork *menu = gHistSel;
    const i32 entry = HistSel_GetEntry(0);
    if (entry == HistSelWork::kFiller) {
        Screen_PlaySound(kScreenRefused);
        return;
    }
    // The ending has no guide, so its result is set and leaving begins at once. For a saga the
    // result is left alone and guideStep starts a talk, chosen by whether its guide has been met.
    if (entry == kEnding) {
        gSaveData->sagas[kEnding].flags &= ~kSagaIsNew;
        *result = kSagaEnding;
        Screen_Leave(&menu->flags, &menu->leaveCountdown);
    } else {
        menu->guideStep = gSaveData->sagas[entry].flags & kSagaGuideMet ? kGuideSendsOff : kGuideCalls;
    }
    Screen_PlayEffect(kSoundChoose);
}

void useCarousel(u32 moves, u32 pressed, i32 *result)
{
    if (moves & kGameLeft) {
        turnCarousel(-1);
    } else if (moves & kGameRight) {
        turnCarousel(1);
    } else if (pressed & kGameCross) {
        chooseSaga(result);
    } else if (pressed & kGameTriangle) {
        Flash_GotoLabel(&gHistSel->player, "fl_scenario_cansel", 1);
        backToPlates(kScreenCancel);
    }
}

void useDifficulty(u32 moves, u32 pressed)
{
    if (moves & kGameUp)
        return moveCursor(-1, 3, kDifficultyLines);
    if (moves & kGameDown)
        return moveCursor(1, 3, kDifficultyLines);
    if (!(pressed & (kGameCross | kGameTriangle)))
        return;
    const bool isConfirmed = pressed & kGameCross;
    // Must come before backToPlates, which changes the level and with it what cursor() returns.
    // Triangle skips this and leaves the save as it was.
    if (isConfirmed)
        gSaveData->storyLevel = cursor();
    Flash_GotoLabel(&gHistSel->player, "fl_level_out", 1);
    HistSel_PlateGoto(kLevelDifficulty, isConfirmed ? "fl_ok" : "fl_off_start");
    backToPlates(isConfirmed ? kScreenConfirm : kScreenCancel);
}

} // namespace

i32 HistSel_Run(i32 member)
{
    i32 result = 0;
    SagaSelect_PrepareTest();
    HistSel_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        HistSel_Update();
        if (!SagaSelect_PlayTest(&result))
            HistGuide_Update(gHistSel, &result);
        HistSel_Draw();
        Screen_EndFrame();
        open();
        // The player's turn alone isn't enough for input: guideStep must rest too, or the pad
        // would interrupt a talk.
        turn = Story_GetTurn(gHistSel->flags, &gHistSel->leaveCountdown);
        if (turn == kTurnChosen)
            keepChoice(result);
        else if (turn == kTurnPlayer && gHistSel->guideStep == kGuideRests)
            HistSel_Input(&result);
    }
    // Waits for the transfers to the GS to finish, since HistSel_Term frees the memory they may
    // still read.
    sceGsSyncPath(0, 0);
    HistSel_Term();
    Dma_ResetBuffers();
    return result;
}

void HistSel_Init(i32 member)
{
    gHistSel = Heap_New<HistSelWork>();
    HistSelWork *menu = gHistSel;
    // Textures, clips, texts and both windows are taken from this block, so it must be unpacked
    // first and stay until HistSel_Term.
    menu->sprites = Screen_Unpack(kSlotStory, member);
    const u8 *sprites = menu->sprites;
    StreamSe_PlayDefault(0, kAmbience);

    menu->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kTextures, kPictures, menu->textures);
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 10), menu->textures);
    Flash_Play(&menu->player, 1);
    // Has to precede MsgWin_Init, which is given the host's texts.
    bindTexts(sprites);
    IconWin_Init(Archive_GetEntry(sprites, 13), Archive_BindTextures(sprites, 11));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 14), menu->texts[kHostVoice], 1);
    MsgWin_Open();

    openSagas();
    fillList();
    menu->completion = countCompletion();
    if (menu->completion == 100 && !(gSaveData->ballFlags & kStoryCompletionTold))
        menu->flags |= HistSelWork::kAllCleared;
    if (!(gSaveData->ballFlags & kStoryVisited))
        menu->flags |= HistSelWork::kFirstVisit;
    menu->line = HistSelWork::kNone;
    menu->voiceSet = kHostVoice;
    menu->guide = HistSelWork::kNone;
    menu->blink = static_cast<i32>(Rand_Range(32));
    menu->waterfall = 1.0_r;
    restartAmbience();
}

void HistSel_Term()
{
    // The windows and the player were set up from sprites, so they end before it is freed. The
    // work block goes last because it holds the player and the pointer to sprites.
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gHistSel->player);
    Heap_Free(gHistSel->sprites);
    Heap_Free(gHistSel);
    gHistSel = nullptr;
}

void HistSel_Update()
{
    HistSelWork *menu = gHistSel;
    // After an opening line, 14 to 18, the host goes on to describe the plate under the cursor.
    // The voice set is checked because a guide's lines may bear the same numbers.
    const bool isOpening =
        menu->voiceSet == kHostVoice && kOpeningLines <= menu->line && menu->line < kOpeningLines + kOpenings;
    if (isOpening && Voice_IsStopped(0))
        HistSel_Say(kPlateLines + menu->cursors[kLevelPlates]);
    Flash_Advance(&menu->player);
    if (menu->player.sounds)
        Screen_PlayEffect(kSoundAnimation);
    if (--menu->ambienceTimer > 0)
        return;
    Screen_PlayEffect(kSoundSplash);
    restartAmbience();
}

void HistSel_Input(i32 *result)
{
    HistSelWork *menu = gHistSel;
    if (!(menu->flags & HistSelWork::kOpened) || !(menu->player.flags & FlashPlayer::kPad))
        return;
    // The first frame that accepts input lights the plate under the cursor, before any key is
    // looked at.
    if (!(menu->flags & HistSelWork::kInputBegun)) {
        menu->flags |= HistSelWork::kInputBegun;
        HistSel_PlateGoto(kLevelPlates, "fl_on_start");
    }

    // Directions use the repeating state, so holding one keeps moving; the buttons count only as
    // fresh presses.
    const u32 moves = gPad[0].gameRepeat & (kGameLeft | kGameRight | kGameUp | kGameDown);
    const u32 pressed = gPad[0].gamePressed & (kGameCross | kGameTriangle);
    if (!moves && !pressed)
        return HistSel_Idle();
    menu->idle = 0;
    if (menu->level == kLevelPlates)
        usePlates(moves, pressed, result);
    else if (menu->level == kLevelSagas)
        useCarousel(moves, pressed, result);
    else
        useDifficulty(moves, pressed);
}

void HistSel_Idle()
{
    // In frames: a minute at 60 per second. Frames in which HistSel_Input returns early don't
    // count.
    constexpr i32 kPatience = 3600;
    if (++gHistSel->idle < kPatience)
        return;
    gHistSel->idle = 0;
    HistSel_Say(kIdleLines + static_cast<i32>(Rand_Range(4)));
}

void HistSel_SayItem()
{
    const i32 entry = HistSel_GetEntry(0);
    if (entry < kSagas)
        HistSel_Say(kNameLines[entry] + static_cast<i32>(Rand_Range(2)));
    else
        HistSel_Say(kEndingLine);
}

void HistSel_Say(i32 line)
{
    // Voice set and speaker go back to the host before the line is played, as a guide may have
    // spoken last.
    gHistSel->voiceSet = kHostVoice;
    gHistSel->guideSpeaks = 0;
    gHistSel->line = line;
    HistSel_PlayVoice();
}

void HistSel_PlayVoice()
{
    constexpr i32 kHostVoices = 34139;
    const i32 set = gHistSel->voiceSet;
    // Set 8 is the host and no saga, so it must not be looked up in kStorySagas.
    Voice_PlayWithSubtitle(gHistSel->lips[set], set == kHostVoice ? kHostVoices : kStorySagas[set].voices,
                           gHistSel->line);
}

void HistSel_PlateGoto(i32 level, const char *label)
{
    const char *plates = level == kLevelPlates ? "mc_menu_plate_%d" : "mc_level_plate_%d";
    // Clips are numbered from 1, cursors from 0: cursor 0 on the plates is mc_menu_plate_1.
    Clip_Goto(&gHistSel->player, nullptr, Clip_Number(plates, gHistSel->cursors[level] + 1).text, label);
}

i32 HistSel_GetEntry(i32 offset)
{
    return gHistSel->list[HistSel_Wrap(gHistSel->cursors[kLevelSagas] + offset)];
}

i32 HistSel_Wrap(i32 place)
{
    // Good for places down to -count: with 3 entries, -1 becomes 2 and 3 becomes 0.
    return (place + gHistSel->count) % gHistSel->count;
}
