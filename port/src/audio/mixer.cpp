/*
 * Mixes the voices of the sound effects and the tag cue into 16-bit stereo whenever SDL's stream
 * asks for more. stream_ready sets up the stream, and mix then runs as its callback: each active
 * voice decodes its blocks as it needs them, is resampled to its pitch and added to a sum of
 * floats, which is clamped at the end. SDL holds the stream's lock during the callback, so code
 * elsewhere has to hold a MixerLock while it changes voices or banks.
 */
#include "audio/mixer.h"

#include "audio/device.h"
#include "audio/driver.h"
#include "audio/tag_cue.h"
#include "audio/tag_sound.h"
#include "core/environment.h"
#include "core/memory_map.h"
#include "gs/chain.h"
#include "gs/thread/render_thread.h"

#include <SDL3/SDL_audio.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

u8 *const sSpu = static_cast<u8 *>(Port_LowAlloc(kSoundMemorySize));
PortSeVoice sVoices[48];

namespace {

SDL_AudioStream *sStream;
bool sStreamTried;

constexpr i32 kBlockFrames = 512;
constexpr i32 kFrameBytes = 2 * sizeof(i16);

constexpr u32 kBlockBytes = 16;
enum BlockFlag {
    kLastBlock = 1,
    kRepeat = 2, // after the last block: go on at the loop's start
    kLoopStart = 4,
};

constexpr float kReleaseStep = 1.0f / 384;
constexpr float kGainFollows = 0.12f;
constexpr float kGainReached = 0.0005f;

void decode(const u8 *block, PortSeVoice *voice)
{
    // The weights of the last two samples, in 64ths. Filters 5 to 7 are all zero and so act like
    // filter 0.
    constexpr i32 filters[8][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
    const i32 *filter = filters[block[0] >> 4 & 7];
    const i32 shift = (block[0] & 15) > 12 ? 9 : block[0] & 15;
    auto &[last, beforeLast] = voice->history;
    // The last sample of the block before stays in front of the new ones, so that interpolation
    // runs across the border without a click.
    voice->samples[0] = voice->samples[PortSeVoice::kBlockSamples];
    for (i32 i = 0; i < PortSeVoice::kBlockSamples; i++) {
        // The low half of each byte comes first.
        const i32 nibble = block[2 + i / 2] >> i % 2 * 4 & 15;
        // Moving the four bits to the top of 16 gives them their sign: 15 becomes -4096, and with
        // a shift of 12 it ends as -1.
        const i32 difference = static_cast<i16>(nibble << 12) >> shift;
        const i32 predicted = (last * filter[0] + beforeLast * filter[1] + 32) >> 6;
        beforeLast = last;
        last = std::clamp(difference + predicted, -32768, 32767);
        voice->samples[1 + i] = static_cast<i16>(last);
    }
}

bool decodeNext(PortSeVoice *voice)
{
    if (voice->data.size() < kBlockBytes)
        return false;
    const u8 *block = voice->data.data();
    const u8 flags = block[1];
    // Noted before the end is looked at, so a single block can be both start and end of a loop.
    if (flags & kLoopStart)
        voice->loopStart = voice->data;
    decode(block, voice);
    voice->available = PortSeVoice::kBlockSamples;
    // Without a repeat the data becomes empty. The block just decoded is still heard, and the next
    // call ends the voice.
    if (flags & kLastBlock)
        voice->data = flags & kRepeat ? voice->loopStart : BankPart();
    else
        voice->data = voice->data.subspan(kBlockBytes);
    return true;
}

void followFighter(PortSeVoice *voice)
{
    const float target = PortAudio_Gain(voice->owner, isVoiceBank(voice->bank));
    // Each call goes 12% of the way, so a change of gain makes no jump: from 1 towards 0 it passes
    // 0.88 and then 0.77.
    voice->fighterGain += (target - voice->fighterGain) * kGainFollows;
    if (std::abs(target - voice->fighterGain) < kGainReached)
        voice->fighterGain = target;
    // A looped sound wouldn't end by itself after its fighter is gone.
    if (voice->loop && !PortAudio_Alive(voice->owner))
        voice->releasing = 1;
}

// At a high pitch, a frame may lead over whole blocks.
bool reachPosition(PortSeVoice *voice)
{
    while (voice->position >= voice->available) {
        // What goes beyond the block is carried into the next one, fraction included, so the pitch
        // stays exact.
        voice->position -= voice->available;
        if (!decodeNext(voice))
            return false;
    }
    return true;
}

// Adds what is left of the decoded block, as far as there is room, and returns where it ended.
float *mixDecoded(PortSeVoice *voice, float *out, const float *end)
{
    const float left = voice->left * voice->fighterGain, right = voice->right * voice->fighterGain;
    const float releaseStep = voice->releasing ? kReleaseStep : 0;
    const double step = voice->step;
    double position = voice->position;
    float release = voice->release;
    // The position stays below the block's length, so index + 1 reaches at most the last decoded
    // sample. A release takes 384 frames from full to silence.
    while (out < end && position < PortSeVoice::kBlockSamples && release > 0) {
        const i32 index = static_cast<i32>(position);
        const auto from = static_cast<float>(voice->samples[index]), to = static_cast<float>(voice->samples[index + 1]);
        // At position 2.25, between samples of 100 and 200, the value is 125 before the release.
        const float value = (static_cast<float>(position - index) * (to - from) + from) * release;
        *out++ += value * left;
        *out++ += value * right;
        position += step;
        release -= releaseStep;
    }
    voice->position = position;
    voice->release = release;
    voice->active = release > 0;
    return out;
}

void mixVoice(PortSeVoice *voice, float *out, i32 frames)
{
    if (voice->owner >= 0)
        followFighter(voice);
    const float *end = out + 2 * frames;
    while (out < end && voice->active) {
        if (reachPosition(voice))
            out = mixDecoded(voice, out, end);
        else
            voice->active = 0;
    }
}

void mixBlock(i16 *out, i32 frames)
{
    float sum[2 * kBlockFrames] = {};
    mixTagCue(sum, frames);
    for (PortSeVoice &voice : sVoices) {
        // Voices of a paused bank keep their position and go on from there later.
        if (voice.active && !sBanks[voice.bank].paused)
            mixVoice(&voice, sum, frames);
    }
    std::transform(sum, sum + 2 * frames, out,
                   [](float value) { return static_cast<i16>(std::clamp(value, -32768.0f, 32767.0f)); });
}

} // namespace

MixerLock::MixerLock()
{
    // Without a stream there is no callback to keep out.
    if (sStream)
        SDL_LockAudioStream(sStream);
}

MixerLock::~MixerLock()
{
    if (sStream)
        SDL_UnlockAudioStream(sStream);
}

void Mixer_Silence(u32 banks)
{
    for (PortSeVoice &voice : sVoices) {
        if (banks >> voice.bank & 1)
            voice.active = 0;
    }
}

i32 stream_ready()
{
    // Once a stream exists or the attempt is settled, the answer stays the same.
    if (sStream || sStreamTried)
        return sStream != nullptr;
    const SDL_AudioDeviceID device = Port_AudioDevice();
    if (!device) {
        // The first frames come before the renderer has started, and the device waits for that.
        sStreamTried = GsGpu_Enabled() || gGsFrame > 2;
        return 0;
    }
    sStreamTried = true;
    const SDL_AudioSpec source = {SDL_AUDIO_S16LE, 2, kMixRate};
    SDL_AudioStream *stream = SDL_CreateAudioStream(&source, nullptr);
    // The callback is set before the stream is bound, so the device finds a source from its first
    // request on.
    if (stream && SDL_SetAudioStreamGetCallback(stream, mix, nullptr) && SDL_BindAudioStream(device, stream))
        sStream = stream;
    else
        SDL_DestroyAudioStream(stream);
    return sStream != nullptr;
}

float se_gain()
{
    // Read once, at the first call. A value of 50 gives 0.5.
    static const char *percent = Port_GetEnv("KLW_SE_GAIN");
    static const float gain = percent ? static_cast<float>(std::atoi(percent)) / 100 : 0.25f;
    return gain;
}

void mix(void *, SDL_AudioStream *stream, int additional, int)
{
    i16 block[2 * kBlockFrames];
    // A request for 1200 frames is mixed as 512, 512 and 176.
    for (i32 missing = additional / kFrameBytes; missing > 0; missing -= kBlockFrames) {
        const i32 frames = std::min(missing, kBlockFrames);
        mixBlock(block, frames);
        SDL_PutAudioStreamData(stream, block, frames * kFrameBytes);
    }
}
