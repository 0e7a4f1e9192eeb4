/*
 * Reads the header of an ADX file and decodes its frames one channel at a time. readAdxHeader
 * fills in the fields and tells by isPlayable whether decodeAdxFrame can handle the data.
 * AdxPredictor turns the header's cutoff and rate into fixed-point coefficients once per track.
 * The caller keeps one history per channel and must pass the frames in order, since each sample
 * builds on the two before.
 */
#include "audio/adx/format.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// A segment is rate / 25 frames: 25 Hz gives one, 24 Hz none.
constexpr u32 kLowestRate = 25; // below it, a segment of the time-stretch has no sample

constexpr u32 readU16(const u8 *bytes)
{
    return bytes[0] << 8 | bytes[1];
}

constexpr u32 readU32(const u8 *bytes)
{
    return readU16(bytes) << 16 | readU16(bytes + 2);
}

void klx_adx_loop(std::span<const u8> file, AdxHeader &header)
{
    constexpr u32 blockSize = 20;
    const u32 version = file[18];
    const u32 block = version == 3 ? 20 : 32;
    // The loop block must lie wholly before the sound data; version 3 needs 20 + 20 = 40 bytes.
    if (version < 3 || version > 4 || block + blockSize > std::min<std::size_t>(file.size(), header.dataOffset))
        return;

    const u32 start = readU32(&file[block + 8]);
    const u32 end = std::min(readU32(&file[block + 16]), header.samples);
    if (readU32(&file[block + 4]) && start < end) {
        header.loops = true;
        header.loopStart = start;
        header.loopEnd = end;
    }
}

} // namespace

AdxHeader readAdxHeader(std::span<const u8> file)
{
    AdxHeader header;
    if (file.size() < kAdxHeaderSize || file[0] != 0x80 || file[1] != 0)
        return header;

    constexpr u8 encoding = 3, frameSize = kAdxFrameSize, sampleBits = 4, encrypted = 8;
    header.isAdx = true;
    // The stored offset counts from the end of its own field, at byte 4.
    header.dataOffset = readU16(&file[2]) + 4;
    header.channels = file[7];
    header.rate = readU32(&file[8]);
    header.samples = readU32(&file[12]);
    header.cutoff = readU16(&file[16]);
    header.isPlayable = file[4] == encoding && file[5] == frameSize && file[6] == sampleBits &&
                        (header.channels == 1 || header.channels == 2) && !(file[19] & encrypted) &&
                        header.rate >= kLowestRate;
    klx_adx_loop(file, header);
    return header;
}

AdxPredictor::AdxPredictor(u32 cutoff, u32 rate)
{
    // The coefficients are scaled by 4096. A cutoff of 0 gives c = 1, thus 8192 and -4096: twice
    // the last sample minus the one before.
    const double a = std::numbers::sqrt2 - std::cos(2 * std::numbers::pi * cutoff / rate);
    const double b = std::numbers::sqrt2 - 1;
    const double c = (a - std::sqrt((a + b) * (a - b))) / b;
    coefficients[0] = static_cast<i32>(8192 * c);
    coefficients[1] = static_cast<i32>(-4096 * c * c);
}

void decodeAdxFrame(const u8 *frame, const AdxPredictor &predictor, AdxHistory &history, i16 out[kAdxFrameSamples])
{
    const auto [first, second] = predictor.coefficients;
    const i32 scale = static_cast<i32>(readU16(frame)) + 1;
    i32 last = history.samples[0], beforeLast = history.samples[1];
    for (u32 i = 0; i < kAdxFrameSamples; i++) {
        const u8 pair = frame[2 + i / 2];
        // The cast to i8 carries the sign: 0xF3 gives -1, then 3.
        const i32 value = static_cast<i8>(i % 2 ? pair << 4 : pair) >> 4;
        const i32 sample = std::clamp(value * scale + ((first * last + second * beforeLast) >> 12), -32768, 32767);
        beforeLast = last;
        last = sample;
        out[i] = static_cast<i16>(sample);
    }
    history.samples[0] = last;
    history.samples[1] = beforeLast;
}
