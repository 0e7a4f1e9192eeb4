/*
 * Applies members' commands to one room and runs its battle. Kernel_Command sends each record to a
 * handler, which changes the room or feeds the ring of inputs, and Kernel_TakeFrame gives out the
 * pending frame once all seats have an input. In a paced battle, Kernel_DeadlineFrame first fills
 * what is missing. Reports that members send every 30 frames are compared, and a run of mismatches
 * ends the room. Seats whose player leaves a battle stay in place with neutral inputs, marked in
 * the inactive mask that most decisions about players go through.
 */
#include "peer/tag/kernel.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr i32 kFramesPerReport = 30;

constexpr u32 bit(i32 seat)
{
    return 1u << seat;
}

void forgetReports(TagKernel *kernel)
{
    std::ranges::fill(kernel->reports, TagKernel::Report{});
    kernel->hasCompared = false;
    // The serial goes on counting through the reset, so a later comparison never takes the number
    // of an earlier one.
    kernel->comparison = {.serial = kernel->comparison.serial};
}

// Takes the epoch and the seat count from the room, so it has to run after the call that changes
// them.
void prepareBattle(TagKernel *kernel)
{
    Tt_InputsReset(&kernel->frames, kernel->room.epoch, Tt_Count(&kernel->room));
    std::ranges::fill(kernel->lastInputs, TagKernel::LastInput{});
    forgetReports(kernel);
}

// A bit for each seat whose player is still there.
u32 playersOf(const TagKernel &kernel)
{
    u32 players = 0;
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (Kernel_HasPlayer(&kernel, seat))
            players |= bit(seat);
    return players;
}

// The result is dropped on purpose: if the seat already has an input for this frame, the ring
// keeps that one.
void putNeutral(TagKernel *kernel, i32 seat, u32 frame)
{
    Tt_InputPut(&kernel->frames, kernel->frames.epoch, seat, frame, kTagNeutralInput);
}

bool isQuickMatchAllowed(const std::optional<TtOptions> &options)
{
    TtOptions usual;
    Tt_OptionsDefault(&usual);
    usual.named[kTagItems] = 0;
    // A quick match may come without options; if it has them, they must be the defaults with
    // kTagItems at 0.
    return !options || !std::memcmp(&*options, &usual, sizeof usual);
}

bool isAllowed(const TagOpenRecord &wanted)
{
    const auto isWithin = [](i32 value, i32 least, i32 most) { return value >= least && value <= most; };
    return isWithin(wanted.teamSize, 2, 5) && isWithin(wanted.time, 0, 4) && isWithin(wanted.inputDelay, 0, 12) &&
           wanted.fillsSeats <= 1 && wanted.difficulty <= kTtLastDifficulty && wanted.isFreeForAll <= 1 &&
           wanted.battleRules < kTtBattleRules && !(wanted.battleRules && wanted.isQuickMatch);
}

TtResult open(TagKernel *kernel, u32 member, const TagOpenRecord &wanted)
{
    TtRoom *room = &kernel->room;
    if (room->phase != kRoomNone)
        return kTtWrongPhase;
    const std::optional<TtOptions> options = Ttw_GetOptions(wanted.options);
    // All checks come before Tt_Open, so a refusal leaves the room as it was. Version 0 means that
    // no options were sent; any other version must decode.
    if (!isAllowed(wanted) || (wanted.options.version && !options) ||
        (wanted.isQuickMatch && !isQuickMatchAllowed(options)))
        return kTtInvalid;

    Tt_Open(room, member, wanted.name, wanted.teamSize, wanted.fingerprint);
    room->time = wanted.time;
    room->inputDelay = wanted.inputDelay;
    room->battleRules = wanted.battleRules;
    if (options)
        room->options = *options;
    // Computed from the room, so the options have to be in it first.
    room->optionsHash = Tt_OptionsHash(room);
    Tt_SetMode(room, member, room->epoch, wanted.isFreeForAll);
    if (wanted.fillsSeats)
        Tt_FillCPU(room, member, room->epoch, wanted.difficulty);
    return kTtAccepted;
}

TtResult join(TagKernel *kernel, u32 member, const TagJoinRecord &joining)
{
    TtRoom *room = &kernel->room;
    if (room->phase == kRoomNone)
        return kTtNotFound;
    // The level a member needs is one above the version of the options, so version 2 asks for
    // level 3. Without options, battle rules ask for level 1 and a plain room for 0.
    const u32 needed = room->options.version ? room->options.version + 1 : room->battleRules != 0;
    return joining.level < needed ? kTtMismatch : Tt_Join(room, member, joining.name, joining.fingerprint);
}

TtResult choose(TtRoom *room, u32 member, const TagChooseRecord &choice)
{
    // A seat of -1 stands for the member's own.
    const i32 seat = choice.seat == -1 ? Tt_Seat(room, member) : choice.seat;
    if (!room->options.version)
        return Tt_ChooseSeat(room, member, choice.epoch, seat, choice.character, choice.costume);
    return Tt_ChooseItems(room, member, choice.epoch, seat, choice.character, choice.costume, choice.items);
}

TtResult setOptions(TtRoom *room, u32 member, const TagSetOptionsRecord &wanted)
{
    const std::optional<TtOptions> options = Ttw_GetOptions(wanted.options);
    return options ? Tt_SetOptions(room, member, wanted.epoch, &*options) : kTtInvalid;
}

TtResult beginLoad(TagKernel *kernel, u32 member, const TagCommandRecord &record)
{
    const TtResult result = Tt_BeginLoad(&kernel->room, member, record.epoch, record.value);
    // Accepted is zero, so this runs on success alone. A refused command must not wipe the inputs
    // and reports of the battle.
    if (!result)
        prepareBattle(kernel);
    return result;
}

// The first inputs that members send are for later frames.
TtResult start(TagKernel *kernel, u32 member, u32 epoch)
{
    const TtResult result = Tt_Start(&kernel->room, member, epoch);
    // With a delay of 3, members send their first input for frame 3, so frames 0, 1 and 2 are
    // filled here for every seat. Without them the first frame would never be complete.
    for (i32 frame = 0; !result && frame < kernel->room.inputDelay; frame++)
        for (i32 seat = 0; seat < kernel->frames.seatCount; seat++)
            putNeutral(kernel, seat, static_cast<u32>(frame));
    return result;
}

TtResult takeInput(TagKernel *kernel, u32 member, const TagInputCommand &sent)
{
    if (kernel->room.phase != kRoomRunning)
        return kTtWrongPhase;
    const i32 sender = Tt_Seat(&kernel->room, member);
    if (sender < 0 || !Kernel_HasPlayer(kernel, sender))
        return kTtNotFound;
    // Without this test the ring would answer kTtStale, and a slow line would look like a refused
    // command.
    if (kernel->pacesInput && sent.epoch == kernel->room.epoch && sent.frame < kernel->frames.next)
        return kTtAccepted; // too late: the frame went out without it
    if (const TtResult refusal = Tt_InputPut(&kernel->frames, sent.epoch, sender, sent.frame, sent.input))
        return refusal;
    // Computer fighters and players who have left send nothing, so each input that comes also
    // fills their seats for its frame. When several members send for the same frame, the repeated
    // neutral inputs are equal and do no harm.
    for (i32 seat = 0; seat < kernel->frames.seatCount; seat++)
        if (!Kernel_HasPlayer(kernel, seat))
            putNeutral(kernel, seat, sent.frame);
    return kTtAccepted;
}

// The computer's fighters are as far as the host.
void followHost(TtRoom *room)
{
    // The host must have a seat here. Flags are only ever added to the computer's seats, so a new
    // host who is less far doesn't set them back.
    const TtSeat &host = room->seats[Tt_Seat(room, room->host)];
    for (TtSeat &seat : room->seats)
        for (u32 TtSeat::*flag : {&TtSeat::isLoaded, &TtSeat::isArmed, &TtSeat::hasEnded})
            if (seat.isCpu)
                seat.*flag |= host.*flag;
}

TtResult endBattle(TtRoom *room, u32 member, u32 epoch)
{
    if (room->phase != kRoomRunning || epoch != room->epoch)
        return kTtWrongPhase;
    if (Tt_Seat(room, member) < 0)
        return kTtNotFound;
    room->seats[Tt_Seat(room, member)].hasEnded = 1;
    followHost(room);
    room->revision++;
    return kTtAccepted;
}

TtResult leaveBattle(TagKernel *kernel, u32 member, u32 epoch, i32 choice)
{
    TtRoom *room = &kernel->room;
    if (room->phase != kRoomRunning || epoch != room->epoch)
        return kTtWrongPhase;
    if (member != room->host)
        return kTtNotAllowed;
    if (choice < kTtRematch || choice > kTtEnd)
        return kTtInvalid;
    // The host can't move the room on while a player still has the end of the battle ahead.
    if (!Kernel_RoundOver(kernel))
        return kTtWaiting;
    // Tt_AfterBattle needs the mask of those who left, so it is cleared only afterwards. The ring
    // is then set up from the epoch and seats that the room has by now.
    Tt_AfterBattle(room, static_cast<TtResultChoice>(choice), kernel->inactive);
    kernel->inactive = 0;
    prepareBattle(kernel);
    return kTtAccepted;
}

// What two members say of the same frame. Nothing when they agree.
TagComparison compare(const TagKernel::Report &report, i32 seatA, i32 seatB, i32 actors)
{
    constexpr i32 kPositions = 3;
    constexpr u32 kDrift = 2;

    TagComparison found = {.seatA = seatA, .seatB = seatB};
    // Unless both sent their words, only the hashes can be compared, and any difference is a
    // mismatch. When both did, the words decide and the hashes aren't looked at.
    if (~report.detailed & (bit(seatA) | bit(seatB))) {
        found.valueA = report.hashes[seatA];
        found.valueB = report.hashes[seatB];
        found.kind = found.valueA == found.valueB ? kSyncEqual : kSyncMismatch;
        return found;
    }
    for (i32 actor = 0; actor < actors; actor++) {
        for (i32 field = 0; field < TagSyncRecord::kWords; field++) {
            const u32 a = report.words[seatA][actor][field], b = report.words[seatB][actor][field];
            if (a == b)
                continue;
            found.kind = kSyncDrift;
            // The first three words may differ by up to 2 either way. In unsigned numbers, 100
            // against 102 gives 0 and passes, 103 against 100 gives 5 and fails, and 100 against
            // 103 wraps to a huge number and fails too. A difference that passes still marks the
            // result as drift.
            if (field < kPositions && a - b + kDrift <= 2 * kDrift)
                continue;
            return {.kind = kSyncMismatch,
                    .actor = actor,
                    .field = field,
                    .seatA = seatA,
                    .seatB = seatB,
                    .valueA = a,
                    .valueB = b};
        }
    }
    return found;
}

// Everybody with the first player.
TagComparison compareAll(const TagKernel::Report &report, u32 players, i32 actors)
{
    TagSyncKind kind = kSyncEqual;
    // With no players this is 32, the loop doesn't run and the result is equal.
    const i32 first = std::countr_zero(players);
    for (i32 seat = first + 1; seat < actors; seat++) {
        if (!(players & bit(seat)))
            continue;
        const TagComparison found = compare(report, first, seat, actors);
        if (found.kind == kSyncMismatch)
            return found;
        // Relies on the order of the enum, in which drift ranks above equal.
        kind = std::max(kind, found.kind);
    }
    return {.kind = kind};
}

// A streak grows only when mismatches follow each other at neighbouring reports. After mismatches
// at 60 and 90 it is 2; if the next comparison is at 150, it starts again at 1. A result that is
// equal or drifts leaves it at 0.
void conclude(TagKernel *kernel, i32 frame, TagComparison found)
{
    const TagComparison last = kernel->comparison;
    const bool goesOn = kernel->hasCompared && last.frame + kFramesPerReport == frame;
    found.serial = last.serial + 1;
    found.frame = frame;
    if (found.kind == kSyncMismatch)
        found.streak = goesOn ? last.streak + 1 : 1;
    kernel->comparison = found;
    kernel->hasCompared = true;
}

void keep(TagKernel::Report *report, i32 sender, const TagSyncRecord &sent)
{
    // Slots are shared by frames 480 apart: 30 and 510 both fall on slot 1. The older report is
    // wiped before the new one is written, so that no seat bits carry over.
    if (report->frame != sent.frame) {
        *report = {};
        report->frame = sent.frame;
    }
    report->seats |= bit(sender);
    report->hashes[sender] = sent.hash;
    if (sent.detail != kTagPaced)
        return;
    report->detailed |= bit(sender);
    std::memcpy(report->words[sender], sent.words, sizeof sent.words);
}

TtResult takeReport(TagKernel *kernel, u32 member, const TagSyncRecord &sent)
{
    constexpr i32 kTolerated = 5;

    TtRoom *room = &kernel->room;
    const i32 sender = Tt_Seat(room, member);
    if (room->phase != kRoomRunning || sent.epoch != room->epoch)
        return kTtWrongPhase;
    if (sender < 0)
        return kTtNotFound;
    if (sent.frame < 0 || sent.frame % kFramesPerReport)
        return kTtInvalid;
    // Comparisons only move forward. A report for a frame at or before the last one compared is
    // accepted but not kept.
    if (kernel->hasCompared && sent.frame <= kernel->comparison.frame)
        return kTtAccepted;

    TagKernel::Report *report = &kernel->reports[sent.frame / kFramesPerReport % TagKernel::kReports];
    // A member may repeat a report, but not change its hash.
    if (report->frame == sent.frame && report->seats & bit(sender))
        return report->hashes[sender] == sent.hash ? kTtAccepted : kTtInvalid;
    const i32 actors = kernel->frames.seatCount;
    if (sent.detail == kTagPaced && (!actors || sent.actors != actors))
        return kTtInvalid;
    keep(report, sender, sent);
    u32 players = playersOf(*kernel);
    // A player who has seen the end is no longer waited for, though his report still counts if it
    // came. The mask clears his bit only when it is missing from the report's seats.
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (room->seats[seat].hasEnded) // he looks at the result, and reports no more
            players &= ~bit(seat) | report->seats;
    if (players & ~report->seats)
        return kTtAccepted; // the others' reports are still to come
    conclude(kernel, sent.frame, compareAll(*report, players, actors));
    // Five mismatches in a row are borne, and the sixth ends the room.
    if (kernel->comparison.streak <= kTolerated)
        return kTtAccepted;
    Kernel_Abort(kernel);
    return kTtDesynchronised;
}

// The computer's fighters and all that others wait for go on without him.
void goOnWithout(TagKernel *kernel, i32 left)
{
    // The seat is kept, since its fighter is still in the battle and the seat count of the ring
    // must not change. His flags are set so that nobody waits for him, and his bit in inactive has
    // to be there before playersOf looks for a new host.
    TtRoom *room = &kernel->room;
    room->revision++;
    room->seats[left].isLoaded = room->seats[left].isArmed = room->seats[left].hasEnded = 1;
    kernel->inactive |= bit(left);
    kernel->lastInputs[left].isValid = false;
    // Inputs he sent ahead are withdrawn and made neutral. Frames that hold nobody else's input
    // are passed over; takeInput or Kernel_DeadlineFrame fills his seat there later.
    for (TtInputRing::Frame &frame : kernel->frames.frames) {
        frame.seats &= ~bit(left);
        if (frame.seats)
            putNeutral(kernel, left, frame.number);
    }
    if (room->seats[left].member != room->host)
        return;
    const u32 players = playersOf(*kernel);
    if (!players) {
        room->phase = kRoomEnded;
        return;
    }
    // The lowest seat with a player takes over: bits 2 and 4 give seat 2. The computer's fighters
    // then catch up with the flags of the new host, as he may be further than the old one.
    room->host = room->seats[std::countr_zero(players)].member;
    followHost(room);
}

// What changes nothing but the room.
TtResult changeRoom(TtRoom *room, u32 member, const TagCommandRecord &record)
{
    const u32 epoch = record.epoch;
    const auto word = [](i32 value) { return static_cast<u32>(value); };

    switch (record.number) {
    case kTagBeginSelect:
        return Tt_BeginSelect(room, member, epoch);
    case kTagChooseFighter:
        return choose(room, member, std::bit_cast<TagChooseRecord>(record));
    case kTagLoaded:
        return Tt_Loaded(room, member, epoch, record.value);
    case kTagArm:
        return Tt_Arm(room, member, epoch);
    case kTagArmed:
        return Tt_ArmAck(room, member, epoch);
    case kTagCancelSelect:
        return Tt_CancelSelect(room, member, epoch);
    case kTagSetTeams:
        return Tt_SetTeams(room, member, epoch, record.a, record.b);
    case kTagSetSlot:
        return Tt_SetSlot(room, member, epoch, record.a, word(record.b), word(record.c));
    case kTagSetArena:
        return Tt_SetArena(room, member, epoch, word(record.a), word(record.b), word(record.c));
    case kTagMovePlayer:
        return Tt_MovePlayer(room, member, epoch, record.a, record.b);
    case kTagResultOpened:
        return endBattle(room, member, epoch);
    case kTagSetBattleRules:
        return Tt_SetBattleRules(room, member, epoch, word(record.a));
    case kTagSetOptions:
        return setOptions(room, member, std::bit_cast<TagSetOptionsRecord>(record));
    default:
        return kTtInvalid;
    }
}

} // namespace

// Commands that touch inputs, reports or the setup of a battle are handled here with the whole
// kernel; the rest go to changeRoom, which sees just the room. Records have the same size, as
// bit_cast demands, so each handler reads the same bytes in its own layout.
TtResult Kernel_Command(TagKernel *kernel, u32 member, const TagCommandRecord &record)
{
    if (record.magic != kTagMagic)
        return kTtMismatch;
    switch (record.number) {
    case kTagOpen:
        return open(kernel, member, std::bit_cast<TagOpenRecord>(record));
    case kTagJoin:
        return join(kernel, member, std::bit_cast<TagJoinRecord>(record));
    case kTagBeginLoad:
        return beginLoad(kernel, member, record);
    case kTagStart:
        return start(kernel, member, record.epoch);
    case kTagKeepAlive:
        return kTtAccepted;
    case kTagInput:
        return takeInput(kernel, member, std::bit_cast<TagInputCommand>(record));
    case kTagSyncReport:
        return takeReport(kernel, member, std::bit_cast<TagSyncRecord>(record));
    case kTagChoose:
        return leaveBattle(kernel, member, record.epoch, record.a);
    default:
        return changeRoom(&kernel->room, member, record);
    }
}

// From loading to the end of the battle the seat must survive its player, so he is only marked as
// gone. In other phases he is taken out by Tt_Leave. The test relies on the order of the phases.
void Kernel_Leave(TagKernel *kernel, u32 member)
{
    const i32 seat = Tt_Seat(&kernel->room, member), phase = kernel->room.phase;
    if (phase >= kRoomLoad && phase <= kRoomRunning && seat >= 0)
        goOnWithout(kernel, seat);
    else
        Tt_Leave(&kernel->room, member);
}

// The revision rises once, however often this is called.
void Kernel_Abort(TagKernel *kernel)
{
    if (kernel->room.phase == kRoomEnded)
        return;
    kernel->room.phase = kRoomEnded;
    kernel->room.revision++;
}

u32 Kernel_DeadlineFrame(TagKernel *kernel)
{
    constexpr u32 kOldest = 4; // frames

    if (kernel->room.phase != kRoomRunning)
        return 0;
    // Kernel_TakeFrame sends this mask but doesn't clear it, so in a paced battle this call comes
    // before each take.
    kernel->late = 0;
    const u32 pending = kernel->frames.next;
    for (i32 seat = 0; seat < kernel->frames.seatCount; seat++) {
        if (Tt_HasInput(&kernel->frames, seat))
            continue;
        const TagKernel::LastInput &last = kernel->lastInputs[seat];
        // A short gap is bridged with the player's last input. If that was for frame 100, frames
        // 101 to 103 repeat it and 104 is neutral.
        const bool repeats = Kernel_HasPlayer(kernel, seat) && last.isValid && pending - last.frame < kOldest;
        TagInputRecord input = repeats ? last.input : kTagNeutralInput;
        input.target = input.special = 0;
        Tt_InputPut(&kernel->frames, kernel->frames.epoch, seat, pending, input);
        // Computer fighters are filled in too, but they are never late.
        if (!kernel->room.seats[seat].isCpu)
            kernel->late |= bit(seat);
    }
    return kernel->late;
}

std::optional<TagCommandRecord> Kernel_TakeFrame(TagKernel *kernel)
{
    auto record = Ttw_New<TagInputsRecord>(kTagInputs, kernel->room.epoch);
    // Read before the take, which moves next on to the following frame.
    record.frame = kernel->frames.next;
    record.pace = kernel->pacesInput ? kTagPaced : 0;
    record.lateSeats = kernel->late;
    if (Tt_InputTake(&kernel->frames, record.inputs))
        return std::nullopt;
    // Only inputs that players sent themselves are remembered. If replacements counted, each would
    // renew the age that Kernel_DeadlineFrame checks, and a silent player's input would repeat
    // without end.
    for (i32 seat = 0; seat < kernel->frames.seatCount; seat++)
        if (Kernel_HasPlayer(kernel, seat) && !(kernel->late & bit(seat)))
            kernel->lastInputs[seat] = {.input = record.inputs[seat], .frame = record.frame, .isValid = true};
    return std::bit_cast<TagCommandRecord>(record);
}

// Copies the last comparison whatever its kind, so the caller has to choose when it is worth
// telling.
TagCommandRecord Kernel_Mismatch(const TagKernel *kernel)
{
    const TagComparison &found = kernel->comparison;
    auto record = Ttw_New<TagMismatchRecord>(kTagMismatch, kernel->room.epoch);
    record.frame = found.frame;
    record.kind = found.kind;
    record.streak = found.streak;
    record.actor = found.actor;
    record.field = found.field;
    record.seatA = found.seatA;
    record.seatB = found.seatB;
    record.valueA = found.valueA;
    record.valueB = found.valueB;
    return std::bit_cast<TagCommandRecord>(record);
}

// The seat must be within the array. Member 0 marks an empty seat.
bool Kernel_HasPlayer(const TagKernel *kernel, i32 seat)
{
    const TtSeat &asked = kernel->room.seats[seat];
    return asked.member && !asked.isCpu && !(kernel->inactive & bit(seat));
}

// Empty seats count as done. Players who left had hasEnded set when they went, and the computer's
// seats get it from the host, so neither holds up the end.
bool Kernel_RoundOver(const TagKernel *kernel)
{
    const auto hasLeft = [](const TtSeat &seat) { return !seat.member || seat.hasEnded; };
    return kernel->room.phase == kRoomRunning && std::ranges::all_of(kernel->room.seats, hasLeft);
}

// Nothing is changed unless the whole snapshot passes: an armed room, at least two humans, every
// taken seat ready, and a load digest that matches one computed anew. The input delay must be 0,
// because here the battle is paced: start then fills no frames ahead, and Kernel_DeadlineFrame
// covers inputs missing at the beginning.
bool Kernel_ImportArmed(TagKernel *kernel, const TagCommandRecord &snapshot)
{
    const std::optional<TagNews> news = Ttw_Decode(snapshot);
    const auto isReady = [](const TtSeat &seat) {
        return !seat.member || (seat.isConfirmed && seat.isLoaded && seat.isArmed);
    };
    if (!news || news->result || news->room.phase != kRoomArmed || Tt_Humans(&news->room) < 2 ||
        news->room.inputDelay || news->room.loadDigest != Tt_LoadDigest(&news->room) ||
        !std::ranges::all_of(news->room.seats, isReady))
        return false;
    kernel->room = news->room;
    kernel->pacesInput = true;
    kernel->inactive = kernel->late = 0;
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (kernel->room.seats[seat].hasEnded) // he left while it was loaded
            kernel->inactive |= bit(seat);
    // Comes last, as it builds the ring from the room just taken over.
    prepareBattle(kernel);
    return true;
}
