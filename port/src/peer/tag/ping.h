// How long another one took to answer, in milliseconds: the shortest of the newest times counts.
#pragma once

#include "platform/types.h"

#include <algorithm>

struct TagPing {
    static constexpr u32 kSamples = 8;

    i32 samples[kSamples];
    u32 count;
    u32 answered; // the newest question's number

    void add(i32 milliseconds) { samples[count++ % kSamples] = milliseconds; }
    i32 get() const // -1 until it is known
    {
        return count ? *std::min_element(samples, samples + std::min(count, kSamples)) : -1;
    }
};
