// Entrants who lose the connection, leave, or come back with their tokens.
#include "net/lobby/entrants.h"

#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/tournament.h"

#include <algorithm>
#include <cstring>
#include <random>

namespace {

// Ninety seconds for a place, and ten packets that tell a member to forget his token.
constexpr i32 kSecondsHeld = 90, kNoticesToForget = 10;

Bracket &bracket()
{
    return sLobby.table.bracket;
}

bool isRunning()
{
    return bracket().state == LobbyView::kRuns;
}

const char *nameOf(i32 entrant)
{
    return bracket().entrants[entrant].name.text;
}

// Nobody has to wait for such an entrant. t_tokens goes through the whole array, so an index past
// the last entrant has to be answered too, and counts as done.
bool isDone(i32 entrant)
{
    return !isRunning() || entrant >= bracket().entrantCount || bracket().entrants[entrant].isOut ||
           bracket().hasLost(entrant);
}

// Only whole seconds count: after 30,500 ms he has used 30, so 60 are left. At 90 the place is
// given up.
void countDown(i32 entrant, const LobbyEntrant::Held &held)
{
    const auto seconds = static_cast<i32>(held.since.ms() / 1000);
    if (seconds >= kSecondsHeld) {
        note_set(kNoteTooLate, nameOf(entrant));
        return t_gone_e(entrant);
    }
    i32 &left = bracket().entrants[entrant].secondsLeft;
    // Compared before the new value is written, so that a state falls due when the shown second
    // changes and not with every tick.
    sLobby.owner.isStateDue |= left != kSecondsHeld - seconds;
    left = kSecondsHeld - seconds;
}

// A game that comes back may not have been missed yet.
void dropFormer(i32 entrant, NetAddress from)
{
    for (LobbyMember &member : Owner_AllMembers().subspan(1))
        if (member.id == bracket().entrants[entrant].member && member.address != from)
            member_drop(&member, kNoteLost, Hold::kPlace);
}

} // namespace

i32 Entrants_Of(u32 memberId)
{
    const std::span entrants(bracket().entrants, static_cast<size_t>(bracket().entrantCount));
    const auto entrant = std::ranges::find(entrants, memberId, &Bracket::Entrant::member);
    return entrant == entrants.end() ? Bracket::kNone : static_cast<i32>(entrant - entrants.begin());
}

// Replaces the former token, if there was one. Each round copies a whole u32, so the token's size
// has to be a multiple of four bytes.
void tok_draw(i32 entrant)
{
    std::random_device random;
    auto &token = sLobby.owner.entrants[entrant].token.emplace();
    for (size_t i = 0; i < token.size(); i += sizeof(u32)) {
        const u32 word = random();
        std::memcpy(&token[i], &word, sizeof(word));
    }
}

void t_tokens()
{
    for (i32 i = 0; i < kLobbyEntrants; i++) {
        LobbyEntrant &entrant = sLobby.owner.entrants[i];
        if (!entrant.token || !isDone(i))
            continue;
        entrant = {};
        bracket().entrants[i].secondsLeft = 0;
        Notes_Log("entrant %d's rejoin token forgotten", i);
    }
}

void t_gone_e(i32 entrant)
{
    Bracket &now = bracket();
    now.entrants[entrant].isOut = true;
    // A match that he was to play can't go on, so it stops being the current one before t_resolve
    // looks at the bracket again.
    if (now.current != Bracket::kNone && (now.side(now.current, 0) == entrant || now.side(now.current, 1) == entrant))
        now.current = Bracket::kNone;
    t_resolve();
}

bool Tournament_HasToken(const LobbyMember &member)
{
    const i32 entrant = Entrants_Of(member.id);
    return entrant != Bracket::kNone && sLobby.owner.entrants[entrant].token;
}

// Returns false when there is no place to hold, because the member is no entrant or his part is
// over. On true, Tournament_Tick counts down from 90, and the hold remembers his seat.
bool Tournament_HoldPlace(const LobbyMember &member, i32 seat)
{
    const i32 entrant = Entrants_Of(member.id);
    if (entrant == Bracket::kNone || isDone(entrant))
        return false;
    sLobby.owner.entrants[entrant].held = {.since = {}, .seat = seat};
    bracket().entrants[entrant].secondsLeft = kSecondsHeld;
    static_assert(kSecondsHeld == 90, "the note says so");
    note_set(kNoteHeld, nameOf(entrant));
    return true;
}

void Tournament_Left(const LobbyMember &member)
{
    const i32 entrant = Entrants_Of(member.id);
    if (isRunning() && entrant != Bracket::kNone && !bracket().entrants[entrant].isOut)
        t_gone_e(entrant);
}

void Tournament_Tick()
{
    // Whether the tournament runs is asked again each round, because giving up one place may
    // decide it.
    for (i32 i = 0; i < bracket().entrantCount && isRunning(); i++)
        if (const auto held = sLobby.owner.entrants[i].held)
            countDown(i, *held);
}

i32 Tournament_Returning(const RejoinToken &token, NetAddress from)
{
    const auto &entrants = sLobby.owner.entrants;
    // An empty optional never equals a filled one, so entrants without a token can't be found
    // here.
    const auto *entrant = std::ranges::find(entrants, std::optional(token.bytes), &LobbyEntrant::token);
    if (entrant == std::end(entrants) || !isRunning() || token.tournament != bracket().number)
        return Bracket::kNone;
    const auto index = static_cast<i32>(entrant - entrants);
    // Without a hold his old connection still counts as a member, so that one is dropped before he
    // is let in again.
    if (!entrant->held)
        dropFormer(index, from);
    return index;
}

void Tournament_Admitted(LobbyMember *member, i32 entrant)
{
    if (entrant == Bracket::kNone) {
        member->tokenNotices = kNoticesToForget;
        return Notes_Log("a greeting with a rejoin token that is no entrant's now: a member as any other, told to "
                         "forget it");
    }
    LobbyEntrant &place = sLobby.owner.entrants[entrant];
    // The seat he goes back to is stored in the hold, so the swap has to come before the reset.
    if (place.held)
        Owner_SwapSeats(Owner_SeatOf(Owner_IndexOf(*member)), place.held->seat);
    place.held.reset();
    bracket().entrants[entrant].secondsLeft = 0;
    // From here on Entrants_Of finds him by his new id, and the token drawn next replaces the one
    // he came with.
    bracket().entrants[entrant].member = member->id;
    tok_draw(entrant);
    note_set(kNoteReturned, nameOf(entrant));
    Notes_Log("entrant %d back by its token (a new one drawn)", entrant);
}

void Tournament_SendToken(LobbyMember *member)
{
    const i32 entrant = Entrants_Of(member->id);
    const auto token = entrant == Bracket::kNone ? std::nullopt : sLobby.owner.entrants[entrant].token;
    if (!token && !member->tokenNotices)
        return;
    auto packet = Packet_New<TokenPacket>();
    packet.tournament = bracket().number;
    packet.kind = token ? TokenPacket::kKeep : TokenPacket::kForget;
    if (token) {
        packet.entrant = static_cast<u32>(entrant);
        packet.token = *token;
        sLobby.table.code.copy(packet.code, sizeof(packet.code) - 1);
    }
    // While there is a token the count stays at ten. Once it is forgotten, ten calls send kForget
    // as the count goes from 10 to 0, and the eleventh sends nothing.
    member->tokenNotices = token ? kNoticesToForget : member->tokenNotices - 1;
    Lobby_Send(packet, member->address);
}
