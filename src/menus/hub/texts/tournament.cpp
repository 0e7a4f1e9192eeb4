/*
 * Writes the words of the tournament screen on the plates that HubTournament_Draw paints.
 * TournamentTexts_Draw first has Qv_BrPageView reduce the lobby to the page on show; the seats and
 * the middle follow that view, while the head, the tabs and the notice read the whole lobby in
 * sQvLv. The view renumbers matches and seats but not entrants, so an entrant's number still
 * indexes the lobby's arrays. Places are written out here and beside the plates, and have to be
 * changed together.
 */
#include "menus/hub/texts/text.h"
#include "sys/frame_rate.h"

namespace {

constexpr i32 kGroup = 8;
// Qv_BrPageView writes this into the empty seats of a first round. Another negative number means
// that the entrant isn't known yet.
constexpr i32 kBye = -2;
constexpr Real kSmall = 0.44_r;

const char *getEntrant(i32 entrant)
{
    return entrant >= 0 ? sQvLv.entrants[entrant] : "";
}

void drawCentred(Real x, Real middle, const char *english, Real room, i32 style = kTextPlain)
{
    HubText_Draw({.x = x, .middle = middle, .size = kSmall, .room = room, .style = style, .align = kAlignCentre},
                 english);
}

void drawNameCentred(Real x, Real middle, const char *name, Real room, i32 style)
{
    HubText_DrawRaw({.x = x, .middle = middle, .size = 0.5_r, .room = room, .style = style, .align = kAlignCentre},
                    name);
}

void drawHead()
{
    const char *state = sQvLv.isMatchOn                             ? "A MATCH IS ON"
                        : sQvLv.tournamentState == LobbyView::kRuns ? "TOURNAMENT ON"
                        : sQvLv.tournamentState == LobbyView::kOver ? "TOURNAMENT OVER"
                                                                    : "";
    // HubText_Fill has already put the words into the player's language, so the result is drawn
    // raw.
    HubText_DrawRaw({.x = 24.0_r, .middle = 62.0_r, .size = kSmall, .room = 150.0_r, .style = kTextHeading},
                    HubText_Fill("%d ENTRANTS", sQvLv.entrantCount).text);
    HubText_Draw(
        {.x = 488.0_r, .middle = 62.0_r, .size = kSmall, .room = 170.0_r, .style = kTextGood, .align = kAlignRight},
        state);
}

void drawTabs()
{
    const i32 groups = sQvLv.bracketSize > kGroup ? sQvLv.bracketSize / kGroup : 0;
    // Two groups take 2 * 25 + 69 = 119, so the row starts at 196.5. After the loop x is the left
    // edge of the last tab.
    Real x = 256.0_r - (25.0_r * Real(groups) + 69.0_r) * 0.5_r;
    for (i32 group = 0; group < groups; group++, x += 25.0_r) {
        const char letter[] = {static_cast<char>('A' + group), 0};
        drawNameCentred(x + 11.0_r, 78.5_r, letter, 20.0_r, kTextPlain);
    }
    if (groups)
        drawCentred(x + 34.5_r, 78.5_r, "Final Rounds", 60.0_r);
}

// What is said of an entrant below his name.
void drawRemark(i32 entrant, Real x, Real middle)
{
    // A running countdown hides the other remarks. HubText_GetClock counts in frames, hence the
    // factor.
    if (sQvLv.secondsLeft[entrant] > 0)
        HubText_DrawRaw({.x = x, .middle = middle, .size = 0.36_r, .room = 104.0_r, .align = kAlignCentre},
                        HubText_GetClock("DISCONNECTED %d:%02d", sQvLv.secondsLeft[entrant] * kBlanksPerSecond).text);
    else if (sQvLv.isOut[entrant] || entrant == sQvLv.entrant)
        HubText_Draw(
            {.x = x, .middle = middle, .size = 0.36_r, .room = 104.0_r, .style = kTextGood, .align = kAlignCentre},
            sQvLv.isOut[entrant] ? "LEFT" : "YOU");
}

void drawSeats(const LobbyView &view)
{
    for (i32 seat = 0; seat < view.bracketSize; seat++) {
        const i32 entrant = view.bracket[seat];
        const Real x = seat < view.bracketSize / 2 ? 75.0_r : 437.0_r, middle = Qv_BrSeatY(view.bracketSize, seat);
        if (entrant < 0) {
            drawCentred(x, middle, entrant == kBye ? "BYE" : "Pending", 90.0_r, kTextDim);
            continue;
        }
        // A countdown keeps a focused name plain, as drawSeat dims his plate then.
        const bool isLit =
            entrant == sQvLv.champion || (Qv_BrIsFocused(&view, entrant) && sQvLv.secondsLeft[entrant] <= 0);
        drawNameCentred(x, middle, getEntrant(entrant), 90.0_r, isLit ? kTextLit : kTextPlain);
        drawRemark(entrant, x, middle + 16.0_r);
    }
}

void drawCentre(const LobbyView &view)
{
    // Of 16 entrants a group's page shows 8 and the final page 2, so the size tells which it is.
    const bool isGroup = sQvLv.bracketSize > kGroup && view.bracketSize == kGroup;
    const char *title = view.champion >= 0 ? (isGroup ? "QUALIFIED" : "CHAMPION") : (isGroup ? "QUALIFIER" : "FINAL");
    drawCentred(256.0_r, 103.0_r, title, 120.0_r, kTextHeading);
    if (view.champion >= 0)
        drawNameCentred(256.0_r, 128.0_r, getEntrant(view.champion), 116.0_r, kTextLit);
    else
        drawCentred(256.0_r, 128.0_r, "Pending", 100.0_r, kTextDim);
}

void drawActions()
{
    for (i32 item = 0; item < Qv_BracketActCount(); item++) {
        const i32 action = Qv_BracketAct(item), style = item == sQv->bracketRow ? kTextLit : kTextPlain;
        const PsBox box = Qv_BrActionBox(item);
        const Real x = (box.x0 + box.x1) * 0.5_r;
        // The labels of these two are drawn untranslated, like an entrant's name.
        if (action == kBracketFirstWins || action == kBracketSecondWins)
            drawNameCentred(x, 292.0_r, Qv_BracketActName(action), 108.0_r, style);
        else
            drawCentred(x, 292.0_r, Qv_BracketActName(action), 110.0_r, style);
    }
}

} // namespace

void TournamentTexts_Draw()
{
    static LobbyView view;
    Qv_BrPageView(&view);
    if (sQvLv.state != LobbyView::kOpen || view.bracketSize < 2)
        return;
    drawHead();
    drawTabs();
    drawSeats(view);
    drawCentre(view);
    drawActions();
    // Read from the lobby, as the view loses the match on pages that don't contain it; this way
    // the notice stands on every page.
    if (sQvLv.undecidedMatch >= 0 && !sQvLv.isMatchOn)
        drawCentred(256.0_r, 270.0_r,
                    sQvLv.isOwner ? "THE TWO GAMES DISAGREE ON THIS MATCH: CHOOSE THE WINNER"
                                  : "THE OWNER IS CHOOSING THE WINNER",
                    460.0_r, kTextValue);
}
