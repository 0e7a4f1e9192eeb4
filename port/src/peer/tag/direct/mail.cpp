/*
 * Passes inputs and the newest snapshot from the game's thread to the links' thread, and frames
 * back. Each side rings or wakes the other after leaving something. hasFailed stays set once a
 * queue is full or a repeated frame differs, until Session::reset() clears it.
 */
#include "peer/tag/direct/mail.h"

#include "peer/tag/sent_frames.h"

#include <utility>

namespace direct {

namespace {

bool isSameFrame(const TagCommandRecord &a, const TagCommandRecord &b)
{
    return a.number == b.number && a.epoch == b.epoch && TagSentFrames::numberOf(a) == TagSentFrames::numberOf(b);
}

} // namespace

bool Mail::send(const TagCommandRecord &input)
{
    if (!hasFailed && !inputs_.put(input))
        hasFailed = true;
    links.ring();
    return !hasFailed;
}

void Mail::follow(const TagCommandRecord &snapshot)
{
    {
        const std::lock_guard guard(lock_);
        snapshot_ = snapshot;
    }
    links.ring();
}

std::optional<TagCommandRecord> Mail::takeSnapshot()
{
    const std::lock_guard guard(lock_);
    return std::exchange(snapshot_, std::nullopt);
}

// Frames come several times, since a link may lose some.
void Mail::deliver(const TagCommandRecord &frame, u64 milliseconds)
{
    {
        const std::lock_guard guard(lock_);
        // A frame's number picks its slot, so 700 lands in 188 and replaces frame 188; the full
        // comparison tells the two apart.
        TagCommandRecord &last = delivered_[TagSentFrames::numberOf(frame) % delivered_.size()];
        if (isSameFrame(last, frame)) {
            if (Ttw_Bytes(last) != Ttw_Bytes(frame))
                hasFailed = true;
            return;
        }
        if (!frames_.put({.record = frame, .milliseconds = milliseconds, .isFromRoom = false})) {
            hasFailed = true;
            return;
        }
        // Noted only once it is queued, or knows() would claim a frame that the game never gets.
        last = frame;
    }
    wakeGame_();
}

bool Mail::knows(const TagCommandRecord &frame)
{
    const std::lock_guard guard(lock_);
    return isSameFrame(delivered_[TagSentFrames::numberOf(frame) % delivered_.size()], frame);
}

} // namespace direct
