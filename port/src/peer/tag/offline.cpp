// Rooms on this machine alone.
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <cstring>

// Two players side by side need at least two places on the left, so 1 against 3 is fine for one
// player but refused for kPlayTogether.
static bool isValid(i32 mode, i32 left, i32 right, i32 time, i32 difficulty, i32 beans)
{
    const auto isWithin = [](i32 value, i32 least, i32 most) { return value >= least && value <= most; };
    return isWithin(mode, kPlayOne, kPlayTogether) && isWithin(left, mode == kPlayTogether ? 2 : 1, 5) &&
           isWithin(right, 1, 5) && isWithin(time, 0, 4) && isWithin(difficulty, 0, 4) && isWithin(beans, 0, 5);
}

// The calls of the room return nonzero when they refuse. Each gets the epoch read anew, in case
// the one before has changed it. Seat 0 is the player's own, so with 2 against 2 the loop fills
// seats 1 to 3.
static bool fillSeats(TtRoom *room, u32 member, i32 left, i32 right, u32 difficulty)
{
    if (Tt_SetTeams(room, member, room->epoch, left, right))
        return false;
    for (i32 seat = 1; seat < left + right; seat++)
        if (Tt_SetSlot(room, member, room->epoch, seat, 1, difficulty))
            return false;
    room->seats[0].difficulty = difficulty;
    return !Tt_BeginSelect(room, member, room->epoch);
}

// Both players' seats come first.
static void putPlayersTogether(TtRoom *room, i32 right)
{
    // With 3 against 2, seats 0 and 1 are on team 0, seats 2 and 3 on team 1, and seat 4 joins the
    // players on team 0.
    for (i32 seat = 0; seat < room->seatCount; seat++)
        room->seats[seat].team = seat >= 2 && seat < right + 2;
}

i32 Port_TagStartOffline(i32 mode, i32 left, i32 right, i32 time, i32 difficulty, i32 allowsItems, i32 beans)
{
    constexpr i32 kTeamSize = 2;

    if (!isValid(mode, left, right, time, difficulty, beans))
        return 0;
    Port_TagConnect("");
    TtRoom *room = &sTagClient.room;
    Tt_Open(room, sTagClient.member, "Player 1", kTeamSize, 0);
    room->time = time;
    room->inputDelay = 0;
    if (!fillSeats(room, sTagClient.member, left, right, static_cast<u32>(difficulty))) {
        Port_TagClose();
        return 0;
    }
    if (mode == kPlayTogether)
        putPlayersTogether(room, right);
    // Once the seats are arranged, playing together counts as kPlayTwo, and Port_TagOfflineMode
    // reports it so.
    sTagClient.offlineMode = mode == kPlayTogether ? i32{kPlayTwo} : mode;
    if (sTagClient.offlineMode == kPlayTwo)
        std::strcpy(room->seats[1].name, "Player 2");
    sTagClient.allowsItems = allowsItems;
    sTagClient.beans = beans;
    std::strcpy(sTagClient.code, "LOCAL0");
    return 1;
}

i32 Port_TagStartTraining()
{
    const i32 isOpen = Port_TagStartOffline(kPlayOne, 2, 2, 4, 1, 0, 0);
    // A start that failed returns 0 and so leaves training off.
    sTagClient.isTraining = isOpen;
    return isOpen;
}

i32 Port_TagOfflineMode()
{
    return sTagClient.offlineMode;
}

i32 Port_TagOfflineTraining()
{
    return sTagClient.isTraining;
}
