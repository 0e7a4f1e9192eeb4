// The lobby's small window: what the owner can do with a place, and questions before something ends.
#include "menus/hub/hub.h"

#include "menus/screen.h"
#include "sys/pads/pad.h"

namespace {

// Runs the window that lies over the lobby, with either a place's menu or a yes-or-no question in
// it. Qv_LobbyAsk sets its kind and cursor; Qv_LobbyPopUpdate then moves the cursor and hands
// Cross to choose or answer, which act on the lobby. Every way out starts the closing countdown
// and leaves lobbyPopup as it is.
enum PlaceMenuRow : i32 { kMove, kRemove };

// Nobody removes himself.
bool hasRemove()
{
    return sQvLv.seat != sQv->lobbyPopupPlace;
}

// These return whether something happens.
bool choose(i32 row)
{
    if (row == kMove) {
        // Nothing is sent yet: this only notes the place to move from and puts the cursor's area
        // back to 0.
        sQv->lobbyMoveFrom = sQv->lobbyPopupPlace;
        sQv->lobbyArea = 0;
    } else if (row == kRemove && hasRemove()) {
        Port_LobbyDo(kLobbyRemove, sQv->lobbyPopupPlace, 0);
    } else {
        return false;
    }
    return true;
}

bool answer(bool isYes)
{
    if (!isYes)
        return false;
    if (sQv->lobbyPopup == kLeaveQuestion) {
        Port_LobbyDo(kLobbyLeave, 0, 0);
    } else {
        Port_LobbyDo(kLobbyCallOff, 0, 0);
        Port_LobbyDo(kLobbyChangeRule, kRuleTournament, 1);
    }
    return true;
}

void close()
{
    constexpr i32 kFrames = 8;
    sQv->lobbyPopupCountdown = kFrames;
}

} // namespace

// Without Remove the menu has two rows and row 1 is Back, as choose and Qv_LobbyPopName also take
// it.
i32 Qv_LobbyPopCount()
{
    return sQv->lobbyPopup == kPlaceMenu && hasRemove() ? 3 : 2;
}

const char *Qv_LobbyPopName(i32 row)
{
    if (sQv->lobbyPopup != kPlaceMenu)
        return row == 0 ? "Yes" : "No";
    if (row == kMove)
        return "Move";
    return row == kRemove && hasRemove() ? "Remove from the Lobby" : "Back";
}

// Questions begin with "No".
void Qv_LobbyAsk(i32 popup)
{
    sQv->lobbyPopup = popup;
    sQv->lobbyPopupRow = popup != kPlaceMenu;
    sQv->lobbyPopupFrames = sQv->lobbyPopupCountdown = 0;
}

void Qv_LobbyPopUpdate()
{
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubTriangle, "Back");
    Ps_Move(&sQv->lobbyPopupRow, Qv_LobbyPopCount());
    if (Qv_Pressed(kGameCircle | kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        close();
    } else if (Qv_Pressed(kGameCross)) {
        const i32 row = sQv->lobbyPopupRow;
        const bool isDone = sQv->lobbyPopup == kPlaceMenu ? choose(row) : answer(row == 0);
        Screen_PlaySound(isDone ? kScreenConfirm : kScreenCancel);
        close();
    }
}
