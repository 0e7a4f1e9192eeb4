/*
 * Runs the bracket screen of a lobby's tournament, where pages of the bracket can be turned and an
 * action chosen. Lobby news is handled first, and the screen falls back to the lobby as soon as
 * the lobby or its tournament is over. Then the cursor is fitted to the actions now on offer, and
 * buttons are turned into actions that all pass through one function.
 */
#include "menus/hub/hub.h"
#include "menus/hub/view.h"

#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

namespace {

void goBack()
{
    sQv->hostsOut = -1;
    Qv_SetMode(kHubLobby);
}

void turnPage()
{
    const i32 pages = Qv_BrPageCount(), step = Qv_Pressed(kGameSquare) ? 1 : Ps_Down();
    if (pages < 2 || !step)
        return;
    // Adding pages keeps the sum from going below zero: with 3 pages, a step of -1 from page 0
    // gives 2.
    sQv->bracketPage = (Qv_BrPage() + step + pages) % pages;
    Screen_PlaySound(kScreenMove);
}

void moveCursor(i32 count)
{
    const i32 step = Ps_Side();
    if (count < 2 || !step)
        return;
    sQv->bracketRow = (sQv->bracketRow + step + count) % count;
    Screen_PlaySound(kScreenMove);
}

void act(i32 action)
{
    if (action == kBracketStart)
        return Qv_LobbyStart();
    if (action == kBracketBack) {
        Screen_PlaySound(kScreenCancel);
        return goBack();
    }
    Screen_PlaySound(kScreenConfirm);
    // The comparison gives the winner as a number, 0 for the first and 1 for the second.
    Port_LobbyDo(kLobbyChooseWinner, action == kBracketSecondWins, 0);
    // The choice can change which actions are offered, so the cursor goes back to the first.
    sQv->bracketRow = 0;
}

} // namespace

void HubTournament_Input(bool isOpen)
{
    if (Qv_LobbyNews())
        return;
    if (sQvLv.state != LobbyView::kOpen || sQvLv.tournamentState == LobbyView::kNone)
        return goBack();
    const i32 count = Qv_BracketActCount();
    // The number of actions can fall between frames. With the cursor on row 2 and one action left,
    // it comes back to 0 before Qv_BracketAct is given the row.
    sQv->bracketRow = std::min(sQv->bracketRow, count - 1);

    Ps_Prompt(kHubCross, "Enter");
    if (Qv_BrPageCount() > 1)
        Ps_Prompt(kHubSquare, "Change Bracket");
    if (Qv_LobbyCanStart())
        Ps_Prompt(kHubStart, Qv_BracketActName(kBracketStart));
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    turnPage();
    moveCursor(count);
    if (Qv_Pressed(kGameCross))
        act(Qv_BracketAct(sQv->bracketRow));
    else if (Qv_Pressed(kGameStart) && sQvLv.isOwner)
        act(kBracketStart);
    else if (Qv_Pressed(kGameCircle | kGameTriangle))
        act(kBracketBack);
}

void HubTournament_Focus(char *out, i32 size)
{
    // Without a tournament the function returns with out untouched.
    if (sQvLv.tournamentState == LobbyView::kNone)
        return;
    const i32 action = Qv_BracketAct(sQv->bracketRow);
    const char *name = Qv_BracketActName(action);
    if (action == kBracketFirstWins || action == kBracketSecondWins)
        std::snprintf(out, static_cast<size_t>(size), "%s%s", PortText_Line("Choose the winner: "), name);
    else
        Ps_Copy(out, name, size);
}
