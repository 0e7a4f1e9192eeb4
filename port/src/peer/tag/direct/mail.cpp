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
    constexpr std::size_t kMost = 512;
    {
        const std::lock_guard guard(lock_);
        if (inputs_.size() >= kMost)
            hasFailed = true;
        if (hasFailed)
            return false;
        inputs_.push_back(input);
    }
    links.ring();
    return true;
}

std::deque<TagCommandRecord> Mail::takeInputs()
{
    const std::lock_guard guard(lock_);
    return std::exchange(inputs_, {});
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
    constexpr std::size_t kMost = 1024;
    {
        const std::lock_guard guard(lock_);
        TagCommandRecord &last = delivered_[TagSentFrames::numberOf(frame) % delivered_.size()];
        if (isSameFrame(last, frame)) {
            hasFailed = hasFailed || Ttw_Bytes(last) != Ttw_Bytes(frame);
            return;
        }
        if (frames_.size() >= kMost) {
            hasFailed = true;
            return;
        }
        last = frame;
        frames_.push_back({.record = frame, .milliseconds = milliseconds, .isFromRoom = false});
        count_ = frames_.size();
    }
    wakeGame_();
}

std::optional<TagArrival> Mail::read()
{
    const std::lock_guard guard(lock_);
    if (frames_.empty())
        return std::nullopt;
    const TagArrival oldest = frames_.front();
    frames_.pop_front();
    count_ = frames_.size();
    return oldest;
}

bool Mail::knows(const TagCommandRecord &frame)
{
    const std::lock_guard guard(lock_);
    return isSameFrame(delivered_[TagSentFrames::numberOf(frame) % delivered_.size()], frame);
}

} // namespace direct
