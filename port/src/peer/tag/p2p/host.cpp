/*
 * Runs the room on one player's machine: it feeds commands from the guests and from its own game
 * to the kernel and sends out the answers and frames. Guests are greeted with a hello, whose
 * answer tells which rules they know, and are admitted once they have a seat. Until then nothing
 * but that answer is heard from them. Frames are kept for as long as their epoch lasts, so that a
 * guest can ask for lost ones. Regular work ticks the room, renews its lease and looks after
 * silent members.
 */
#include "peer/tag/p2p/host.h"

#include <algorithm>
#include <cstdio>

namespace p2p {

Host::Host(Mailbox &mailbox, Signals &signals, const Admission &admission, const TagCommandRecord &opening)
    : Room(mailbox, signals, admission), TagCoordinator(admission.code), opening_(std::bit_cast<TagOpenRecord>(opening))
{
    if (const TtResult refusal = Kernel_Command(&kernel_, kHost, opening)) {
        std::fprintf(stderr, "P2P local room rejected: %d\n", refusal);
        mailbox.fail();
        return;
    }
    kernel_.room.seed = static_cast<u32>(Clock_Now());
    epoch_ = kernel_.room.epoch;
    answer(kHost, kTtAccepted, 0);
    mailbox.isOpen = true;
}

// A guest whose link just ends believes that it was lost. What fails here is that the host's own game doesn't keep up.
Host::~Host()
{
    // The room has ended already, so there is nothing left to abort or to tell the guests.
    if (kernel_.room.phase == kRoomEnded)
        return;
    Kernel_Abort(&kernel_);
    for (const auto &[id, member] : members_)
        if (member.isAdmitted)
            answer(id, mailbox_.failure ? kTtHostTooSlow : kTtAccepted, 0);
}

void Host::send(u32 member, const TagCommandRecord &record)
{
    // The host's own game has no link and gets its records straight through the mailbox.
    if (member == kHost)
        mailbox_.give(record, Clock_Ms());
    else
        links_.send(member, kControl, record);
}

// Each goes out three times, since a link may lose some of them.
void Host::sendFrame(const TagCommandRecord &frame)
{
    send(kHost, frame);
    frames_.add(frame);
    for (const TagCommandRecord &newest : frames_.newest())
        for (const auto &[id, member] : members_)
            if (member.isAdmitted)
                links_.send(id, kInputs, newest);
}

void Host::met(u32 id, Member &member)
{
    constexpr i32 kVersion = 2;

    // Tried before the hello is answered, since a room without battle rules or options takes
    // guests of unknown version.
    admit(id, member);
    TagCommandRecord hello = Ttw_Request(kHello, epoch_);
    hello.a = 0;
    hello.b = kVersion;
    links_.send(id, kControl, hello);
}

// Whoever hasn't answered the hello yet may not know the room's rules.
void Host::admit(u32 id, Member &member)
{
    const TtRoom &room = kernel_.room;
    const i32 known = member.version.value_or(0);
    // Battle rules need an answer of whatever version, while options need one of at least 1. So a
    // guest who answers 0 can enter a room with battle rules, but not one with options.
    if (member.isAdmitted || !isReady(id) || (room.battleRules && !member.version) || (room.options.version && !known))
        return;
    auto join = Ttw_New<TagJoinRecord>(kTagJoin, room.epoch);
    join.fingerprint = opening_.fingerprint;
    // 0 stands for no answer, so the versions are moved up by one: 0 becomes 1 and 2 becomes 3.
    join.level = member.version ? static_cast<u32>(known) + 1 : 0;
    member.name.copy(join.name, sizeof join.name - 1);
    take(id, std::bit_cast<TagCommandRecord>(join));
    // The seat tells whether the join worked. Without one he stays outside, and a later hello
    // answer tries again.
    member.isAdmitted = Tt_Seat(&room, id) >= 0;
}

void Host::hear(u32 id, Member &member, const TagLinkNews &news)
{
    constexpr i32 kNewest = 2;
    constexpr u32 kRequests = 20; // a second; he asks for ten

    const TagCommandRecord &record = news.record;
    const bool isControl = news.channel == kControl;
    if (record.number == kHello && isControl) {
        if (record.a != 1)
            return;
        member.version = std::clamp(record.b, 0, kNewest);
        return admit(id, member);
    }
    // Apart from input, commands count only on the control channel.
    if (!member.isAdmitted || (!isControl && record.number != kTagInput))
        return;
    if (record.number != kMissing)
        command(id, record);
    else if (member.requests.allows(kRequests, 1'000))
        sendMissing(id, record);
}

void Host::sendMissing(u32 member, const TagCommandRecord &request)
{
    // Frame numbers start again with each epoch, so a number from another one would mean a
    // different frame.
    if (request.epoch != epoch_)
        return;
    for (const TagCommandRecord &frame : frames_.from(static_cast<u32>(request.a)))
        links_.send(member, kControl, frame);
}

void Host::command(u32 member, const TagCommandRecord &record)
{
    const i32 number = record.number;
    // The signed difference keeps working when the epoch wraps around: 4 in a room at 5 gives -1
    // and is stale. Input and keep-alives go on to the kernel even so.
    const bool isStale = static_cast<i32>(record.epoch - kernel_.room.epoch) < 0;
    if (number == kTagOpen || number == kTagJoin)
        return; // everybody is in already
    if (isStale && number != kTagInput && number != kTagKeepAlive)
        return reply(member, kTtAccepted, 0); // he hasn't heard yet how the room has changed
    if (number == kTagSetBattleRules || number == kTagSetOptions)
        if (const TtResult refusal = judgeRules(record))
            return reply(member, refusal, record.serial);
    take(member, record);
    reportMismatch();
    // The command may have moved the room to a new epoch. Its frames start at 0 again, so the old
    // ones mustn't be found under the same numbers.
    if (epoch_ == kernel_.room.epoch)
        return;
    epoch_ = kernel_.room.epoch;
    frames_.clear();
}

// For the log of this player's game.
void Host::reportMismatch()
{
    const TagComparison &found = kernel_.comparison;
    // The serial is stored at every call, so each comparison is reported at most once.
    if (std::exchange(reported_, found.serial) != found.serial && found.kind == kSyncMismatch)
        mailbox_.give(Kernel_Mismatch(&kernel_), Clock_Ms());
}

// Everybody must know rules of this version.
TtResult Host::judgeRules(const TagCommandRecord &record) const
{
    if (opening_.isQuickMatch)
        return kTtWrongPhase;
    // Battle rules ask for version 0, so any answered hello will do. Options of version 2 are
    // refused as long as an admitted member knows just version 1.
    const u32 version =
        record.number == kTagSetOptions ? std::bit_cast<TagSetOptionsRecord>(record).options.version : 0;
    const bool isKnown = std::ranges::all_of(members_, [version](const auto &entry) {
        const Member &member = entry.second;
        return !member.isAdmitted || (member.version && static_cast<u32>(*member.version) >= version);
    });
    return isKnown ? kTtAccepted : kTtMismatch;
}

void Host::lost(u32 id, const Member &member)
{
    // Whoever wasn't admitted has no place in the room to give up.
    if (member.isAdmitted)
        leave(id);
}

void Host::work()
{
    constexpr u64 kLease = 60'000;

    tick();
    const i32 phase = kernel_.room.phase;
    // Asked for at once when the phase changes, since that decides whether others may join, and
    // otherwise once a minute.
    if (phase == leasedPhase_ && !leased_.reached(kLease))
        return;
    leased_.restart();
    leasedPhase_ = phase;
    ask("lease", {{"joinable", phase == kRoomOpen}});
}

void Host::checkMembers()
{
    constexpr u64 kForAdmission = 15'000, kRecently = 4'000;

    // findSilent() gives 0 when nobody is silent. Each guest it names leaves before the next
    // search. If it is the host's own game, the connection fails instead, and the destructor tells
    // the guests why.
    while (const u32 silent = findSilent()) {
        if (silent == kHost)
            return mailbox_.fail();
        leave(silent);
    }
    const u64 now = Clock_Ms();
    // Stays -1 when no member has answered within the last four seconds; otherwise the ping shown
    // is that of the slowest one.
    i32 slowest = -1;
    for (const auto &[id, member] : members_) {
        if (!member.isAdmitted && member.since.reached(kForAdmission) && links_.isOpen(id, kControl))
            answer(id, kTtMismatch, 0);
        if (member.answeredAt && now - member.answeredAt < kRecently)
            slowest = std::max(slowest, member.roundTrip);
    }
    mailbox_.ping = slowest;
}

} // namespace p2p
