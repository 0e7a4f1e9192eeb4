/*
 * Holds the rules of a tag-team room as functions that work on a TtRoom. A command is checked for
 * its epoch, phase and sender, then for its values, and a refused one leaves the room as it was.
 * The host leads the room from the lobby through selection, loading and arming to the battle, and
 * each step waits until the seats have done their part. Changes end in changed(), or in
 * changedEpoch() where commands still under way must become stale. Nothing here locks, so a room
 * must not be used by two threads at once.
 */
#include "peer/tag/room.h"

#include "core/fnv_hash.h"
#include "core/version.h"
#include "peer/tag_room.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace {

constexpr u32 kLastStage = 98, kLastMusic = 65535;
constexpr i32 kLastCharacter = 511, kLastCostume = 9;

bool isHuman(const TtSeat &seat)
{
    return seat.member && !seat.isCpu;
}

bool isMember(u32 member)
{
    return static_cast<i32>(member) >= 1; // the computer's fighters have the highest bit
}

// Fills the whole field with zeros first, so that the name is ended after 19 characters at most
// and no remains of a longer one stay behind. Anything but printable ASCII becomes a question
// mark.
void copyName(char (&out)[20], const char *name)
{
    if (!name || !*name)
        name = "Player";
    std::memset(out, 0, sizeof out);
    for (u32 i = 0; i < sizeof out - 1 && name[i]; i++)
        out[i] = name[i] >= ' ' && name[i] <= '~' ? name[i] : '?';
}

// Has to come after the changes, as the hash is made from the room as it is now. The epoch stays,
// so commands under way are still accepted.
void changed(TtRoom *room)
{
    room->revision++;
    room->optionsHash = Tt_OptionsHash(room);
}

// Commands that are still on their way were meant for another room.
void changedEpoch(TtRoom *room)
{
    room->epoch++;
    changed(room);
}

// Goes through all seats, also those beyond the seat count. Character -1 means that none is
// chosen, since 0 is a valid one.
void clearChoices(TtRoom *room)
{
    for (TtSeat &seat : room->seats) {
        seat.character = -1;
        seat.costume = 0;
        seat.isConfirmed = seat.isLoaded = seat.isArmed = seat.hasEnded = 0;
        std::ranges::fill(seat.items, 0);
    }
    room->loadDigest = 0;
}

// The team and the place in the lobby belong to the seat.
void empty(TtSeat *seat)
{
    const u32 team = seat->team;
    const i32 lobbyIndex = seat->lobbyIndex;
    *seat = {};
    seat->team = team;
    seat->lobbyIndex = lobbyIndex;
}

void takeSeat(TtSeat *seat, u32 member, const char *name)
{
    empty(seat);
    seat->member = member;
    seat->character = -1;
    copyName(seat->name, name);
}

// The lowest free number from 0x80000001 on. The highest bit keeps these apart from the ids of
// people, which isMember() demands to be positive.
u32 freeComputerId(const TtRoom *room)
{
    u32 id = 0x80000001;
    while (Tt_Seat(room, id) >= 0)
        id++;
    return id;
}

void takeSeatByComputer(TtRoom *room, TtSeat *seat, u32 difficulty)
{
    empty(seat); // its id may be had again
    // Without a name the seat is called "Player" for now. The callers put the computer's name
    // there afterwards.
    takeSeat(seat, freeComputerId(room), nullptr);
    seat->isCpu = 1;
    seat->difficulty = difficulty;
}

// After seats have changed their teams, which the computer's fighters have in their names.
void numberSeats(TtRoom *room)
{
    for (i32 i = 0; i < room->seatCount; i++) {
        TtSeat *seat = &room->seats[i];
        char name[32];
        std::snprintf(name, sizeof name, "CPU %s %d", seat->team ? "Red" : "Blue", i + 1);
        // Makes the present order the lobby's order, which matters after seats have been swapped.
        seat->lobbyIndex = i;
        if (seat->isCpu)
            copyName(seat->name, name);
    }
}

// The epoch is checked first, so that a late command is called stale and not blamed on the phase
// or the sender. kTtAccepted is 0, which lets callers write the check as a condition that holds
// only for refusals.
TtResult checkHost(const TtRoom *room, u32 member, u32 epoch, i32 phase)
{
    if (epoch != room->epoch)
        return kTtStale;
    if (phase != room->phase)
        return kTtWrongPhase;
    if (Tt_Seat(room, member) < 0)
        return kTtNotFound;
    return member == room->host ? kTtAccepted : kTtNotAllowed;
}

TtResult checkMember(const TtRoom *room, u32 member, u32 epoch, i32 phase)
{
    if (epoch != room->epoch)
        return kTtStale;
    if (phase != room->phase)
        return kTtWrongPhase;
    return Tt_Seat(room, member) < 0 ? kTtNotFound : kTtAccepted;
}

// Whether all who sit below the seat count have come so far.
bool haveAll(const TtRoom *room, u32 TtSeat::*flag)
{
    return std::all_of(room->seats, room->seats + room->seatCount,
                       [=](const TtSeat &seat) { return !seat.member || seat.*flag; });
}

bool haveBothTeams(const TtRoom *room)
{
    return Tt_TeamCount(room, 0, 1) && Tt_TeamCount(room, 1, 1);
}

// Empty seats go to the end: from here on, seats are the battle's fighters.
void moveTogether(TtRoom *room)
{
    // Each place's number is noted before the move, for restoreLobbyOrder(). Places A, empty, B,
    // empty become A, B, empty, empty with the lobby numbers 0, 2, 1, 3. The move is stable, so
    // the fighters keep their order among themselves.
    TtSeat *end = room->seats + room->seatCount;
    for (i32 i = 0; i < room->seatCount; i++)
        room->seats[i].lobbyIndex = i;
    std::stable_partition(room->seats, end, [](const TtSeat &seat) { return seat.member != 0; });
    std::fill(end, std::end(room->seats), TtSeat{});
}

void restoreLobbyOrder(TtRoom *room)
{
    // Works from a copy, as writing in place would overwrite seats that are still to be read.
    // Empty seats carry their numbers too, so each place below the seat count is written once: B,
    // with lobby number 2, returns to place 2.
    TtSeat seats[kTtSeats];
    std::ranges::copy(room->seats, seats);
    for (i32 i = 0; i < room->seatCount; i++)
        room->seats[seats[i].lobbyIndex] = seats[i];
}

// The computer's fighters go with the host.
void markSeats(TtRoom *room, u32 member, u32 TtSeat::*flag)
{
    // The member must have a seat, or the index would be -1. The callers have made sure of that
    // with checkMember().
    room->seats[Tt_Seat(room, member)].*flag = 1;
    for (i32 i = 0; i < room->seatCount && member == room->host; i++)
        if (room->seats[i].isCpu)
            room->seats[i].*flag = 1;
    changed(room);
}

// Takes the lowest byte first, whatever the machine's own byte order, so that all members get the
// same hash. The value 0x0102 goes in as 02, 01, 00, 00.
void fold(u64 *hash, u64 value, i32 bytes = 4)
{
    for (i32 i = 0; i < bytes; i++)
        *hash = FnvHash_Add(*hash, value >> 8 * i & 0xFF);
}

} // namespace

// A team size outside 2 to 5 or an id that isn't a person's leaves a blank room behind, without a
// host. Otherwise teams alternate over the seats, and the host takes seat 0 and thereby team 0.
void Tt_Open(TtRoom *room, u32 member, const char *name, i32 teamSize, u64 fingerprint)
{
    constexpr i32 kUsualDelay = 2;

    *room = {};
    if (teamSize < 2 || teamSize > 5 || !isMember(member))
        return;
    room->epoch = room->revision = 1;
    room->host = member;
    room->phase = kRoomOpen;
    room->teamSize = teamSize;
    room->seatCount = 2 * teamSize;
    room->resultChoice = kTtUndecided;
    room->inputDelay = kUsualDelay;
    room->fingerprint = fingerprint;
    for (i32 i = 0; i < kTtSeats; i++) {
        room->seats[i].team = i & 1;
        room->seats[i].lobbyIndex = i;
    }
    clearChoices(room);
    takeSeat(&room->seats[0], member, name);
}

TtResult Tt_SetOptions(TtRoom *room, u32 member, u32 epoch, const TtOptions *options)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (!Tt_OptionsValid(options))
        return kTtInvalid;
    // The first options may have any version that passes the check. After that, only options of
    // the same version can replace them.
    if (room->options.version && room->options.version != options->version)
        return kTtMismatch;
    // Sending the same options again costs nobody his choices and makes no command stale.
    if (!std::memcmp(&room->options, options, sizeof *options))
        return kTtAccepted;
    room->options = *options;
    clearChoices(room);
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_SetTeams(TtRoom *room, u32 member, u32 epoch, i32 left, i32 right)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (left < 1 || left > 5 || right < 1 || right > 5)
        return kTtInvalid;
    const i32 count = left + right;
    // People in places that would vanish have to leave or be moved first. The computer's fighters
    // there are simply dropped.
    if (std::any_of(room->seats + count, std::end(room->seats), isHuman))
        return kTtWaiting;

    std::fill(room->seats + count, std::end(room->seats), TtSeat{});
    // Seat 0 is always in team 0 and seat 1 in team 1. The rest of team 0 follows, then the rest
    // of team 1: with 3 against 2 the teams are 0, 1, 0, 0, 1.
    for (i32 i = 0; i < count; i++)
        room->seats[i].team = i == 1 || i > left;
    room->seatCount = count;
    numberSeats(room);
    clearChoices(room);
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_SetMode(TtRoom *room, u32 member, u32 epoch, u32 isFreeForAll)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (isFreeForAll > 1)
        return kTtInvalid;
    if (room->isFreeForAll == isFreeForAll)
        return kTtAccepted;
    room->isFreeForAll = isFreeForAll;
    clearChoices(room);
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_SetSlot(TtRoom *room, u32 member, u32 epoch, i32 seat, u32 isCpu, u32 difficulty)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (seat < 0 || seat >= room->seatCount || isCpu > 1 || difficulty > kTtLastDifficulty)
        return kTtInvalid;
    TtSeat *changing = &room->seats[seat];
    // A person can't be replaced or removed this way, not even by the host.
    if (isHuman(*changing))
        return kTtNotAllowed;

    if (isCpu) {
        // Replaces the "Player" that takeSeatByComputer() leaves: seat 2 becomes "CPU 03". The
        // next numberSeats() gives it a name with its team.
        char name[32];
        std::snprintf(name, sizeof name, "CPU %02d", seat + 1);
        takeSeatByComputer(room, changing, difficulty);
        copyName(changing->name, name);
    } else {
        empty(changing);
        // empty() has set it to 0, which would be a valid character.
        changing->character = -1;
    }
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_SetBattleRules(TtRoom *room, u32 member, u32 epoch, u32 rules)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    // The limit itself is already invalid, unlike the last difficulty, which may still be used.
    if (rules >= kTtBattleRules)
        return kTtInvalid;
    if (room->battleRules == rules)
        return kTtAccepted;
    room->battleRules = rules;
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_MovePlayer(TtRoom *room, u32 member, u32 epoch, i32 from, i32 to)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    const auto isSeat = [=](i32 seat) { return seat >= 0 && seat < room->seatCount; };
    if (!isSeat(from) || !isSeat(to) || !isHuman(room->seats[from]))
        return kTtInvalid;
    if (from != to) {
        // The whole seats change places, then the teams are swapped back, as they belong to the
        // places. Who moves from seat 0 of team 0 to seat 3 of team 1 is in team 1 afterwards. The
        // other place may be empty or taken by anyone.
        std::swap(room->seats[from], room->seats[to]);
        std::swap(room->seats[from].team, room->seats[to].team);
    }
    numberSeats(room);
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_FillCPU(TtRoom *room, u32 member, u32 epoch, u32 difficulty)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (difficulty > kTtLastDifficulty)
        return kTtInvalid;
    // The computer's fighters who are there already are seated anew as well, so that all get the
    // same difficulty.
    for (i32 i = 0; i < room->seatCount; i++)
        if (!isHuman(room->seats[i]))
            takeSeatByComputer(room, &room->seats[i], difficulty);
    numberSeats(room);
    changed(room);
    return kTtAccepted;
}

// From here on seat numbers may mean other people than in the lobby. The epoch stays, and lobby
// commands are refused by their phase instead.
TtResult Tt_BeginSelect(TtRoom *room, u32 member, u32 epoch)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomOpen))
        return refusal;
    if (!haveBothTeams(room))
        return kTtWaiting;
    moveTogether(room);
    clearChoices(room);
    room->phase = kRoomSelect;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_CancelSelect(TtRoom *room, u32 member, u32 epoch)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomSelect))
        return refusal;
    // The order must be restored while the seats still have the numbers from moveTogether().
    // Commands of the selection become stale, as their seat numbers no longer fit.
    restoreLobbyOrder(room);
    clearChoices(room);
    room->phase = kRoomOpen;
    changedEpoch(room);
    return kTtAccepted;
}

TtResult Tt_SetArena(TtRoom *room, u32 member, u32 epoch, u32 stage, u32 music, u32 isChosen)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomSelect))
        return refusal;
    if (stage > kLastStage || music > kLastMusic || isChosen > 1)
        return kTtInvalid;
    // The arena is open only once every fighter is confirmed. It can be set again, since the phase
    // doesn't change here.
    if (!haveAll(room, &TtSeat::isConfirmed))
        return kTtWaiting;
    room->stage = stage;
    room->music = music;
    room->isArenaChosen = isChosen;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_BeginLoad(TtRoom *room, u32 member, u32 epoch, u64 digest)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomSelect))
        return refusal;
    if (!haveAll(room, &TtSeat::isConfirmed))
        return kTtWaiting;
    // The host's digest is the measure: Tt_Loaded() refuses anyone who arrives at another one.
    room->loadDigest = digest;
    room->phase = kRoomLoad;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_Arm(TtRoom *room, u32 member, u32 epoch)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomLoad))
        return refusal;
    // Arming waits for all to have loaded, as Tt_Start() waits for all to have armed, so nobody
    // enters the battle while another is still loading.
    if (!haveAll(room, &TtSeat::isLoaded))
        return kTtWaiting;
    room->phase = kRoomArmed;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_Start(TtRoom *room, u32 member, u32 epoch)
{
    if (const TtResult refusal = checkHost(room, member, epoch, kRoomArmed))
        return refusal;
    if (!haveAll(room, &TtSeat::isArmed))
        return kTtWaiting;
    // Forgets what was chosen after the battle before.
    room->resultChoice = kTtUndecided;
    room->phase = kRoomRunning;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_Join(TtRoom *room, u32 member, const char *name, u64 fingerprint)
{
    if (room->phase != kRoomOpen)
        return kTtWrongPhase;
    // An id that already has a seat is refused too, so nobody sits in a room twice.
    if (!isMember(member) || Tt_Seat(room, member) >= 0)
        return kTtNotFound;
    if (room->fingerprint != fingerprint)
        return kTtMismatch;
    TtSeat *end = room->seats + room->seatCount;
    // Takes the first place without a person, so a newcomer pushes out a computer's fighter if
    // that comes before an empty place. He gets the team of that place.
    TtSeat *seat = std::find_if_not(room->seats, end, isHuman);
    if (seat == end)
        return kTtFull;
    takeSeat(seat, member, name);
    changed(room);
    return kTtAccepted;
}

TtResult Tt_Leave(TtRoom *room, u32 member)
{
    if (Tt_Seat(room, member) < 0)
        return kTtNotFound;
    // Done before the seat is emptied, so the free place appears where it was in the lobby. This
    // moves the seats, which is why the member's seat is looked up again below.
    if (room->phase == kRoomSelect)
        restoreLobbyOrder(room);
    empty(&room->seats[Tt_Seat(room, member)]);
    // Nobody can take over from the host, and from loading on the fighters are fixed, so the room
    // ends. Otherwise those who remain go back to the lobby.
    if (member == room->host || room->phase > kRoomSelect) {
        room->phase = kRoomEnded;
    } else {
        room->phase = kRoomOpen;
        clearChoices(room);
    }
    changedEpoch(room);
    return kTtAccepted;
}

// Takes back a confirmed choice, items included, so that the seat can choose again.
static TtResult withdraw(TtRoom *room, TtSeat *seat)
{
    if (!seat->isConfirmed)
        return kTtWaiting;
    seat->isConfirmed = 0;
    seat->character = -1;
    seat->costume = 0;
    std::ranges::fill(seat->items, 0);
    changed(room);
    return kTtAccepted;
}

TtResult Tt_ChooseSeat(TtRoom *room, u32 member, u32 epoch, i32 seat, i32 character, i32 costume)
{
    constexpr u32 kAnyOrder = 2; // in rooms with these options

    if (const TtResult refusal = checkMember(room, member, epoch, kRoomSelect))
        return refusal;
    if (seat < 0 || seat >= room->seatCount || !room->seats[seat].member)
        return kTtNotFound;
    TtSeat *choosing = &room->seats[seat];
    // The host chooses for the computer's fighters, and everyone else only for himself.
    if (member != (choosing->isCpu ? room->host : choosing->member))
        return kTtNotAllowed;
    // Comes before the question of turns, as a confirmed seat never has the turn and could not
    // take its choice back.
    if (character == -1)
        return withdraw(room, choosing);
    // Usually the turn goes to the first unconfirmed seat of each team, so both teams can choose
    // at the same time. With options of version 2 any unconfirmed seat may choose.
    const bool isHisTurn = room->options.version == kAnyOrder ? !choosing->isConfirmed
                                                              : Tt_Turn(room, static_cast<i32>(choosing->team)) == seat;
    if (!isHisTurn)
        return kTtNotYourTurn;
    if (character < 0 || character > kLastCharacter || costume < 0 || costume > kLastCostume)
        return kTtInvalid;
    choosing->character = character;
    choosing->costume = costume;
    choosing->isConfirmed = 1;
    changed(room);
    return kTtAccepted;
}

TtResult Tt_ChooseItems(TtRoom *room, u32 member, u32 epoch, i32 seat, i32 character, i32 costume, const u16 *items)
{
    // Where items aren't allowed, all of them must be 0. They are checked before the choice is
    // made, so that bad items don't leave a confirmed character behind.
    const bool mayCarry = room->options.version && room->options.named[kTagItems];
    for (i32 i = 0; i < kTtItems; i++)
        if (items[i] > (mayCarry ? kTtLastItem : 0))
            return kTtInvalid;
    const TtResult result = Tt_ChooseSeat(room, member, epoch, seat, character, costume);
    if (result == kTtAccepted && character != -1) {
        std::copy_n(items, kTtItems, room->seats[seat].items);
        // Tt_ChooseSeat() made the hash before the items were stored, so it is made again, without
        // counting a second revision. When a choice is withdrawn, the items are already gone and
        // nothing is stored.
        room->optionsHash = Tt_OptionsHash(room);
    }
    return result;
}

TtResult Tt_Loaded(TtRoom *room, u32 member, u32 epoch, u64 digest)
{
    if (const TtResult refusal = checkMember(room, member, epoch, kRoomLoad))
        return refusal;
    if (digest != room->loadDigest)
        return kTtMismatch;
    markSeats(room, member, &TtSeat::isLoaded);
    return kTtAccepted;
}

TtResult Tt_ArmAck(TtRoom *room, u32 member, u32 epoch)
{
    if (const TtResult refusal = checkMember(room, member, epoch, kRoomArmed))
        return refusal;
    markSeats(room, member, &TtSeat::isArmed);
    return kTtAccepted;
}

void Tt_AfterBattle(TtRoom *room, TtResultChoice choice, u32 gone)
{
    // The choice is the index, so the order here has to follow the values of TtResultChoice.
    constexpr i32 kPhases[] = {kRoomLoad, kRoomSelect, kRoomEnded};

    for (i32 i = 0; i < kTtSeats; i++) {
        TtSeat &seat = room->seats[i];
        if (!seat.member)
            continue;
        // One bit for each seat: 5 means that seats 0 and 2 are gone. The computer takes over with
        // their characters and names, so that a rematch still has all its fighters.
        if (gone >> i & 1) {
            seat.member = freeComputerId(room);
            seat.isCpu = 1;
            seat.difficulty = kTagUsualDifficulty;
        }
        seat.isLoaded = seat.isArmed = seat.hasEnded = 0;
        if (choice == kTtSelectAgain) {
            seat.isConfirmed = 0;
            seat.character = -1;
        }
    }
    room->resultChoice = choice;
    room->phase = kPhases[choice];
    // Made after the seats have changed, as the digest covers who is played by the computer and at
    // what difficulty.
    if (choice == kTtRematch)
        room->loadDigest = Tt_LoadDigest(room);
    changedEpoch(room);
}

i32 Tt_Count(const TtRoom *room)
{
    return static_cast<i32>(std::ranges::count_if(room->seats, [](const TtSeat &seat) { return seat.member != 0; }));
}

i32 Tt_Seat(const TtRoom *room, u32 member)
{
    // Empty seats have member 0, so the search for 0 would find one of them. That is why the id is
    // tested as well.
    const TtSeat *seat = std::ranges::find(room->seats, member, &TtSeat::member);
    return member && seat != std::end(room->seats) ? static_cast<i32>(seat - room->seats) : -1;
}

i32 Tt_Humans(const TtRoom *room)
{
    return static_cast<i32>(std::count_if(room->seats, room->seats + room->seatCount, isHuman));
}

i32 Tt_TeamCount(const TtRoom *room, i32 team, i32 occupiedOnly)
{
    if (team != 0 && team != 1)
        return 0;
    return static_cast<i32>(std::count_if(room->seats, room->seats + room->seatCount, [=](const TtSeat &seat) {
        return static_cast<i32>(seat.team) == team && (seat.member || !occupiedOnly);
    }));
}

// The first seat of the team that is taken but not confirmed, or -1 when the team is done or
// nothing is being selected.
i32 Tt_Turn(const TtRoom *room, i32 team)
{
    if (room->phase != kRoomSelect)
        return -1;
    for (i32 i = 0; i < room->seatCount; i++) {
        const TtSeat &seat = room->seats[i];
        if (static_cast<i32>(seat.team) == team && seat.member && !seat.isConfirmed)
            return i;
    }
    return -1;
}

// Members compare this number, so values, order and widths must be the same for all of them. Names
// and lobby places are left out, as they don't decide the battle.
u64 Tt_LoadDigest(const TtRoom *room)
{
    u64 hash = kFnvStart;
    fold(&hash, kTagMagic);
    fold(&hash, room->isFreeForAll);
    fold(&hash, room->fingerprint, 8);
    for (const i32 value : {room->teamSize, room->time, room->inputDelay, room->seatCount})
        fold(&hash, static_cast<u32>(value));
    if (room->optionsHash)
        fold(&hash, room->optionsHash);
    // The stage counts only together with battle rules. Without them, rooms that differ just in
    // their stage have the same digest.
    if (room->battleRules) {
        fold(&hash, room->battleRules);
        fold(&hash, room->stage);
    }
    for (i32 i = 0; i < std::min(room->seatCount, kTtSeats); i++) {
        const TtSeat &seat = room->seats[i];
        for (const u32 value : {static_cast<u32>(i), seat.team, static_cast<u32>(seat.character),
                                static_cast<u32>(seat.costume), seat.isCpu, seat.difficulty, seat.isConfirmed})
            fold(&hash, value);
    }
    return hash;
}
