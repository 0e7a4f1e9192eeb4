// The rooms that anyone may join.
#include "menus/hub/hub.h"

#include "menus/screen.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace {

enum RoomMenuRow : i32 { kPublicRooms, kPrivateRooms, kRoomMenuRows };

void openList()
{
    Screen_PlaySound(kScreenConfirm);
    // An emptied list has count 0, so the first refresh finds no earlier room under the cursor and
    // returns false. Joining is possible from the next refresh at the soonest.
    sRooms = {};
    sDirectoryTop = sDirectoryRow = 0;
    Qv_SetMode(kHubRoomList);
}

// Asks for the list again, in which the rooms may stand elsewhere. False when the cursor's room is not in it any more.
bool refresh()
{
    // Copied by value, since Port_LobbyDirectory is handed the same list to fill.
    const RoomDirectory::Room before = sRooms.rooms[sDirectoryRow];
    const bool wasThere = sDirectoryRow < sRooms.count;
    Port_LobbyDirectory(&sRooms);
    const std::span rooms(sRooms.rooms, static_cast<size_t>(sRooms.count));
    // Rooms are recognised by their code, not their place: if the cursor's room moves from row 2
    // to row 5, the cursor follows it to 5.
    const auto same = std::ranges::find_if(
        rooms, [&](const RoomDirectory::Room &room) { return wasThere && std::strcmp(room.code, before.code) == 0; });
    if (same != rooms.end())
        sDirectoryRow = static_cast<i32>(same - rooms.begin());
    // If the room has gone, the cursor keeps its row as far as the list reaches. An empty list
    // gives max(-1, 0), hence row 0.
    sDirectoryRow = std::clamp(sDirectoryRow, 0, std::max(sRooms.count - 1, 0));
    return same != rooms.end();
}

void scroll()
{
    constexpr i32 kShown = 8;
    // Moves the top no further than needed to keep the cursor among the eight rows shown. With the
    // cursor on row 10, the top must lie from 3 to 10.
    sDirectoryTop = std::clamp(sDirectoryTop, std::max(sDirectoryRow - kShown + 1, 0), sDirectoryRow);
}

// Fills in the same fields that typing a code would, then joins by the common way. All must be set
// before Qv_JoinTry, which checks codeLen and picks the kind of room by tagJoin.
void join(const RoomDirectory::Room &room)
{
    constexpr i32 kTagRoom = 2;
    sQv->tagJoin = room.kind == kTagRoom;
    std::memcpy(sQv->search.code, room.code, sizeof room.code);
    sQv->codeLen = Ps_Len(sQv->search.code);
    sQv->keyCol = sQv->keyRow = 0;
    Qv_JoinTry();
}

} // namespace

void HubRoomMenu_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sRoomMenuRow, kRoomMenuRows);
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SetMode(kHubHome);
    } else if (Qv_Pressed(kGameCross)) {
        if (sRoomMenuRow == kPrivateRooms)
            Qv_OpenCode(0);
        else
            openList();
    }
}

void HubRoomList_Input(bool isOpen)
{
    const bool canJoin = refresh();
    if (sRooms.count > 0)
        Ps_Prompt(kHubCross, "Join Room");
    Ps_Prompt(kHubTriangle, "Back");
    if (isOpen && Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        return Qv_SetMode(kHubRoomMenu);
    }
    if (isOpen && sRooms.count > 0)
        Ps_Move(&sDirectoryRow, sRooms.count);
    scroll();
    // The refresh result guards the press: when the chosen room vanished in this very frame, Cross
    // must not join the one that took its row.
    if (isOpen && canJoin && Qv_Pressed(kGameCross))
        join(sRooms.rooms[sDirectoryRow]);
}
