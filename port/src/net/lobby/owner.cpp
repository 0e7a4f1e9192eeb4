/*
 * Holds the owner's side of the lobby: who is in it, where he sits and what everybody is told.
 * owner_packet finds the member by the sender's address and hands the datagram to the handler for
 * its type. Changes are made in sLobby.owner first; table_make then copies them into the table and
 * marks a state as due. Owner_Tick runs the other parts' ticks, drops the silent and sends the
 * state to all, soon after a change and otherwise at a steady pace.
 */
#include "net/lobby/owner.h"

#include "net/lobby/admission.h"
#include "net/lobby/expected.h"
#include "net/lobby/farewell.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/state.h"
#include "net/lobby/tournament.h"

#include <algorithm>
#include <utility>

namespace {

constexpr u64 kLongestSilence = 3600'000; // a machine may sleep; who leaves says so
constexpr u64 kLongestJoining = 25'000;   // then a guest who has heard no answer gives up, and says nothing

void takeAlive(LobbyMember *member, const Datagram &datagram)
{
    const auto alive = Packet_Read<AlivePacket>(datagram);
    const bool isReady = alive.isReady != 0;
    member->lastGo = alive.lastGo;
    member->match = alive.match;
    member->isConnected = alive.isConnected != 0;
    // A datagram may end before the result, so the result is taken only from a full one, and a
    // value out of range is passed over.
    if (datagram.length >= sizeof(alive) && alive.result <= static_cast<u32>(LobbyResult::kNobodyWon)) {
        member->resultMatch = alive.resultMatch;
        member->result = static_cast<LobbyResult>(alive.result);
    }
    // Stays set until the next match begins, so that a player who has left can be told from one
    // who hasn't come in yet.
    member->tookPart |= sLobby.table.isMatchOn && member->match == sLobby.table.match;
    // Without this, table_make would call for a new state at each sign of life.
    if (isReady == member->isReady)
        return;
    member->isReady = isReady;
    table_make();
}

void takeGoodbye(LobbyMember *member, const Datagram &)
{
    member_drop(member, kNoteLeft);
}

void takeChat(LobbyMember *member, const Datagram &datagram)
{
    const auto packet = Packet_Read<MemberChatPacket>(datagram);
    // Relies on the least length in kHandlers, the offset of the text, to not wrap below zero.
    const u32 has = datagram.length - static_cast<u32>(offsetof(MemberChatPacket, text));
    // Repeated or overtaken lines are dropped: after number 5, another 5 or a 4 is not said. The
    // length must fit both what arrived and the room.
    if (packet.number <= member->lastChat || packet.length > std::min<u32>(has, kLobbyChatRoom))
        return;
    member->lastChat = packet.number;
    owner_say(*member, Packet_Text(packet.text, packet.length));
}

void tellLost(NetAddress to, i32 times)
{
    auto packet = Packet_New<ClosedPacket>();
    packet.reason = ClosedPacket::kLost;
    Lobby_Send(packet, to, times);
}

struct Handler {
    LobbyPacketType type;
    u32 least;
    void (*take)(LobbyMember *, const Datagram &);
};
constexpr Handler kHandlers[] = {{kPacketAlive, offsetof(AlivePacket, resultMatch), takeAlive},
                                 {kPacketGoodbye, sizeof(PacketHeader), takeGoodbye},
                                 {kPacketMemberChat, offsetof(MemberChatPacket, text), takeChat}};

// Which of his ways has brought him an answer isn't known for certain.
void dropSilent()
{
    for (LobbyMember &member : Owner_AllMembers().subspan(1)) {
        // A guest who has sent nothing since he joined goes after 25'000; one who has spoken goes
        // only after the long silence.
        const bool neverCame = !member.hasSpoken && member.joined.reached(kLongestJoining);
        if (!member.id || (!neverCame && !member.heard.reached(kLongestSilence)))
            continue;
        // Must come before member_drop, which clears the addresses.
        for (const NetAddress way : member.greetedFrom)
            tellLost(way, kSurely);
        member_drop(&member, kNoteLost, Hold::kPlace);
    }
}

i32 seatsKnownToAll()
{
    i32 seats = kLobbySeats;
    for (const LobbyMember &member : Owner_AllMembers())
        if (member.id)
            seats = std::min(seats, member.knownSeats);
    return seats;
}

} // namespace

// Any address he has greeted from counts, not just the one he last sent from; the owner himself is
// not found.
LobbyMember *Owner_MemberAt(NetAddress address)
{
    const auto others = Owner_AllMembers().subspan(1);
    const auto member = std::ranges::find_if(others, [&](const LobbyMember &member) {
        return member.id && std::ranges::count(member.greetedFrom, address);
    });
    return member == others.end() ? nullptr : &*member;
}

// Gives the number of seats when he has none, so whoever indexes with it needs him seated.
i32 Owner_SeatOf(i32 member)
{
    const auto &seated = sLobby.owner.seated;
    return static_cast<i32>(std::ranges::find(seated, member) - seated);
}

// The owner himself has index 0 and never counts as silent.
bool Owner_IsSilent(const LobbyMember &member)
{
    constexpr u64 kSilence = 3'000; // members say something every second
    return Owner_IndexOf(member) && member.heard.reached(kSilence);
}

bool Owner_IsGone(const LobbyMember &member)
{
    constexpr u64 kLongestLoading = 10'000;
    return Owner_IsSilent(member) && member.heard.reached(kLongestLoading);
}

void Owner_SwapSeats(i32 one, i32 other)
{
    std::swap(sLobby.owner.seated[one], sLobby.owner.seated[other]);
}

i32 Owner_Entrants()
{
    return std::min(seatsKnownToAll(), kLobbyEntrants);
}

i32 owner_slots()
{
    constexpr i32 kWatchers = 2;
    const i32 known = seatsKnownToAll();
    if (!sLobby.table.rules.isTournament || known == kFewSeats)
        return kFewSeats;
    // A capacity of 8 asks for 10 places, fewer if some member doesn't know that many.
    return std::min(sLobby.table.rules.capacity + kWatchers, known);
}

bool long_beam_clash()
{
    return sLobby.owner.wantsLongClashes && !sLobby.table.rules.isTournament &&
           std::ranges::all_of(Owner_AllMembers(),
                               [](const LobbyMember &member) { return !member.id || member.knowsLongClashes; });
}

void table_make()
{
    LobbyTable &table = sLobby.table;
    table.owner = sLobby.owner.members[0].id;
    table.places = owner_slots();
    // A running match keeps the value that its goes were made with.
    if (!table.isMatchOn)
        table.hasLongClashes = long_beam_clash();
    for (i32 seat = 0; seat < kLobbySeats; seat++) {
        const i32 index = sLobby.owner.seated[seat];
        table.seats[seat] = {};
        if (index != kNobody) {
            const LobbyMember &member = sLobby.owner.members[index];
            table.seats[seat] = {member.id, member.isReady, member.name};
        }
    }
    sLobby.owner.isStateDue = true;
    Farewell_Update();
}

void state_send(LobbyMember *to)
{
    StatePacket packet;
    const u32 length = State_Write(*to, &packet);
    Lobby_Send(packet, to->address, 1, length);
    const LobbyTable &table = sLobby.table;
    // Who knows few seats gets the state alone, without bracket or token.
    if (to->knownSeats == kFewSeats)
        return;
    if (table.rules.isTournament && table.bracket.state && !table.bracket.isSmall()) {
        const Datagram bracket = Bracket_Write({sLobby.owner.stateNumber, table.rules.capacity, table.bracket},
                                               to->knownSeats == kLobbySeats);
        Lobby_Send(bracket.bytes, to->address, 1, bracket.length);
    }
    Tournament_SendToken(to);
}

void state_all()
{
    sLobby.owner.stateNumber++;
    sLobby.owner.isStateDue = false;
    sLobby.owner.sentState.restart();
    for (LobbyMember &member : Owner_AllMembers().subspan(1))
        if (member.id)
            state_send(&member);
}

void member_drop(LobbyMember *member, const char *note, Hold hold)
{
    // Copied because the slot is cleared before the name and the tournament need it.
    const LobbyMember gone = *member;
    const i32 index = Owner_IndexOf(*member), seat = Owner_SeatOf(index);
    const bool played = std::ranges::count(sLobby.owner.players, index) != 0;
    *member = {};
    sLobby.owner.seated[seat] = kNobody;
    std::ranges::replace(sLobby.owner.watchers, index, kNobody);
    // A place that is held skips both the note and Tournament_Left.
    if (hold == Hold::kNo || !Tournament_HoldPlace(gone, seat)) {
        note_set(note, gone.name.text);
        Tournament_Left(gone);
    }
    table_make();
    log_table();
    // Comes after the note, because match_end without one of its own takes the newest as the
    // reason.
    if (played && sLobby.table.isMatchOn)
        match_end();
}

void owner_say(const LobbyMember &member, const std::string &text)
{
    const std::string line = text.substr(0, kLobbyChatRoom);
    Notes_PushChat(member.name, line);
    auto packet = Packet_New<OwnerChatPacket>();
    packet.number = ++sLobby.owner.chatNumber;
    packet.length = static_cast<u32>(line.size());
    packet.name = Name_Field(member.name);
    line.copy(packet.text, sizeof(packet.text));
    Owner_TellAll(packet, static_cast<u32>(offsetof(OwnerChatPacket, text)) + packet.length);
}

void owner_packet(const Datagram &datagram, u32 type)
{
    if (type == kPacketGreeting)
        return Admission_TakeGreeting(datagram);
    LobbyMember *member = Owner_MemberAt(datagram.from);
    const Handler *handler = Packet_FindHandler(kHandlers, datagram, type);
    // His machine has slept for too long, or this lobby isn't the one he was in. He says it again every second, and a
    // forged sender must not get much more than was sent in his name.
    if (!member && handler && type == kPacketAlive)
        return tellLost(datagram.from, 1);
    if (!member)
        return;
    // Whatever comes from a known address is a sign of life, even without a handler.
    member->heard.restart();
    member->hasSpoken = true;
    if (std::exchange(member->address, datagram.from) != datagram.from)
        Farewell_Update();
    if (handler)
        handler->take(member, datagram);
}

void Owner_Tick()
{
    constexpr u64 kSoonest = 50, kLatest = 1000;
    Expected_Tick();
    dropSilent();
    Match_Tick();
    Tournament_Tick();
    const Stopwatch &sent = sLobby.owner.sentState;
    // Asked after the other ticks, so that their changes go out together. A due state waits until
    // 50 have passed since the last one, otherwise it is 1000.
    if (sent.reached(sLobby.owner.isStateDue ? kSoonest : kLatest))
        state_all();
}
