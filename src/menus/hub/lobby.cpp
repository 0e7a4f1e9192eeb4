// Ways into a lobby, and what ends or begins while the player is in one.
#include "menus/hub/hub.h"

#include "core/settings.h"
#include "menus/hub/view.h"
#include "menus/screen.h"
#include "net/session.h"

#include <charconv>
#include <cstdio>
#include <cstring>
#include <string>
#include <string_view>

namespace {

// Opens a lobby, either a new one or one at a typed address, and notices when a match ends or a
// tournament begins in it. Qv_LobbyCreate and Qv_AddrJoin save the player's choices, send the
// request and then call Qv_LobbyOpen, which resets the lobby's part of sQv. That also notes the
// session count and tournament number, and Qv_LobbyNews compares later values with them.
// LeavingHosts holds the picture of the screen being left, with its place and height.
struct LeavingHosts {
    i32 picture;
    Real x, height;
};

// The presenters of the screen that the lobby was opened from.
LeavingHosts getLeavingHosts()
{
    switch (sQv->screen) {
    case kHubHome:
        return {kPicHostsWave, 396.0_r, 263.0_r};
    case kHubNewLobby:
        return {kPicHostsArmsCrossed, 408.0_r, 250.0_r};
    case kHubJoin:
    case kHubAddress:
        return {kPicHostsPuzzled, 432.0_r, 200.0_r};
    case kHubSearching:
        if (sQv->rivalFound)
            return {kPicHostsCheer, 426.0_r, 180.0_r};
        return {kPicHostsBinoculars, 434.0_r, 210.0_r};
    default:
        return {-1, 434.0_r, 210.0_r};
    }
}

// 0 when the text isn't a port.
i32 readPort(std::string_view text)
{
    constexpr i32 kHighest = 65535;
    i32 port = 0;
    const char *end = text.data() + text.size();
    // from_chars stops at the first other character and still succeeds, so "70x0" would be read as
    // 70. Empty text passes here but fails in from_chars, as does a number too large for an i32.
    const bool isNumber = text.find_first_not_of("0123456789") == text.npos;
    const bool isRead = std::from_chars(text.data(), end, port).ec == std::errc();
    return isNumber && isRead && port <= kHighest ? port : 0;
}

} // namespace

void Qv_LobbyOpen()
{
    // Depends on sQv->screen, so it comes before the mode changes to the lobby.
    const LeavingHosts hosts = getLeavingHosts();
    Port_LobbyView(&sQvLv);
    sQv->hostsOut = hosts.picture;
    sQv->hostsOutX = hosts.x;
    sQv->hostsOutHeight = hosts.height;
    sQv->lobbyPopupCountdown = sQv->lobbyFrames = 0;
    sQv->lobbyState = sQvLv.state;
    // A tournament that is there already on entering doesn't count as new in Qv_LobbyNews.
    sQv->lobbyBracketCount = sQvLv.tournamentNumber;
    sQv->lobbyArea = sQv->lobbyPlace = sQv->lobbyPopup = sQv->lobbyChat = 0;
    sQv->lobbyRule = kLobbyFirstAction;
    sQv->lobbyMoveFrom = -1;
    sQv->sessionsEnded = Port_NetSessionsEnded();
    Port_LobbyCancel();
    Qv_SetMode(kHubLobby);
}

void Qv_LobbyCreate(i32 byCode, i32 isOpenRoom)
{
    if (!Qv_Vanilla(0))
        return;
    Screen_PlaySound(kScreenConfirm);
    Qv_SaveLobbySettings();
    Port_LobbyCancel();
    // A lobby by code gets port 0. The delay is passed one higher than it is stored, so 0 becomes
    // 1.
    Port_LobbyCreateAccess(byCode, byCode ? 0 : sQv->port, sQv->battle, sQv->timeLimit, sQv->speed, sQv->rollback,
                           sQv->inputDelay + 1, isOpenRoom, sQv->newTournament);
    Qv_LobbyOpen();
}

void Qv_AddrJoin()
{
    constexpr i32 kUsualPort = 7000;

    if (!Qv_Vanilla(0))
        return;
    const std::string_view address = sQv->address;
    const size_t colon = address.rfind(':');
    const i32 port = colon == address.npos ? kUsualPort : readPort(address.substr(colon + 1));
    if (port == 0)
        return Qv_Refuse("THE PORT AFTER THE COLON IS A NUMBER FROM 1 TO 65535");
    // Empty text has passed the port check with 7000, and ":7000" has its colon at 0; neither has
    // an address.
    if (colon == 0 || address.empty())
        return Qv_Refuse("TYPE THE OWNER'S ADDRESS FIRST, AS 192.168.1.20 OR 192.168.1.20:7000");

    Port_SettingTextSave("net_join_addr", sQv->address);
    Port_SettingsWrite();
    Screen_PlaySound(kScreenConfirm);
    Port_LobbyCancel();
    // Without a colon, npos makes substr take the whole text. The copy gives the part before a
    // colon its own terminator.
    Port_LobbyJoin(std::string(address.substr(0, colon)).c_str(), port);
    Qv_LobbyOpen();
}

i32 Qv_LobbyNews()
{
    const bool hasEnded = Port_NetSessionsEnded() != sQv->sessionsEnded;
    if (hasEnded) {
        sQv->sessionsEnded = Port_NetSessionsEnded();
        sQv->lobbyPopup = kNoPopup;
        sQv->lobbyMoveFrom = -1;
        Qv_LobbyCloseChat();
        if (Port_NetTakeTournamentExit()) {
            Port_LobbyDo(kLobbyLeave, 0, 0);
            Qv_SetMode(kHubHome);
            return 1;
        }
    }
    // Compared before the next line stores the number, which happens even if nothing opens, so one
    // tournament is new once.
    const bool isNew = sQvLv.tournamentState == LobbyView::kRuns && sQvLv.tournamentNumber != sQv->lobbyBracketCount;
    sQv->lobbyBracketCount = sQvLv.tournamentNumber;
    if (sQvLv.state != LobbyView::kOpen || !sQvLv.tournamentState || !(hasEnded || isNew))
        return 0;
    // When the bracket is open already, its row and page are kept, and the result is still 1.
    if (sQv->screen != kHubTournament)
        Qv_BracketOpen();
    return 1;
}

// The text lies in one static buffer that the next call overwrites, and it is empty without an
// address. At most 47 characters of the address, the colon and a port fit into 64.
const char *Qv_HostAddr(i32 port)
{
    static char text[64];
    const char *address = Port_NetLanAddress();
    text[0] = 0;
    if (*address)
        std::snprintf(text, sizeof text, "%.47s:%d", address, port);
    return text;
}
