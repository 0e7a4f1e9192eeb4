// The lobby's places, rules and actions.
#include "menus/hub/view.h"

#include <algorithm>

namespace {

constexpr i32 kPage = 8; // places on show at a time

void drawPlace(i32 place, Real y)
{
    // A place has the focus only while neither the right-hand area nor the chat holds it, so at
    // most one of the three shows a highlight.
    const bool isFocused = place == sQv->lobbyPlace && !sQv->lobbyArea && !sQv->lobbyChat;
    if (isFocused)
        Ps_Pill(kPicSelected, {18.0_r, y - 2.0_r, 244.0_r, y + 24.0_r}, kOpaque);
    else
        Ps_Pill(place == sQv->lobbyMoveFrom ? kPicGold : kPicBar, {20.0_r, y, 242.0_r, y + 22.0_r},
                sQvLv.isTaken[place] ? kOpaque : kDimmed);
    // Marks the owner's seat and the player's own, if taken; drawn after the bar so that it lies
    // on top.
    if (sQvLv.isTaken[place] && (sQvLv.isOwnersSeat[place] || place == sQvLv.seat))
        Ps_Pill(kPicSteel, {160.0_r, y + 5.0_r, 200.0_r, y + 17.0_r}, kOpaque);
}

void drawPlaces()
{
    const i32 places = sQvLv.places;
    // Integer division finds the page that holds the cursor: place 11 gives 11 / 8 * 8 = 8, so
    // places 8 to 15 show. A cursor at or beyond the count falls back to the first page.
    const i32 first = sQv->lobbyPlace < places ? sQv->lobbyPlace / kPage * kPage : 0;
    Ps_Panel(kPicPanel, {12.0_r, 52.0_r, 250.0_r, 316.0_r}, kOpaque);
    for (i32 place = first; place < std::min(first + kPage, places); place++) {
        // Places after the players' stand 24 units lower, but only when all fit on one page. Eight
        // such rows end at 297, still inside the panel that ends at 316.
        const bool isApart = places <= kPage && place >= sQvLv.playerPlaces;
        drawPlace(place, 76.0_r + 25.0_r * Real(place - first) + (isApart ? 24.0_r : 0.0_r));
    }
}

bool canChange(i32 rule)
{
    // In a tournament the clash row is fixed from the start, the battle row only once the
    // tournament runs.
    const bool isFixed = (rule == kLobbyBattleRow && sQvLv.isTournament && sQvLv.tournamentState == LobbyView::kRuns) ||
                         (rule == kLobbyClashRow && sQvLv.isTournament);
    return sQvLv.isOwner && !sQvLv.isMatchOn && !isFixed;
}

void drawRules()
{
    Ps_Panel(kPicPanel, {258.0_r, 52.0_r, 502.0_r, 98.0_r}, kOpaque);
    Ps_Panel(kPicPanel, {258.0_r, 101.0_r, 502.0_r, 255.0_r}, kOpaque);
    for (i32 rule = 0; rule < kLobbyFirstAction; rule++) {
        const Real y = 122.0_r + 18.0_r * Real(rule);
        if (!Qv_IsRuleFocused(rule)) {
            Ps_Pill(kPicBar, {266.0_r, y, 494.0_r, y + 16.0_r}, kOpaque);
            continue;
        }
        Ps_Pill(kPicSelected, {264.0_r, y - 1.0_r, 496.0_r, y + 17.0_r}, kOpaque);
        // A row that can't be changed is still highlighted, but gets no button hint.
        if (canChange(rule))
            Ps_Button(kHubSides, 482.0_r, y + 10.0_r, 18.0_r);
    }
}

void drawActions()
{
    for (i32 i = 0; i < 4; i++) {
        const i32 action = Qv_LobbyActionAt(i);
        if (action == kLobbyActNone)
            continue;
        const PsBox box = Qv_LobbyActionBox(i);
        // Action slots continue the numbering of the rules, so one cursor, lobbyRule, walks
        // through both.
        const bool isFocused = Qv_IsRuleFocused(kLobbyFirstAction + i);
        const Real grown = isFocused ? 2.0_r : 0.0_r;
        const bool isRefused = action == kLobbyActStart && !Qv_LobbyCanStart();
        Ps_Pill(isFocused ? kPicSelected : kPicBar, {box.x0 - grown, box.y0 - grown, box.x1 + grown, box.y1 + grown},
                isRefused ? kDimmed : kOpaque);
    }
}

// The presenters of the screen before run off.
void drawLeavingHosts()
{
    constexpr i32 kFrames = 16;
    if (sQv->hostsOut < 0 || sQv->lobbyFrames >= kFrames)
        return;
    // The square makes them speed up: 80 units to the right after 8 of the 16 frames, about 281
    // after 15.
    const Real part = Real(sQv->lobbyFrames) / Real(kFrames);
    Ps_SetShift(0.0_r);
    Qv_Hosts(sQv->hostsOut, sQv->hostsOutX + 320.0_r * part * part, 350.0_r, sQv->hostsOutHeight);
    Qv_PageIn();
}

} // namespace

bool Qv_IsRuleFocused(i32 rule)
{
    // Takes rules below kLobbyFirstAction as well as action slots from there on.
    return sQv->lobbyArea && sQv->lobbyRule == rule && !sQv->lobbyChat;
}

// In two columns. The left one takes both when its neighbour is absent.
PsBox Qv_LobbyActionBox(i32 index)
{
    // A third action makes two rows, at 260 and 290; otherwise the single row stands at 274. The
    // slots must therefore be filled in order, or a fourth action without a third would land on
    // the second.
    const bool hasThird = Qv_LobbyActionAt(2) != kLobbyActNone;
    const bool isLeft = index % 2 == 0, isAlone = isLeft && Qv_LobbyActionAt(index + 1) == kLobbyActNone;
    const Real y = hasThird ? (index < 2 ? 260.0_r : 290.0_r) : 274.0_r;
    return {isLeft ? 258.0_r : 383.0_r, y, isLeft && !isAlone ? 377.0_r : 502.0_r, y + 24.0_r};
}

void HubLobby_Draw()
{
    if (sQvLv.state == LobbyView::kOpen) {
        drawPlaces();
        drawRules();
        drawActions();
    } else if (sQvLv.state == LobbyView::kEnded) {
        Qv_Hosts(kPicHostsPuzzled, 400.0_r, 350.0_r, 230.0_r);
    }
    drawLeavingHosts();
}
