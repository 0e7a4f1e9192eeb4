// Reads a part of the video stream bit by bit, the highest first. Behind its end there are zeros.
#pragma once

#include "platform/types.h"

#include <cstring>
#include <span>

class BitReader {
public:
    explicit BitReader(std::span<const u8> data) : next_(data.data()), end_(next_ + data.size()) { refill(); }

    // Up to 32 bits that are there after a refill. Every reader below leaves at least 56 of them.
    u32 peek(u32 count) const { return static_cast<u32>(bits_ >> (64 - count)); }
    void drop(u32 count)
    {
        bits_ <<= count;
        count_ -= count;
    }
    void refill()
    {
        if (end_ - next_ >= 8) {
            u64 ahead;
            std::memcpy(&ahead, next_, sizeof(ahead));
            bits_ |= __builtin_bswap64(ahead) >> count_;
            next_ += (63 - count_) / 8;
            count_ |= 56;
            return;
        }
        for (; count_ <= 56; count_ += 8) {
            if (next_ < end_)
                bits_ |= u64{*next_++} << (56 - count_);
        }
    }

    u32 get(u32 count)
    {
        const u32 value = peek(count);
        skip(count);
        return value;
    }
    void skip(u32 count)
    {
        drop(count);
        refill();
    }

private:
    const u8 *next_;
    const u8 *end_;
    u64 bits_ = 0;
    u32 count_ = 0; // valid bits
};
