/*
 * Draws a bracket from the seated members, has its matches played one after another and carries
 * the winners on to a champion. The bracket stands in sLobby.table, where next, current and
 * undecided mark the match to come, the one being played and the one the owner has to settle.
 * Tournament_StartNext() makes next the current match, and a result, a repeated disagreement or a
 * putting back takes it away again. Whenever a winner is entered, t_resolve() has to follow: it
 * settles byes and walkovers, finds the next match and crowns the champion.
 */
#include "net/lobby/tournament.h"

#include "net/lobby/entrants.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"

#include <algorithm>
#include <random>
#include <utility>

namespace {

Bracket &bracket()
{
    return sLobby.table.bracket;
}

// The two special values are no indexes and have to be caught before the lookup. Otherwise the
// text belongs to the bracket and lasts as long as its entrants stay in place.
const char *nameOf(i32 entrant)
{
    switch (entrant) {
    case Bracket::kNone:
        return "?";
    case Bracket::kNobody:
        return "bye";
    default:
        return bracket().entrants[entrant].name.text;
    }
}

// Who wins without playing, if anybody does.
Bracket::Match walkover(i32 match)
{
    const i32 one = bracket().side(match, 0), other = bracket().side(match, 1);
    // A side that isn't known yet leaves the match open, even if the other side is out.
    if (one == Bracket::kNone || other == Bracket::kNone)
        return {};
    // Entrants count from 0 and kNobody lies below, so the larger is the real one: entrant 3
    // against a bye gives 3. Two byes give kNobody, who is a bye in the following match too.
    if (one == Bracket::kNobody || other == Bracket::kNobody)
        return {std::max(one, other), Bracket::kBye};
    const bool isOut = bracket().entrants[one].isOut, isOtherOut = bracket().entrants[other].isOut;
    if (!isOut && !isOtherOut)
        return {};
    if (isOut != isOtherOut)
        note_set(kNoteWalkover, nameOf(isOut ? other : one));
    // When both are out, side 0 goes on, without a note. Somebody has to, or the matches after
    // this one would wait for ever; his next opponent, if still in, wins by walkover.
    return {isOut && !isOtherOut ? other : one, Bracket::kWalkover};
}

// Both sides have to be real entrants: an unknown side and a bye are below 0.
bool canBePlayed(i32 match)
{
    return bracket().matches[match].winner == Bracket::kNone && bracket().side(match, 0) >= 0 &&
           bracket().side(match, 1) >= 0;
}

// The final is the last match: a bracket of 8 has matches 0 to 6, and 6 decides. The state check
// makes this happen once for each tournament. Needs a bracket of at least 2.
void crownChampion()
{
    const i32 winner = bracket().matches[bracket().size - 2].winner;
    if (bracket().state != LobbyView::kRuns || winner == Bracket::kNone)
        return;
    bracket().champion = winner;
    bracket().state = LobbyView::kOver;
    note_set(kNoteChampion, nameOf(winner));
}

// Writes each match as number:one-other>winner, such as "0:Quillan-bye>Quillan", with "?" for what
// is still open.
void logBracket()
{
    constexpr size_t kLongest = 256;
    std::string text;
    for (i32 match = 0; match < bracket().size - 1; match++) {
        text += (match ? " " : "") + std::to_string(match) + ":" + nameOf(bracket().side(match, 0)) + "-" +
                nameOf(bracket().side(match, 1)) + ">" + nameOf(bracket().matches[match].winner);
    }
    Notes_Log("bracket %s; next %d", text.substr(0, kLongest).c_str(), bracket().next);
}

// The member who plays on that side, or kNobody while he isn't here.
i32 playerOf(i32 match, i32 side)
{
    // Looked up by id, not by a remembered index. The side has to hold a real entrant, as
    // canBePlayed() makes sure for the next match.
    const u32 id = bracket().entrants[bracket().side(match, side)].member;
    const auto member = std::ranges::find(Owner_AllMembers(), id, &LobbyMember::id);
    return member == Owner_AllMembers().end() ? kNobody : Owner_IndexOf(*member);
}

// An undecided match holds up all others until the owner has chosen. The test for a next match has
// to stand before playerOf(), which uses it as an index.
bool t_can_start()
{
    const Bracket &now = bracket();
    return now.state == LobbyView::kRuns && now.next != Bracket::kNone && now.undecided == Bracket::kNone &&
           !sLobby.table.isMatchOn && !LobbyMatch_IsBusy() && playerOf(now.next, 0) != kNobody &&
           playerOf(now.next, 1) != kNobody;
}

void win(i32 match, i32 side, Bracket::Result result)
{
    bracket().matches[match] = {bracket().side(match, side), result};
}

// The number outlives the bracket, so that Tournament_Draw() can go on counting from it.
void clear()
{
    const u32 number = bracket().number;
    bracket() = Bracket();
    bracket().number = number;
    std::ranges::fill(sLobby.owner.entrants, LobbyEntrant());
    std::ranges::fill(sLobby.owner.disagreements, 0);
}

// More may have come since the last tournament than it had places for.
i32 fewestPlayers()
{
    // The places up to the last one taken, less those of the watchers. With seat 9 the last one
    // taken and 4 watchers' places this gives 10 - 4 = 6. Empty seats in between count too.
    const auto &seated = sLobby.owner.seated;
    const auto last = std::find_if(std::rbegin(seated), std::rend(seated), [](i32 who) { return who != kNobody; });
    return static_cast<i32>(std::rend(seated) - last - std::ssize(sLobby.owner.watchers));
}

// Whoever sits beyond the places that are left would lose his.
bool fits(const LobbyRules &rules, const char *ifNot)
{
    // The new rules stand in the table during the check. They stay when it succeeds, so a caller
    // has nothing more to store; otherwise the old ones return and the note says why.
    const LobbyRules before = std::exchange(sLobby.table.rules, rules);
    const auto &seated = sLobby.owner.seated;
    const bool isFree = std::all_of(seated + owner_slots(), std::end(seated), [](i32 who) { return who == kNobody; });
    if (isFree)
        return true;
    sLobby.table.rules = before;
    note_set("%s", ifNot);
    return false;
}

} // namespace

// Can be called again at any time after a draw: matches that have a winner are left as they are.
void t_resolve()
{
    Bracket &now = bracket();
    // A match's players come from those before it, so that one pass finds all.
    for (i32 match = 0; match < now.size - 1; match++)
        if (now.matches[match].winner == Bracket::kNone)
            now.matches[match] = walkover(match);
    // A walkover may just have settled the match the owner was to decide.
    if (now.undecided != Bracket::kNone && now.matches[now.undecided].winner != Bracket::kNone)
        now.undecided = Bracket::kNone;
    now.next = Bracket::kNone;
    // Runs from the final backwards, so that the lowest match that can be played remains: of 2 and
    // 5 it is 2.
    for (i32 match = now.size - 2; match >= 0; match--)
        if (canBePlayed(match))
            now.next = match;
    crownChampion();
    t_tokens();
    sLobby.owner.isStateDue = true;
    logBracket();
}

void Tournament_Draw()
{
    const LobbyTable &table = sLobby.table;
    if (table.isMatchOn || !table.rules.isTournament || table.bracket.state == LobbyView::kRuns)
        return;
    // Built apart from the table, so that a draw with too few players leaves the old bracket
    // untouched.
    Bracket drawn = {.state = LobbyView::kRuns, .number = table.bracket.number + 1};
    // Only the first places, up to the capacity, play. Whoever sits beyond them watches, and empty
    // places are skipped.
    for (const i32 index : std::span(sLobby.owner.seated).first(static_cast<size_t>(table.rules.capacity))) {
        if (index == kNobody)
            continue;
        const LobbyMember &member = sLobby.owner.members[index];
        drawn.entrants[drawn.entrantCount++] = {member.id, member.name, false, 0};
    }
    if (drawn.entrantCount < 2) {
        return Notes_Log("a tournament needs two of its %d player places taken (%d are)", table.rules.capacity,
                         drawn.entrantCount);
    }
    clear();
    Bracket_Draw(&drawn, std::random_device()());
    bracket() = drawn;
    for (i32 i = 0; i < drawn.entrantCount; i++)
        tok_draw(i);
    note_set(kNoteTournament, drawn.entrantCount);
    Notes_Log("tournament %u drawn (seed %08x)", drawn.number, drawn.seed);
    t_resolve();
}

// Names and results stay in the bracket; the state and the marks go, which lets Tournament_Draw()
// begin anew. Refused while a match is on.
void Tournament_CallOff()
{
    Bracket &now = bracket();
    if (sLobby.table.isMatchOn || now.state != LobbyView::kRuns)
        return;
    now.state = LobbyView::kNone;
    now.next = now.current = now.undecided = Bracket::kNone;
    t_tokens();
    note_set("The tournament was called off.");
}

bool Tournament_StartNext()
{
    if (!t_can_start())
        return false;
    Bracket &now = bracket();
    // The seat is looked up anew for each side, as the first swap may move the second player. With
    // the players in seats 4 and 0, the first goes to 0 and the second to 4, from where he is
    // brought to 1.
    for (const i32 side : {0, 1})
        Owner_SwapSeats(Owner_SeatOf(playerOf(now.next, side)), side);
    table_make();
    now.current = now.next;
    if (match_begin())
        return true;
    // next hasn't changed, so the same match can be tried again.
    now.current = Bracket::kNone;
    return false;
}

bool Tournament_AwaitsResult()
{
    return bracket().state == LobbyView::kRuns && bracket().current != Bracket::kNone;
}

// Needs a current match, as Tournament_AwaitsResult() tells, since its number is used as an index.
void Tournament_Decide(i32 side)
{
    const i32 match = std::exchange(bracket().current, Bracket::kNone);
    win(match, side, Bracket::kPlayed);
    const char *winner = nameOf(bracket().matches[match].winner);
    Notes_Log("match %u decided: side %d won (%s)", sLobby.table.match, side + 1, winner);
    t_resolve();
    // After the final, crownChampion() has set its own note, which this one would replace.
    if (bracket().state == LobbyView::kRuns)
        note_set(kNoteWon, winner);
    // Comes after the notes, so that the reason given is the newest of them.
    sLobby.owner.whyOver = sLobby.table.note;
    if (!sLobby.owner.allKnowTournaments) // else the games themselves leave the match
        match_end();
}

// The first disagreement over a match is just counted, and the match stays current. The second
// makes it undecided, which keeps t_can_start() from starting another until Tournament_Choose().
bool Tournament_Disagree(LobbyResult one, LobbyResult other)
{
    constexpr i32 kOften = 2;
    Bracket &now = bracket();
    if (++sLobby.owner.disagreements[now.current] < kOften)
        return false;
    now.undecided = std::exchange(now.current, Bracket::kNone);
    Notes_Log("match %u: the two games disagree again (%d / %d): the owner chooses", sLobby.table.match,
              static_cast<i32>(one), static_cast<i32>(other));
    return true;
}

bool Tournament_Choose(i32 side)
{
    Bracket &now = bracket();
    const i32 match = now.undecided;
    if (match == Bracket::kNone || sLobby.table.isMatchOn || now.state != LobbyView::kRuns || side < 0 || side > 1)
        return false;
    win(match, side, Bracket::kOwnersChoice);
    const char *winner = nameOf(now.matches[match].winner);
    Notes_Log("the owner chose the winner of match %d: %s", match, winner);
    note_set(kNoteChosen, winner);
    // Also clears undecided, since that match now has a winner.
    t_resolve();
    return true;
}

// Enters no winner, so the match remains open and can be started again.
bool Tournament_PutBack()
{
    return std::exchange(bracket().current, Bracket::kNone) != Bracket::kNone;
}

void Tournament_Switch()
{
    LobbyRules rules = sLobby.table.rules;
    if (bracket().state == LobbyView::kRuns)
        return;
    rules.isTournament = !rules.isTournament;
    // Widens the capacity to take in everybody who already sits among the players, up to what the
    // owner can offer.
    if (rules.isTournament)
        rules.capacity = std::clamp(rules.capacity, fewestPlayers(), Owner_Entrants());
    // fits() stores the rules, so it has to run in both directions. The old bracket is cleared
    // after a successful change to usual matches, not after a refused one.
    if (fits(rules, "Free the extra tournament places before switching to Versus.") && !rules.isTournament)
        clear();
}

void Tournament_Resize(i32 direction)
{
    constexpr i32 kFewest = 2;
    LobbyRules rules = sLobby.table.rules;
    if (!rules.isTournament || bracket().state == LobbyView::kRuns)
        return;
    // Counts both ends: with room for 8 entrants there are 8 - 2 + 1 = 7 sizes, and a capacity of
    // 5 is number 3 in the ring, counted from 0.
    const i32 sizes = Owner_Entrants() - kFewest + 1;
    rules.capacity = kFewest + Rules_InRing(rules.capacity - kFewest, direction, sizes);
    fits(rules, "Free the extra tournament places before lowering the capacity.");
}
