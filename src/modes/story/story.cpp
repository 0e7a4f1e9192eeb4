/*
 * Drives the story mode as a state machine over gProgress->step. Hist_Main loads the shared
 * archive and calls runStep, which finds the step in kScreens, runs its screen and stores the step
 * that the screen returns, until a battle or the main menu is next. Some screens also choose their
 * way by previousStep, so it matters when runStep writes it. The other functions serve the
 * screens: they convert between a saga's chapter and its script number, look things up in
 * kStorySagas, and bind pictures, sounds and titles.
 */
#include "modes/story/story.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/modes.h"
#include "modes/save/card_flow.h"
#include "modes/save/flow_screen.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/outro.h"
#include "modes/story/result.h"
#include "modes/story/saga_select.h"
#include "modes/story/test.h"
#include "sound/movie.h"
#include "sound/stream.h"
#include "sys/gfx/sprite.h"
#include "sys/pads/pad_watch.h"
#include "sys/screen/color_fade.h"

// The chapter counts add up to kChapters, 48. ModeMenu_GetLine and HistResult_SplitEpisode sum
// them in this order, so a changed count shifts the scripts of the sagas behind it.
const StorySaga kStorySagas[kSagas] = {
    {3, 34103, 19, 8, 974, 2100, 2076, 345, 0}, {4, 33827, 12, 4, 977, 2100, 2076, 346, 1},
    {7, 33716, 18, 9, 981, 2101, 2076, 347, 0}, {5, 33755, 21, 10, 988, 2076, 2076, 0, 0},
    {16, 33924, 19, 9, 993, 2076, 2076, 0, 4},  {5, 33856, 20, 10, 1009, 2103, 2078, 0, 2},
    {4, 33794, 16, 6, 1014, 2104, 2088, 0, 0},  {4, 33894, 14, 8, 1018, 2093, 2076, 0, 0},
};

namespace {

constexpr i32 kArchive = 12, kFirstSagaArchive = 16;
constexpr i32 kSelectMusic = 2156;

// The scripts of one saga's second to fifth chapter are turned by one.
i32 turnScript(i32 number, i32 by)
{
    // Saga 4 begins at 3 + 4 + 7 + 5 = 19, so 20 to 23 are its second to fifth chapter. Turned by
    // 1, 20 becomes 21 and 23 becomes 20; turned by 3 after that, they are back, since 1 + 3 is
    // the full circle of 4.
    constexpr i32 kFirst = 20, kCount = 4;
    const i32 place = number - kFirst;
    return 0 <= place && place < kCount ? kFirst + (place + by) % kCount : number;
}

i32 selectSaga()
{
    constexpr i32 kNext[] = {kStepMainMenu, kStepChapterMenu, kStepEnding};
    Bgm_Play(kSelectMusic);
    return kNext[HistSel_Run(1)];
}

i32 selectChapter()
{
    // The result is set as the next step before the battle is fought; Hist_Main takes this change
    // as the sign to leave for it.
    return ModeMenu_Run(2) ? kStepChapterResult : kStepStory;
}

i32 showResult()
{
    constexpr i32 kNext[] = {kStepChapterMenu, kStepStorySave, kStepSagaOutro};
    return kNext[HistResult_Run(3)];
}

i32 showOutro()
{
    return HistOutro_Run(2) ? kStepEnding : kStepStorySave;
}

i32 saveStory()
{
    constexpr i32 kMember = 4, kDialog = 1;
    FlowScreen_Init(kSlotStory, kMember, kDialog);
    FlowScreen_Run(kFlowSave);
    // Still the step before this save, since runStep updates previousStep only after the screen
    // has returned.
    const i32 before = gProgress->previousStep;
    return before == kStepEnding || before == kStepSagaOutro ? kStepStory : kStepChapterMenu;
}

i32 playEnding()
{
    constexpr u32 kEndingSeen = 0x80;
    // After an outro the ending is marked as new and then saved. Chosen from the saga select, it
    // goes straight back there.
    const bool isDue = gProgress->previousStep == kStepSagaOutro;
    // The archive is out of memory during the movie and comes back below, before the next screen.
    Screen_FreeArchive(kSlotStory);
    PadWatch_SetEnabled(0);
    Movie_PlayEnding();
    PadWatch_SetEnabled(1);
    gSaveData->extraUnlock |= kEndingSeen;
    gSaveData->sagas[kEnding].flags |= isDue ? kSagaOpen | kSagaIsNew : kSagaOpen;
    Screen_LoadArchive(kSlotStory, kArchive);
    return isDue ? kStepStorySave : kStepStory;
}

struct StepScreen {
    i32 step;
    i32 (*run)(); // returns the next step
};
constexpr StepScreen kScreens[] = {
    {kStepEnding, playEnding},        {kStepStory, selectSaga},    {kStepChapterMenu, selectChapter},
    {kStepChapterResult, showResult}, {kStepSagaOutro, showOutro}, {kStepStorySave, saveStory},
};

void runStep()
{
    // Kept apart because the screen's result overwrites gProgress->step. Comparing with the old
    // value, the loop runs a single screen.
    const i32 step = gProgress->step;
    for (const StepScreen &screen : kScreens) {
        if (screen.step != step)
            continue;
        gProgress->step = screen.run();
        Adx_StopAll();
        // A screen after the chapter menu thus sees the step that came before the menu.
        if (step != kStepChapterMenu)
            gProgress->previousStep = step;
    }
    sceGsSyncPath(0, 0);
}

} // namespace

i32 Hist_Main()
{
    if (Story_PlayScenario())
        return 1;
    Screen_LoadArchive(kSlotStory, kArchive);
    Story_Audit();
    for (;;) {
        const i32 step = gProgress->step;
        runStep();
        // A battle is due when the chapter menu has just set the result step. If the mode is
        // entered with that step already set, its screen runs first.
        const bool toBattle = step == kStepChapterMenu && gProgress->step == kStepChapterResult;
        if (!toBattle && gProgress->step != kStepMainMenu)
            continue;
        Screen_FreeArchive(kSlotStory);
        return toBattle;
    }
}

i32 ModeMenu_GetLine(i32 saga, i32 chapter)
{
    i32 script = chapter;
    for (i32 before = 0; before < saga; before++)
        script += kStorySagas[before].chapters;
    return turnScript(script, 1);
}

void HistResult_SplitEpisode(i32 script, i32 *saga, i32 *chapter)
{
    // Script 21 is turned back to 20; less the 19 chapters before saga 4, that leaves chapter 1.
    i32 place = turnScript(script, 3);
    *saga = 0;
    while (*saga < kSagas && place >= kStorySagas[*saga].chapters)
        place -= kStorySagas[(*saga)++].chapters;
    *chapter = place;
}

bool Story_IsSagaCleared(i32 saga)
{
    // Three chapters give the mask 7. Bits above the saga's own chapters don't count.
    const u32 all = (1u << kStorySagas[saga].chapters) - 1;
    return (gSaveData->sagas[saga].episodes[kCleared] & all) == all;
}

u8 *Story_LoadSaga(i32 saga)
{
    return Sprite_LoadFile(gProgress->menuArchives + kFirstSagaArchive + saga);
}

void Story_BindPictures(const u8 *archive, std::span<const StoryPicture> pictures, Ref<TexRecord> *textures)
{
    for (const StoryPicture &place : pictures)
        Screen_BindPictures(archive, &place.picture, 1, textures + place.slot);
}

void Story_PlayAmbience(i32 saga, i32 music)
{
    Bgm_Play(music);
    if (kStorySagas[saga].ambience)
        StreamSe_PlayDefault(0, kStorySagas[saga].ambience);
}

ScreenTurn Story_GetTurn(u32 flags, i32 *leaveCountdown)
{
    // Fades the ambience along with the screen, a step at each call, so this has to be called once
    // a frame.
    if (ColorFade_IsFadingOut())
        StreamSe_FadeOutStep(0);
    return Screen_GetTurn(flags, leaveCountdown);
}

void Story_SetTitle(FlashPlayer *player, const char *clip, i32 chapter)
{
    constexpr i32 kRows = 4, kWidth = 512, kHeight = 64;
    // Four titles lie below each other, 64 high: chapter 6 takes the cell at 2 * 64 = 128 and
    // passes 6 / 4 = 1 as the last argument.
    Clip_SetCell(player, nullptr, clip, {0, chapter % kRows * kHeight, kWidth, kHeight}, chapter / kRows);
}
