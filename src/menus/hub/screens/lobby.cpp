// The lobby: who sits where, the rules, and what its members can do.
#include "menus/hub/hub.h"
#include "menus/hub/texts/lobby_values.h"

#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

namespace {

enum Area : i32 { kPlaces, kRulesAndActions };

// Rules and places can be changed only by the owner, and only between matches.
bool isLocked()
{
    return !sQvLv.isOwner || sQvLv.isMatchOn;
}

// lobbyRule counts rules and actions in one list: rows below kLobbyFirstAction are rules, the rest
// are actions.
bool isOnRule()
{
    return sQv->lobbyArea == kRulesAndActions && sQv->lobbyRule < kLobbyFirstAction;
}

void switchArea()
{
    // There are just two areas, 0 and 1, so negation swaps them.
    sQv->lobbyArea = !sQv->lobbyArea;
    Screen_PlaySound(kScreenMove);
}

// The home screen's tournament begins as a plain lobby.
void makeTournament()
{
    // Runs every frame until the lobby is open and the player is its owner. Then the flag is
    // cleared even if the lobby already was a tournament, so an owner who later switches back to a
    // plain lobby isn't overruled.
    if (!sQv->newTournament || sQvLv.state != LobbyView::kOpen || !sQvLv.isOwner)
        return;
    if (!sQvLv.isTournament)
        Port_LobbyDo(kLobbyChangeRule, kRuleTournament, 1);
    sQv->newTournament = 0;
}

// The next lobby begins with the rules of this one.
void keepRules()
{
    // The lobby's delay is one higher than the hub's setting: -1 in the menu is 0 in the lobby,
    // and 3 is 4. Both the comparison and the copy below must keep that offset, or the settings
    // would be saved again every frame.
    const bool isSame = sQvLv.mode == sQv->battle && sQvLv.time == sQv->timeLimit && sQvLv.speed == sQv->speed &&
                        sQvLv.rollback == sQv->rollback && sQvLv.delay == sQv->inputDelay + 1;
    // A guest sees somebody else's rules, which must not replace his own.
    if (isSame || !sQvLv.isOwner)
        return;
    sQv->battle = sQvLv.mode;
    sQv->timeLimit = sQvLv.time;
    sQv->speed = sQvLv.speed;
    sQv->rollback = sQvLv.rollback;
    sQv->inputDelay = sQvLv.delay - 1;
    Qv_SaveLobbySettings();
}

// Before the lobby is open, and when it has ended.
void waitOutside(bool isOpen)
{
    // While the lobby opens, the way out cancels it; once it has ended, the same screen only
    // confirms the message, and Cross works too. The mode doesn't change here: the request goes to
    // the lobby, and HubLobby_Input goes home when its state becomes kNothing.
    const bool hasEnded = sQvLv.state == LobbyView::kEnded;
    Qv_LobbyCloseChat();
    sQv->lobbyPopup = kNoPopup;
    Ps_Prompt(hasEnded ? kHubCross : kHubTriangle, hasEnded ? "OK" : "Cancel");
    if (!isOpen || !Qv_Pressed(kGameCircle | kGameTriangle | (hasEnded ? u32{kGameCross} : 0)))
        return;
    Screen_PlaySound(hasEnded ? kScreenConfirm : kScreenCancel);
    Port_LobbyDo(hasEnded ? kLobbyDismiss : kLobbyLeave, 0, 0);
}

void addToChat(i32 character)
{
    constexpr i32 kLongest = 60;
    // Takes printable ASCII except the angle brackets.
    if (character >= ' ' && character <= '~' && character != '<' && character != '>')
        Qv_AddLetter(sQv->lobbyChatText, &sQv->lobbyChatLen, kLongest, character);
}

void removeFromChat()
{
    Qv_RemoveLetter(sQv->lobbyChatText, &sQv->lobbyChatLen);
}

void sendChat()
{
    // Trailing spaces are cut off first, so a line of nothing but spaces ends up empty and isn't
    // sent. The chat closes either way.
    while (sQv->lobbyChatLen > 0 && sQv->lobbyChatText[sQv->lobbyChatLen - 1] == ' ')
        sQv->lobbyChatText[--sQv->lobbyChatLen] = 0;
    if (sQv->lobbyChatLen > 0)
        Port_LobbySay(sQv->lobbyChatText);
    Screen_PlaySound(kScreenConfirm);
    Qv_LobbyCloseChat();
}

void cancelChat()
{
    Screen_PlaySound(kScreenCancel);
    Qv_LobbyCloseChat();
}

void updateChat(bool isOpen)
{
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubSquare, "Delete");
    Ps_Prompt(kHubStart, "Send");
    Ps_Prompt(kHubTriangle, "Cancel");
    if (isOpen)
        Qv_Type({&kNameKeypads[sQv->keyPage], addToChat, removeFromChat, sendChat, cancelChat});
}

void updatePopup(bool isOpen)
{
    sQv->lobbyPopupFrames++;
    // A countdown of 0 means that the popup waits for an answer. Otherwise it takes no input and
    // closes by itself: set to 3, it goes 2, 1, 0 and closes in the third frame.
    if (sQv->lobbyPopupCountdown == 0) {
        if (isOpen)
            Qv_LobbyPopUpdate();
    } else if (--sQv->lobbyPopupCountdown == 0) {
        sQv->lobbyPopup = kNoPopup;
    }
}

// Whoever a choice was about may have left, and somebody else sit there soon.
void dropOldChoices()
{
    // A place also counts as gone when the player may no longer change places, for instance
    // because a match has begun.
    const auto isGone = [](i32 place) { return isLocked() || !sQvLv.isTaken[place]; };
    if (sQv->lobbyMoveFrom >= 0 && isGone(sQv->lobbyMoveFrom))
        sQv->lobbyMoveFrom = -1;
    if (sQv->lobbyPopup == kPlaceMenu && isGone(sQv->lobbyPopupPlace))
        sQv->lobbyPopup = kNoPopup;

    i32 &row = sQv->lobbyRule;
    // Guests have no rule rows, and the list of actions can shrink under the cursor. In both cases
    // the cursor goes to the first action.
    const bool isAbsent = row < kLobbyFirstAction ? !sQvLv.isOwner : !Qv_LobbyActionAt(row - kLobbyFirstAction);
    if (isAbsent)
        row = kLobbyFirstAction;
    // The inner maximum keeps the upper bound at 0 when there are no places, since clamp needs
    // bounds in order.
    sQv->lobbyPlace = std::clamp(sQv->lobbyPlace, 0, std::max(sQvLv.places - 1, 0));
}

void prompt()
{
    // While a member is being moved, only placing and cancelling are offered, as updateLobby
    // ignores the other buttons then.
    if (sQv->lobbyMoveFrom >= 0) {
        Ps_Prompt(kHubCross, "Move Here");
        Ps_Prompt(kHubTriangle, "Cancel");
        return;
    }
    if (isOnRule() && !isLocked())
        Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubCross, "Enter");
    if (*Qv_LobbyWayIn())
        Ps_Prompt(kHubSquare, *sQvLv.code ? "Copy Code" : "Copy Address");
    if (Qv_LobbyCanStart() && !isOnRule())
        Ps_Prompt(kHubStart, Qv_LobbyActName(kLobbyActStart));
    Ps_Prompt(kHubTriangle, Qv_LobbyActName(kLobbyActLeave));
}

// Translates a row on the screen into the rule that the lobby knows. The battle row changes the
// capacity in a tournament and the mode otherwise; rows without a case of their own stand one
// above their rule.
i32 findRule(i32 row)
{
    switch (row) {
    case kLobbyModeRow:
        return kRuleTournament;
    case kLobbyBattleRow:
        return sQvLv.isTournament ? kRuleCapacity : kRuleMode;
    case kLobbyClashRow:
        return kRuleLongClashes;
    default:
        return row - 1;
    }
}

// The order of the refusals matters: the lock comes first, then a running tournament turns a
// change of mode into the question whether to call it off. The clash row is refused in every
// tournament, the battle row only in a running one.
void changeRule(i32 row, i32 step)
{
    const bool runs = sQvLv.isTournament && sQvLv.tournamentState == LobbyView::kRuns;
    if (isLocked())
        return Qv_Refuse("THE RULES CANNOT CHANGE DURING A MATCH");
    if (row == kLobbyModeRow && runs)
        return Qv_LobbyAsk(kCallOffQuestion);
    if ((row == kLobbyBattleRow && runs) || (row == kLobbyClashRow && sQvLv.isTournament))
        return Qv_Refuse("THE ENTRANTS CANNOT CHANGE DURING A TOURNAMENT");
    Port_LobbyDo(kLobbyChangeRule, findRule(row), step);
    Screen_PlaySound(kScreenMove);
}

// Actions stand in two columns, even indexes on the left. From index 2 a step right goes to 3, and
// a step left leaves for the places. From index 3 only a step left moves, and a step right does
// nothing. An empty neighbour also stops the move.
void moveBesideAction(i32 step)
{
    const i32 index = sQv->lobbyRule - kLobbyFirstAction;
    const bool isLeft = index % 2 == 0;
    if (isLeft && step < 0)
        return switchArea();
    if (isLeft != (step > 0) || Qv_LobbyActionAt(index + step) == kLobbyActNone)
        return;
    sQv->lobbyRule += step;
    Screen_PlaySound(kScreenMove);
}

void moveInPlaces()
{
    Ps_Move(&sQv->lobbyPlace, std::max(sQvLv.places, 1));
    // With a member picked up, the cursor must stay among the places, so sideways keys don't
    // switch areas.
    if (Ps_Side() && sQv->lobbyMoveFrom < 0)
        switchArea();
}

void moveInRules()
{
    if (const i32 down = Ps_Down()) {
        sQv->lobbyRule = Qv_LobbyNext(sQv->lobbyRule, down);
        Screen_PlaySound(kScreenMove);
    }
    const i32 step = Ps_Side();
    if (step && isOnRule())
        changeRule(sQv->lobbyRule, step);
    else if (step)
        moveBesideAction(step);
}

void moveHere()
{
    // Putting the member down where he was sends nothing and sounds like a cancel. The choice is
    // dropped in both cases.
    const bool isMoved = sQv->lobbyPlace != sQv->lobbyMoveFrom;
    if (isMoved)
        Port_LobbyDo(kLobbyMove, sQv->lobbyMoveFrom, sQv->lobbyPlace);
    Screen_PlaySound(isMoved ? kScreenConfirm : kScreenCancel);
    sQv->lobbyMoveFrom = -1;
}

void openPlace()
{
    if (isLocked())
        return Qv_Refuse(sQvLv.isOwner ? "NOT DURING A MATCH: THE PLACES CHANGE BETWEEN MATCHES"
                                       : "THE LOBBY'S OWNER CHOOSES WHO PLAYS");
    if (!sQvLv.isTaken[sQv->lobbyPlace])
        return;
    Screen_PlaySound(kScreenConfirm);
    // The popup keeps its own copy of the place, which dropOldChoices checks while the menu is
    // open.
    sQv->lobbyPopupPlace = sQv->lobbyPlace;
    Qv_LobbyAsk(kPlaceMenu);
}

// A move in progress comes before everything else. On a rule, Cross only goes one row down,
// because rules are changed sideways.
void confirm()
{
    if (sQv->lobbyMoveFrom >= 0)
        return moveHere();
    if (sQv->lobbyArea == kPlaces)
        return openPlace();
    if (!isOnRule())
        return Qv_LobbyAction(Qv_LobbyActionAt(sQv->lobbyRule - kLobbyFirstAction));
    sQv->lobbyRule++;
    Screen_PlaySound(kScreenMove);
}

void copyWayIn()
{
    const char *way = Qv_LobbyWayIn();
    if (!*way)
        return;
    PortQvo_Copy(way);
    Screen_PlaySound(kScreenConfirm);
    Qv_Notice(*sQvLv.code ? "COPIED: PASTE THE CODE TO THE OTHERS" : "COPIED: PASTE THE ADDRESS TO THE OTHERS");
}

// The first press gives up a move in progress; without one, this asks to leave.
void goBack()
{
    if (sQv->lobbyMoveFrom < 0)
        return Qv_LobbyAction(kLobbyActLeave);
    sQv->lobbyMoveFrom = -1;
    Screen_PlaySound(kScreenCancel);
}

void updateLobby()
{
    // Read before the cursor moves, so one answer holds for the whole frame. Movement comes first,
    // and a button pressed in the same frame acts on the row just reached.
    const bool isMoving = sQv->lobbyMoveFrom >= 0;
    if (Qv_Pressed(kGameL1 | kGameR1) && !isMoving)
        switchArea();
    else if (sQv->lobbyArea == kPlaces)
        moveInPlaces();
    else
        moveInRules();

    if (Qv_Pressed(kGameCross))
        confirm();
    else if (Qv_Pressed(kGameSquare) && !isMoving)
        copyWayIn();
    else if (Qv_Pressed(kGameStart) && sQvLv.isOwner && !isMoving)
        Qv_LobbyStart();
    else if (Qv_Pressed(kGameTriangle))
        goBack();
}

// What follows is said to players who don't see the screen.
void sayPlace(char *out, size_t size)
{
    // Places are counted through, players first. With two player places, place 1 gives spectator 0
    // and is read as Player 2, while place 2 gives 1 and is read as Spectator 1.
    const i32 place = sQv->lobbyPlace, spectator = place - sQvLv.playerPlaces + 1;
    const HubLine name = spectator > 0 ? HubText_Fill("Spectator %d", spectator) : HubText_Fill("Player %d", place + 1);
    const bool isTaken = sQvLv.isTaken[place] != 0;
    const auto sayIf = [](bool isSaid, const char *english) { return isSaid ? PortText_Line(english) : ""; };
    std::snprintf(out, size, "%s%s: %s%s%s", sayIf(sQv->lobbyMoveFrom >= 0, "Move to "), name.text,
                  isTaken ? sQvLv.names[place] : PortText_Line("empty"),
                  sayIf(isTaken && sQvLv.isOwnersSeat[place], ", owner"),
                  sayIf(isTaken && sQvLv.isSeatReady[place], ", ready"));
}

void sayPopup(char *out, size_t size)
{
    const char *row = PortText_Line(Qv_LobbyPopName(sQv->lobbyPopupRow));
    if (sQv->lobbyPopup == kPlaceMenu) {
        std::snprintf(out, size, "%s: %s", sQvLv.names[sQv->lobbyPopupPlace], row);
        return;
    }
    const char *question = sQv->lobbyPopup == kCallOffQuestion ? "Call off the tournament? "
                           : sQvLv.isOwner                     ? "Close the lobby? "
                                                               : "Leave the lobby? ";
    std::snprintf(out, size, "%s%s", PortText_Line(question), row);
}

// Tests the chat, the popup and the areas in the same order as the input does, so what is spoken
// is what the keys act on.
void sayOpenLobby(char *out, i32 size)
{
    const auto room = static_cast<size_t>(size);
    if (sQv->lobbyChat)
        Qv_PadFocus(kNameKeypads[sQv->keyPage], out, size);
    else if (sQv->lobbyPopup)
        sayPopup(out, room);
    else if (sQv->lobbyArea == kPlaces)
        sayPlace(out, room);
    else if (isOnRule())
        std::snprintf(out, room, "%s: %s", PortText_Line(Qv_RuleName(sQv->lobbyRule)),
                      Qv_RuleValue(sQv->lobbyRule).text);
    else
        Ps_Copy(out, Qv_LobbyActName(Qv_LobbyActionAt(sQv->lobbyRule - kLobbyFirstAction)), size);
}

} // namespace

// The code comes first if there is one. Without it only the owner has an address to pass on, and
// only when a port is known. Otherwise the text is empty, never null, so callers may test its
// first character.
const char *Qv_LobbyWayIn()
{
    if (*sQvLv.code)
        return sQvLv.code;
    return sQvLv.isOwner && sQvLv.port ? Qv_HostAddr(sQvLv.port) : "";
}

void HubLobby_Input(bool isOpen)
{
    makeTournament();
    // News that was handled ends the frame's input here, before the old state is compared.
    if (Qv_LobbyNews())
        return;
    sQv->lobbyFrames++;
    // Restarts the screen's clock when opening turns into open. lobbyState must still hold the
    // last frame's state, so it is updated only below.
    if (sQvLv.state == LobbyView::kOpen && sQv->lobbyState == LobbyView::kOpening)
        sQv->screenFrames = 0;
    sQv->lobbyState = sQvLv.state;
    if (sQvLv.state == LobbyView::kNothing) {
        Qv_LobbyCloseChat();
        return Qv_SetMode(kHubHome);
    }
    if (sQvLv.state != LobbyView::kOpen)
        return waitOutside(isOpen);

    // Stale choices are dropped before the chat, popup or cursor use them, and this happens even
    // while keys don't count.
    keepRules();
    dropOldChoices();
    if (sQv->lobbyChat)
        return updateChat(isOpen);
    if (sQv->lobbyPopup)
        return updatePopup(isOpen);
    prompt();
    if (isOpen)
        updateLobby();
}

void HubLobby_Focus(char *out, i32 size)
{
    if (sQvLv.state == LobbyView::kOpen)
        sayOpenLobby(out, size);
    else if (sQvLv.state == LobbyView::kOpening)
        Ps_Copy(out, sQvLv.isOwner ? "Opening the lobby" : "Joining the lobby", size);
    else if (sQvLv.state == LobbyView::kEnded)
        Qv_LobbyLine(out, size, *sQvLv.message ? sQvLv.message : "The lobby is closed.");
}
