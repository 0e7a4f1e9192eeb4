// ADX, the format of the game's music and voices. A frame of 18 bytes holds 32 samples of one channel: their scale,
// then four bits each for what the two samples before don't predict.
#pragma once

#include "platform/types.h"

#include <span>

inline constexpr u32 kAdxHeaderSize = 64; // what a reader needs of a file's start
inline constexpr u32 kAdxFrameSize = 18;
inline constexpr u32 kAdxFrameSamples = 32;

// Ends the header of a clip that has only tones, such as all of the sample's: no text is read out in it.
inline constexpr char kAdxWordless[] = {'n', 'o', ' ', 'w', 'o', 'r', 'd', 's'};

struct AdxHeader {
    bool isAdx = false;      // the file says that it is one
    bool isPlayable = false; // and of the kind that the game uses
    u32 dataOffset = 0;
    i32 channels = 0;
    u32 rate = 0;
    u32 samples = 0; // for each channel
    u32 cutoff = 0;  // of the high-pass filter that the prediction follows from
    bool loops = false;
    u32 loopStart = 0;
    u32 loopEnd = 0;
};
AdxHeader readAdxHeader(std::span<const u8> file);

struct AdxPredictor {
    i32 coefficients[2] = {};

    AdxPredictor() = default;
    AdxPredictor(u32 cutoff, u32 rate);
};

// The last two samples of a channel, the last one first.
struct AdxHistory {
    i32 samples[2] = {};
};

void decodeAdxFrame(const u8 *frame, const AdxPredictor &predictor, AdxHistory &history, i16 out[kAdxFrameSamples]);
