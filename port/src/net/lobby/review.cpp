// A tournament to look at, for tests of its screens; and a check that every tournament comes to its end, and to its
// members as it is.
#include "core/environment.h"
#include "core/start/exit.h"
#include "net/lobby/entrants.h"
#include "net/lobby/farewell.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/state.h"
#include "net/lobby/tournament.h"
#include "net/lobby/view.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {

// Seat 0 gets id 101, seat 1 gets 102 and so on. None is 0, which marks an empty seat in the
// table.
constexpr i32 kFirstId = 101;

template <class... Values>
void require(bool isRight, const char *format, Values... values)
{
    if (isRight)
        return;
    std::fputs("tournament review FAILED: ", stderr);
    std::fprintf(stderr, format, values...);
    std::fputc('\n', stderr);
    Port_Exit(3);
}

// Uses one number as member index and as seat, so that seated[seat] points straight at the record
// just filled. The table shows the member after the next table_make().
void seatMember(i32 seat, const std::string &name)
{
    LobbyMember &member = sLobby.owner.members[seat];
    member.id = static_cast<u32>(kFirstId + seat);
    member.name = PlayerName(name);
    member.knownSeats = kLobbySeats;
    sLobby.owner.seated[seat] = seat;
}

// Starts from a blank lobby each time, so that nothing of the tournament before remains. The
// capacity equals the count, so Tournament_Draw() finds one member in each place it looks at.
void review_entrants(i32 count)
{
    sLobby = Lobby();
    sLobby.table.code = "T32AB2";
    sLobby.table.rules = {.rollback = 4, .isTournament = true, .capacity = count};
    // Tournament_Draw() tells an empty seat by kNobody, so the seats past count have to hold it.
    std::ranges::fill(sLobby.owner.seated, kNobody);
    for (i32 seat = 0; seat < count; seat++)
        seatMember(seat, seat ? "Player " + std::to_string(seat + 1) : "Quillan");
    table_make();
}

// Sends a table through State_Write() and State_Read() and looks for its last seat, the first to
// be lost if the length were wrong. Needs review_entrants() before it: State_Write() goes by
// knownSeats for tournaments alone, and member 1 serves as the receiver.
void checkSeats(i32 seats)
{
    constexpr u32 kId = 777;
    const LobbySeat last = {.member = kId, .isReady = false, .name = PlayerName("Last seat")};
    LobbyMember reader = sLobby.owner.members[1];
    reader.knownSeats = seats;
    sLobby.table.places = seats;
    sLobby.table.seats[seats - 1] = last;

    StatePacket packet;
    Datagram datagram = {};
    datagram.length = State_Write(reader, &packet);
    std::memcpy(datagram.bytes, &packet, datagram.length);
    const auto news = State_Read(datagram);
    const bool isThere = news && news->table.places == seats && news->table.seats[seats - 1].member == kId;
    require(isThere && last.name.text == std::string_view(news->table.seats[seats - 1].name.text),
            "the last of %d seats", seats);
}

// A small bracket is passed over here. Of the entrants the names are compared, not the ids or who
// is out.
void checkPacket(const Bracket &bracket)
{
    if (bracket.isSmall())
        return;
    const auto isSame = [](const Bracket::Entrant &one, const Bracket::Entrant &other) {
        return std::string_view(one.name.text) == other.name.text;
    };
    const bool isLarge = bracket.entrantCount > 22;
    const auto read = Bracket_Read(Bracket_Write({1, bracket.entrantCount, bracket}, isLarge));
    require(read && read->bracket.entrantCount == bracket.entrantCount && read->bracket.size == bracket.size &&
                std::ranges::equal(read->bracket.slots, bracket.slots) &&
                std::ranges::equal(read->bracket.entrants, bracket.entrants, isSame),
            "the bracket of %d", bracket.entrantCount);
}

// Gives the next match to side 0 without a session, then lets t_resolve() find the one after it.
// There has to be a next match, as its number is used as an index.
void winNext()
{
    Bracket &bracket = sLobby.table.bracket;
    bracket.matches[bracket.next] = {bracket.side(bracket.next, 0), Bracket::kPlayed};
    t_resolve();
}

// Returns the number of matches.
i32 playAll(i32 entrants)
{
    i32 played = 0;
    review_entrants(entrants);
    Tournament_Draw();
    const Bracket &bracket = sLobby.table.bracket;
    checkPacket(bracket);
    // The second condition stops a bracket that never ends; the count below then fails instead of
    // the loop running on.
    for (; bracket.next != Bracket::kNone && played < entrants; played++) {
        const i32 one = bracket.side(bracket.next, 0), other = bracket.side(bracket.next, 1);
        require(one >= 0 && other >= 0 && one != other, "invalid pairing");
        winNext();
    }
    // Each match played puts out one entrant, so 5 entrants need 4 matches. Byes aren't counted,
    // since t_resolve() settles them without winNext().
    require(bracket.state == LobbyView::kOver && played == entrants - 1 && bracket.champion >= 0 &&
                bracket.champion < entrants,
            "entrants=%d played=%d", entrants, played);
    return played;
}

LobbyView makeView(i32 entrants)
{
    review_entrants(entrants);
    if (Port_GetEnv("KLX_TOURNAMENT_LOBBY_FIXTURE"))
        for (i32 seat = entrants; seat < sLobby.table.places; seat++)
            seatMember(seat, "Spectator " + std::to_string(seat - entrants + 1));
    // Brings any spectators into the table. The capacity is still the number of entrants, so the
    // draw leaves them out.
    table_make();
    Tournament_Draw();
    if (Port_GetEnv("KLX_TOURNAMENT_RESULT_TEST"))
        winNext();
    return LobbyView_Make();
}

} // namespace

void Port_LobbyReviewFixture(i32 first)
{
    if (!Port_GetEnv("KLX_RENDER_TEST"))
        return;
    // The lobby and the role are set aside for the checks and put back below, after the view has
    // been made from the review's own lobby.
    const Lobby before = std::exchange(sLobby, Lobby());
    const LobbyRole role = sLobbyRole.exchange(LobbyRole::kOwner);
    review_entrants(kLobbyEntrants);
    checkSeats(kLobbySeats);
    checkSeats(kManySeats);
    i32 matches = 0;
    // Two is the fewest that Tournament_Draw() accepts. Each count adds one match less than it has
    // entrants: 2, 3 and 4 together add 1 + 2 + 3 = 6.
    for (i32 entrants = 2; entrants <= kLobbyEntrants; entrants++)
        matches += playAll(entrants);

    first = std::clamp(first, 2, kLobbyEntrants);
    LobbyView_Review(makeView(first));
    sLobby = before;
    sLobbyRole = role;
    Farewell_Update();
    std::fprintf(stderr,
                 "tournament review: entrant-counts=%d resolved-matches=%d champion-checks=passed fixture-entrants=%d "
                 "wire-seats=22/34 network-sockets-opened=0\n",
                 kLobbyEntrants - 1, matches, first);
}
