/*
 * Picks the help line for the lobby and for its bracket from sQvLv, this frame's view of the
 * lobby. The lobby's lines are fixed texts, chosen by its state, then by the open chat, and last
 * by the kind of lobby and whether the player owns it. The bracket's line is put together in one
 * static buffer: fill starts it and add appends further pieces.
 */
#include "menus/hub/help/help.h"
#include "menus/hub/hub.h"

#include "menus/screen_texts.h"
#include "text/cut.h"

#include <cstring>

namespace {

// fill has to come before add: it writes from the start, while add looks for the end of what is
// there.
struct Line {
    char text[224];

    void add(const char *more)
    {
        const size_t used = std::strlen(text);
        Text_Copy(text + used, sizeof text - used, more);
    }
    void fill(const char *format, const char *first, const char *second)
    {
        Qv_Subst(text, sizeof text, format, first, second, 0);
    }
};

const char *getTournamentHelp()
{
    if (sQvLv.tournamentState)
        return "Open the bracket to see who's up next. Spectator slots can watch the match.";
    if (!sQvLv.isOwner)
        return "Players in numbered slots enter the draw. The other slots are for spectators.";
    return *sQvLv.code ? "Share the room code. Players in numbered slots enter the draw."
                       : "Share your address and port. Players in numbered slots enter the draw.";
}

const char *getVersusHelp()
{
    if (!sQvLv.isOwner)
        return "Welcome to the lobby! Its owner picks who plays and starts the match. Chat while you wait!";
    return *sQvLv.code ? "Your lobby is open! Give the others its code: they join with Join Room. Then put two of you "
                         "in 1P and 2P."
                       : "Your lobby is open! The others join with your address and port. Then put two of you in 1P "
                         "and 2P.";
}

const char *getRoundName(i32 match)
{
    constexpr const char *kNames[] = {"Final", "Semifinal", "Quarterfinal", "Round of 16", "Round of 32"};
    // The final is match bracketSize - 2, which gives 1. With 8 entrants, match 4 gives 3, halved
    // once to 1: Semifinal. Match 0 gives 7, halved twice: Quarterfinal. The limit of 4 keeps
    // larger brackets inside kNames.
    i32 ahead = sQvLv.bracketSize - 1 - match; // matches from this one to the last
    i32 round = 0;
    for (; ahead > 1 && round < 4; ahead >>= 1)
        round++;
    return kNames[round];
}

void describeEnd(Line *line)
{
    if (sQvLv.champion >= 0)
        line->fill("%s is the champion! Congratulations!", sQvLv.entrants[sQvLv.champion], nullptr);
    else
        line->fill("The tournament is over.", nullptr, nullptr);
    if (!sQvLv.isOwner)
        return;
    line->add(" ");
    line->add(PortText_Line("New Tournament draws another of the player places."));
}

// Who has to come back, or who may start the match.
void describeWaiting(Line *line, const i32 *sides)
{
    line->add(" ");
    for (i32 side = 0; side < 2; side++) {
        // Time left on a side means that its player is away. The first such side ends the line,
        // even if both are away.
        if (sQvLv.secondsLeft[sides[side]] <= 0)
            continue;
        // Filled apart, since fill would overwrite the match's names, which are already in the
        // line.
        char waiting[96];
        Qv_Subst(waiting, sizeof waiting, "Waiting for %s to come back.", sQvLv.entrants[sides[side]], nullptr, 0);
        return line->add(waiting);
    }
    line->add(PortText_Line(sQvLv.isOwner ? "Start it when both are here!" : "The owner starts it."));
}

void describeMatch(Line *line)
{
    const bool isOn = sQvLv.currentMatch >= 0, isUndecided = !isOn && sQvLv.undecidedMatch >= 0;
    const i32 match = isOn ? sQvLv.currentMatch : isUndecided ? sQvLv.undecidedMatch : sQvLv.nextMatch;
    // Without a match, index 0 merely keeps the pointer inside the array; the next test returns
    // before a side is read.
    const i32 *sides = sQvLv.matches[match < 0 ? 0 : match].sides;
    if (match < 0 || sides[0] < 0 || sides[1] < 0)
        return line->fill("Waiting for the next match...", nullptr, nullptr);

    const char *format = isOn ? "Now: %s vs %s" : isUndecided ? "%s vs %s" : "Next: %s vs %s";
    line->fill(format, sQvLv.entrants[sides[0]], sQvLv.entrants[sides[1]]);
    if (isUndecided) {
        line->add(": ");
        return line->add(PortText_Line(sQvLv.isOwner ? "The two games disagree on this match: choose the winner."
                                                     : "The owner is choosing the winner."));
    }
    line->add(" (");
    line->add(PortText_Line(getRoundName(match)));
    line->add(").");
    if (!isOn)
        describeWaiting(line, sides);
}

} // namespace

const char *LobbyHelp_Get()
{
    // Ended and opening come first, as the later lines suppose a lobby that is open.
    if (sQvLv.state == LobbyView::kEnded)
        return "You are out of that lobby. OK takes you back to the online menu.";
    if (sQvLv.state == LobbyView::kOpening)
        return sQvLv.isOwner ? "Opening your lobby! The others join it with its code."
                             : "Knocking at the lobby's door...";
    if (sQv->lobbyChat)
        return "Type a line for everyone in the lobby, then Done! Start sends it too.";
    return sQvLv.isTournament ? getTournamentHelp() : getVersusHelp();
}

const char *BracketHelp_Get()
{
    // Static, because the caller gets a pointer into it. The text holds until the next call, and
    // both branches begin with fill, so nothing of the old line stays.
    static Line line;
    if (sQvLv.tournamentState == LobbyView::kOver)
        describeEnd(&line);
    else
        describeMatch(&line);
    return line.text;
}
