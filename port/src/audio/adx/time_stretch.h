// Changes a stream's speed without changing its pitch: pieces of the stream follow one another closer or further apart
// than they lie in it, and each is faded into the next where the two are most alike.
#pragma once

#include "audio/adx/track.h"

#include <span>

using StereoFrames = std::span<StereoFrame>;

class TimeStretch {
public:
    static constexpr i32 kNormalSpeed = 1000;

    // The next piece of the track at this speed, valid until the next call. Empty at the end.
    StereoFrames next(AdxTrack &track, i32 speed);

private:
    static constexpr u32 kCapacity = 12288;
    static constexpr u32 kMaxOverlap = 512;
    static constexpr u32 kMaxSegment = 4096;

    StereoFrames takeRest();
    StereoFrames stretched(AdxTrack &track, i32 speed);
    u32 bestOffset(u32 search, u32 overlap) const;

    StereoFrame buffer_[kCapacity];
    StereoFrame tail_[kMaxOverlap]; // what followed the last piece
    StereoFrame piece_[kMaxSegment];
    u32 buffered_ = 0;
    bool hasTail_ = false;
    double remainder_ = 0; // of a frame
};
