/*
 * Packs samples into blocks of 16 bytes and puts them into a bank behind a start of 32 bytes,
 * followed by a header and a sequence without content. SoundBank keeps sounds by effect number;
 * write() packs them in that order, notes where each begins in the body, and hands these offsets
 * to writeHeader.
 */
#include "tests/disc/sound_bank.h"

#include <algorithm>
#include <limits>

namespace {

constexpr u32 kBlockSamples = 28;

enum BlockFlag : u8 {
    kLast = 1,
    kRepeat = 3, // the last one, too
    kLoopStart = 4,
};

// Weights of the last two samples in 64ths, hence the shift by 6 in encode().
constexpr i32 kFilters[][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
constexpr i32 kShifts = 13;

struct Block {
    i32 filter, shift;
    i32 history[2];
    u8 nibbles[kBlockSamples];
    i64 error = 0;
};

// Each sample is told as its difference from what the two before it, as they will be decoded, let expect.
Block encode(const i16 *samples, const i32 history[2], i32 filter, i32 shift)
{
    Block block{filter, shift, {history[0], history[1]}, {}};
    auto &[last, beforeLast] = block.history;
    for (u32 i = 0; i < kBlockSamples; i++) {
        const i32 expected = (last * kFilters[filter][0] + beforeLast * kFilters[filter][1] + 32) >> 6;
        const i32 step = 1 << (12 - shift);
        const i32 difference = samples[i] - expected;
        // Half a step, with the sign of the difference, rounds to the nearest step, as division
        // cuts towards zero. With a step of 16, a difference of 100 gives 108 / 16 = 6, which is
        // decoded as 96.
        const i32 nibble = std::clamp((difference + (difference < 0 ? -step : step) / 2) / step, -8, 7);
        beforeLast = last;
        last = std::clamp(nibble * step + expected, -32768, 32767);
        block.nibbles[i] = nibble & 15;
        // In 64 bits, because a difference of 65535 squared doesn't fit into 32.
        block.error += i64{last - samples[i]} * (last - samples[i]);
    }
    return block;
}

Block encodeBest(const i16 *samples, const i32 history[2])
{
    // Tries all 5 filters with all 13 shifts from the same history. Of equal errors the first
    // wins, so silence gets filter 0 and shift 0.
    Block best{};
    best.error = std::numeric_limits<i64>::max();
    for (i32 filter = 0; filter < static_cast<i32>(std::size(kFilters)); filter++) {
        for (i32 shift = 0; shift < kShifts; shift++) {
            const Block block = encode(samples, history, filter, shift);
            if (block.error < best.error)
                best = block;
        }
    }
    return best;
}

u8 flagsOf(bool isFirst, bool isLast, bool loops)
{
    if (!loops)
        return isLast ? kLast : 0;
    // A loop of a single block is both first and last and gets 4 | 3 = 7.
    return (isFirst ? kLoopStart : 0) | (isLast ? kRepeat : 0);
}

Bytes startChunk(const char (&tag)[9])
{
    Bytes chunk;
    for (const char letter : std::string_view(tag, 8))
        chunk.put(letter);
    return chunk;
}

} // namespace

Bytes packSound(const Samples &samples, bool loops)
{
    Samples padded = samples;
    // Fills up the last block with silence: 29 samples become 56, and none at all become 28, so
    // there is a block to carry the flag of the end.
    padded.resize(std::max<std::size_t>((samples.size() + kBlockSamples - 1) / kBlockSamples, 1) * kBlockSamples);
    Bytes out;
    i32 history[2] = {};
    for (std::size_t at = 0; at < padded.size(); at += kBlockSamples) {
        const Block block = encodeBest(&padded[at], history);
        // The next block continues from the decoded samples, not the given ones, or the errors
        // would add up.
        std::ranges::copy(block.history, history);
        out.u8s({block.filter << 4 | block.shift, flagsOf(at == 0, at + kBlockSamples == padded.size(), loops)});
        for (u32 i = 0; i < kBlockSamples; i += 2)
            out.u8s({block.nibbles[i] | block.nibbles[i + 1] << 4});
    }
    return out;
}

SoundBank &SoundBank::add(i32 effect, BankSound sound)
{
    sounds_[effect] = std::move(sound);
    return *this;
}

Bytes SoundBank::write() const
{
    Bytes body = packSound({}); // the silence of the others
    std::map<i32, u32> offsets;
    for (const auto &[effect, sound] : sounds_) {
        offsets[effect] = body.size();
        body.add(packSound(sound.samples, sound.loops));
    }
    const Bytes header = writeHeader(offsets);
    const Bytes sequence = startChunk("IECSqseS").zeros(52 + 256 * 4);

    constexpr u32 start = 32;
    const u32 headerAt = start + body.size();
    const u32 sequenceAt = headerAt + header.size();
    return Bytes()
        .u32s({3, start, headerAt, sequenceAt, sequenceAt + sequence.size()})
        .align(start)
        .add(body)
        .add(header)
        .add(sequence);
}

Bytes SoundBank::writeHeader(const std::map<i32, u32> &offsets) const
{
    constexpr u32 vagiField = 48, vagiAt = 64;
    // Numbers may have gaps, so the highest one decides. An empty bank still has one silent entry.
    const u32 count = sounds_.empty() ? 1 : sounds_.rbegin()->first + 1;
    Bytes vagi = startChunk("IECSigaV").zeros(4).put(count - 1);
    // Offsets count from the chunk's start: 16 bytes, then 4 for each offset and 8 for each entry.
    // With two effects they are 24 and 32.
    for (u32 i = 0; i < count; i++)
        vagi.put(16 + 4 * count + 8 * i);
    for (u32 i = 0; i < count; i++) {
        const auto sound = sounds_.find(i);
        // Offset 0 is the block of silence that write() puts first.
        if (sound == sounds_.end())
            vagi.put<u32>(0).put<u16>(22050).put<u16>(0);
        else
            vagi.put(offsets.at(i)).put(sound->second.rate).put<u16>(sound->second.loops);
    }
    return Bytes().zeros(vagiAt).set(vagiField, vagiAt).add(vagi).add(startChunk("IECSbteS").zeros(32)).align(16);
}
