// The newest frames that a host has sent in this battle. Links may lose some, and then they go out again.
#pragma once

#include "peer/tag/wire.h"

#include <algorithm>
#include <deque>
#include <span>
#include <vector>

class TagSentFrames {
public:
    void clear() { frames_.clear(); }
    void add(const TagCommandRecord &frame)
    {
        constexpr std::size_t kMost = 512;

        frames_.push_back(frame);
        if (frames_.size() > kMost)
            frames_.pop_front();
    }

    // Each frame goes out with the next two as well. The oldest comes first.
    std::vector<TagCommandRecord> newest() const
    {
        constexpr std::size_t kTimes = 3;
        return {frames_.end() - static_cast<i64>(std::min(frames_.size(), kTimes)), frames_.end()};
    }

    // Those from this number on, but only so many at once.
    std::vector<TagCommandRecord> from(u32 number) const
    {
        constexpr std::size_t kAtOnce = 16;

        const auto first = std::ranges::find_if(
            frames_, [number](const TagCommandRecord &frame) { return numberOf(frame) >= number; });
        const auto count = std::min<std::ptrdiff_t>(frames_.end() - first, kAtOnce);
        return {first, first + count};
    }

    const TagCommandRecord *find(u32 number) const
    {
        const auto found = std::ranges::find(frames_, number, numberOf);
        return found == frames_.end() ? nullptr : &*found;
    }

    std::optional<u32> oldest() const
    {
        return frames_.empty() ? std::nullopt : std::optional(numberOf(frames_.front()));
    }

    static u32 numberOf(const TagCommandRecord &frame) { return std::bit_cast<TagInputsRecord>(frame).frame; }

private:
    std::deque<TagCommandRecord> frames_;
};
