/*
 * Writes the lobby screen from two shared states: sQvLv, which holds the lobby itself, and sQv,
 * which holds this player's cursor, open popup and typed chat. LobbyTexts_Draw looks at the
 * lobby's state first: while it opens or after it has ended, a single panel explains why. An open
 * lobby gets its places, way in, rules and actions, with the chat or a popup drawn last so that it
 * covers them. Nothing here changes either state.
 */
#include "menus/hub/texts/lobby_values.h"
#include "menus/hub/texts/text.h"

#include <algorithm>

namespace {

// Places shown at once. A lobby with more than this is also laid out differently: spectators are
// then marked by their label and not by a gap.
constexpr i32 kPage = 8;
constexpr Real kSmall = 0.46_r;

// Places count from 0, players first and spectators after them. With 2 player places, place 1 is
// "2P" and place 2 is spectator "1", or "S1" in a paged list, where the gap between the groups is
// missing. Tournament players get a bare number.
HubLine getPlaceLabel(i32 place)
{
    const i32 spectator = place - sQvLv.playerPlaces + 1;
    if (spectator > 0)
        return HubText_Fill(sQvLv.places > kPage ? "S%d" : "%d", spectator);
    return HubText_Fill(sQvLv.isTournament ? "%d" : "%dP", place + 1);
}

void drawPlace(i32 place, Real middle)
{
    // Only one thing is lit at a time, so a place loses its light while the cursor is in another
    // area or the chat is open.
    const bool isFocused = place == sQv->lobbyPlace && !sQv->lobbyArea && !sQv->lobbyChat;
    const i32 style = isFocused ? kTextLit : kTextPlain;
    HubText_DrawRaw({.x = 30.0_r, .middle = middle, .size = 0.5_r, .room = 24.0_r, .style = style},
                    getPlaceLabel(place).text);
    const TextPlace name = {.x = 56.0_r, .middle = middle, .size = 0.54_r, .room = 100.0_r, .style = style};
    if (!sQvLv.isTaken[place]) {
        TextPlace empty = name;
        empty.style = kTextDim;
        // The place that a move started from stays blank when it is empty, instead of reading
        // "EMPTY".
        if (place != sQv->lobbyMoveFrom)
            HubText_Draw(empty, "EMPTY");
        return;
    }
    HubText_DrawRaw(name, sQvLv.names[place]);
    const TextPlace tag = {.x = 180.0_r, .middle = middle, .size = 0.4_r, .room = 34.0_r, .align = kAlignCentre};
    // Both can be true for the same place, and then "OWNER" wins over "YOU".
    if (sQvLv.isOwnersSeat[place] || place == sQvLv.seat)
        HubText_Draw(tag, sQvLv.isOwnersSeat[place] ? "OWNER" : "YOU");
    // Readiness is shown in Versus only.
    if (!sQvLv.isTournament && sQvLv.isSeatReady[place])
        HubText_Draw(
            {.x = 220.0_r, .middle = middle, .size = 0.4_r, .room = 34.0_r, .style = kTextGood, .align = kAlignCentre},
            "READY");
}

void drawPlaces()
{
    const i32 places = sQvLv.places, players = sQvLv.playerPlaces, spectators = places - players;
    // The page follows the cursor: place 11 of 16 gives a first of 8, so places 8 to 15 are shown.
    // A cursor beyond the places falls back to the first page.
    const i32 first = sQv->lobbyPlace < places ? sQv->lobbyPlace / kPage * kPage : 0;
    const i32 last = std::min(first + kPage, places);
    const HubLine title =
        sQvLv.isTournament ? HubText_Fill("PLAYERS  %d / %d", sQvLv.playersPresent, players) : HubText_Fill("PLAYERS");
    HubText_DrawRaw({.x = 24.0_r, .middle = 64.0_r, .size = 0.5_r, .room = 140.0_r, .style = kTextHeading}, title.text);
    for (i32 place = first; place < last; place++) {
        // On a single page the spectators sit 24 lower to make room for their heading. With 2
        // players the heading is at 138 and the first spectator at 161.
        const bool isApart = places <= kPage && place >= players;
        drawPlace(place, 87.0_r + 25.0_r * Real(place - first) + (isApart ? 24.0_r : 0.0_r));
    }
    if (places > kPage)
        HubText_DrawRaw({.x = 240.0_r, .middle = 64.0_r, .size = kSmall, .style = kTextValue, .align = kAlignRight},
                        HubText_Fill("%d-%d / %d", first + 1, last, places).text);

    // Counts the taken places from the first spectator place on; players are left out.
    const i32 watching = static_cast<i32>(
        std::count_if(sQvLv.isTaken + players, sQvLv.isTaken + places, [](i32 isTaken) { return isTaken != 0; }));
    const bool isBelow = places > kPage;
    // In a paged list the heading moves to 296, below the eighth row at 262, and appears only in
    // tournaments.
    if (spectators > 0 && (!isBelow || sQvLv.isTournament))
        HubText_DrawRaw({.x = 24.0_r,
                         .middle = isBelow ? 296.0_r : 88.0_r + 25.0_r * Real(players),
                         .size = 0.5_r,
                         .room = 210.0_r,
                         .style = kTextHeading},
                        HubText_Fill("SPECTATORS  %d / %d", watching, spectators).text);
}

void drawAddress(const char *title, const char *value, const char *hint)
{
    HubText_Draw({.x = 268.0_r, .middle = 66.0_r, .size = 0.5_r, .room = 110.0_r, .style = kTextHeading}, title);
    HubText_DrawRaw(
        {.x = 492.0_r, .middle = 66.0_r, .size = 0.7_r, .room = 106.0_r, .style = kTextValue, .align = kAlignRight},
        value);
    HubText_Draw({.x = 268.0_r, .middle = 86.0_r, .size = kSmall, .room = 224.0_r}, hint);
}

// A code comes first, as it is what others need to join. Without one, only the owner sees a port
// and an address, because the others are already connected by address.
void drawWayIn()
{
    if (*sQvLv.code)
        return drawAddress("LOBBY CODE", sQvLv.code,
                           sQvLv.isOwner ? "GIVE IT TO THE OTHERS" : "THE OTHERS JOIN WITH IT");
    if (!sQvLv.isOwner)
        return drawAddress("LOBBY", "", "JOINED BY ADDRESS");
    const char *address = Qv_HostAddr(sQvLv.port);
    drawAddress("PORT", HubText_Fill("%d", sQvLv.port).text, "ON YOUR NETWORK");
    // Shares the hint's line at 86, aligned to the other edge. An empty address is written as "-".
    HubText_DrawRaw(
        {.x = 492.0_r, .middle = 86.0_r, .size = kSmall, .room = 120.0_r, .style = kTextValue, .align = kAlignRight},
        *address ? address : "-");
}

const char *getNews()
{
    constexpr const char *kTournament[] = {"", "TOURNAMENT ON", "TOURNAMENT OVER"};
    // A running match goes before the tournament's state. The clamp keeps an unexpected state
    // inside the table of three.
    return sQvLv.isMatchOn ? "A MATCH IS ON" : kTournament[std::clamp(sQvLv.tournamentState, 0, 2)];
}

void drawRules()
{
    HubText_Draw({.x = 268.0_r, .middle = 112.0_r, .size = 0.5_r, .room = 120.0_r, .style = kTextHeading},
                 sQvLv.isOwner ? "RULES" : "RULES (THE OWNER'S)");
    HubText_Draw(
        {.x = 492.0_r, .middle = 112.0_r, .size = kSmall, .room = 96.0_r, .style = kTextGood, .align = kAlignRight},
        getNews());
    // The rules are rows 0 up to kLobbyFirstAction, 18 apart, so row 3 is at 184. Name and value
    // come from Qv_RuleName and Qv_RuleValue, which have to know the same rows.
    for (i32 rule = 0; rule < kLobbyFirstAction; rule++) {
        const Real middle = 130.0_r + 18.0_r * Real(rule);
        const bool isFocused = Qv_IsRuleFocused(rule);
        HubText_Draw({.x = 280.0_r,
                      .middle = middle,
                      .size = kSmall,
                      .room = 90.0_r,
                      .style = isFocused ? kTextLit : kTextPlain},
                     Qv_RuleName(rule));
        HubText_DrawRaw({.x = 467.0_r,
                         .middle = middle,
                         .size = kSmall,
                         .room = 96.0_r,
                         .style = isFocused ? kTextLit : kTextValue,
                         .align = kAlignRight},
                        Qv_RuleValue(rule).text);
    }
}

void drawActions()
{
    for (i32 i = 0; i < 4; i++) {
        // A slot without an action is skipped, not closed up, so the other buttons keep their
        // places.
        const i32 action = Qv_LobbyActionAt(i);
        if (action == kLobbyActNone)
            continue;
        const PsBox box = Qv_LobbyActionBox(i);
        // Only the start button can be refused. It is then dim even under the cursor, since that
        // test comes first in the choice of style.
        const bool isRefused = action == kLobbyActStart && !Qv_LobbyCanStart();
        // The label is centred in its box with 10 free on either side: a box from 268 to 372 puts
        // it at 320 with a room of 84.
        HubText_Draw({.x = (box.x0 + box.x1) * 0.5_r,
                      .middle = (box.y0 + box.y1) * 0.5_r,
                      .size = 0.5_r,
                      .room = box.x1 - box.x0 - 20.0_r,
                      .style = isRefused                                 ? kTextDim
                               : Qv_IsRuleFocused(kLobbyFirstAction + i) ? kTextLit
                                                                         : kTextPlain,
                      .align = kAlignCentre},
                     Qv_LobbyActName(action));
    }
}

void drawCentred(Real middle, const char *english, i32 style)
{
    HubText_Draw(
        {.x = 256.0_r, .middle = middle, .size = 0.6_r, .room = 270.0_r, .style = style, .align = kAlignCentre},
        english);
}

// Without a lobby yet, or any more.
void drawState(const char *title, const char *text)
{
    constexpr Real kSize = 0.56_r, kWidth = 254.0_r;
    Ps_Panel(kPicPanel, {106.0_r, 110.0_r, 406.0_r, 250.0_r}, kOpaque);
    drawCentred(134.0_r, title, kTextHeading);
    // One buffer for all calls, filled anew each time, so its lines are valid only until the next
    // call.
    static WrappedText wrapped;
    HubText_Wrap(&wrapped, text, kSize, kWidth, 4);
    // Lines are 20 apart from 162 on; a fourth one is at 222, still above the panel's edge at 250.
    for (i32 line = 0; line < wrapped.count; line++)
        HubText_DrawRaw({.x = 256.0_r,
                         .middle = 162.0_r + 20.0_r * Real(line),
                         .size = kSize,
                         .room = 276.0_r,
                         .align = kAlignCentre},
                        wrapped.lines[line]);
}

void drawOpening()
{
    // Someone who joins waits for the owner. The owner waits for a port if one is set, and
    // otherwise for a code.
    if (!sQvLv.isOwner)
        return drawState("Joining the Lobby", PortText_Line("Looking for the lobby's owner..."));
    drawState("Opening the Lobby",
              PortText_Line(sQvLv.port ? "Opening the port..." : "Asking the matchmaking service for a code..."));
}

void drawEnd()
{
    // Stands as the reason unless the lobby left a message, which then overwrites it in the same
    // buffer.
    HubLine reason = HubText_Fill("The lobby is closed.");
    if (*sQvLv.message)
        Qv_LobbyLine(reason.text, sizeof reason.text, sQvLv.message);
    drawState("No Longer in the Lobby", reason.text);
}

void drawPopupRows()
{
    for (i32 row = 0; row < Qv_LobbyPopCount(); row++) {
        // Each bar is 26 high in a step of 30, which leaves 4 between them. The third one ends at
        // 270, inside the panel's edge at 286.
        const Real y = 184.0_r + 30.0_r * Real(row);
        const bool isHere = row == sQv->lobbyPopupRow;
        Ps_Pill(isHere ? kPicSelected : kPicBar, {156.0_r, y, 356.0_r, y + 26.0_r}, kOpaque);
        drawCentred(y + 13.0_r, Qv_LobbyPopName(row), isHere ? kTextLit : kTextPlain);
    }
}

void drawPopup()
{
    Ps_Panel(kPicPanel, {106.0_r, 110.0_r, 406.0_r, 286.0_r}, kOpaque);
    drawPopupRows();
    // The menu of a place is headed by the name of who sits there, so it needs no question and
    // returns early.
    if (sQv->lobbyPopup == kPlaceMenu) {
        HubText_DrawRaw({.x = 256.0_r,
                         .middle = 146.0_r,
                         .size = 0.8_r,
                         .room = 270.0_r,
                         .style = kTextHeading,
                         .align = kAlignCentre},
                        sQvLv.names[sQv->lobbyPopupPlace]);
        return;
    }
    // Any popup that is neither the place menu nor this question asks about leaving. For the owner
    // that means closing the lobby for everyone, so question and effect must be chosen by the same
    // tests.
    const bool isCallOff = sQv->lobbyPopup == kCallOffQuestion;
    const char *question = isCallOff       ? "Call Off the Tournament?"
                           : sQvLv.isOwner ? "Close the Lobby?"
                                           : "Leave the Lobby?";
    const char *effect = isCallOff       ? "Its bracket is lost; the lobby is Versus again."
                         : sQvLv.isOwner ? "Everyone in it goes back to the menus."
                                         : "You go back to the online menu.";
    drawCentred(134.0_r, question, kTextHeading);
    drawCentred(160.0_r, effect, kTextPlain);
}

void drawChat()
{
    Ps_Panel(kPicPanel, {78.0_r, 56.0_r, 434.0_r, 344.0_r}, kOpaque);
    drawCentred(74.0_r, "SAY SOMETHING TO THE LOBBY", kTextHeading);
    HubText_DrawTyped({.x = 256.0_r, .middle = 106.0_r, .size = 0.7_r, .room = 330.0_r, .align = kAlignCentre},
                      sQv->lobbyChatText);
    // keyPage picks the set of keys, so it has to be a valid index into kNameKeypads.
    Qv_Keypad(94.0_r, 134.0_r, kNameKeypads[sQv->keyPage], 34.0_r);
}

} // namespace

void LobbyTexts_Draw()
{
    if (sQvLv.state == LobbyView::kOpening)
        return drawOpening();
    if (sQvLv.state == LobbyView::kEnded)
        return drawEnd();
    if (sQvLv.state != LobbyView::kOpen)
        return;
    drawPlaces();
    drawWayIn();
    drawRules();
    drawActions();
    // An open chat hides a popup; the two are never drawn together.
    if (sQv->lobbyChat)
        drawChat();
    else if (sQv->lobbyPopup)
        drawPopup();
}
