// The tournament's bracket, from both sides to the middle. More than eight entrants are shown in pages: groups of
// eight, and the final rounds of their winners.
//
// Matches are numbered round by round: round k of n entrants begins with match n - n / 2^k.
#include "menus/hub/view.h"

#include <algorithm>

namespace {

constexpr i32 kGroup = 8, kGroupRounds = 3;
constexpr i32 kBye = -2, kNobody = -1;
constexpr Real kTop = 86.0_r, kHeight = 180.0_r;

// With 8 entrants the rounds begin at 0, 4 and 6; round 3 gives 7, the number of matches.
i32 firstMatch(i32 entrants, i32 round)
{
    return entrants - (entrants >> round);
}

// Expects a power of two: 8 gives 3 rounds, 4 gives 2 and 2 gives 1.
i32 countRounds(i32 entrants)
{
    i32 rounds = 1;
    for (; entrants > 3; entrants >>= 1)
        rounds++;
    return rounds;
}

// The match has to be below the number of entrants, which firstMatch never exceeds, or the loop
// finds no end. Match 5 of 8 entrants comes after 4 but before 6: round 1.
i32 findRound(i32 entrants, i32 match)
{
    i32 round = 0;
    while (match >= firstMatch(entrants, round + 1))
        round++;
    return round;
}

// Negative when no match is on, undecided or next. The number belongs to the view passed in, as a
// page numbers its matches anew.
i32 getFocus(const LobbyView *view)
{
    if (view->currentMatch >= 0)
        return view->currentMatch;
    return view->undecidedMatch >= 0 ? view->undecidedMatch : view->nextMatch;
}

// For the seats of a first round, where nobody can arrive any more. An open seat in the final
// rounds waits for a winner and must keep its value.
void markByes(LobbyView *view, i32 count)
{
    for (i32 seat = 0; seat < count; seat++) {
        if (view->bracket[seat] < 0)
            view->bracket[seat] = kBye;
    }
}

// The lobby's marks are compared with the old number and written to the view with the new one.
// Qv_BrPageView clears the view's marks beforehand, so a match on another page leaves them at
// kNobody.
void copyMatch(LobbyView *view, i32 to, i32 from)
{
    view->matches[to] = sQvLv.matches[from];
    for (i32 LobbyView::*which : {&LobbyView::nextMatch, &LobbyView::currentMatch, &LobbyView::undecidedMatch}) {
        if (sQvLv.*which == from)
            view->*which = to;
    }
}

struct Colours {
    u32 line, bye, gold, pulse;
};

Colours getColours()
{
    constexpr i32 kPeriod = 48;
    const i32 phase = sQv->frame % kPeriod;
    // Rises from 0 to 1 in 24 frames and falls back: frame 12 gives 0.5.
    const Real part = Real(2 * std::min(phase, kPeriod - phase)) / Real(kPeriod);
    const u32 pulse = Ps_Mix(Ps_Rgba(88, 216, 255, 0), Ps_Rgba(232, 255, 255, 0), part);
    // Both mixed colours have alpha 0, so the OR sets it to 128.
    return {Ps_Rgba(120, 128, 176, 112), Ps_Rgba(80, 80, 96, 64), Ps_Rgba(255, 208, 72, 128), pulse | 128u << 24};
}

void drawLine(Real x0, Real y0, Real x1, Real y1, u32 colour)
{
    Ps_Rect({std::min(x0, x1), std::min(y0, y1), std::max(x0, x1), std::max(y0, y1)}, colour, colour);
}

// From the entrant's seat, or from the match that he comes out of, to this one.
void drawSide(const LobbyView *view, i32 match, i32 side, const Colours &colours)
{
    const i32 entrants = view->bracketSize, round = findRound(entrants, match);
    // The place in the round before, or the seat: with 8 entrants, side 1 of match 5 is 2 * (5 -
    // 4) + 1 = 3, so its line comes from match 3.
    const i32 source = 2 * (match - firstMatch(entrants, round)) + side;
    const i32 entrant = round ? view->matches[match].sides[side] : view->bracket[source];
    Real x, y, fromX = source < entrants / 2 ? 128.0_r : 384.0_r, fromY = Qv_BrSeatY(entrants, source);
    Qv_BrNode(view, match, &x, &y);
    if (round)
        Qv_BrNode(view, firstMatch(entrants, round - 1) + source, &fromX, &fromY);

    // An open side and an open winner can both be negative, so a real entrant is asked for before
    // comparing. Gold goes before the pulse.
    u32 colour = colours.line;
    if (entrant == kBye)
        colour = colours.bye;
    else if (entrant >= 0 && entrant == view->matches[match].winner)
        colour = colours.gold;
    else if (entrant >= 0 && match == getFocus(view))
        colour = colours.pulse;
    drawLine(fromX, fromY - 1.0_r, x, fromY + 1.0_r, colour);
    if (fromY != y)
        drawLine(x - 1.0_r, fromY, x + 1.0_r, y, colour);
}

bool isBeaten(i32 entrant)
{
    const auto hasLost = [=](const LobbyMatch &match) {
        return match.winner >= 0 && match.winner != entrant && std::ranges::count(match.sides, entrant);
    };
    // Searches the whole lobby, so an entrant who lost in the final rounds is dimmed on his
    // group's page too. Without a bracket the count is 0, not -1.
    const i32 matches = std::max(sQvLv.bracketSize - 1, 0);
    return std::any_of(sQvLv.matches, sQvLv.matches + matches, hasLost);
}

void drawSeat(const LobbyView *view, i32 seat)
{
    const i32 entrant = view->bracket[seat];
    const Real x = seat < view->bracketSize / 2 ? 22.0_r : 384.0_r, y = Qv_BrSeatY(view->bracketSize, seat);
    const auto draw = [=](i32 plate, i32 alpha, Real grown) {
        Ps_Pill(plate, {x - grown, y - 11.0_r - grown, x + 106.0_r + grown, y + 11.0_r + grown}, alpha);
    };
    // Empty seats come first: a negative entrant can't index the lobby's arrays and could equal a
    // champion not yet known.
    if (entrant < 0)
        draw(kPicBar, kFaint, 0.0_r);
    else if (entrant == view->champion) // on a group's page its winner
        draw(kPicGold, kOpaque, 0.0_r);
    else if (sQvLv.secondsLeft[entrant] > 0)
        draw(kPicBar, kDimmed, 0.0_r);
    else if (Qv_BrIsFocused(view, entrant))
        draw(kPicSelected, kOpaque, 2.0_r);
    else
        draw(kPicBar, sQvLv.isOut[entrant] || isBeaten(entrant) ? kDimmed : kOpaque, 0.0_r);
}

void drawTabs()
{
    const i32 groups = Qv_BrPageCount() - 1;
    if (groups < 1)
        return;
    const i32 page = Qv_BrPage();
    Real x = 256.0_r - (25.0_r * Real(groups) + 69.0_r) * 0.5_r;
    for (i32 tab = 0; tab <= groups; tab++, x += 25.0_r)
        Ps_Pill(tab == page ? kPicSelected : kPicBar, {x, 71.0_r, x + (tab == groups ? 69.0_r : 22.0_r), 86.0_r},
                kOpaque);
}

void drawActions()
{
    for (i32 item = 0; item < Qv_BracketActCount(); item++) {
        const bool isHere = item == sQv->bracketRow;
        const bool isRefused = Qv_BracketAct(item) == kBracketStart && !Qv_LobbyCanStart();
        const Real grown = isHere ? 2.0_r : 0.0_r;
        const PsBox box = Qv_BrActionBox(item);
        Ps_Pill(isHere ? kPicSelected : kPicBar, {box.x0 - grown, box.y0 - grown, box.x1 + grown, box.y1 + grown},
                isRefused ? kDimmed : kOpaque);
    }
}

} // namespace

i32 Qv_BrPageCount()
{
    return sQvLv.bracketSize > kGroup ? sQvLv.bracketSize / kGroup + 1 : 1;
}

i32 Qv_BrPage()
{
    const i32 entrants = sQvLv.bracketSize, last = Qv_BrPageCount() - 1, match = getFocus(&sQvLv);
    // A page set in sQv goes before the automatic choice; the remainder keeps it in range when the
    // bracket has fewer pages.
    if (sQv->bracketPage >= 0)
        return sQv->bracketPage % (last + 1);
    if (sQvLv.tournamentState == LobbyView::kOver)
        return last;
    if (match < 0)
        return 0;
    const i32 round = findRound(entrants, match);
    // A group plays 4, 2 and 1 matches in its rounds. Of 16 entrants, round 1 begins at 8: match
    // 10 gives (10 - 8) / 2 = 1, the second group.
    return round < kGroupRounds ? (match - firstMatch(entrants, round)) / (kGroup / 2 >> round) : last;
}

void Qv_BrPageView(LobbyView *view)
{
    *view = sQvLv;
    const i32 entrants = sQvLv.bracketSize;
    if (entrants <= kGroup)
        return markByes(view, entrants);

    const i32 page = Qv_BrPage(), groups = entrants / kGroup;
    const bool isFinal = page == groups;
    const i32 size = isFinal ? groups : kGroup;
    view->bracketSize = size;
    view->nextMatch = view->currentMatch = view->undecidedMatch = kNobody;
    // Final seats hold the winners of the groups' last matches: with 16 entrants, matches 12 and
    // 13.
    for (i32 seat = 0; seat < size; seat++)
        view->bracket[seat] = isFinal ? sQvLv.matches[firstMatch(entrants, kGroupRounds - 1) + seat].winner
                                      : sQvLv.bracket[page * kGroup + seat];
    if (!isFinal)
        markByes(view, size);
    for (i32 round = 0; size >> (round + 1) > 0; round++) {
        const i32 count = size >> (round + 1);
        // Page 1 of 16 entrants takes matches 4 to 7, 10 to 11 and 13, which become 0 to 3, 4 to 5
        // and 6.
        const i32 from =
            isFinal ? firstMatch(entrants, round + kGroupRounds) : firstMatch(entrants, round) + page * count;
        for (i32 i = 0; i < count; i++)
            copyMatch(view, firstMatch(size, round) + i, from + i);
    }
    // The last of the page's size - 1 matches; on a group's page this is the group's winner, not
    // the tournament's.
    view->champion = view->matches[size - 2].winner;
}

Real Qv_BrSeatY(i32 entrants, i32 seat)
{
    const i32 rows = std::max(entrants / 2, 1);
    return kTop + (Real(seat % rows) + 0.5_r) * kHeight / Real(rows);
}

PsBox Qv_BrActionBox(i32 item)
{
    const i32 count = Qv_BracketActCount();
    const Real width = count == 3 ? 128.0_r : count == 2 ? 130.0_r : 140.0_r, gap = 12.0_r;
    // The row is centred without the gap after its last box: three boxes take 408 and begin at 52.
    const Real left = 256.0_r - (Real(count) * (width + gap) - gap) * 0.5_r + Real(item) * (width + gap);
    return {left, 280.0_r, left + width, 304.0_r};
}

bool Qv_BrIsFocused(const LobbyView *view, i32 entrant)
{
    const i32 focus = getFocus(view);
    return focus >= 0 && std::ranges::count(view->matches[focus].sides, entrant);
}

void Qv_BrNode(const LobbyView *view, i32 match, Real *x, Real *y)
{
    const i32 entrants = view->bracketSize, rounds = countRounds(entrants), round = findRound(entrants, match);
    *x = 256.0_r;
    *y = 176.0_r;
    // The final stays in the middle. It also has to leave here because half would be 0 below.
    if (round == rounds - 1)
        return;
    const i32 place = match - firstMatch(entrants, round), half = entrants >> (round + 2), seats = 2 << round;
    // The first of the seats that lead to this match; the outer two give its height. Match 3 of 8
    // entrants: half is 2, seats is 2 and first is 2, so x is 360 and y is 221.
    const i32 first = place % half * seats;
    const Real along = 72.0_r * Real(round + 1) / Real(rounds);
    *x = place < half ? 128.0_r + along : 384.0_r - along;
    *y = (Qv_BrSeatY(entrants, first) + Qv_BrSeatY(entrants, first + seats - 1)) * 0.5_r;
}

void HubTournament_Draw()
{
    static LobbyView view;
    Qv_BrPageView(&view);
    if (sQvLv.state != LobbyView::kOpen || view.bracketSize < 2)
        return;
    const Colours colours = getColours();
    const bool hasChampion = view.champion >= 0;
    Ps_Panel(kPicPanel, {12.0_r, 52.0_r, 500.0_r, 316.0_r}, kOpaque);
    drawTabs();
    for (i32 match = 0; match < view.bracketSize - 1; match++) {
        drawSide(&view, match, 0, colours);
        drawSide(&view, match, 1, colours);
    }
    drawLine(255.0_r, 142.0_r, 257.0_r, 177.0_r, hasChampion ? colours.gold : colours.line);
    for (i32 seat = 0; seat < view.bracketSize; seat++)
        drawSeat(&view, seat);
    if (hasChampion)
        Ps_Pill(kPicGold, {186.0_r, 114.0_r, 326.0_r, 142.0_r}, kOpaque);
    else
        Ps_Pill(kPicBar, {196.0_r, 116.0_r, 316.0_r, 140.0_r}, kDimmed);
    drawActions();
}
