// Until searches, room lists and lobbies are built: their screens say so, and lead back.
#include "menus/hub/hub.h"

#include "menus/screen.h"
#include "sys/pads/pad.h"

#define PENDING __attribute__((weak))

namespace {

// Input of the screens made by PENDING_SCREEN. While a screen isn't open, it only puts up the
// prompt.
void leadBack(bool isOpen)
{
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    const bool wantsMore = Qv_Pressed(kGameCross | kGameStart);
    // The notice comes by itself when the frame count is 1, and again at each press of cross or
    // start.
    if (sQv->screenFrames == 1 || wantsMore)
        Qv_Notice(Port_OnlineBlocked() ? Port_OnlineBlocked() : "Online play is not connected yet.");
    // Cross and start make the cancel sound too, but only triangle leaves.
    if (wantsMore || Qv_Pressed(kGameTriangle))
        Screen_PlaySound(kScreenCancel);
    if (!Qv_Pressed(kGameTriangle))
        return;
    // Only the lobby has requests to send on the way out: leave, then dismiss, both before the
    // mode changes.
    if (sQv->screen == kHubLobby) {
        Port_LobbyDo(kLobbyLeave, 0, 0);
        Port_LobbyDo(kLobbyDismiss, 0, 0);
    }
    // tagJoin counts on the join screen alone; from the others the way is home.
    Qv_SetMode(sQv->tagJoin && sQv->screen == kHubJoin ? kHubTag : kHubHome);
}

void sayNothing(char *out, i32)
{
    *out = 0;
}

} // namespace

// Both functions are weak, so a real screen can replace either without the other.
#define PENDING_SCREEN(name)                                                                                           \
    PENDING void name##_Input(bool isOpen)                                                                             \
    {                                                                                                                  \
        leadBack(isOpen);                                                                                              \
    }                                                                                                                  \
    PENDING void name##_Focus(char *out, i32 size)                                                                     \
    {                                                                                                                  \
        sayNothing(out, size);                                                                                         \
    }

// A search can already be waited for or ended.
PENDING void HubSearching_Input(bool isOpen)
{
    Ps_Prompt(kHubCircle, "Cancel");
    // Qv_SearchNews stands first, so it is called even while the screen is closed; when it returns
    // true, that call's button press is ignored.
    if (Qv_SearchNews() || !isOpen || !Qv_Pressed(kGameCircle | kGameTriangle))
        return;
    Screen_PlaySound(kScreenCancel);
    Port_LobbyCancel();
    // A way back that names this very screen would lead nowhere, so home is taken.
    Qv_SetMode(sQv->searchBack == kHubSearching ? kHubHome : sQv->searchBack);
}

PENDING void HubSearching_Focus(char *out, i32 size)
{
    sayNothing(out, size);
}

PENDING_SCREEN(HubJoin)
PENDING_SCREEN(HubAddress)
PENDING_SCREEN(HubRoomList)
PENDING_SCREEN(HubRoomMenu)
PENDING_SCREEN(HubLobby)
PENDING_SCREEN(HubTournament)
