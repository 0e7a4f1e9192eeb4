/*
 * Runs the tournament as a loop over the step in the progress record: the menu leads to the choice
 * of entrants, that to the bracket, and a finished bracket back to the menu. Each screen's
 * function sets the step that follows. The loop ends with 0 at the main menu's step, or with 1
 * when the bracket has a match to fight. Two helpers draw a random fighter and form from a grid.
 */
#include "modes/tournament/tournament.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/grids.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "modes/tournament/bracket/bracket.h"
#include "modes/tournament/entry/entry_select.h"
#include "modes/tournament/menu/menu.h"
#include "sound/stream.h"
#include "sys/random.h"

#include <algorithm>

namespace {

constexpr i32 kMenuMember = 1, kEntryMember = 2;
constexpr i32 kMenuMusic = 2107;
constexpr i32 kHours = 24;

void runMenu()
{
    Bgm_Play(kMenuMusic);
    gProgress->step = TourMenu_Run(kMenuMember) ? kStepTourEntry : kStepMainMenu;
}

void runEntry()
{
    const i32 isChosen = EntrySel_Run(kEntryMember);
    gProgress->step = isChosen ? kStepTourBracket : kStepTourMenu;
    if (isChosen)
        Screen_FreeArchive(kSlotTournament);
}

// Returns 1 when a match is to be fought.
i32 runBracket()
{
    if (Bracket_Run())
        return 1;
    gProgress->step = kStepTourMenu;
    // The clock stands still while matches are fought, and hour 23 is followed by 0.
    gSaveData->tourClock = (gSaveData->tourClock + 1) % kHours;
    return 0;
}

} // namespace

i32 Tour_Main()
{
    i32 isMatch = 0;
    while (!isMatch && gProgress->step != kStepMainMenu) {
        if (gProgress->step == kStepTourMenu)
            runMenu();
        else if (gProgress->step == kStepTourEntry)
            runEntry();
        else
            isMatch = runBracket();
        Adx_StopAll();
        sceGsSyncPath(0, 0);
    }
    Screen_FreeArchive(kSlotTournament);
    return isMatch;
}

i32 Tour_DrawCell(const GridCell *cells, i32 count)
{
    constexpr i32 kLastFighter = 160;
    const auto isFighter = [](const GridCell &cell) { return cell.id <= kLastFighter; };
    // Without a fighter the loop below would never end. An empty list leaves here, too, so no draw
    // is made from a count of 0.
    if (std::none_of(cells, cells + count, isFighter))
        return 0;
    for (;;) {
        const i32 cell = static_cast<i32>(Rand_Range(static_cast<u32>(count)));
        if (isFighter(cells[cell]))
            return cell;
    }
}

i32 Tour_DrawForm(const GridCell *cell)
{
    // A cell without forms stands for its own id.
    return cell->formCount ? cell->forms[Rand_Range(static_cast<u32>(cell->formCount))] : cell->id;
}
