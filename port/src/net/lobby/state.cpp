/*
 * Turns the lobby's table into a state packet for one member, and such a packet back into a table.
 * State_Write() reads sLobby, fills the whole packet and returns how much of it that member gets;
 * State_Read() tells the number of seats from the length received. Rules, seats and tournament
 * settings are written and read in matching steps, which have to change together. Reading builds
 * its own table and leaves sLobby alone, and it brings rules, places and capacity into range
 * before anybody uses them.
 */
#include "net/lobby/state.h"

namespace {

// The length alone tells how many seats were sent. One that matches neither longer form is read as
// kFewSeats, for which State_Read() has already made sure there is enough.
i32 seatsOf(u32 length)
{
    for (const i32 seats : {kManySeats, kLobbySeats})
        if (length == StatePacket::length(seats))
            return seats;
    return kFewSeats;
}

// Cuts what doesn't fit and ends the text: with a room of 16, at most 15 characters and the
// closing zero.
void writeText(const std::string &text, char *out, size_t room)
{
    out[text.copy(out, room - 1)] = 0;
}

// Automatic rollback travels as a flag beside an ordinary value of 4, so that a reader who doesn't
// know the flag still gets a number it can use. readRules() lets the flag win.
void writeRules(const LobbyTable &table, StatePacket *out)
{
    constexpr u8 kForOlderReleases = 4;
    const LobbyRules &rules = table.rules;
    const bool isAutomatic = rules.rollback == LobbyRules::kAutomaticRollback;
    out->mode = static_cast<u8>(rules.mode);
    out->time = static_cast<u8>(rules.time);
    out->speed = static_cast<u16>(rules.speed);
    out->rollback = isAutomatic ? kForOlderReleases : static_cast<u8>(rules.rollback);
    out->delay = static_cast<u8>(rules.delay);
    out->flags = static_cast<u8>((table.hasLongClashes ? StatePacket::kLongClashes : 0) |
                                 (isAutomatic ? StatePacket::kAutomaticRollback : 0));
}

LobbyRules readRules(const StatePacket &packet)
{
    // The remainder keeps mode and time within their lists: a mode equal to kModes becomes 0.
    LobbyRules rules = {.mode = packet.mode % LobbyRules::kModes,
                        .time = packet.time % LobbyRules::kTimes,
                        .speed = packet.speed,
                        .rollback = packet.rollback,
                        .delay = packet.delay};
    if (packet.flags & StatePacket::kAutomaticRollback || rules.rollback > LobbyRules::kAutomaticRollback)
        rules.rollback = LobbyRules::kAutomaticRollback;
    // A delay beyond the most becomes 0, not the most.
    if (rules.delay > LobbyRules::kMostDelay)
        rules.delay = 0;
    return rules;
}

// The first kFewSeats keep ids and names in two separate arrays; the others follow as whole
// records, so seat kFewSeats lands in moreSeats[0]. All seats are written, whatever the receiver
// knows: the length that State_Write() returns cuts off the rest.
void writeSeats(const LobbyTable &table, StatePacket *out)
{
    for (i32 i = 0; i < kLobbySeats; i++) {
        const LobbySeat &seat = table.seats[i];
        if (i < kFewSeats) {
            out->seats[i] = {seat.member, seat.isReady};
            out->names[i] = Name_Field(seat.name);
        } else {
            out->moreSeats[i - kFewSeats] = {seat.member, seat.isReady, Name_Field(seat.name)};
        }
    }
}

// Seats from count on weren't sent, and stay as the new table has them.
void readSeats(const StatePacket &packet, i32 count, LobbyTable *table)
{
    for (i32 i = 0; i < count; i++) {
        if (i < kFewSeats) {
            table->seats[i] = {packet.seats[i].member, packet.seats[i].isReady != 0, packet.names[i]};
        } else {
            const auto &seat = packet.moreSeats[i - kFewSeats];
            table->seats[i] = {seat.member, seat.isReady != 0, seat.name};
        }
    }
}

// Returns whether the bracket has a packet of its own.
bool readTournament(const SmallBracketField &field, LobbyTable *table)
{
    const auto isCapacity = [&](i32 most) { return field.capacity >= 2 && field.capacity <= most; };
    // A running or finished bracket too big for this field. It proves a tournament by itself,
    // whatever isTournament says.
    const bool isApart = field.size > SmallBracketField::kEntrants && field.state;
    table->rules.isTournament = isApart || field.isTournament == 1;
    // A capacity below 2 or above kLobbyEntrants becomes 2.
    table->rules.capacity = isCapacity(kLobbyEntrants) ? field.capacity : 2;
    // A bracket that can't be read leaves an empty one and doesn't reject the rest of the state.
    table->bracket = Bracket_Read(field).value_or(Bracket());
    return isApart;
}

} // namespace

u32 State_Write(const LobbyMember &to, StatePacket *out)
{
    const LobbyTable &table = sLobby.table;
    *out = Packet_New<StatePacket>();
    out->number = sLobby.owner.stateNumber;
    out->member = to.id;
    out->owner = table.owner;
    out->isMatchOn = table.isMatchOn;
    out->match = table.match;
    writeRules(table, out);
    out->noteNumber = table.noteNumber;
    writeSeats(table, out);
    writeText(table.note, out->note, sizeof(out->note));
    writeText(table.code, out->code, sizeof(out->code));
    out->nonce = to.nonce;
    Bracket_Write(table.bracket, &out->bracket);
    out->bracket.isTournament = table.rules.isTournament;
    out->bracket.capacity = static_cast<u8>(table.rules.capacity);
    out->places = static_cast<u32>(table.places);
    // Outside a tournament the short form goes to everybody, even to members who know more seats.
    return StatePacket::length(table.rules.isTournament ? to.knownSeats : kFewSeats);
}

// Gives nothing when the packet is shorter than the short form or names no receiver.
std::optional<StateNews> State_Read(const Datagram &datagram)
{
    if (datagram.length < StatePacket::length(kFewSeats))
        return std::nullopt;
    const i32 seats = seatsOf(datagram.length);
    const auto packet = Packet_Read<StatePacket>(datagram);
    if (!packet.member)
        return std::nullopt;
    StateNews news = {packet.number, packet.member, packet.nonce, false, {}};
    LobbyTable &table = news.table;
    table.owner = packet.owner;
    // The short form doesn't count as telling the places. In a longer one they must lie between 2
    // and the seats sent; otherwise the table keeps its default.
    if (seats > kFewSeats && packet.places > 1 && packet.places <= static_cast<u32>(seats))
        table.places = static_cast<i32>(packet.places);
    table.rules = readRules(packet);
    table.hasLongClashes = packet.flags & StatePacket::kLongClashes;
    table.isMatchOn = packet.isMatchOn != 0;
    table.match = packet.match;
    table.note = Packet_Text(packet.note, sizeof(packet.note));
    table.noteNumber = packet.noteNumber;
    table.code = Packet_Text(packet.code, sizeof(packet.code));
    readSeats(packet, seats, &table);
    news.isBracketApart = readTournament(packet.bracket, &table);
    return news;
}
