#include "peer/tag/coordinator.h"

#include "platform/clock.h"

#include <cstring>

// What changes the room for nobody: a member who says again what he has said, for one.
static bool isSame(const TtRoom &before, TtRoom now)
{
    now.revision = before.revision;
    return !std::memcmp(&before, &now, sizeof now);
}

// Whoever is behind learns the options first, which his snapshot only names.
void TagCoordinator::answer(u32 member, TtResult result, u32 serial)
{
    TtRoom room = kernel_.room;
    if (room.optionsHash)
        send(member, Ttw_OptionsSnapshot(room));
    if (const i32 seat = Tt_Seat(&room, member); room.phase && (seat < 0 || !Kernel_HasPlayer(&kernel_, seat)))
        room.phase = kRoomEnded; // for him: it has gone on without him
    TagCommandRecord snapshot = Ttw_Snapshot(room, member, result, code_);
    snapshot.serial = serial;
    send(member, snapshot);
}

// To him alone. Whoever asks without end mustn't take the way that the others' frames need.
void TagCoordinator::reply(u32 member, TtResult result, u32 serial)
{
    constexpr u32 kMost = 30; // what a line that stood still brings at once, too

    if (member == kernel_.room.host || senders_[member].replies.allows(kMost, 1'000))
        answer(member, result, serial);
}

void TagCoordinator::sendAll(const TagCommandRecord &record)
{
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (Kernel_HasPlayer(&kernel_, seat))
            send(kernel_.room.seats[seat].member, record);
}

void TagCoordinator::tellAll(TtResult result, u32 asker, u32 serial)
{
    for (i32 seat = 0; seat < kTtSeats; seat++) {
        const u32 member = kernel_.room.seats[seat].member;
        if (Kernel_HasPlayer(&kernel_, seat))
            answer(member, result, member == asker ? serial : 0);
    }
}

void TagCoordinator::relayChat(u32 member, TagChatRecord chat)
{
    if (Tt_Seat(&kernel_.room, member) < 0)
        return;
    chat.member = member;
    chat.text[sizeof chat.text - 1] = 0;
    sendAll(std::bit_cast<TagCommandRecord>(chat));
}

// Everybody hears of these, as often as a guest likes. Players stay far below the numbers.
bool TagCoordinator::isTooMuch(u32 member, i32 number)
{
    constexpr u64 kSecond = 1'000;
    constexpr u32 kLines = 3, kChoices = 10;

    if (member == kernel_.room.host)
        return false;
    Sender &sender = senders_[member];
    return (number == kTagChat && !sender.chat.allows(kLines, kSecond)) ||
           (number == kTagChooseFighter && !sender.choices.allows(kChoices, kSecond));
}

void TagCoordinator::take(u32 member, const TagCommandRecord &record)
{
    senders_[member].heard.restart();
    if (record.magic != kTagMagic)
        return reply(member, kTtMismatch, record.serial);
    const bool isIgnored = isTooMuch(member, record.number);
    if (record.number == kTagChat)
        return isIgnored ? void() : relayChat(member, std::bit_cast<TagChatRecord>(record));
    if (isIgnored) // his game waits for an answer
        return reply(member, kTtStale, record.serial);
    const TtRoom before = kernel_.room;
    // The host hasn't heard yet that somebody has changed his fighter: nobody could load the battle that he means.
    const bool isOutdated = record.number == kTagBeginLoad && record.value != Tt_LoadDigest(&kernel_.room);
    const TtResult result = isOutdated ? kTtStale : Kernel_Command(&kernel_, member, record);
    if (record.number == kTagInput) {
        if (!result && !nextFrame_ && member == kernel_.room.host && !Kernel_RoundOver(&kernel_))
            nextFrame_ = Clock_Now();
        return;
    }
    if (record.number == kTagOpen && !result)
        kernel_.room.seed = static_cast<u32>(Clock_Now());
    if (kernel_.room.epoch != before.epoch || Kernel_RoundOver(&kernel_))
        nextFrame_ = 0;
    if (kernel_.room.phase != before.phase)
        phase_.restart();
    if (result == kTtDesynchronised)
        tellAll(result, member, record.serial);
    else if (result || record.number == kTagKeepAlive ||
             (record.number != kTagSyncReport && isSame(before, kernel_.room)))
        reply(member, result, record.serial);
    else if (record.number != kTagSyncReport)
        tellAll(kTtAccepted, member, record.serial);
}

// Whoever has sent his first input sends no more before a frame comes: when the host goes before his own, frames begin
// without it.
void TagCoordinator::leave(u32 member)
{
    Kernel_Leave(&kernel_, member);
    if (kernel_.room.phase != kRoomRunning || Kernel_RoundOver(&kernel_))
        nextFrame_ = 0;
    else if (!nextFrame_)
        nextFrame_ = Clock_Now();
    tellAll(kTtAccepted);
}

u32 TagCoordinator::findSilent()
{
    constexpr u64 kSilence = 60'000; // games say nothing while they load
    constexpr u64 kLongestLoad = 120'000;

    const i32 phase = kernel_.room.phase;
    const auto holdsUp = [&](const TtSeat &seat) {
        const bool isReady = phase == kRoomLoad ? seat.isLoaded : phase != kRoomArmed || seat.isArmed;
        return senders_[seat.member].heard.reached(kSilence) || (!isReady && phase_.reached(kLongestLoad));
    };
    for (i32 seat = 0; seat < kTtSeats && phase != kRoomEnded; seat++) {
        if (Kernel_HasPlayer(&kernel_, seat) && holdsUp(kernel_.room.seats[seat]))
            return kernel_.room.seats[seat].member;
    }
    return 0;
}

void TagCoordinator::tick()
{
    constexpr u64 kPeriod = 29'239'766; // nanoseconds: 34.2 frames a second
    constexpr i32 kAtOnce = 4;

    const u64 now = Clock_Now();
    for (i32 i = 0; i < kAtOnce && nextFrame_ && now >= nextFrame_ && kernel_.room.phase == kRoomRunning; i++) {
        Kernel_DeadlineFrame(&kernel_);
        if (const std::optional<TagCommandRecord> frame = Kernel_TakeFrame(&kernel_))
            sendFrame(*frame);
        nextFrame_ += kPeriod;
    }
    if (nextFrame_ && nextFrame_ + kAtOnce * kPeriod < now)
        nextFrame_ = now; // what was missed longer ago isn't caught up
}
