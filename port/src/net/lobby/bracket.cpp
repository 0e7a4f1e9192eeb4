/*
 * Works out who meets whom in a knockout tournament, and turns brackets into network data and
 * back. Matches are numbered through all rounds: the first round takes its sides from slots, and
 * every later match takes the winners of two earlier ones. Small brackets travel as a
 * SmallBracketField, larger ones in a packet of their own with 22 or 32 rows. Both readers first
 * check the sizes, which their loops and indices rely on, then fill a Bracket and let clean bring
 * its entrant and match numbers into range.
 */
#include "net/lobby/bracket.h"

#include <algorithm>
#include <bit>

namespace {

// Keeps numbers from 0 to end - 1 and makes kNone of the rest: with 5 entrants, 4 stays and 5
// doesn't.
i32 upTo(i32 end, i32 number)
{
    return number >= 0 && number < end ? number : Bracket::kNone;
}

bool isPossible(const Bracket &bracket)
{
    // The rounds halve the field, so the size has to be a power of two, which also rules out 0.
    // Five entrants fit a size of 8, but a size of 6 is refused.
    return std::has_single_bit(static_cast<u32>(bracket.size)) && bracket.entrantCount >= 2 &&
           bracket.entrantCount <= bracket.size;
}

// For brackets that passed isPossible. A number out of range isn't a reason to refuse the whole
// bracket; it just becomes kNone, and an unknown result kUndecided.
void clean(Bracket *bracket)
{
    const i32 matches = bracket->size - 1, entrants = bracket->entrantCount;
    for (i32 &slot : bracket->slots)
        slot = upTo(entrants, slot);
    for (Bracket::Match &match : bracket->matches) {
        match.winner = upTo(entrants, match.winner);
        match.result = match.result > Bracket::kOwnersChoice ? Bracket::kUndecided : match.result;
    }
    for (i32 *match : {&bracket->next, &bracket->current, &bracket->undecided})
        *match = upTo(matches, *match);
    bracket->champion = upTo(entrants, bracket->champion);
}

// Larger numbers stop at 255 instead of starting again from 0: 300 seconds left are sent as 255.
u8 byte(i32 number)
{
    return static_cast<u8>(std::min(number, 255));
}

// Signed, so that the negative marks for nobody and none survive. Entrants up to 31 and matches up
// to 30 fit easily.
i8 number(i32 entrantOrMatch)
{
    return static_cast<i8>(entrantOrMatch);
}

template <i32 rows>
Datagram write(const BracketNews &news)
{
    const Bracket &bracket = news.bracket;
    auto packet = Packet_New<BracketPacket<rows>>();
    packet.state = news.state;
    packet.number = bracket.number;
    packet.seed = bracket.seed;
    packet.tournamentState = byte(bracket.state);
    packet.size = byte(bracket.size);
    packet.entrantCount = byte(bracket.entrantCount);
    packet.next = number(bracket.next);
    packet.champion = number(bracket.champion);
    packet.current = number(bracket.current);
    packet.undecided = number(bracket.undecided);
    packet.capacity = static_cast<u32>(news.capacity);
    // Rows behind the last entrant stay as Packet_New made them; the reader goes by entrantCount
    // and doesn't look at them.
    for (i32 i = 0; i < std::min(rows, bracket.entrantCount); i++) {
        const Bracket::Entrant &entrant = bracket.entrants[i];
        packet.rows[i] = {entrant.member, Name_Field(entrant.name), entrant.isOut, byte(entrant.secondsLeft)};
    }
    std::ranges::transform(bracket.slots, packet.slots, number);
    for (size_t i = 0; i < std::size(bracket.matches); i++)
        packet.matches[i] = {number(bracket.matches[i].winner), byte(bracket.matches[i].result)};
    // The length also tells the reader which of the two row counts this is.
    Datagram datagram = {.from = {}, .length = sizeof(packet), .bytes = {}};
    std::memcpy(datagram.bytes, &packet, sizeof(packet));
    return datagram;
}

template <i32 rows>
std::optional<BracketNews> read(const Datagram &datagram)
{
    const auto packet = Packet_Read<BracketPacket<rows>>(datagram);
    BracketNews news = {packet.state, static_cast<i32>(packet.capacity), {}};
    Bracket &bracket = news.bracket;
    bracket.state = static_cast<LobbyView::Tournament>(packet.tournamentState);
    bracket.number = packet.number;
    bracket.seed = packet.seed;
    bracket.size = packet.size;
    bracket.entrantCount = packet.entrantCount;
    const bool isRight = bracket.state == LobbyView::kRuns || bracket.state == LobbyView::kOver;
    // More than half of the size has to be filled, or the next smaller bracket would have done: a
    // size of 16 goes with 9 to 16 entrants. The packet also needs a row for each.
    const bool isFull = bracket.entrantCount > bracket.size / 2 && bracket.entrantCount <= rows;
    // Has to come before anything is copied by these counts. A size of 64 is a power of two as
    // well, but has more slots than kLobbyEntrants allows.
    if (!isRight || bracket.isSmall() || bracket.size > kLobbyEntrants || !isPossible(bracket) || !isFull ||
        news.capacity < bracket.entrantCount || news.capacity > rows)
        return std::nullopt;

    bracket.next = packet.next;
    bracket.champion = packet.champion;
    bracket.current = packet.current;
    bracket.undecided = packet.undecided;
    for (i32 i = 0; i < bracket.entrantCount; i++) {
        const auto &row = packet.rows[i];
        bracket.entrants[i] = {row.member, row.name, row.isOut != 0, row.secondsLeft};
    }
    std::ranges::copy(packet.slots, bracket.slots);
    for (size_t i = 0; i < std::size(bracket.matches); i++)
        bracket.matches[i] = {packet.matches[i].winner, static_cast<Bracket::Result>(packet.matches[i].result)};
    // Up to here next, champion, slots and winners are just as they arrived, so nothing may use
    // them as an index before this.
    clean(&bracket);
    return news;
}

} // namespace

// With a size of 8, matches 0 to 3 are the first round, 4 and 5 the second, and 6 the final. Side
// 1 of match 5 is the winner of match 2 * (5 - 4) + 1 = 3; the final's sides are the winners of 4
// and 5.
i32 Bracket::side(i32 match, i32 side) const
{
    const i32 firstRound = size / 2;
    if (match < firstRound) {
        const i32 entrant = slots[2 * match + side];
        // An empty slot in the first round will never be filled, which differs from a later side
        // that just isn't known yet. So it is kNobody here, while an undecided match below gives
        // kNone.
        return entrant == kNone ? kNobody : entrant;
    }
    return matches[2 * (match - firstRound) + side].winner;
}

bool Bracket::hasLost(i32 entrant) const
{
    for (i32 match = 0; match < size - 1; match++) {
        const i32 winner = matches[match].winner;
        // Undecided matches don't count, nor do those that he won. What remains is a match with
        // another winner in which he was one of the sides.
        if (winner != kNone && winner != entrant && (side(match, 0) == entrant || side(match, 1) == entrant))
            return true;
    }
    return false;
}

void Bracket_Write(const Bracket &bracket, SmallBracketField *out)
{
    constexpr i32 kEntrants = SmallBracketField::kEntrants;
    out->state = byte(bracket.state);
    out->size = byte(bracket.size);
    out->entrants = byte(bracket.entrantCount);
    out->number = bracket.number;
    out->seed = bracket.seed;
    out->next = number(bracket.next);
    out->champion = number(bracket.champion);
    out->current = number(bracket.current);
    out->undecided = number(bracket.undecided);
    for (i32 i = 0; i < kEntrants; i++) {
        const Bracket::Entrant &entrant = bracket.entrants[i];
        out->members[i] = entrant.member;
        out->names[i] = Name_Field(entrant.name);
        // One bit for each entrant: if 0 and 3 are out, this gives 1 + 8 = 9. Bits are only added,
        // so the field has to come in with none set.
        out->whoIsOut |= static_cast<u8>(entrant.isOut << i);
        out->secondsLeft[i] = byte(entrant.secondsLeft);
        out->slots[i] = number(bracket.slots[i]);
    }
    for (i32 i = 0; i < kEntrants - 1; i++) {
        out->winners[i] = number(bracket.matches[i].winner);
        out->results[i] = byte(bracket.matches[i].result);
    }
}

std::optional<Bracket> Bracket_Read(const SmallBracketField &field)
{
    constexpr i32 kStates = 3;
    // The remainder keeps the state within the enum's three values: a 4 is read as 1, kRuns.
    Bracket bracket = {.state = static_cast<LobbyView::Tournament>(field.state % kStates),
                       .number = field.number,
                       .seed = field.seed,
                       .size = field.size,
                       .entrantCount = field.entrants,
                       .next = field.next,
                       .current = field.current,
                       .undecided = field.undecided,
                       .champion = field.champion};
    // Comes before the loops, since the field has room only for a small bracket's entrants.
    if (!bracket.isSmall() || !isPossible(bracket))
        return std::nullopt;
    for (i32 i = 0; i < bracket.entrantCount; i++) {
        // Shifts first and then takes the lowest bit: of 9, entrants 0 and 3 are out and 1 and 2
        // aren't.
        bracket.entrants[i] = {field.members[i], field.names[i], (field.whoIsOut >> i & 1) != 0, field.secondsLeft[i]};
    }
    std::ranges::copy(field.slots, bracket.slots);
    for (size_t i = 0; i < std::size(field.winners); i++)
        bracket.matches[i] = {field.winners[i], static_cast<Bracket::Result>(field.results[i])};
    clean(&bracket);
    return bracket;
}

Datagram Bracket_Write(const BracketNews &news, bool knowsLarge)
{
    // A game that doesn't know large tournaments gets the layout with 22 rows, the only one whose
    // length it can expect.
    return knowsLarge ? write<32>(news) : write<22>(news);
}

std::optional<BracketNews> Bracket_Read(const Datagram &datagram)
{
    // The length alone decides on the layout, so the two packets must never have the same size.
    // Any other length is no bracket.
    switch (datagram.length) {
    case sizeof(BracketPacket<22>):
        return read<22>(datagram);
    case sizeof(BracketPacket<32>):
        return read<32>(datagram);
    default:
        return std::nullopt;
    }
}
