// The host arranges both teams: a cursor over their seats, and the bar below that begins the choice of fighters.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"
#include "menus/hub/tag/room.h"
#include "menus/hub/texts/text.h"

#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"
#include "text/cut.h"

#include <algorithm>

namespace {

// The team's seat at a place, or its last one.
i32 findSeat(i32 team, i32 place)
{
    // Begins with the current seat, so the cursor stays where it is if the team has no seats at
    // all.
    i32 found = sQv->roomSlot;
    for (i32 seat = 0; seat < Port_TagSlots(); seat++) {
        if (Port_TagTeam(seat) != team)
            continue;
        // Set for each seat of the team before its place is compared. Looking for place 4 in a
        // team of three thus runs to the end and gives the third seat.
        found = seat;
        if (Port_TagTeamIndex(seat) == place)
            break;
    }
    return found;
}

// Choosing the current seat again makes no sound, unless the cursor stood on the start bar: then
// it comes back to the seat.
void select(i32 seat)
{
    if (seat == sQv->roomSlot && !sQv->roomStartBar)
        return;
    sQv->roomSlot = seat;
    sQv->roomStartBar = 0;
    Screen_PlaySound(kScreenMove);
}

// Teams are 0 and 1, so 1 minus the team is the other one. If that is shorter, findSeat gives its
// last seat.
void moveAcross()
{
    select(findSeat(1 - Port_TagTeam(sQv->roomSlot), Port_TagTeamIndex(sQv->roomSlot)));
}

// With three places, down from place 2 reaches the start bar, and down again gives place 0; up
// from the bar gives place 2. During a move the bar is skipped, because a player can't be put
// there, and place 3 is wrapped into the range 0 to 2 instead.
void moveAlong(i32 step)
{
    const i32 team = Port_TagTeam(sQv->roomSlot), places = Port_TagTeamSlots(team);
    const i32 place = Port_TagTeamIndex(sQv->roomSlot);
    if (sQv->roomStartBar)
        return select(findSeat(team, step > 0 ? 0 : places - 1));
    if (step > 0 && place == places - 1 && sQv->roomMove < 0) {
        sQv->roomStartBar = 1;
        return Screen_PlaySound(kScreenMove);
    }
    select(findSeat(team, Ps_Wrap(place + step, 0, places - 1)));
}

void moveCursor()
{
    const u32 repeat = gPad[0].gameRepeat;
    if (repeat & (kGameDown | kGameDpadDown))
        moveAlong(1);
    else if (repeat & (kGameUp | kGameDpadUp))
        moveAlong(-1);
    else if (Ps_Side())
        moveAcross();
}

// A refused change stays silent.
void confirmDone(i32 isDone)
{
    if (isDone)
        Screen_PlaySound(kScreenConfirm);
}

// What cross does depends on the state: on the bar it starts, during a move it drops the player
// here, and otherwise it acts on the seat's occupant.
void confirm(i32 seat)
{
    if (sQv->roomStartBar)
        return TagRoom_Start();
    if (sQv->roomMove >= 0) {
        // The move ends whether or not it was accepted, so after a refusal the player has to be
        // picked up anew.
        confirmDone(Port_TagMovePlayer(sQv->roomMove, seat));
        sQv->roomMove = -1;
    } else if (Port_TagCPU(seat) || !*Port_TagPlayerName(seat)) {
        // One call does both: a CPU is taken out and an empty seat gets one, with the difficulty
        // chosen in the menu.
        confirmDone(Port_TagSlot(seat, !Port_TagCPU(seat), sQv->cpuDifficulty));
    } else {
        sQv->roomMove = seat;
        Screen_PlaySound(kScreenConfirm);
    }
}

void changeDifficulty(i32 seat)
{
    // R1 or circle raises the level and L1 lowers it. R1 wins if both are pressed.
    const i32 step = Qv_Pressed(kGameR1 | kGameCircle) ? 1 : Qv_Pressed(kGameL1) ? -1 : 0;
    if (!step || !TagRoom_HasSelectedCpu())
        return;
    // The 1 keeps the CPU in its seat while its level is replaced. Levels run from 0 to 4, so one
    // step up from 4 is passed as 5 and wrapped.
    Port_TagSlot(seat, 1, Ps_Wrap(Port_TagDifficulty(seat) + step, 0, 4));
    Screen_PlaySound(kScreenMove);
}

} // namespace

bool TagRoom_HasSelectedCpu()
{
    return Port_TagHost() && !sQv->roomStartBar && sQv->roomMove < 0 && Port_TagCPU(sQv->roomSlot);
}

// Doesn't ask whether this player is the host; both callers have made sure of that before.
void TagRoom_Start()
{
    if (Port_TagCanStart())
        Port_TagCommand(kTagBeginSelect, 0, 0);
    else
        Qv_Notice("EACH TEAM NEEDS AT LEAST ONE FIGHTER.");
}

void TagRoom_SayCursor(char *out, i32 size)
{
    // For a guest, out is left as the caller passed it.
    if (!Port_TagHost())
        return;
    if (sQv->roomStartBar) {
        Ps_Copy(out, "Choose Fighters", size);
        return;
    }
    const i32 seat = sQv->roomSlot, team = Port_TagTeam(seat);
    const char *name = Port_TagPlayerName(seat);
    // The seat number is the wording for a free-for-all. Otherwise it is overwritten by team and
    // place: the first seat of team 1 (counted from 0) reads "TEAM 2, 1".
    HubLine place = HubText_Fill("Player %d", seat + 1), fighter = {};
    if (!Port_TagFreeForAll())
        std::snprintf(place.text, sizeof place.text, "%s, %d", PortText_Line(team ? "TEAM 2" : "TEAM 1"),
                      Port_TagTeamIndex(seat) + 1);
    // The level is clamped because it indexes a table of five names.
    if (Port_TagCPU(seat))
        std::snprintf(fighter.text, sizeof fighter.text, "CPU %02d, %s", Port_TagTeamIndex(seat) + 1,
                      PortText_Line(kDifficultyNames[std::clamp(Port_TagDifficulty(seat), 0, 4)]));
    else
        Text_Copy(fighter.text, sizeof fighter.text, *name ? name : PortText_Line("empty"));
    std::snprintf(out, static_cast<size_t>(size), "%s%s: %s", sQv->roomMove >= 0 ? PortText_Line("Move to ") : "",
                  place.text, fighter.text);
}

void TagRoom_UpdateSeats()
{
    // The number of seats can be smaller than when the cursor was set. With no seats the upper
    // bound would be -1, below the lower one, which std::clamp does not allow; std::max makes it
    // 0.
    sQv->roomSlot = std::clamp(sQv->roomSlot, 0, std::max(Port_TagSlots() - 1, 0));
    changeDifficulty(sQv->roomSlot);
    if (Qv_Pressed(kGameCross))
        confirm(sQv->roomSlot);
    else
        moveCursor();
}
