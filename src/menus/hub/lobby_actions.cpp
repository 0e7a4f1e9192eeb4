// What a member of a lobby can do there, by his role.
#include "menus/hub/hub.h"

namespace {

// By isOwner and isTournament.
constexpr i32 kActions[2][2][4] = {
    {{kLobbyActReady, kLobbyActChat, kLobbyActBracket, kLobbyActNone},
     {kLobbyActChat, kLobbyActBracket, kLobbyActNone, kLobbyActNone}},
    {{kLobbyActStart, kLobbyActReady, kLobbyActChat, kLobbyActBracket},
     {kLobbyActStart, kLobbyActChat, kLobbyActBracket, kLobbyActNone}},
};

bool isEntrantHere(i32 entrant)
{
    return entrant >= 0 && sQvLv.secondsLeft[entrant] <= 0;
}

} // namespace

i32 Qv_LobbyActionAt(i32 index)
{
    const i32 action = kActions[sQvLv.isOwner != 0][sQvLv.isTournament != 0][index];
    return action == kLobbyActBracket && !sQvLv.tournamentState ? kLobbyActNone : action;
}

i32 Qv_LobbyCanStart()
{
    if (!sQvLv.isOwner || sQvLv.isMatchOn)
        return 0;
    if (!sQvLv.isTournament)
        return sQvLv.isTaken[0] && sQvLv.isTaken[1];
    if (sQvLv.tournamentState != LobbyView::kRuns)
        return sQvLv.playersPresent > 1;
    if (sQvLv.nextMatch < 0 || sQvLv.undecidedMatch >= 0)
        return 0;
    const i32 *sides = sQvLv.matches[sQvLv.nextMatch].sides;
    return isEntrantHere(sides[0]) && isEntrantHere(sides[1]);
}
