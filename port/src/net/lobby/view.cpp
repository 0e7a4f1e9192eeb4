/*
 * Copies what the lobby knows into one plain record for the screens, without changing the lobby.
 * LobbyView_Make() settles the state first and stops there if there is nothing to show; then
 * seats, rules, lines of text and the bracket are filled in. It starts from a view full of zeros,
 * on which the counts build. Where a number is an index, -1 stands for none and has to be set
 * expressly, since 0 is a real seat, entrant or match.
 */
#include "net/lobby/view.h"

#include "net/lobby/matches.h"
#include "net/lobby/opening.h"

namespace {

// The room comes from the array itself, so a text too long is cut to leave place for the closing
// zero.
template <size_t room>
void setText(const std::string &text, char (&out)[room])
{
    out[text.copy(out, room - 1)] = 0;
}

// Returns the number of lines. There may be no more of them than count, the rows of the two
// arrays.
template <size_t count, size_t nameRoom, size_t textRoom>
i32 showLines(const std::deque<LobbyLine> &lines, char (&names)[count][nameRoom], char (&texts)[count][textRoom])
{
    for (size_t i = 0; i < lines.size(); i++) {
        setText(lines[i].name.text, names[i]);
        setText(lines[i].text, texts[i]);
    }
    return static_cast<i32>(lines.size());
}

void showSeats(const LobbyTable &table, LobbyView *view)
{
    // The owner finds himself by the table's owner id, a guest by the id he was given.
    const u32 own = Lobby_IsOwner() ? table.owner : sLobby.guest.id;
    // Usual matches have two players, in seats 0 and 1; in a tournament the first seats up to the
    // capacity are for players.
    const i32 players = table.rules.isTournament ? table.rules.capacity : 2;
    view->playerPlaces = players;
    view->seat = -1;
    for (i32 i = 0; i < kLobbySeats; i++) {
        const LobbySeat &seat = table.seats[i];
        if (!seat.member)
            continue;
        view->isTaken[i] = 1;
        view->isSeatReady[i] = seat.isReady;
        view->isOwnersSeat[i] = seat.member == table.owner;
        setText(seat.name.text, view->names[i]);
        // Counts ready members in all seats, spectators' too, while the next line counts just the
        // players' places.
        view->readyCount += seat.isReady;
        view->playersPresent += i < players;
        if (seat.member == own)
            view->seat = i;
    }
}

void showBracket(const Bracket &bracket, bool isMatchOn, LobbyView *view)
{
    // Below 2 there is no match to show, and the counts become 0, so that the loops below fill in
    // nothing but -1.
    const bool isThere = bracket.size >= 2;
    view->tournamentNumber = static_cast<i32>(bracket.number);
    view->tournamentState = isThere ? bracket.state : LobbyView::kNone;
    view->bracketSize = isThere ? bracket.size : 0;
    view->entrantCount = isThere ? bracket.entrantCount : 0;
    view->entrant = -1;
    for (i32 i = 0; i < view->entrantCount; i++) {
        const Bracket::Entrant &entrant = bracket.entrants[i];
        const u32 own = Lobby_IsOwner() ? sLobby.table.owner : sLobby.guest.id;
        setText(entrant.name.text, view->entrants[i]);
        view->isOut[i] = entrant.isOut;
        // No time is shown for an entrant who is out, whatever the bracket still holds.
        view->secondsLeft[i] = entrant.isOut ? 0 : entrant.secondsLeft;
        if (entrant.member == own)
            view->entrant = i;
    }
    // Fills the whole array, as a 0 left in an unused place would read as entrant 0. With a size
    // of 8, places 0 to 7 and matches 0 to 6 are real.
    for (i32 i = 0; i < kLobbyEntrants; i++)
        view->bracket[i] = i < view->bracketSize ? bracket.slots[i] : -1;
    for (i32 i = 0; i < kLobbyEntrants - 1; i++) {
        view->matches[i] = {{-1, -1}, -1, 0};
        if (i < view->bracketSize - 1) {
            const Bracket::Match &match = bracket.matches[i];
            view->matches[i] = {{bracket.side(i, 0), bracket.side(i, 1)}, match.winner, match.result};
        }
    }
    view->nextMatch = isThere ? bracket.next : -1;
    // current can be set while the table has no match on; it is shown only when both agree.
    view->currentMatch = isThere && isMatchOn ? bracket.current : -1;
    // The champion shows once the tournament is over, an undecided match while it runs. Both go by
    // the state set above, which is kNone without a bracket.
    view->champion = view->tournamentState == LobbyView::kOver ? bracket.champion : -1;
    view->undecidedMatch = view->tournamentState == LobbyView::kRuns ? bracket.undecided : -1;
}

void showRules(const LobbyRules &rules, LobbyView *view)
{
    view->mode = rules.mode;
    view->time = rules.time;
    view->speed = rules.speed;
    view->rollback = rules.rollback;
    view->delay = rules.delay;
    view->isTournament = rules.isTournament;
}

// A lobby that is gone still shows as ended while it has a message to tell.
i32 shownState()
{
    if (!Lobby_Active())
        return sLobby.message.empty() ? LobbyView::kNothing : LobbyView::kEnded;
    return Opening_IsDone() ? LobbyView::kOpen : LobbyView::kOpening;
}

} // namespace

LobbyView LobbyView_Make()
{
    const LobbyTable &table = sLobby.table;
    LobbyView view = {};
    view.state = shownState();
    // Here seat, entrant and the matches are still 0 and not -1, so a reader has to look at the
    // state before them.
    if (view.state == LobbyView::kNothing)
        return view;
    view.isOwner = Lobby_IsOwner();
    view.places = table.places;
    view.isMatchOn = table.isMatchOn;
    view.isSessionOn = LobbyMatch_IsInSession();
    setText(table.code, view.code);
    view.port = sLobby.owner.port;
    showSeats(table, &view);
    showRules(table.rules, &view);
    setText(table.note, view.note);
    view.noteNumber = static_cast<i32>(table.noteNumber);
    setText(sLobby.message, view.message);
    view.chatCount = showLines(sLobby.chat, view.chatNames, view.chatTexts);
    view.newsCount = showLines(sLobby.news, view.newsNames, view.newsTexts);
    view.newsTotal = sLobby.newsTotal;
    showBracket(table.bracket, table.isMatchOn, &view);
    view.hasLongClashes = table.hasLongClashes;
    return view;
}
