// What members can do in a lobby and below its bracket, by their role.
#include "menus/hub/hub.h"

#include "menus/screen.h"

namespace {

// By isOwner and isTournament.
constexpr i32 kActions[2][2][4] = {
    {{kLobbyActReady, kLobbyActChat, kLobbyActBracket, kLobbyActNone},
     {kLobbyActChat, kLobbyActBracket, kLobbyActNone, kLobbyActNone}},
    {{kLobbyActStart, kLobbyActReady, kLobbyActChat, kLobbyActBracket},
     {kLobbyActStart, kLobbyActChat, kLobbyActBracket, kLobbyActNone}},
};

// An entrant with seconds left is one whose return is being waited for. A negative entrant is an
// empty side and must not be used as an index.
bool isEntrantHere(i32 entrant)
{
    return entrant >= 0 && sQvLv.secondsLeft[entrant] <= 0;
}

const char *whyNoTournament()
{
    return sQvLv.playersPresent > 1 ? nullptr : "PUT AT LEAST TWO PLAYERS IN THE PLAYER PLACES";
}

const char *whyNoNextMatch()
{
    // A dispute is named before anything else, since the owner can settle it himself on the
    // bracket.
    if (sQvLv.undecidedMatch >= 0)
        return "CHOOSE THE WINNER OF THE DISPUTED MATCH ON THE BRACKET";
    // Must come before the match is looked up, because nextMatch is the index.
    if (sQvLv.nextMatch < 0)
        return "NO MATCH LEFT TO PLAY";
    const i32 *sides = sQvLv.matches[sQvLv.nextMatch].sides;
    return isEntrantHere(sides[0]) && isEntrantHere(sides[1]) ? nullptr
                                                              : "WAITING FOR A PLAYER WHO LOST THE CONNECTION";
}

// Null when the owner may start what comes next.
const char *whyNoStart()
{
    if (sQvLv.isMatchOn)
        return "A MATCH IS ON ALREADY";
    // A running tournament needs both sides of its next match; before that, two players present
    // are enough for a draw.
    if (sQvLv.isTournament)
        return sQvLv.tournamentState == LobbyView::kRuns ? whyNoNextMatch() : whyNoTournament();
    return sQvLv.isTaken[0] && sQvLv.isTaken[1] ? nullptr : "TWO PLAYERS ARE NEEDED: ONE IN 1P, ONE IN 2P";
}

void switchReady()
{
    if (sQvLv.seat < 0)
        return;
    Screen_PlaySound(kScreenConfirm);
    // Sends the opposite of what the view shows and leaves the view itself unchanged.
    Port_LobbyDo(kLobbyReady, !sQvLv.isSeatReady[sQvLv.seat], 0);
}

void openChat()
{
    Screen_PlaySound(kScreenConfirm);
    sQv->lobbyChat = 1;
    sQv->lobbyChatLen = sQv->lobbyChatText[0] = 0;
    // The cursor is shared with the other keypads, so it goes back to the first key here.
    sQv->keyRow = sQv->keyCol = 0;
    Qv_SetTyping(1);
}

// The two games disagree on a match, and the owner says who has won it.
bool canDecide()
{
    if (!sQvLv.isOwner || sQvLv.isMatchOn || sQvLv.undecidedMatch < 0)
        return false;
    const i32 *sides = sQvLv.matches[sQvLv.undecidedMatch].sides;
    // Qv_BracketActName uses both sides as indexes for the names, so neither may be empty.
    return sides[0] >= 0 && sides[1] >= 0;
}

} // namespace

i32 Qv_LobbyActionAt(i32 index)
{
    // The comparisons turn the flags into 0 or 1 for the table.
    const i32 action = kActions[sQvLv.isOwner != 0][sQvLv.isTournament != 0][index];
    // The bracket is the last action in each list, so hiding it leaves no hole between the others.
    return action == kLobbyActBracket && !sQvLv.tournamentState ? kLobbyActNone : action;
}

// Actions stand in two columns. Only the owner's cursor reaches the rules above them.
i32 Qv_LobbyNext(i32 position, i32 direction)
{
    // Positions below kFirst are rules, the rest are actions in rows of two, so adding 2 goes
    // straight down.
    constexpr i32 kFirst = kLobbyFirstAction, kSecondRow = kFirst + 2;
    // Index 2 is the left action of the second row. If it is empty, the whole row is.
    const bool hasSecondRow = Qv_LobbyActionAt(2) != kLobbyActNone;
    const i32 lastRow = hasSecondRow ? kSecondRow : kFirst;
    if (direction > 0) {
        if (position < kFirst)
            return position + 1;
        // With three actions nothing stands below the right column, so down from kFirst + 1 goes
        // to the third action on the left.
        if (position < lastRow)
            return Qv_LobbyActionAt(position + 2 - kFirst) == kLobbyActNone ? kSecondRow : position + 2;
        // Below the last row the owner goes round to the first rule, and others to the first
        // action, or they stay if there is one row.
        if (sQvLv.isOwner)
            return 0;
        return hasSecondRow ? kFirst : position;
    }
    if (position == 0)
        return lastRow;
    if (position < kFirst)
        return position - 1;
    // Up from either column of the second row leads to the left action of the first.
    if (position >= kSecondRow)
        return kFirst;
    if (sQvLv.isOwner)
        return kFirst - 1;
    return hasSecondRow ? kSecondRow : position;
}

i32 Qv_LobbyCanStart()
{
    // whyNoStart looks at matches and players but not at the role, so the owner is checked here.
    return sQvLv.isOwner && !whyNoStart();
}

void Qv_LobbyStart()
{
    if (const char *why = whyNoStart())
        return Qv_Refuse(why);
    // A tournament's first start draws the bracket. Once it runs, the same button starts its next
    // match.
    const bool drawsFirst = sQvLv.isTournament && sQvLv.tournamentState != LobbyView::kRuns;
    Screen_PlaySound(kScreenConfirm);
    Port_LobbyDo(drawsFirst ? kLobbyDraw : kLobbyStart, 0, 0);
}

void Qv_LobbyAction(i32 action)
{
    switch (action) {
    case kLobbyActStart:
        return Qv_LobbyStart();
    case kLobbyActReady:
        return switchReady();
    case kLobbyActChat:
        return openChat();
    case kLobbyActLeave:
        Screen_PlaySound(kScreenMove);
        return Qv_LobbyAsk(kLeaveQuestion);
    case kLobbyActBracket:
        Screen_PlaySound(kScreenConfirm);
        return Qv_BracketOpen();
    }
}

void Qv_LobbyCloseChat()
{
    // Typing is ended only if the chat had begun it, so callers may close a chat that isn't open.
    if (sQv->lobbyChat)
        Qv_SetTyping(0);
    sQv->lobbyChat = 0;
}

// Must agree with Qv_BracketAct: two winners and back, start and back, or back alone.
i32 Qv_BracketActCount()
{
    return canDecide() ? 3 : sQvLv.isOwner ? 2 : 1;
}

i32 Qv_BracketAct(i32 item)
{
    if (canDecide())
        return item == 0 ? kBracketFirstWins : item == 1 ? kBracketSecondWins : kBracketBack;
    return item == 0 && sQvLv.isOwner ? kBracketStart : kBracketBack;
}

const char *Qv_BracketActName(i32 action)
{
    if (action == kBracketBack)
        return "Back to the Lobby";
    // What is left are the two winner actions, and the comparison gives side 0 or 1. They need an
    // undecided match, which canDecide has checked before offering them.
    if (action != kBracketStart)
        return sQvLv.entrants[sQvLv.matches[sQvLv.undecidedMatch].sides[action == kBracketSecondWins]];
    if (sQvLv.isMatchOn)
        return "Match On";
    return sQvLv.tournamentState == LobbyView::kRuns ? "Start Match" : "New Tournament";
}

void Qv_BracketOpen()
{
    sQv->bracketRow = 0;
    sQv->bracketPage = -1;
    sQv->lobbyPopup = kNoPopup;
    sQv->lobbyMoveFrom = -1;
    Qv_LobbyCloseChat();
    Qv_SetMode(kHubTournament);
}
