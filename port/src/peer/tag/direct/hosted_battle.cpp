/*
 * Runs a battle's kernel on the host and hands out its frames: to the members at once, to the
 * service in unbroken number order. stream() sets the service's next number, sendFrame() passes on
 * the frame that matches it, and resend() makes up what was missed. A gap too old to fill stops
 * the stream until stream() is called again.
 */
#include "peer/tag/direct/hosted_battle.h"

namespace direct {

bool HostedBattle::start()
{
    return Kernel_Command(&kernel_, kernel_.room.host, Ttw_Request(kTagStart, kernel_.room.epoch)) == kTtAccepted;
}

void HostedBattle::follow(const TtRoom &room)
{
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (room.seats[seat].hasEnded && !kernel_.room.seats[seat].hasEnded)
            take(room.seats[seat].member, Ttw_Request(kTagResultOpened, room.epoch));
}

void HostedBattle::sendFrame(const TagCommandRecord &frame)
{
    frames_.add(frame);
    toMembers_(frame);
    // A frame ahead of the service's next number waits in frames_ for resend(), or the order would
    // break.
    if (!isStreaming_ || nextStreamed_ != TagSentFrames::numberOf(frame))
        return;
    toService_(frame);
    nextStreamed_++;
}

void HostedBattle::stream(u32 next)
{
    isStreaming_ = true;
    nextStreamed_ = next;
    resends_ = {};
}

// A few at a time, so that the line stays free for inputs.
void HostedBattle::resend()
{
    constexpr u64 kPause = 250;
    constexpr i32 kAtOnce = 16;

    const std::optional<u32> oldest = frames_.oldest();
    if (!isStreaming_ || !oldest || !resends_.isDue(kPause))
        return;
    // With 100 wanted and 130 the oldest held, the frames are copied to kept_, since frames_ moves
    // on, and findGap() offers 130.
    if (nextStreamed_ < *oldest && !kept_.find(nextStreamed_)) {
        kept_ = frames_;
        isStreaming_ = false;
        tells_ = {};
        return;
    }
    for (i32 i = 0; i < kAtOnce; i++) {
        const TagCommandRecord *kept = kept_.find(nextStreamed_);
        const TagCommandRecord *frame = kept ? kept : frames_.find(nextStreamed_);
        if (!frame)
            return;
        toService_(*frame);
        nextStreamed_++;
    }
}

std::optional<u32> HostedBattle::findGap()
{
    constexpr u64 kPause = 2000;

    const std::optional<u32> first = kept_.oldest();
    return !isStreaming_ && first && tells_.isDue(kPause) ? first : std::nullopt;
}

} // namespace direct
