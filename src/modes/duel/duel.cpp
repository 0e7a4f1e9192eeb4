// The steps of duel mode.
#include "modes/duel/duel.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/select/fighter_select.h"
#include "menus/select/team_select.h"
#include "modes/modes.h"
#include "net/session.h"
#include "sound/stream.h"

namespace {

constexpr i32 kArchive = 0;
constexpr i32 kMusic = 2109;
constexpr i32 kSelectMember = 2;

// These return nonzero when a battle is set up.

i32 runMenu()
{
    Bgm_Play(kMusic);
    // 0 goes back and 1 goes on to a selection. A higher result is the plate plus 2, so result - 1
    // hands over the plate counted from 1.
    const i32 result = DuelMenu_Run(1);
    Adx_StopAll();
    if (result == 0)
        gProgress->step = kStepMainMenu;
    else if (result == 1)
        gProgress->step = gProgress->duelKind == kDuelSingle ? kStepDuelSelect : kStepDuelTeamSelect;
    else
        return PortTagOffline_Run(result - 1, kStepDuelMenu, 0);
    return 0;
}

i32 runFighterSelect()
{
    const i32 chosen = CharSel_Run(kSelectMember);
    Adx_StopAll();
    if (!chosen)
        gProgress->step = Port_NetSession() ? kStepMainMenu : kStepDuelMenu;
    return chosen;
}

i32 runTeamSelect()
{
    const i32 chosen = TeamSel_Run(kSelectMember);
    Adx_StopAll();
    // The lobby's guest has nowhere else to go.
    if (!chosen && Port_NetLobbyOwnerSide() <= 0)
        gProgress->step = Port_NetSession() ? kStepMainMenu : kStepDuelMenu;
    return chosen;
}

i32 runPreparedBattle()
{
    Adx_StopAll();
    // Set before the battle, so Duel_Main opens the fighter selection if it is entered again with
    // this step.
    gProgress->step = kStepDuelSelect;
    return 1;
}

} // namespace

i32 Duel_Main()
{
    // Stands in the order of the steps, because the loop uses the step minus kStepDuelMenu as the
    // index.
    constexpr i32 (*kRun[])() = {runMenu, runFighterSelect, runTeamSelect, runPreparedBattle};
    Screen_LoadArchive(kSlotDuel, kArchive);
    i32 hasBattle = 0;
    // Choosing the main menu puts the step outside this range, which ends the loop with hasBattle
    // still 0.
    while (!hasBattle && kStepDuelMenu <= gProgress->step && gProgress->step <= kStepDuelLast) {
        hasBattle = kRun[gProgress->step - kStepDuelMenu]() != 0;
        sceGsSyncPath(0, 0);
    }
    Screen_FreeArchive(kSlotDuel);
    return hasBattle;
}
