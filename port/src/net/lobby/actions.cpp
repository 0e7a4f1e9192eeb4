/*
 * Carries out what a player asks for in the lobby. LobbyAction_Do sorts requests by role: without
 * a lobby only the message of the last one can be dismissed, a guest may leave or say whether he
 * is ready, and the owner's requests are looked up in kOwnersActions. The handlers there work on
 * the shared sLobby, and those that change seats, rules or readiness call table_make afterwards.
 * Rules have a second table, kSteps, with one step function for each LobbyRule.
 */
#include "net/lobby/actions.h"

#include "net/lobby/farewell.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/owner.h"
#include "net/lobby/tournament.h"
#include "net/net_io.h"

#include <algorithm>
#include <iterator>

namespace {

void start(i32, i32)
{
    LobbyMatch_Start();
}

void goBack(i32, i32)
{
    match_end("The owner went back to the lobby.");
}

void remove(i32 seat, i32)
{
    // Index 0 is the owner, who can't remove himself. A seat number out of range counts as an
    // empty seat.
    const i32 index = seat >= 0 && seat < kLobbySeats ? sLobby.owner.seated[seat] : kNobody;
    if (index <= 0)
        return;
    LobbyMember &member = sLobby.owner.members[index];
    auto packet = Packet_New<ClosedPacket>();
    packet.reason = ClosedPacket::kRemoved;
    // copy writes no terminator, so the last byte is left out for it.
    std::string_view("The lobby's owner removed you from the lobby.").copy(packet.text, sizeof(packet.text) - 1);
    // Goes out before member_drop, as long as the entry still holds his address.
    Lobby_Send(packet, member.address, kSurely);
    member_drop(&member, kNoteRemoved);
}

void move(i32 seat, i32 other)
{
    const auto isPlace = [](i32 place) { return place >= 0 && place < sLobby.table.places; };
    if (!isPlace(seat) || !isPlace(other) || seat == other)
        return;
    Owner_SwapSeats(seat, other);
    table_make();
    log_table();
}

void stepMode(LobbyRules *rules, i32 direction)
{
    if (!rules->isTournament)
        rules->mode = Rules_InRing(rules->mode, direction, LobbyRules::kModes);
}

void stepTime(LobbyRules *rules, i32 direction)
{
    rules->time = Rules_InRing(rules->time, direction, LobbyRules::kTimes);
}

void stepSpeed(LobbyRules *rules, i32 direction)
{
    static constexpr i32 kSpeeds[] = {100, 105, 110, 114, 120, 125, 130, 140, 150};
    constexpr auto kCount = static_cast<i32>(std::size(kSpeeds));
    // Finds the first speed that isn't below the present one, for which the list has to be sorted:
    // 112 counts as 114, at index 3. Above 150 the search ends at 9, which min brings back to 8,
    // the last index.
    const auto now = static_cast<i32>(std::ranges::lower_bound(kSpeeds, rules->speed) - kSpeeds);
    rules->speed = kSpeeds[Rules_InRing(std::min(now, kCount - 1), direction, kCount)];
}

void stepRollback(LobbyRules *rules, i32 direction)
{
    // The ring runs over halves, from 0 to kAutomaticRollback / 2, and doubling brings them back.
    // So rollback moves by two, and an odd 7 counts as 6.
    constexpr i32 kCount = LobbyRules::kAutomaticRollback / 2 + 1;
    rules->rollback = Rules_InRing(rules->rollback / 2, direction, kCount) * 2;
    // Automatic rollback takes an automatic delay with it, which is 0.
    if (rules->rollback == LobbyRules::kAutomaticRollback)
        rules->delay = 0;
}

void stepDelay(LobbyRules *rules, i32 direction)
{
    // One more than the highest delay, because 0 is a position of the ring, too.
    rules->delay = Rules_InRing(rules->delay, direction, LobbyRules::kMostDelay + 1);
}

void switchTournament(LobbyRules *, i32)
{
    Tournament_Switch();
}

void stepCapacity(LobbyRules *, i32 direction)
{
    Tournament_Resize(direction);
}

void switchLongClashes(LobbyRules *rules, i32)
{
    LobbyOwner &owner = sLobby.owner;
    if (rules->isTournament)
        return;
    // The wish is kept even when it can't be met yet; the note then tells the owner what is in its
    // way.
    owner.wantsLongClashes = !owner.wantsLongClashes;
    if (owner.wantsLongClashes && !long_beam_clash())
        note_set("Extended clashes need every player and spectator to update.");
}

void changeRule(i32 rule, i32 direction)
{
    // Indexed by LobbyRule, so the order here has to follow that enum.
    static constexpr void (*kSteps[])(LobbyRules *, i32) = {
        stepMode, stepTime, stepSpeed, stepRollback, stepDelay, switchTournament, stepCapacity, switchLongClashes};
    if (rule < 0 || rule >= std::ssize(kSteps))
        return;
    kSteps[rule](&sLobby.table.rules, direction);
    table_make();
    Notes_Log("rules %s", rules_text().c_str());
}

void setReady(i32 isReady, i32)
{
    sLobby.owner.members[0].isReady = isReady != 0;
    table_make();
}

void draw(i32, i32)
{
    Tournament_Draw();
}

void callOff(i32, i32)
{
    Tournament_CallOff();
}

void choose(i32 side, i32)
{
    Tournament_Choose(side);
}

enum class DuringMatch { kToo, kNot };
// Leaving and dismissing have no row, since LobbyAction_Do deals with them before it gets here. An
// action without a row does nothing.
constexpr struct {
    LobbyAction action;
    DuringMatch when;
    void (*act)(i32 first, i32 second);
} kOwnersActions[] = {
    {kLobbyStart, DuringMatch::kNot, start},
    {kLobbyBack, DuringMatch::kToo, goBack},
    {kLobbyRemove, DuringMatch::kToo, remove},
    {kLobbyMove, DuringMatch::kNot, move},
    {kLobbyChangeRule, DuringMatch::kNot, changeRule},
    {kLobbyReady, DuringMatch::kToo, setReady},
    {kLobbyDraw, DuringMatch::kNot, draw},
    {kLobbyCallOff, DuringMatch::kNot, callOff},
    {kLobbyChooseWinner, DuringMatch::kNot, choose},
};

void leave()
{
    const bool isOwners = Lobby_IsOwner();
    if (isOwners) {
        sLobby.owner.isClosing = true;
        Notes_Log("the owner closes the lobby");
    } else {
        sLobby.guest.hasLeft = true;
        Rejoin_Forget("left on purpose");
        Notes_Log("leaving the lobby");
    }
    // Said while the lobby still stands: both ways below take it or its session down.
    Farewell_Say();
    if (LobbyMatch_IsBusy())
        NetIo_End(kLobbyEnds, isOwners ? "You closed the lobby." : "You left the lobby.");
    else
        lobby_off();
}

} // namespace

void LobbyAction_Do(i32 action, i32 first, i32 second)
{
    if (!Lobby_Active()) {
        if (action == kLobbyDismiss)
            sLobby.message.clear();
        return;
    }
    if (action == kLobbyLeave)
        return leave();
    if (Lobby_IsGuest()) {
        if (action == kLobbyReady) {
            // A guest doesn't touch the table, which is the owner's to make. He notes his wish and
            // sends it at once.
            sLobby.guest.readyWish = first != 0;
            alive_send();
        }
        return;
    }
    for (const auto &known : kOwnersActions)
        if (known.action == action && (known.when == DuringMatch::kToo || !sLobby.table.isMatchOn))
            known.act(first, second);
}
