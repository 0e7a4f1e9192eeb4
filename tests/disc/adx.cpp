/*
 * Encodes 16-bit samples as one channel of ADX: a header of 64 bytes, then frames of 18 bytes for
 * 32 samples each. The encoder carries the last two decoded samples from frame to frame, so the
 * frames have to be written in order by the same encoder. Samples that don't fill a frame are
 * dropped.
 */
#include "tests/disc/adx.h"

#include "audio/adx/format.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <span>

namespace {

constexpr i32 kFrameSamples = 32;
constexpr i32 kCutoff = 500;

Bytes &putBig(Bytes &bytes, u32 value, i32 size)
{
    // Starts at the top byte: 0x8000 in two bytes gives 0x80, 0x00.
    for (i32 shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes.put(static_cast<u8>(value >> shift));
    return bytes;
}

// Each sample is foretold from the two before it; what is wrong with that gets four bits.
class Encoder {
public:
    explicit Encoder(i32 rate)
    {
        const double a = std::numbers::sqrt2 - std::cos(2 * std::numbers::pi * kCutoff / rate);
        const double b = std::numbers::sqrt2 - 1;
        const double c = (a - std::sqrt((a + b) * (a - b))) / b;
        // Fixed point with 12 fraction bits, so 8192 * c stands for 2c and -4096 * c * c for -c².
        // foretell shifts the 12 bits out again.
        first_ = static_cast<i32>(8192 * c);
        second_ = static_cast<i32>(-4096 * c * c);
    }

    void putFrame(Bytes &bytes, std::span<const i16> samples)
    {
        i32 largest = 0, last = last_, beforeLast = beforeLast_;
        for (const i16 sample : samples) {
            largest = std::max(largest, std::abs(sample - foretell(last, beforeLast)));
            beforeLast = last;
            last = sample;
        }
        // Keeps the largest error within 7 steps: an error of 100 gives scale 15, and 100 / 15
        // rounds to 7. The errors were measured on the original samples and can grow a little in
        // encoding, which the clamp in encode catches.
        const i32 scale = largest / 7 + 1;
        putBig(bytes, scale - 1, 2);
        for (i32 i = 0; i < kFrameSamples; i += 2) {
            const i32 high = encode(samples[i], scale), low = encode(samples[i + 1], scale);
            bytes.put(static_cast<u8>(high << 4 | (low & 15)));
        }
    }

private:
    i32 foretell(i32 last, i32 beforeLast) const { return (first_ * last + second_ * beforeLast) >> 12; }

    i32 encode(i32 sample, i32 scale)
    {
        const i32 foretold = foretell(last_, beforeLast_);
        const i32 value = std::clamp(static_cast<i32>(std::lround((sample - foretold) / double(scale))), -8, 7);
        beforeLast_ = last_;
        // Remembers what a player will have decoded, not the true sample, so that rounding errors
        // don't add up.
        last_ = std::clamp(foretold + value * scale, -32768, 32767);
        return value;
    }

    i32 first_, second_;
    i32 last_ = 0, beforeLast_ = 0;
};

} // namespace

Bytes writeAdx(const Samples &samples, i32 rate, bool loops)
{
    constexpr u32 dataOffset = 64;
    const u32 frames = static_cast<u32>(samples.size()) / kFrameSamples;
    const u32 count = frames * kFrameSamples;

    Bytes bytes;
    putBig(bytes, 0x8000, 2);
    putBig(bytes, dataOffset - 4, 2);
    bytes.u8s({3, 18, 4, 1});
    putBig(bytes, rate, 4);
    putBig(bytes, count, 4);
    putBig(bytes, kCutoff, 2);
    bytes.u8s({3, 0});
    // For 100 looping samples: 3 frames, so the loop ends at sample 96 and at byte 64 + 54 = 118.
    for (const u32 value : {0u, u32{loops}, 0u, dataOffset, loops ? count : 0, dataOffset + 18 * frames})
        putBig(bytes, value, 4);
    bytes.zeros(dataOffset - sizeof kAdxWordless - bytes.size()).put(kAdxWordless);

    Encoder encoder(rate);
    for (u32 i = 0; i < frames; i++)
        encoder.putFrame(bytes, std::span(samples).subspan(i * kFrameSamples, kFrameSamples));
    return bytes;
}
