/*
 * Turns an ADX file held in memory into stereo frames. open() accepts only what readAdxHeader
 * calls playable, and decode() then goes forward in blocks of 32 samples. Before each block
 * followLoop() may move the position back; the samples come from the ADX data or from a lossless
 * copy, and mix spreads them over left and right. Both sources share position_, which moves in
 * whole blocks.
 */
#include "audio/adx/track.h"

#include "audio/adx.h"
#include "core/environment.h"
#include "core/fnv_hash.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr u32 blockStart(u32 sample)
{
    // Sample 100 lies in the block that starts at 96.
    return sample / kAdxFrameSamples * kAdxFrameSamples;
}

i16 toSample(float value)
{
    return static_cast<i16>(std::clamp(value, -32768.0f, 32767.0f));
}

// The other side loses what the pan takes away; the near one stays as loud as it was.
float leftGain(i32 pan)
{
    // A pan of 5 leaves the left side 10/15 of its level and the right side all of it.
    return pan > 0 ? (15 - pan) / 15.0f : 1;
}

float rightGain(i32 pan)
{
    return pan < 0 ? (pan + 15) / 15.0f : 1;
}

} // namespace

ChannelMix mixChannels(i32 channels, const i32 pan[2], bool mono)
{
    const bool stereoFile = channels == 2;
    if (mono) {
        // Halved for two channels, so that their sum can't exceed the range of one.
        const float gain = stereoFile ? 0.5f : 1.0f;
        return {{gain, gain}, {gain, gain}};
    }
    const bool automatic = pan[0] == kAdxPanAutomatic;
    // Equal pans act as a balance: each channel stays on its own side and is only made quieter.
    if (stereoFile && pan[0] == pan[1])
        return {{automatic ? 1 : leftGain(pan[0]), 0}, {0, automatic ? 1 : rightGain(pan[0])}};

    ChannelMix mix;
    for (i32 i = 0; i < 2; i++) {
        // An automatic pan keeps a stereo channel on its side, but sends a mono file to both at
        // full level.
        const bool keepsItsSide = stereoFile && pan[i] == kAdxPanAutomatic;
        mix.left[i] = pan[i] == kAdxPanAutomatic ? !keepsItsSide || i == 0 : leftGain(pan[i]);
        mix.right[i] = pan[i] == kAdxPanAutomatic ? !keepsItsSide || i == 1 : rightGain(pan[i]);
    }
    return mix;
}

std::unique_ptr<AdxTrack> AdxTrack::open(std::string file, bool isSong)
{
    AdxHeader header = readAdxHeader({reinterpret_cast<const u8 *>(file.data()), file.size()});
    if (!header.isPlayable)
        return nullptr;
    // A song without a loop of its own repeats as a whole. The end is rounded down to a full
    // block, 1000 samples to 992, so that the repeat doesn't follow a partly filled one.
    if (isSong && !header.loops && header.samples >= 2 * kAdxFrameSamples) {
        header.loops = true;
        header.loopEnd = blockStart(header.samples);
    }
    return std::unique_ptr<AdxTrack>(new AdxTrack(std::move(file), header));
}

AdxTrack::AdxTrack(std::string file, const AdxHeader &header)
    : file_(std::move(file)), header_(header), predictor_(header.cutoff, header.rate)
{
}

void AdxTrack::findLosslessCopy()
{
    char path[64];
    // The name is the hash of the whole ADX file, so a file that differs in any way looks for
    // another copy. Without one, decode() uses the ADX data.
    std::snprintf(path, sizeof(path), "qvo/music/v1/%016llx.flac", static_cast<unsigned long long>(FnvHash_Of(file_)));
    lossless_.reset(PortPcm_Open(path, header_.channels, static_cast<i32>(header_.rate), header_.samples));
    if (lossless_ && Port_GetEnv("KLW_SND_VERBOSE")) {
        std::fprintf(stderr, "klx: lossless music %s (%u Hz, %d channels, unity gain)\n", path, header_.rate,
                     header_.channels);
    }
}

u32 AdxTrack::decode(StereoFrame out[kMaxFrames])
{
    u32 count = 0;
    for (u32 block = 0; block < kMaxFrames / kAdxFrameSamples; block++) {
        followLoop();
        if (position_ >= header_.samples)
            break;

        const u32 frames = std::min(kAdxFrameSamples, header_.samples - position_);
        Samples samples{};
        if (!(lossless_ ? readLossless(samples, frames) : decodeBlock(samples)))
            break;
        for (u32 i = 0; i < frames; i++) {
            out[count++] = {toSample(samples[0][i] * mix.left[0] + samples[1][i] * mix.left[1]),
                            toSample(samples[0][i] * mix.right[0] + samples[1][i] * mix.right[1])};
        }
        // A full block even after a short last one. With 1000 samples, the last block gives 8
        // frames and the position becomes 1024, which ends the track or starts the loop again.
        position_ += kAdxFrameSamples;
    }
    return count;
}

// The loop begins with the block that holds its first sample. Each pass decodes that from the same history as the first
// one did, or it would begin with a click.
void AdxTrack::followLoop()
{
    if (!header_.loops)
        return;
    // The jump comes before the check below, which then stores the history just restored and so
    // changes nothing. On the first pass, that check saves it.
    if (position_ >= header_.loopEnd) {
        position_ = blockStart(header_.loopStart);
        std::ranges::copy(loopHistory_, history_);
    }
    if (position_ == blockStart(header_.loopStart))
        std::ranges::copy(history_, loopHistory_);
}

bool AdxTrack::decodeBlock(Samples samples)
{
    const u64 size = u64{kAdxFrameSize} * header_.channels;
    // A stereo block takes 36 bytes, so position 64 lies 72 bytes into the data.
    const u64 offset = header_.dataOffset + position_ / kAdxFrameSamples * size;
    if (offset + size > file_.size()) {
        // The file was cut short.
        header_.loops = false;
        // The track now ends here, and later calls stop before they reach the data.
        header_.samples = position_;
        return false;
    }
    for (i32 i = 0; i < header_.channels; i++) {
        const auto *frame = reinterpret_cast<const u8 *>(&file_[offset + i * kAdxFrameSize]);
        decodeAdxFrame(frame, predictor_, history_[i], samples[i]);
    }
    return true;
}

bool AdxTrack::readLossless(Samples samples, u32 count)
{
    // Reading in sequence needs no seek; a jump back to the loop's start does.
    if (losslessPosition_ != position_ && !PortPcm_Seek(lossless_.get(), position_))
        return false;

    i16 interleaved[2 * kAdxFrameSamples];
    const u32 read = PortPcm_Read(lossless_.get(), interleaved, count);
    losslessPosition_ = position_ + read;
    for (u32 i = 0; i < read; i++) {
        for (i32 channel = 0; channel < header_.channels; channel++)
            samples[channel][i] = interleaved[i * header_.channels + channel];
    }
    // A short read counts as failure, and decode() then returns only the blocks before it.
    return read == count;
}
