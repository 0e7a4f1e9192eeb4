// What the game asks about its room.
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <algorithm>

i32 Port_TagPhase()
{
    return sTagClient.room.phase;
}

i32 Port_TagCount()
{
    return Tt_Count(&sTagClient.room);
}

i32 Port_TagSlots()
{
    return sTagClient.room.seatCount;
}

// In the lobby empty places count, as someone may still take them. From the selection on, seats
// are fighters and the empty ones lie at the end: six places with four taken give 6 first and 4
// afterwards. The test relies on the order of the phases.
i32 Port_TagCapacity()
{
    const i32 phase = sTagClient.room.phase;
    return phase >= kRoomSelect && phase <= kRoomRunning ? Port_TagCount() : Port_TagSlots();
}

i32 Port_TagTeam(i32 seat)
{
    // Beyond the room's seats the teams alternate, as Tt_Open() deals them, so seat 2 gives 0 and
    // seat 3 gives 1.
    return seat >= 0 && seat < Port_TagSlots() ? static_cast<i32>(sTagClient.room.seats[seat].team) : seat & 1;
}

// Counts the seats of the same team before this one. With the teams 0, 1, 0, 1, seat 2 has index
// 1.
i32 Port_TagTeamIndex(i32 seat)
{
    i32 index = 0;
    for (i32 other = 0; other < seat; other++)
        index += Port_TagTeam(other) == Port_TagTeam(seat);
    return index;
}

i32 Port_TagTeamCount(i32 team)
{
    return Tt_TeamCount(&sTagClient.room, team, 1);
}

i32 Port_TagTeamSlots(i32 team)
{
    return Tt_TeamCount(&sTagClient.room, team, 0);
}

// The result is -1 for someone who has no seat, and several callers use that as the test for being
// in a room.
i32 Port_TagSeat()
{
    return Tt_Seat(&sTagClient.room, sTagClient.member);
}

i32 Port_TagHost()
{
    return TagClient_IsHost();
}

i32 Port_TagHumans()
{
    return Tt_Humans(&sTagClient.room);
}

// Reads the field that the member pointer names, which need not be a yes or no: the difficulty
// comes this way too. A seat that can't be had gives 0.
static i32 flagOf(i32 seat, u32 TtSeat::*flag)
{
    const TtSeat *asked = TagClient_GetSeat(seat);
    return asked ? static_cast<i32>(asked->*flag) : 0;
}

i32 Port_TagCPU(i32 seat)
{
    return flagOf(seat, &TtSeat::isCpu);
}

i32 Port_TagDifficulty(i32 seat)
{
    return flagOf(seat, &TtSeat::difficulty);
}

i32 Port_TagConfirmed(i32 seat)
{
    return flagOf(seat, &TtSeat::isConfirmed);
}

i32 Port_TagPlayerChara(i32 seat)
{
    const TtSeat *asked = TagClient_GetSeat(seat);
    return asked ? asked->character : -1;
}

i32 Port_TagPlayerCostume(i32 seat)
{
    const TtSeat *asked = TagClient_GetSeat(seat);
    return asked ? asked->costume : 0;
}

const char *Port_TagPlayerName(i32 seat)
{
    const TtSeat *asked = TagClient_GetSeat(seat);
    return asked ? asked->name : "";
}

i32 Port_TagStage()
{
    return static_cast<i32>(sTagClient.room.stage);
}

i32 Port_TagBgm()
{
    return static_cast<i32>(sTagClient.room.music);
}

u32 Port_TagSeed()
{
    return sTagClient.room.seed;
}

i32 Port_TagTime()
{
    return sTagClient.room.time;
}

u32 Port_TagBattleRules()
{
    return sTagClient.room.battleRules;
}

i32 Port_TagFreeForAll()
{
    return static_cast<i32>(sTagClient.room.isFreeForAll);
}

i32 Port_TagResultChoice()
{
    return sTagClient.room.resultChoice;
}

// Looks at the first seats only, as many as are taken, so it relies on empty ones having been
// moved to the end. An empty room gives 0, where all_of alone would say yes.
static i32 haveAll(u32 TtSeat::*flag)
{
    const TtSeat *seats = sTagClient.room.seats;
    const i32 count = Port_TagCount();
    return count && std::all_of(seats, seats + count, [=](const TtSeat &seat) { return seat.*flag; });
}

i32 Port_TagAllLoaded()
{
    return haveAll(&TtSeat::isLoaded);
}

i32 Port_TagAllArmed()
{
    return haveAll(&TtSeat::isArmed);
}

i32 Port_TagAllEnded()
{
    return haveAll(&TtSeat::hasEnded);
}

i32 Port_TagCanStart()
{
    // A quick match has to be full of humans. Other rooms only need someone in each team, and the
    // computer's fighters count there.
    const bool isFull = !sTagPlans.isQuickMatch || Port_TagHumans() == Port_TagSlots();
    // The epoch may still change while options or teams are on their way, and a start sent now
    // would be stale.
    if (sTagClient.awaitsOptions || sTagClient.teamsState != TagClient::kNoTeams)
        return 0;
    return Port_TagPhase() == kRoomOpen && isFull && Port_TagTeamCount(0) && Port_TagTeamCount(1);
}

i32 Port_TagTurn()
{
    return Tt_Turn(&sTagClient.room, Port_TagTeam(Port_TagSeat()));
}

i32 Port_TagDraftPending()
{
    // Cleared by showResult(), once the lobby is back or something is refused.
    return sTagClient.awaitsCancel;
}

i32 Port_TagLoadRefused()
{
    return sTagClient.isLoadRefused;
}

i32 Port_TagChatTotal()
{
    return sTagClient.chatTotal;
}
