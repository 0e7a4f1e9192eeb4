// What a member does in his room.
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <type_traits>

// In rooms that other machines coordinate, each of these will be a record to the coordinator.
template <typename... Values>
static i32 apply(TtResult (*action)(TtRoom *, u32, u32, Values...), std::type_identity_t<Values>... values)
{
    if (!sTagClient.isLocal)
        return 0;
    return TagClient_Report(action(&sTagClient.room, sTagClient.member, sTagClient.room.epoch, values...));
}

static TtResult selectAgain(TtRoom *room, u32, u32)
{
    Tt_SelectAgain(room);
    return kTtAccepted;
}

static TtResult refuse(TtRoom *, u32, u32)
{
    return kTtWrongPhase;
}

void Port_TagCommand(i32 command, i32 a, i32 b)
{
    switch (command) {
    case kTagBeginSelect:
        apply(Tt_BeginSelect);
        return;
    case kTagChooseFighter:
        Port_TagChoiceItems(a, b, nullptr);
        return;
    case kTagCancelSelect:
        apply(Tt_CancelSelect);
        return;
    default:
        apply(command == kTagChoose && a == kTtSelectAgain ? selectAgain : refuse);
    }
}

i32 Port_TagTeams(i32 left, i32 right)
{
    return apply(Tt_SetTeams, left, right);
}

i32 Port_TagMovePlayer(i32 from, i32 to)
{
    return apply(Tt_MovePlayer, from, to);
}

i32 Port_TagSlot(i32 seat, i32 isCpu, i32 difficulty)
{
    return apply(Tt_SetSlot, seat, static_cast<u32>(isCpu), static_cast<u32>(difficulty));
}

i32 Port_TagSetBattleRules(u32 rules)
{
    return !sTagPlans.isQuickMatch && apply(Tt_SetBattleRules, rules);
}

i32 Port_TagCancelSelect()
{
    if (sTagClient.room.phase != kRoomSelect || Port_TagSeat() < 0)
        return 0;
    return !TagClient_IsHost() || apply(Tt_CancelSelect);
}

i32 Port_TagReselect()
{
    if (!sTagClient.isLocal)
        return sTagClient.room.phase == kRoomSelect;
    return apply(Tt_CancelSelect) && apply(Tt_BeginSelect);
}

static i32 firstOpenComputer()
{
    const TtRoom &room = sTagClient.room;
    for (i32 seat = 0; seat < Tt_Count(&room); seat++)
        if (room.seats[seat].isCpu && !room.seats[seat].isConfirmed)
            return seat;
    return -1;
}

i32 Port_TagDraftSeat()
{
    const TtRoom &room = sTagClient.room;
    const i32 own = Port_TagSeat();
    if (room.phase != kRoomSelect || own < 0)
        return -1;
    if (Port_TagRulesV2()) {
        if (!room.seats[own].isConfirmed)
            return own;
        return TagClient_IsHost() ? firstOpenComputer() : -1;
    }
    if (Port_TagTurn() == own)
        return own;
    for (i32 team = 0; team < 2 && TagClient_IsHost(); team++) {
        const i32 seat = Tt_Turn(&room, team);
        if (Port_TagCPU(seat))
            return seat;
    }
    return -1;
}

void Port_TagChoiceItems(i32 character, i32 costume, const u16 *items)
{
    const auto isUnknown = [](u16 item) { return item > kTtLastItem; };
    if (items && Port_TagOfflineCustom() && std::any_of(items, items + kTtItems, isUnknown))
        return;
    apply(Tt_ChooseSeat, Port_TagDraftSeat(), character, costume);
}

i32 Port_TagWithdrawSeat(i32 seat)
{
    const bool isOwn = seat == Port_TagSeat() || (Port_TagCPU(seat) && TagClient_IsHost());
    if (sTagClient.room.phase != kRoomSelect || seat >= Port_TagCount() || !isOwn || !Port_TagConfirmed(seat))
        return 0;
    return apply(Tt_ChooseSeat, seat, -1, 0);
}

i32 Port_TagWithdrawChoice()
{
    return Port_TagWithdrawSeat(Port_TagSeat());
}
