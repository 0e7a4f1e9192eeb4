// A stream's file while it plays: decoded block by block, looped, and mixed into two channels.
#pragma once

#include "audio/adx/format.h"
#include "audio/music.h"

#include <memory>
#include <string>

struct StereoFrame {
    i16 left;
    i16 right;
};

// How much of each channel of the file goes to each side.
struct ChannelMix {
    float left[2];
    float right[2];
};
ChannelMix mixChannels(i32 channels, const i32 pan[2], bool mono);

class AdxTrack {
public:
    static constexpr u32 kMaxFrames = 512; // decoded at a time

    // Null for a file of another kind. A song plays again from its start when the file names no loop.
    static std::unique_ptr<AdxTrack> open(std::string file, bool isSong);

    // Decodes the file's lossless copy instead, if there is one.
    void findLosslessCopy();

    // Returns how many frames it wrote, 0 at the end.
    u32 decode(StereoFrame out[kMaxFrames]);

    const AdxHeader &header() const { return header_; }
    double seconds() const { return static_cast<double>(position_) / header_.rate; }

    ChannelMix mix{};

private:
    struct CloseDecoder {
        void operator()(PortPcmDecoder *decoder) const { PortPcm_Close(decoder); }
    };
    using Samples = i16[2][kAdxFrameSamples];

    AdxTrack(std::string file, const AdxHeader &header);
    void followLoop();
    bool decodeBlock(Samples samples);
    bool readLossless(Samples samples, u32 count);

    std::string file_;
    AdxHeader header_;
    AdxPredictor predictor_;
    u32 position_ = 0; // the next sample
    AdxHistory history_[2];
    AdxHistory loopHistory_[2]; // as it was before the loop's first block
    std::unique_ptr<PortPcmDecoder, CloseDecoder> lossless_;
    u32 losslessPosition_ = 0;
};
