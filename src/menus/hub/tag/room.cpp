// The room in which the players of a tag-team battle meet, until all go on to choose their fighters.
#include "menus/hub/tag/room.h"

#include "menus/hub/hub.h"
#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstring>

namespace {

// Runs one frame of the room screen. After the poll, stages are asked in a fixed order and the
// first that applies takes the frame: a failed room, a quick match still filling, the change to
// fighter selection, an open chat, and last the room's own buttons. The host's seat keys go on to
// TagRoom_UpdateSeats, which shares roomSlot, roomMove and roomStartBar in sQv with the labels and
// conditions here. The row numbers become the cursor row of the online list, so they have to match
// RoomRow in start.cpp, where creating is 6, joining 7 and quick match 8.
enum BackRow : i32 { kCreateRoom = 6, kJoinRoom = 7, kQuickMatch = 8 };

// A room that refused this player or has ended: back, with its reason. A hub that closes leaves it to the next one.
bool leaveFailedRoom()
{
    // An error text alone does not end the room: the player must also have no seat, or the phase
    // must be the ended one.
    const bool isOver = Port_TagSeat() < 0 || Port_TagPhase() == kRoomEnded;
    if (!*Port_TagError() || !isOver || sQv->leaving)
        return false;
    // The reason is taken after the close and shown after the screen has changed. quickHumans is
    // read for the argument before Qv_TagOnlineBack sets it to 0.
    Port_TagClose();
    if (sQv->tagJoin)
        Qv_SetMode(kHubJoin);
    else
        Qv_TagOnlineBack(sQv->quickHumans ? kQuickMatch : kCreateRoom);
    Qv_Notice(Port_TagTakeEnd());
    return true;
}

void closeRoom(i32 backRow)
{
    Screen_PlaySound(kScreenCancel);
    Port_TagClose();
    Qv_TagOnlineBack(backRow);
}

// Its host begins as soon as all are there. True until then.
bool waitForPlayers(bool isOpen)
{
    // Without an expected number of players this is an ordinary room. From the selection phase on
    // there is nothing to wait for, and false lets HubTagRoom_Input go on to the fighters.
    if (!sQv->quickHumans || Port_TagPhase() >= kRoomSelect)
        return false;
    const bool isFull = Port_TagCanStart() && Port_TagHumans() == sQv->quickHumans;
    // Sent once each time the room fills. With 4 expected, the fourth player triggers it; if one
    // leaves, the flag falls back to false, and the next fourth player triggers it again.
    if (Port_TagHost() && isFull && !sQv->quickStartSent)
        Port_TagCommand(kTagBeginSelect, 0, 0);
    sQv->quickStartSent = isFull; // it is refused when somebody leaves meanwhile
    Ps_Prompt(kHubTriangle, "Cancel");
    if (isOpen && Qv_Pressed(kGameTriangle))
        closeRoom(kQuickMatch);
    return true;
}

// Follows the branches of confirm() in room_seats.cpp, so a change there needs one here. A move
// and the start bar exclude each other, as the cursor reaches the bar only while no move is under
// way.
const char *getCrossLabel()
{
    if (!Port_TagHost())
        return "Copy code";
    if (sQv->roomMove >= 0)
        return "Move Here";
    if (sQv->roomStartBar)
        return "Confirm";
    if (Port_TagCPU(sQv->roomSlot))
        return "Remove CPU";
    return *Port_TagPlayerName(sQv->roomSlot) ? "Move player" : "Add CPU";
}

// Circle also changes the difficulty of a selected CPU, so the chat gives way to it. A guest has
// no selected CPU and is not held up by this.
bool canChat()
{
    return TagRoom_IsOnline() && !TagRoom_HasSelectedCpu() && sQv->roomMove < 0;
}

bool hasOpenRules()
{
    return !sQv->quickHumans && Port_TagPhase() == kRoomOpen;
}

void prompt()
{
    Ps_Prompt(kHubCross, getCrossLabel());
    if (TagRoom_HasSelectedCpu())
        Ps_Prompt(kHubCircle, "CPU Difficulty");
    else if (canChat())
        Ps_Prompt(kHubCircle, "Chat");
    if (Port_TagHost())
        Ps_Prompt(kHubTriangle, sQv->roomMove >= 0 ? "Cancel" : "Close room");
    if (Port_TagHost() && Port_TagCanStart())
        Ps_Prompt(kHubStart, "Start");
    if (hasOpenRules())
        Ps_Prompt(kHubSquare, "Zuv Urav Settings");
}

// sTagConfigRoom has to be set before the screen opens: it makes the rule functions in
// stored_rules.cpp read and write the room instead of the player's settings. Leaving the list
// clears it again.
void openRules()
{
    sTagConfigRoom = 1;
    sTagSharedCur = 0;
    sTagDetailReturn = kHubTagSettings;
    sTagBattleRuleReturn = kHubTagRoom;
    Screen_PlaySound(kScreenConfirm);
    Qv_SetMode(kHubTagSettings);
}

// Opening and closing both empty the text, so an unsent line is dropped. The typing mode has to
// change together with chatOpen.
void setChat(i32 isOpen)
{
    sQv->chatOpen = isOpen;
    sQv->chatLen = sQv->chatText[0] = 0;
    Qv_SetTyping(isOpen);
}

void typeChat(i32 typed)
{
    // The last character goes to index 149 and the terminator to 150, so chatText needs at least
    // 151 places.
    constexpr i32 kLongest = 150;

    if (typed == kTypedBackspace && sQv->chatLen > 0) {
        sQv->chatText[--sQv->chatLen] = 0;
    } else if (typed == kTypedReturn) {
        // The text has to be sent before setChat empties it.
        Port_TagChatSend(sQv->chatText);
        setChat(0);
    } else if (typed == kTypedEscape) {
        setChat(0);
    } else if (typed >= ' ' && typed <= '~' && sQv->chatLen < kLongest) {
        sQv->chatText[sQv->chatLen++] = static_cast<char>(typed);
        sQv->chatText[sQv->chatLen] = 0;
    }
}

void updateChat()
{
    if (Qv_Pressed(kGameTriangle))
        return setChat(0);
    // Takes everything typed since the last frame. Return and Escape clear chatOpen, which ends
    // the loop and leaves later keys unread.
    while (sQv->chatOpen) {
        const i32 typed = PortQvo_TextRead();
        if (!typed)
            return;
        typeChat(typed);
    }
}

void copyCode()
{
    Port_TagCopyCode();
    Qv_Notice("ROOM CODE COPIED.");
}

void showRefusal()
{
    if (const char *refusal = Port_TagTakeRefusal(); *refusal)
        Qv_Notice(refusal);
}

void goBack()
{
    // During a move, triangle gives up the move and keeps the room; a second press closes it.
    if (sQv->roomMove >= 0) {
        sQv->roomMove = -1;
        Screen_PlaySound(kScreenCancel);
    } else if (Port_TagHost()) {
        closeRoom(sQv->tagJoin ? kJoinRoom : kCreateRoom);
    }
}

void updateRoom()
{
    // Opening the chat ends the frame, so no other button held down with circle acts on the room.
    if (canChat() && Qv_Pressed(kGameCircle))
        return setChat(1);
    if (Port_TagHost())
        TagRoom_UpdateSeats();
    else if (Qv_Pressed(kGameCross))
        copyCode();

    // The host's cross arranges seats, so select is the host's way to the code. A local room has
    // no code worth copying.
    if (TagRoom_IsOnline() && Qv_Pressed(kGameSelect))
        copyCode();
    showRefusal();
    const bool isStarted = Qv_Pressed(sQv->quickHumans ? kGameStart | kGameSquare : u32{kGameStart});
    // Start is tested before triangle, so a host who presses both at once starts instead of
    // closing the room.
    if (Port_TagHost() && isStarted)
        TagRoom_Start();
    else if (Qv_Pressed(kGameTriangle))
        goBack();
}

} // namespace

// Nothing stays of the room before, which may have ended in the middle of a move or of a chat.
void TagRoom_Enter()
{
    sQv->roomSlot = sQv->roomStartBar = sQv->chatOpen = 0;
    // No move is -1, because seat 0 is a seat that can be moved.
    sQv->roomMove = -1;
    Qv_SetMode(kHubTagRoom);
}

// A room on this machine is told apart by its fixed code alone.
bool TagRoom_IsOnline()
{
    return std::strcmp(Port_TagCode(), "LOCAL0") != 0;
}

void HubTagRoom_Input(bool isOpen)
{
    // Runs even while the screen is not open for input, and comes first because the decisions
    // below depend on the phase, seat and error it may change.
    Port_TagPoll();
    if (leaveFailedRoom() || waitForPlayers(isOpen))
        return;
    // A player without a seat, or with a draft still pending, stays here although the phase has
    // moved on.
    if (isOpen && Port_TagPhase() == kRoomSelect && Port_TagSeat() >= 0 && !Port_TagDraftPending())
        return Qv_Leave(kHubToTagSelect);
    // The chat takes the whole frame, so typing cannot also move the cursor, start the battle or
    // close the room.
    if (sQv->chatOpen) {
        Ps_Prompt(kHubTriangle, "Close");
        if (isOpen)
            updateChat();
        return;
    }
    prompt();
    if (!isOpen)
        return;
    // The rules are tested ahead of updateRoom, so square pressed together with another button
    // opens them.
    if (hasOpenRules() && Qv_Pressed(kGameSquare))
        openRules();
    else
        updateRoom();
}

void HubTagRoom_Focus(char *out, i32 size)
{
    std::snprintf(out, static_cast<size_t>(size), PortText_Line("Zuv Urav Room, %d of %d fighters"), Port_TagCount(),
                  Port_TagCapacity());
}
