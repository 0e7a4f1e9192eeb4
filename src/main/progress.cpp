/*
 * Runs the menus and modes as a loop over the step in the progress record. Progress_Main first
 * lets the last battle's result move the step, loads what the front end shares, then calls the
 * function whose range holds the step until one reports that a battle is set up. On the way out it
 * frees the archives and the sound bank. Progress_Init must have made the record before that.
 */
#include "main/progress.h"

#include "battle/battle.h"
#include "core/files/content.h"
#include "core/settings.h"
#include "menus/main_menu/main_menu.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/start/first_run.h"
#include "menus/title/title.h"
#include "modes/modes.h"
#include "net/session.h"
#include "sound/movie.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

Ref<ProgressRecord> gProgress;
// A null entry means that the archive is not loaded; freeArchive keeps to this, so freeing twice
// does no harm.
Ref<u8> gMenuArc[13];

namespace {

constexpr i32 kFirstMenuArchive = 449;
constexpr i32 kTitleArchive = 1;
constexpr i32 kSoundBankFile = 332;

constexpr i32 kTitleMusic = 2070;
constexpr i32 kLastMusic = 2303;
constexpr i32 kFirstAddedSong = 204072;

// These are bits, and several may be set: Progress_ApplyResult takes the first that matches in the
// order listed here.
enum EndReason : u32 {
    kToMainMenu = 0x08,
    kToSelection = 0x10,
    kToDuelMenu = 0x80,
    kToStory = 0x800,
    kToReplays = 0x1000,
};

Ref<u8> allocBuffer(i32 size, u32 align)
{
    return static_cast<u8 *>(Heap_Alloc(size, align, 0, kHeapAnyRegion));
}

// Both ends count, and a range whose last lies below its first holds nothing.
bool isBetween(i32 value, i32 first, i32 last)
{
    return first <= value && value <= last;
}

void goToMainMenu()
{
    gProgress->flags &= ~(ProgressRecord::kTournamentRuns | ProgressRecord::kTournamentTalked);
    gProgress->step = kStepMainMenu;
}

void goToSelection()
{
    // Being a reference, this writes straight into the record. Steps outside the two ranges stay
    // as they are, so those modes resume where they were.
    i32 &step = gProgress->step;
    if (isBetween(step, kStepDuelMenu, kStepDuelLast))
        step = gProgress->duelKind ? kStepDuelTeamSelect : kStepDuelSelect;
    else if (isBetween(step, kStepTraining, kStepTrainingSelect))
        step = kStepTrainingSelect;
}

void freeArchive(Ref<u8> *archive)
{
    if (*archive)
        Heap_Free(*archive);
    *archive = nullptr;
}

// The functions below return nonzero when a battle is set up.

i32 runTitle()
{
    constexpr i32 kAttractBattle = 1;
    constexpr i32 kOpeningMovie = 2;
    Bgm_Play(kTitleMusic);
    const i32 result = Title_Run(1);
    Adx_StopAll();
    // The step is left at the title, so the title comes back after this battle unless its result
    // moves the step.
    if (result == kAttractBattle)
        return 1;
    gProgress->step = result == kOpeningMovie ? kStepOpening : kStepMainMenu;
    // The title and the main menu share this archive: it is kept while going from one to the other
    // and freed when control goes elsewhere.
    if (result == kOpeningMovie)
        freeArchive(&gMenuArc[kSlotTitle]);
    return 0;
}

i32 runOpening()
{
    PadWatch_SetEnabled(0);
    Movie_PlayOpening();
    PadWatch_SetEnabled(1);
    gProgress->step = kStepTitle;
    return 0;
}

i32 runMainMenu()
{
    Bgm_Play(Progress_GetMenuMusic());
    const i32 result = MainMenu_Run(2);
    Adx_StopAll();
    // Only result 0 sets the step here. For any other result the menu must have written the next
    // step itself, or it runs again.
    if (result == 0)
        gProgress->step = kStepTitle;
    else
        freeArchive(&gMenuArc[kSlotTitle]);
    return 0;
}

// Fits a mode without a result to the table's signature; the 0 keeps the loop in Progress_Main
// going.
template <void run()>
i32 runWithoutBattle()
{
    run();
    return 0;
}

struct StepRange {
    i32 first, last;
    i32 (*run)();
};
// Ranges include both ends and do not overlap. A step in a gap, such as 11, reaches the fallback
// in runStep, so a new step needs a row here.
constexpr StepRange kSteps[] = {
    {kStepTitle, kStepTitle, runTitle},
    {kStepOpening, kStepOpening, runOpening},
    {kStepMainMenu, kStepMainMenu, runMainMenu},
    {kStepStory, 10, Hist_Main},
    {13, 30, Ub_Main},
    {33, 35, Tour_Main},
    {kStepDuelMenu, kStepDuelLast, Duel_Main},
    {kStepTraining, kStepTrainingSelect, TrainMode_Main},
    {48, 50, runWithoutBattle<EvoMode_Main>},
    {53, kStepReplays, Dc_Main},
    {kStepReference, kStepReference, runWithoutBattle<CharRefMode_Main>},
    {kStepOptions, kStepOptions, runWithoutBattle<OptMode_Main>},
    {70, 70, runWithoutBattle<Qorin_Main>},
    {kStepPortScreen, kStepPortScreen, PortScreen_Main},
};

i32 runStep(i32 step)
{
    for (const StepRange &range : kSteps) {
        if (isBetween(step, range.first, range.last))
            return range.run();
    }
    std::fprintf(stderr, "klw: nothing runs at progress step %d: back to the main menu\n", step);
    gProgress->step = kStepMainMenu;
    return 0;
}

} // namespace

void Progress_Init()
{
    gProgress = Heap_New<ProgressRecord>();
    gProgress->menuArchives = kFirstMenuArchive;
    gProgress->packedBuffer = allocBuffer(0x3000, 64);
    gProgress->unpackedBuffer = allocBuffer(0x6800, 32);
    gProgress->spriteBuffer = allocBuffer(896, 32);
    gProgress->step = kStepTitle;
    gProgress->flags |= ProgressRecord::kFirstRun;
    Progress_ClearSession();
    gProgress->lastAttract = -1;
}

void Progress_ClearSession()
{
    if (!gProgress)
        return;
    u8 *session = reinterpret_cast<u8 *>(&gProgress->reserved48);
    // Clears from reserved48 to the end of the record, 2044 - 48 = 1996 bytes. Where a field
    // stands in the struct therefore decides whether it survives; step and flags do.
    std::memset(session, 0, sizeof(ProgressRecord) - offsetof(ProgressRecord, reserved48));
    for (i32 side = 0; side < 2; side++) {
        for (TeamPick &pick : gProgress->teams[side])
            pick.column = side;
    }
}

void Progress_ClearTeams()
{
    for (ReplaySlot &slot : gProgress->replays) {
        slot.flags = 0;
        // The fill runs on from the first side into the second, 2 x 5 = 10 entries. An empty place
        // is 164, so zeroing would not do.
        std::fill_n(slot.fighters[0], 10, ReplaySlot::kNoFighter);
    }
}

i32 Progress_Main(i32)
{
    Pad_SetRepeat(40, 3);
    if (gProgress->flags & ProgressRecord::kFirstRun) {
        FirstRun_Main();
        gProgress->flags &= ~ProgressRecord::kFirstRun;
    }
    // Must come before the step is read, since it may change it and so decide whether the title
    // archive is loaded.
    Progress_ApplyResult();
    const i32 step = gProgress->step;
    Ref<u8> &archive = gMenuArc[kSlotTitle];
    if ((step == kStepTitle || step == kStepMainMenu) && !archive)
        archive = static_cast<u8 *>(File_LoadSync(gProgress->menuArchives + kTitleArchive, nullptr));
    Snd_LoadBankFile(kSndFrontEnd, kSoundBankFile);

    // The step is read again on each pass because the function just run may have written a new
    // one.
    while (!runStep(gProgress->step))
        ;

    Pad_SetRepeat(20, 1);
    Snd_UnloadBank(kSndFrontEnd);
    for (Ref<u8> &loaded : gMenuArc)
        freeArchive(&loaded);
    return 0;
}

void Progress_ApplyResult()
{
    // A battle that was not left early keeps the step, so the mode that set it up goes on.
    if (!(BattleResult_GetFlags() & BattleResult::kAborted))
        return;
    const u32 reason = BattleResult_GetReason();
    if (reason & kToMainMenu) {
        goToMainMenu();
    } else if (reason & kToSelection) {
        goToSelection();
    } else if (reason & kToDuelMenu) {
        gProgress->step = kStepDuelMenu;
    } else if (reason & kToStory) {
        gProgress->step = kStepStory;
    } else if (reason & kToReplays) {
        gProgress->step = kStepReplays;
        gProgress->replayFlags |= ProgressRecord::kReplayWaits;
    }

    // A sparring battle passes the time of a search for an opponent: back to the hub, which goes on with it.
    if (reason & kToSelection && gPortQvoSpar) {
        gPortScreen = kOnlineHub;
        gProgress->step = kStepPortScreen;
    }
    gPortQvoSpar = 0;
    // Overrides the duel menu chosen above when a lobby has an owner side.
    if (reason & kToDuelMenu && Port_NetLobbyOwnerSide() >= 0)
        goToMainMenu();
}

i32 Progress_GetMenuMusic()
{
    const i32 music = Port_Setting("main_menu_bgm", kTitleMusic);
    // With 3 added songs the range is 204072 to 204074; with none its end falls below its start
    // and nothing matches.
    const bool isAdded = isBetween(music, kFirstAddedSong, kFirstAddedSong + std::min(gPortSongCount, kMaxSongs) - 1);
    return isAdded || isBetween(music, kTitleMusic, kLastMusic) ? music : kTitleMusic;
}
