// What a member does in his room.
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <type_traits>

// The next snapshot shows what has become of it.
static i32 ask(i32 command, i32 a = 0, i32 b = 0, i32 c = -1)
{
    if (!sTagClient.transport)
        return 0;
    TagCommandRecord record = Ttw_Request(command, sTagClient.room.epoch);
    record.a = a;
    record.b = b;
    record.c = c;
    TagClient_Send(record);
    // 1 says that no error stands after the sending, not that the coordinator has accepted
    // anything. A line that fails while it sends leaves its reason in the error, which gives 0.
    return !*sTagClient.error;
}

// A room on this machine is changed here, any other by its coordinator.
template <typename... Values>
static i32 apply(i32 command, TtResult (*change)(TtRoom *, u32, u32, Values...), std::type_identity_t<Values>... values)
{
    // The values go into a, b and c in their order, so a change can have three at most. Their
    // types come from the function alone, which lets callers pass an i32 where it wants a u32.
    if (!sTagClient.isLocal)
        return ask(command, static_cast<i32>(values)...);
    return TagClient_Report(change(&sTagClient.room, sTagClient.member, sTagClient.room.epoch, values...));
}

// Has the shape that apply wants of a change. It accepts whatever the phase is.
static TtResult selectAgain(TtRoom *room, u32, u32)
{
    Tt_AfterBattle(room, kTtSelectAgain, 0);
    return kTtAccepted;
}

// Stands in for commands that a local room doesn't know: through apply, the refusal becomes an
// error text like that of any other failed change.
static TtResult refuse(TtRoom *, u32, u32)
{
    return kTtWrongPhase;
}

// A local room knows three commands: to begin the choice of fighters, to cancel it, and to choose
// it again after a battle. The rest are refused.
static void commandHere(i32 command, i32 a)
{
    if (command == kTagBeginSelect)
        apply(command, Tt_BeginSelect);
    else if (command == kTagCancelSelect)
        apply(command, Tt_CancelSelect);
    else
        apply(command, command == kTagChoose && a == kTtSelectAgain ? selectAgain : refuse);
}

void Port_TagCommand(i32 command, i32 a, i32 b)
{
    if (command == kTagChooseFighter)
        return Port_TagChoiceItems(a, b, nullptr);
    if (sTagClient.isLocal)
        return commandHere(command, a);
    const TtRoom &room = sTagClient.room;
    const bool needsDigest = command == kTagBeginLoad || command == kTagLoaded;
    TagCommandRecord record = Ttw_Request(command, room.epoch);
    record.a = a;
    record.b = b;
    // Both loading commands carry a digest worked out now from this member's copy of the room. The
    // coordinator compares it with his own when the host begins to load, and answers that it is
    // stale if they differ.
    record.value = needsDigest ? Tt_LoadDigest(&room) : room.loadDigest;
    // Other commands leave both flags as they are: a cancel sets the first, and a new attempt to
    // load clears the second.
    sTagClient.awaitsCancel |= command == kTagCancelSelect;
    sTagClient.isLoadRefused &= command != kTagBeginLoad;
    TagClient_Send(record);
}

i32 Port_TagTeams(i32 left, i32 right)
{
    return apply(kTagSetTeams, Tt_SetTeams, left, right);
}

i32 Port_TagMovePlayer(i32 from, i32 to)
{
    return apply(kTagMovePlayer, Tt_MovePlayer, from, to);
}

i32 Port_TagSlot(i32 seat, i32 isCpu, i32 difficulty)
{
    return apply(kTagSetSlot, Tt_SetSlot, seat, static_cast<u32>(isCpu), static_cast<u32>(difficulty));
}

i32 Port_TagSetBattleRules(u32 rules)
{
    // Checked here before anything is sent or changed. A refusal at this point gives 0 and leaves
    // the error text alone.
    const bool mayChange = !sTagPlans.isQuickMatch && rules < kTtBattleRules && TagClient_IsHost();
    return mayChange && sTagClient.room.phase == kRoomOpen && apply(kTagSetBattleRules, Tt_SetBattleRules, rules);
}

// Only for others to see: a local battle gets its stage without the room.
void Port_TagArena(i32 stage, i32 music)
{
    ask(kTagSetArena, stage, music, 1);
    sTagClient.room.stage = static_cast<u32>(stage); // the host may begin to load at once, with a digest that covers it
}

i32 Port_TagCancelSelect()
{
    if (sTagClient.room.phase != kRoomSelect || Port_TagSeat() < 0)
        return 0;
    // A guest gets 1 although nothing is sent for him: the choice is the host's to cancel.
    if (!TagClient_IsHost())
        return 1;
    Port_TagCommand(kTagCancelSelect, 0, 0);
    return !*sTagClient.error;
}

i32 Port_TagReselect()
{
    // With other machines, this just tells whether the room is choosing already. A local room is
    // cancelled and begun again, the second step only if the first was accepted.
    if (!sTagClient.isLocal)
        return sTagClient.room.phase == kRoomSelect;
    return apply(kTagCancelSelect, Tt_CancelSelect) && apply(kTagBeginSelect, Tt_BeginSelect);
}

static i32 firstOpenComputer()
{
    const TtRoom &room = sTagClient.room;
    for (i32 seat = 0; seat < Tt_Count(&room); seat++)
        if (room.seats[seat].isCpu && !room.seats[seat].isConfirmed)
            return seat;
    return -1;
}

// The seat that the next choice of a fighter is for, or -1 when this member has none to make. The
// rules decide the order: either his own seat until it is confirmed and then the open computers,
// or whoever's turn it is.
i32 Port_TagDraftSeat()
{
    const TtRoom &room = sTagClient.room;
    const i32 own = Port_TagSeat();
    if (room.phase != kRoomSelect || own < 0)
        return -1;
    if (Port_TagRulesV2()) {
        if (!room.seats[own].isConfirmed)
            return own;
        // The host goes through the computers by seat: with his own seat 0 and the computer's seat
        // 1 confirmed, an unconfirmed computer in seat 2 is next.
        return TagClient_IsHost() ? firstOpenComputer() : -1;
    }
    if (Port_TagTurn() == own)
        return own;
    // Guests skip this loop. The host looks at the turn of both teams, since he chooses for the
    // computer in either.
    for (i32 team = 0; team < 2 && TagClient_IsHost(); team++) {
        const i32 seat = Tt_Turn(&room, team);
        if (Port_TagCPU(seat))
            return seat;
    }
    return -1;
}

// A character of -1 takes the choice back. Without items, the record keeps what Ttw_New has put
// there.
static void sendChoice(i32 seat, i32 character, i32 costume, const u16 *items)
{
    auto record = Ttw_New<TagChooseRecord>(kTagChooseFighter, sTagClient.room.epoch);
    record.character = character;
    record.costume = costume;
    record.seat = seat;
    if (items)
        std::copy_n(items, kTtItems, record.items);
    *sTagClient.error = 0; // of an earlier choice
    TagClient_Send(record);
}

void Port_TagChoiceItems(i32 character, i32 costume, const u16 *items)
{
    const auto isUnknown = [](u16 item) { return item > kTtLastItem; };
    // Dropped before they are checked, so unknown items can't stop a choice that wouldn't use
    // them. Where they count, a single unknown one stops the whole choice.
    if (!Port_TagOfflineCustom())
        items = nullptr;
    if (items && std::any_of(items, items + kTtItems, isUnknown))
        return;
    const i32 seat = Port_TagDraftSeat();
    if (sTagClient.isLocal)
        apply(kTagChooseFighter, Tt_ChooseSeat, seat, character, costume);
    else
        sendChoice(seat, character, costume, items);
}

i32 Port_TagWithdrawSeat(i32 seat)
{
    // A computer's seat counts as the host's own.
    const bool isOwn = seat == Port_TagSeat() || (Port_TagCPU(seat) && TagClient_IsHost());
    if (sTagClient.room.phase != kRoomSelect || seat >= Port_TagCount() || !isOwn || !Port_TagConfirmed(seat))
        return 0;
    if (sTagClient.isLocal)
        return apply(kTagChooseFighter, Tt_ChooseSeat, seat, -1, 0);
    // Taking back a choice online needs the second rules; a local room has left above and doesn't
    // ask for them.
    if (!Port_TagRulesV2())
        return 0;
    sendChoice(seat, -1, 0, nullptr);
    return 1;
}
