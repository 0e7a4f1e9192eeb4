/*
 * Passes the host's records on to the guest's game and the game's own to the host. Snapshots say
 * which epoch and phase hold; frames are numbered from 0 in each epoch and reach the mailbox
 * without gaps and in order. Those that come too early wait in a map, and while some do, work()
 * keeps asking the host for what is missing.
 */
#include "peer/tag/p2p/guest.h"

#include "peer/tag/sent_frames.h"

namespace p2p {

void Guest::hearGame(const TagCommandRecord &record)
{
    links_.send(kHost, record.number == kTagInput ? kInputs : kControl, record);
}

void Guest::hear(u32, Member &host, const TagLinkNews &news)
{
    const bool isControl = news.channel == kControl;
    if (news.record.number == kTagInputs)
        takeFrame(news);
    else if (!isControl)
        return;
    else if (news.record.number == kHello)
        answerHello(news.record);
    else if (news.record.number == kTagSnapshot)
        takeSnapshot(host, news);
    else if (news.record.number == kTagSharedOptions || news.record.number == kTagChat)
        mailbox_.give(news.record, news.milliseconds);
}

void Guest::answerHello(const TagCommandRecord &hello)
{
    constexpr i32 kNewest = 2;
    // An a of 0 is the host's question, and 1 marks an answer. The version sent back is the lower
    // of his and ours, but at least 1.
    if (hello.a)
        return;
    TagCommandRecord answer = hello;
    answer.a = 1;
    answer.b = hello.b < kNewest ? 1 : kNewest;
    links_.send(kHost, kControl, answer);
}

void Guest::takeSnapshot(Member &host, const TagLinkNews &news)
{
    const std::optional<TagNews> room = Ttw_Decode(news.record);
    if (!room || room->recipient != admission_.self || room->room.host != kHost)
        return;
    const u32 epoch = room->room.epoch;
    // The signed difference survives the epoch's wrapping around: 1 after 0xFFFFFFFF counts as
    // newer. An epoch_ of 0 means that no snapshot has been taken yet.
    if (epoch_ && static_cast<i32>(epoch - epoch_) < 0)
        return;
    if (epoch != epoch_) {
        epoch_ = epoch;
        nextFrame_ = 0;
        early_.clear();
    }
    phase_ = room->room.phase;
    host.isAdmitted = true;
    mailbox_.give(news.record, news.milliseconds);
    mailbox_.isOpen = true;
    // Frames may have come before the snapshot that says the battle runs.
    giveFrames();
}

void Guest::takeFrame(const TagLinkNews &news)
{
    constexpr u32 kMostAhead = 511;

    const u32 frame = TagSentFrames::numberOf(news.record);
    if (news.record.epoch != epoch_ || frame < nextFrame_)
        return;
    // If frame 100 is next, 611 may still wait, but 612 ends the connection.
    if (frame - nextFrame_ > kMostAhead)
        return mailbox_.fail();
    // The host sends frames repeatedly; the first copy stays.
    early_.try_emplace(frame, news);
    giveFrames();
}

void Guest::giveFrames()
{
    while (phase_ == kRoomRunning && !early_.empty() && early_.begin()->first == nextFrame_) {
        const TagLinkNews &next = early_.begin()->second;
        mailbox_.give(next.record, next.milliseconds);
        early_.erase(early_.begin());
        nextFrame_++;
    }
}

void Guest::work()
{
    constexpr u64 kForFirstSnapshot = 60'000, kBetweenRequests = 100;

    if (!mailbox_.isOpen && entered_.reached(kForFirstSnapshot))
        mailbox_.fail();
    if (early_.empty() || !asks_.isDue(kBetweenRequests))
        return;
    TagCommandRecord request = Ttw_Request(kMissing, epoch_);
    request.a = static_cast<i32>(nextFrame_);
    links_.send(kHost, kControl, request);
}

void Guest::measured(i32 roundTrip)
{
    ping_.add(roundTrip);
    mailbox_.ping = ping_.get();
}

} // namespace p2p
