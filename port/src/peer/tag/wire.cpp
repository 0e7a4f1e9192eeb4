/*
 * Turns rooms into records of one fixed size and back, and checks the values that arrive before a
 * room takes them. A room travels in two records: the snapshot with its fields and seats, and the
 * shared options with the rules and the items of each seat. The options fit only a room that
 * already has the epoch, revision and hash of the matching snapshot, so the snapshot has to be
 * taken first.
 */
#include "peer/tag/wire.h"

#include <algorithm>
#include <cstring>

namespace {

// Bits 0 to 3 and bit 9 are yes or no, bit 4 is the team, and bits 5 to 8 are the lobby place.
// Together they fill the ten bits of kAllFlags.
constexpr u32 kConfirmed = 1, kHasLoaded = 2, kHasArmed = 4, kCpu = 8, kEnded = 0x200, kAllFlags = 0x3FF;
constexpr u32 kTeamShift = 4, kLobbyShift = 5, kLobbyMask = 15;

// This bit in a member's number marks a computer's seat, and isSeatingValid demands that it agrees
// with the seat's own flag.
constexpr u32 kComputersMember = 0x80000000;

template <class Record>
TagCommandRecord toRecord(const Record &record)
{
    // The cast compiles only for a record of exactly the common size, so a record that outgrows it
    // is noticed at once.
    return std::bit_cast<TagCommandRecord>(record);
}

TagSeatField fieldOf(const TtSeat &seat)
{
    TagSeatField field = {};
    field.member = seat.member;
    std::memcpy(field.name, seat.name, sizeof field.name);
    field.character = seat.character;
    field.costume = seat.costume;
    // A confirmed and loaded seat of team 1 from lobby place 7 gives 1 + 2 + 16 + 224 = 243. A
    // team above 1 or a place above 15 would spill into the neighbouring bits.
    field.flags = (seat.isConfirmed ? kConfirmed : 0) | (seat.isLoaded ? kHasLoaded : 0) |
                  (seat.isArmed ? kHasArmed : 0) | (seat.isCpu ? kCpu : 0) | seat.team << kTeamShift |
                  static_cast<u32>(seat.lobbyIndex) << kLobbyShift | (seat.hasEnded ? kEnded : 0);
    field.difficulty = seat.difficulty;
    return field;
}

TtSeat seatOf(const TagSeatField &field)
{
    TtSeat seat = {};
    seat.member = field.member;
    // The last byte is left out and stays zero, so the name ends even if the sender filled the
    // whole field.
    std::memcpy(seat.name, field.name, sizeof seat.name - 1);
    seat.character = field.character;
    seat.costume = field.costume;
    seat.isConfirmed = (field.flags & kConfirmed) != 0;
    seat.isLoaded = (field.flags & kHasLoaded) != 0;
    seat.isArmed = (field.flags & kHasArmed) != 0;
    seat.isCpu = (field.flags & kCpu) != 0;
    seat.difficulty = field.difficulty;
    seat.team = field.flags >> kTeamShift & 1;
    // The way back for 243: shifted by 5 it is 7, and the mask removes the bit of kEnded above.
    seat.lobbyIndex = static_cast<i32>(field.flags >> kLobbyShift & kLobbyMask);
    seat.hasEnded = (field.flags & kEnded) != 0;
    return seat;
}

bool isWithin(i32 value, i32 least, i32 most)
{
    return value >= least && value <= most;
}

bool isRoomValid(const TagSnapshotRecord &sent)
{
    constexpr u32 kStages = 99, kSongs = 65536;

    if (!isWithin(sent.phase, kRoomNone, kRoomEnded))
        return false;
    const bool isOpen = sent.phase != kRoomNone;
    // An open room has a size within limits. Without a room, both sizes and the battle rules must
    // be 0.
    const bool hasSize = isOpen ? isWithin(sent.teamSize, 2, 5) && isWithin(sent.seatCount, 2, kTtSeats)
                                : !sent.teamSize && !sent.seatCount;
    return hasSize && sent.battleRules < (isOpen ? kTtBattleRules : 1) && sent.isFreeForAll <= 1 &&
           sent.stage < kStages && sent.music < kSongs && sent.isArenaChosen <= 1 && isWithin(sent.time, 0, 4) &&
           isWithin(sent.inputDelay, 0, 12) && isWithin(sent.resultChoice, kTtUndecided, kTtEnd);
}

bool isSeatValid(const TagSeatField &field)
{
    // Four bits can hold places up to 15, but there are only ten seats, and the place later serves
    // as an index into the rules.
    if (field.difficulty > kTtLastDifficulty || field.flags > kAllFlags || !isWithin(field.costume, 0, 9) ||
        !isWithin(field.character, -1, 511) || (field.flags >> kLobbyShift & kLobbyMask) >= kTtSeats)
        return false;
    // Confirmed, loaded and armed need a member with a fighter, and the last two also need the
    // first. A seat that is loaded but not confirmed is refused.
    const bool hasChosen = field.member && field.character != -1 && field.flags & kConfirmed;
    return hasChosen || !(field.flags & (kConfirmed | kHasLoaded | kHasArmed));
}

// Nobody sits twice, and no two seats had the same place in the lobby.
bool isSeatingValid(const TtRoom &room)
{
    for (i32 i = 0; i < kTtSeats; i++) {
        const TtSeat &seat = room.seats[i];
        // The division makes 0 or 1 of the high bit, to compare with isCpu, which seatOf has set
        // to just these values. A member past the seat count is refused too.
        if (seat.member && (i >= room.seatCount || seat.isCpu != (seat.member & kComputersMember) / kComputersMember ||
                            Tt_Seat(&room, seat.member) != i))
            return false;
        const auto hasPlace = [&](const TtSeat &other) { return other.lobbyIndex == seat.lobbyIndex; };
        // Comparing with the earlier seats alone tests each pair once. Empty seats within the
        // count need a lobby place of their own as well.
        if (i < room.seatCount && std::any_of(room.seats, room.seats + i, hasPlace))
            return false;
    }
    // From the open room to the running battle the host must have a seat. In other phases he may
    // be missing.
    return !isWithin(room.phase, kRoomOpen, kRoomRunning) || Tt_Seat(&room, room.host) >= 0;
}

// Version 1 has no combat words.
std::size_t lengthOf(const TtOptions &options)
{
    // The items follow directly behind this length in the options record, so sender and receiver
    // must both reckon it from the version.
    return options.version == 1 ? offsetof(TtOptions, combat) : sizeof options;
}

// What a room and its snapshot call by the same names.
template <class From, class To>
void copyFields(const From &from, To *to)
{
    // Serves both directions. A field added to the room and the snapshot must be added here too,
    // or it is silently lost. Seats are converted separately, and options have their own record.
    to->epoch = from.epoch;
    to->revision = from.revision;
    to->host = from.host;
    to->phase = from.phase;
    to->teamSize = from.teamSize;
    to->time = from.time;
    to->inputDelay = from.inputDelay;
    to->fingerprint = from.fingerprint;
    to->loadDigest = from.loadDigest;
    to->seatCount = from.seatCount;
    to->stage = from.stage;
    to->music = from.music;
    to->isArenaChosen = from.isArenaChosen;
    to->seed = from.seed;
    to->resultChoice = from.resultChoice;
    to->isFreeForAll = from.isFreeForAll;
    to->battleRules = from.battleRules;
    to->optionsHash = from.optionsHash;
}

using Items = u16[kTtItems];
constexpr std::size_t kItemsLength = kTtSeats * sizeof(Items);
// Ten seats with eight items of two bytes take 160 bytes, which must fit behind the longest
// options.
static_assert(sizeof(TtOptions) + kItemsLength <= sizeof TagSharedOptionsRecord::rules);

} // namespace

std::optional<TagCommandRecord> Ttw_Receive(std::string_view bytes)
{
    TagCommandRecord record;
    // Only the size is tested here. Magic, number and values are left to the functions that
    // decode.
    if (bytes.size() != sizeof record)
        return std::nullopt;
    std::memcpy(&record, bytes.data(), sizeof record);
    return record;
}

std::string_view Ttw_Bytes(const TagCommandRecord &record)
{
    // The view points into the record and is good only as long as that lives.
    return {reinterpret_cast<const char *>(&record), sizeof record};
}

std::optional<TtOptions> Ttw_GetOptions(const TtOptions &sent)
{
    // For version 1 the combat words stay zero, whatever bytes the sender had behind the shorter
    // options.
    TtOptions options = {};
    std::memcpy(&options, &sent, lengthOf(sent));
    return Tt_OptionsValid(&options) ? std::optional(options) : std::nullopt;
}

TagCommandRecord Ttw_OptionsSnapshot(const TtRoom &room)
{
    auto record = Ttw_New<TagSharedOptionsRecord>(kTagSharedOptions, room.epoch);
    record.hash = room.optionsHash;
    record.revision = room.revision;
    const std::size_t length = lengthOf(room.options);
    std::memcpy(record.rules, &room.options, length);
    // Items are packed seat by seat, empty seats included: those of seat 3 begin 48 bytes behind
    // the options.
    for (i32 seat = 0; seat < kTtSeats; seat++)
        std::memcpy(record.rules + length + seat * sizeof(Items), room.seats[seat].items, sizeof(Items));
    return toRecord(record);
}

TagCommandRecord Ttw_Snapshot(const TtRoom &room, u32 recipient, TtResult result, std::string_view code)
{
    auto record = Ttw_New<TagSnapshotRecord>(kTagSnapshot, room.epoch);
    copyFields(room, &record);
    record.recipient = recipient;
    record.result = result;
    // A longer code is cut off, and no closing zero is written.
    code.copy(record.code, sizeof record.code);
    std::ranges::transform(room.seats, record.seats, fieldOf);
    return toRecord(record);
}

std::optional<TagNews> Ttw_Decode(const TagCommandRecord &record)
{
    const auto sent = std::bit_cast<TagSnapshotRecord>(record);
    // The seats are checked in their sent form, because seatOf drops surplus flag bits and would
    // hide them.
    if (sent.magic != kTagMagic || sent.number != kTagSnapshot || !isRoomValid(sent) ||
        !std::ranges::all_of(sent.seats, isSeatValid))
        return std::nullopt;

    TagNews news = {.room = {}, .recipient = sent.recipient, .result = sent.result, .code = {}, .serial = sent.serial};
    std::memcpy(news.code, sent.code, sizeof sent.code);
    copyFields(sent, &news.room);
    std::ranges::transform(sent.seats, news.room.seats, seatOf);
    // Rules between seats can be tested only once all of them are converted.
    return isSeatingValid(news.room) ? std::optional(news) : std::nullopt;
}

bool Ttw_ApplyOptions(const TagCommandRecord &record, TtRoom *room)
{
    const auto sent = std::bit_cast<TagSharedOptionsRecord>(record);
    // Options of another epoch or revision are refused, even if their rules would be valid.
    if (sent.magic != kTagMagic || sent.number != kTagSharedOptions || sent.epoch != room->epoch ||
        sent.hash != room->optionsHash || sent.revision != room->revision)
        return false;
    TtOptions received;
    // For version 1 this also reads some of the items that follow. Ttw_GetOptions then copies only
    // the part that belongs to the options.
    std::memcpy(&received, sent.rules, sizeof received);
    const std::optional<TtOptions> options = Ttw_GetOptions(received);
    if (!options)
        return false;

    // All further work is done on a copy, so a refusal at any later check leaves the caller's room
    // untouched.
    TtRoom changed = *room;
    changed.options = *options;
    // With the items rule off the highest item allowed is 0, so a single other item refuses the
    // record.
    const u32 lastItem = options->named[kTagItems] ? kTtLastItem : 0;
    for (i32 seat = 0; seat < kTtSeats; seat++) {
        Items &items = changed.seats[seat].items;
        std::memcpy(items, sent.rules + lengthOf(*options) + seat * sizeof items, sizeof items);
        if (std::ranges::any_of(items, [=](u16 item) { return item > lastItem; }))
            return false;
    }
    // The hash is reckoned anew from what was put together and must equal the one that came with
    // the snapshot.
    if (Tt_OptionsHash(&changed) != room->optionsHash)
        return false;
    *room = changed;
    return true;
}
