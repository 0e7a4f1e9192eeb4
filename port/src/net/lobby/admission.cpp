/*
 * Decides what becomes of a greeting that reaches the lobby's owner. Admission_TakeGreeting reads
 * it into a Guest, and judge turns away games that don't fit. Then it looks for somebody whom the
 * lobby knows already: the same game greeting again, a member at the same address, or a silent
 * member who seems to be the same player. Only who is none of these needs a free seat and a free
 * entry in the owner's members, which admit fills. The order of these questions matters, because
 * each has its own effect on the member's entry.
 */
#include "net/lobby/admission.h"

#include "net/lobby/expected.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/tournament.h"
#include "net/match/fingerprint.h"
#include "net/relay.h"

#include <algorithm>
#include <utility>

namespace {

// Older releases leave out the fields behind these.
constexpr u32 kShortestGreeting = offsetof(GreetingPacket, token);
// Reaches up to the field behind the token, so a greeting of this length holds the token
// completely.
constexpr u32 kGreetingWithToken = offsetof(GreetingPacket, longClashes);

// A greeting with what follows from it, for the time of one call. The entrant is kNone at first
// and is looked up only after the guest has passed judge.
struct Guest {
    GreetingPacket greeting;
    PlayerName name;
    NetAddress from;
    bool hasToken; // of a tournament, though maybe not of this one
    i32 entrant;   // that it belongs to, or Bracket::kNone
    bool knowsLongClashes;
    i32 knownSeats;
};

// Greetings say by marks, not by a number, how large a lobby their game can handle. The mark for
// large tournaments counts only together with the one for tournaments.
i32 knownSeats(const GreetingPacket &greeting)
{
    if (greeting.tournaments != GreetingPacket::kTournaments)
        return kFewSeats;
    return greeting.largeTournaments == GreetingPacket::kLargeTournaments ? kLobbySeats : kManySeats;
}

Guest read(const Datagram &datagram)
{
    const auto greeting = Packet_Read<GreetingPacket>(datagram);
    const PlayerName name = greeting.name;
    return {.greeting = greeting,
            .name = name.isEmpty() ? PlayerName("Player") : name,
            .from = datagram.from,
            .hasToken = datagram.length >= kGreetingWithToken && greeting.token.tournament,
            .entrant = Bracket::kNone,
            .knowsLongClashes = greeting.longClashes == GreetingPacket::kLongClashes,
            .knownSeats = knownSeats(greeting)};
}

bool hasOtherData(const GreetingPacket &greeting)
{
    u64 mine;
    // A greeting without the mark brings no fingerprint to compare, so it depends on fp_required
    // whether that is reason enough to refuse it.
    if (greeting.dataMark != GreetingPacket::kDataMark)
        return fp_required();
    return fprint_mine(&mine) && greeting.fingerprint != mine;
}

struct Refusal {
    LobbyRefusal reason = LobbyRefusal::kNone;
    const char *why = ""; // for the log: several things make another version
};

// The first thing that doesn't fit is the one that is told and logged, so versions come before
// game data.
Refusal judge(const Guest &guest)
{
    const GreetingPacket &greeting = guest.greeting;
    if (greeting.lobbyVersion != kLobbyVersion)
        return {LobbyRefusal::kOtherVersion, "another version of lobbies"};
    if (greeting.version != kNetVersion)
        return {LobbyRefusal::kOtherVersion, "another version of matches"};
    if (sLobby.table.places > guest.knownSeats)
        return {LobbyRefusal::kOtherVersion, "it knows no tournament of this size"};
    if (hasOtherData(greeting))
        return {LobbyRefusal::kOtherData, "other game data"};
    return {};
}

// Looks from first up to, but not including, end. kNobody has two uses here: it marks an empty
// seat in the list, and it is the answer when there is none.
i32 freeSeat(i32 first, i32 end)
{
    const auto &seated = sLobby.owner.seated;
    const auto *seat = std::find(seated + first, seated + end, kNobody);
    return seat == seated + end ? kNobody : static_cast<i32>(seat - seated);
}

i32 seatFor(const Guest &guest)
{
    constexpr i32 kPlayers = 2;
    const LobbyTable &table = sLobby.table;
    // An entrant who comes back may take any free seat. While a tournament runs, everybody else
    // sits behind its capacity: with 8 of 12 places for entrants, they get seats 8 to 11.
    if (guest.entrant != Bracket::kNone)
        return freeSeat(0, table.places);
    if (table.bracket.state == LobbyView::kRuns)
        return freeSeat(table.rules.capacity, table.places);
    // The first two seats are the players'. During a match a newcomer gets one of them only when
    // all others are taken, and never in a tournament.
    const i32 seat = freeSeat(table.isMatchOn ? kPlayers : 0, table.places);
    return seat == kNobody && !table.rules.isTournament ? freeSeat(0, kPlayers) : seat;
}

void refuse(const Guest &guest, const Refusal &refusal)
{
    auto packet = Packet_New<RefusalPacket>();
    packet.reason = refusal.reason;
    // Hands the guest's own number back, by which he can tell which greeting this answers.
    packet.nonce = guest.greeting.nonce;
    Lobby_Send(packet, guest.from);
    // Guests greet again and again. Each greeting gets its answer, but the log and the note on the
    // screen are held back by their timers.
    if (sLobby.owner.refusals.isDue(1'000))
        Notes_Log("%s is not let in: %s", guest.name.text, refusal.why);
    if (refusal.reason == LobbyRefusal::kOtherVersion && sLobby.owner.versionNotes.isDue(60'000))
        note_set("Someone with another version of the game tried to join.");
}

// A game that was started anew knows nothing of before.
void introduce(const Guest &guest, LobbyMember *member)
{
    // Leaves the id and the seat alone: who is welcomed back keeps both, and admit gives new ones
    // itself.
    const GreetingPacket &greeting = guest.greeting;
    member->address = guest.from;
    member->greetedFrom = {guest.from};
    member->publicAddress = greeting.publicAddress;
    member->name = guest.name;
    member->nonce = greeting.nonce;
    member->token = greeting.token;
    member->lastChat = 0;
    member->isReady = member->hasSpoken = false;
    member->joined.restart();
    member->knowsLongClashes = guest.knowsLongClashes;
    member->knownSeats = guest.knownSeats;
}

// The silent member of his name on the same machine. Who has a tournament's token only comes back with that: a namesake
// would get it, too.
LobbyMember *formerSelf(const Guest &guest)
{
    if (guest.entrant != Bracket::kNone)
        return nullptr;
    // Without the first entry, which is the owner's own.
    const auto others = Owner_AllMembers().subspan(1);
    const auto member = std::ranges::find_if(others, [&guest](const LobbyMember &member) {
        return member.id && member.name == guest.name && !Tournament_HasToken(member) && Owner_IsSilent(member) &&
               std::ranges::count(member.greetedFrom, guest.from.ip, &NetAddress::ip);
    });
    return member == others.end() ? nullptr : &*member;
}

void welcomeBack(const Guest &guest, LobbyMember *member)
{
    member->heard.restart();
    // Has to come before introduce, which overwrites what the entry says about his former game.
    LobbyMatch_Left(*member);
    introduce(guest, member);
    table_make();
    state_send(member);
}

// Until an answer reaches him, a guest greets on every way that he knows, and so comes from several addresses.
LobbyMember *greetedBefore(const Guest &guest)
{
    const auto others = Owner_AllMembers().subspan(1);
    const auto member = std::ranges::find_if(others, [&guest](const LobbyMember &member) {
        // The address is left out of the comparison on purpose; nonce, name and token together
        // tell that it is the same start of the same game.
        return member.id && member.nonce == guest.greeting.nonce && member.name == guest.name &&
               member.token == guest.greeting.token;
    });
    return member == others.end() ? nullptr : &*member;
}

// His game may have been started anew, and still have its former place at this address.
void answerAgain(LobbyMember *member, NetAddress from)
{
    constexpr std::size_t kMostWays = 8;
    if (LobbyMember *former = Owner_MemberAt(from); former && former != member)
        member_drop(former, kNoteLost, Hold::kPlace);
    member->heard.restart();
    // Each address is noted and permitted at the relay once, and at most eight are. A greeting
    // from a ninth is still answered below.
    if (!std::ranges::count(member->greetedFrom, from) && member->greetedFrom.size() < kMostWays) {
        member->greetedFrom.push_back(from);
        Relay_Permit(sSock, from);
    }
    // state_send goes to the member's address, so that is exchanged for a moment: the answer takes
    // the way on which this greeting came. Afterwards the usual address is back, since a greeting
    // alone doesn't settle which way is used.
    const NetAddress usual = std::exchange(member->address, from);
    state_send(member);
    member->address = usual;
}

void admit(const Guest &guest, LobbyMember *member, i32 seat)
{
    *member = {};
    introduce(guest, member);
    // Raised before it is used, because an id of 0 marks a free entry.
    member->id = ++sLobby.owner.lastId;
    member->wasExpected = Expected_HasCome(*member);
    sLobby.owner.seated[seat] = Owner_IndexOf(*member);
    Relay_Permit(sSock, guest.from);
    note_set(kNoteJoined, member->name.text);
    if (guest.hasToken)
        Tournament_Admitted(member, guest.entrant);
    table_make();
    log_table();
    state_all();
    // He came in while a match runs and has a part in it, so he needs the sign to begin as well,
    // after the state that tells him about the lobby.
    if (sLobby.table.isMatchOn && match_member(*member))
        go_send(member);
}

} // namespace

void Admission_TakeGreeting(const Datagram &datagram)
{
    if (datagram.length < kShortestGreeting)
        return;
    Guest guest = read(datagram);
    if (const Refusal refusal = judge(guest); refusal.reason != LobbyRefusal::kNone)
        return refuse(guest, refusal);
    // Has to come before the search by address. Otherwise a mere repetition would pass for a game
    // started anew, and welcomeBack would take the member out of the match and reset his readiness
    // and chat.
    if (LobbyMember *known = greetedBefore(guest))
        return answerAgain(known, guest.from);
    if (guest.hasToken)
        guest.entrant = Tournament_Returning(guest.greeting.token, guest.from);
    if (LobbyMember *known = Owner_MemberAt(guest.from))
        return welcomeBack(guest, known);
    if (LobbyMember *former = formerSelf(guest)) {
        if (Owner_IsGone(*former)) // until then it may be somebody else, whose game loads: this guest greets again
            welcomeBack(guest, former);
        return;
    }

    const i32 seat = seatFor(guest);
    const auto others = Owner_AllMembers().subspan(1);
    // Entries with id 0 are free. A guest needs one of them and a seat; lacking either, the lobby
    // is full for him.
    const auto member = std::ranges::find(others, 0U, &LobbyMember::id);
    if (seat == kNobody || member == others.end())
        return refuse(guest, {LobbyRefusal::kFull, "no place is free"});
    // The running match already plays with long clashes, so a game that doesn't know them can't
    // join in now.
    if (sLobby.table.isMatchOn && sLobby.table.hasLongClashes && !guest.knowsLongClashes)
        return refuse(guest, {LobbyRefusal::kOtherVersion, "it lacks the running match's long beam clashes"});
    admit(guest, &*member, seat);
}
