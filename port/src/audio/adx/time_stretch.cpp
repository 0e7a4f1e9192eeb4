/*
 * Hands out a track's frames piece by piece at the speed asked for. At normal speed they come
 * straight from the decoder; at any other, they pass through a buffer from which overlapping
 * segments are cut and faded together. The buffer, the tail and the remainder carry over from call
 * to call, so one object must serve a single track.
 */
#include "audio/adx/time_stretch.h"

#include <algorithm>
#include <utility>

namespace {

i32 mono(StereoFrame frame)
{
    // The sum isn't halved: it is only compared, and needs more than 16 bits.
    return frame.left + frame.right;
}

i16 fade(i16 from, i16 to, float amount)
{
    return static_cast<i16>(from * (1 - amount) + to * amount);
}

} // namespace

StereoFrames TimeStretch::next(AdxTrack &track, i32 speed)
{
    if (speed != kNormalSpeed)
        return stretched(track, speed);
    if (buffered_)
        return takeRest();
    return {piece_, track.decode(piece_)};
}

// What was decoded and not played yet is played as it is, at the end and when the speed becomes normal.
StereoFrames TimeStretch::takeRest()
{
    hasTail_ = false;
    return {buffer_, std::exchange(buffered_, 0)};
}

StereoFrames TimeStretch::stretched(AdxTrack &track, i32 speed)
{
    // Pieces of 40 ms that overlap by 8 ms. The place of each is sought within 15 ms.
    const u32 rate = track.header().rate;
    const u32 segment = std::min(rate / 25, kMaxSegment);
    const u32 overlap = std::min(rate / 125, kMaxOverlap);
    const u32 search = rate * 15 / 1000;
    const u32 length = segment - overlap;

    // At 48000 Hz, length is 1920 - 384 = 1536. Speed 1500 moves on 2304 frames for each 1536
    // played; the remainder keeps fractions from adding up to drift.
    const double exact = speed * static_cast<double>(length) / 1000 + remainder_;
    const u32 advance = static_cast<u32>(exact);
    remainder_ = exact - advance;

    const u32 need = segment + search;
    while (buffered_ < std::max(need, advance) && buffered_ + AdxTrack::kMaxFrames <= kCapacity) {
        const u32 count = track.decode(buffer_ + buffered_);
        if (!count)
            break;
        buffered_ += count;
    }
    // Too little is left to search in, so the track ends unstretched.
    if (buffered_ < need)
        return takeRest();

    const u32 offset = hasTail_ ? bestOffset(search, overlap) : 0;
    const StereoFrame *from = buffer_ + offset;
    std::copy_n(from, length, piece_);
    for (u32 i = 0; hasTail_ && i < overlap; i++) {
        const float amount = static_cast<float>(i) / overlap;
        piece_[i] = {fade(tail_[i].left, from[i].left, amount), fade(tail_[i].right, from[i].right, amount)};
    }
    std::copy_n(from + length, overlap, tail_);
    hasTail_ = true;

    // Counted from the buffer's start and not from the chosen offset, so that the search doesn't
    // alter the average speed.
    const u32 used = std::min(buffered_, advance);
    std::copy(buffer_ + used, buffer_ + buffered_, buffer_);
    buffered_ -= used;
    return {piece_, length};
}

// Every second frame is enough to find the place.
u32 TimeStretch::bestOffset(u32 search, u32 overlap) const
{
    i32 wanted[kMaxOverlap / 2], heard[kCapacity / 2];
    const u32 count = (overlap + 1) / 2, places = (search + 1) / 2;
    for (u32 i = 0; i < count; i++)
        wanted[i] = mono(tail_[2 * i]);
    for (u32 i = 0; i < count + places; i++)
        heard[i] = mono(buffer_[2 * i]);

    u32 best = 0;
    i64 highest = 0;
    for (u32 place = 0; place < places; place++) {
        i64 likeness = 0;
        for (u32 i = 0; i < count; i++)
            likeness += i64{wanted[i]} * heard[place + i];
        // The first place is taken even if its likeness is negative.
        if (place == 0 || likeness > highest) {
            highest = likeness;
            best = place;
        }
    }
    return 2 * best;
}
