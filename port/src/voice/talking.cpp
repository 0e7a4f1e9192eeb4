/*
 * Makes a packet of Opus out of each block from the microphone, if it is to be sent. talk() does
 * this once a tick: it reads the samples, amplifies them, lets VoiceGate judge by key or by level,
 * and encodes what passes. The encoder exists only between open() and close(), and talk() needs
 * it. For tests, a recording stands in for the microphone and a timetable for the key.
 */
#include "voice/talking.h"

#include "core/environment.h"
#include "platform/clock.h"

#include <SDL3/SDL.h>
#include <opus.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr float kLoud = 0.008F;
constexpr u64 kLoudLasts = 160; // milliseconds
constexpr i32 kBitsPerSecond = 24'000, kComplexity = 4, kExpectedLoss = 5;

// Nothing is returned when no file is asked for, and the microphone is used. A file that can't be
// loaded gives an empty recording instead: then there is neither recording nor microphone.
std::optional<std::vector<i16>> loadRecording()
{
    const char *path = Port_GetTestEnv("KLX_VOICE_TEST_FILE");
    if (!path)
        return {};
    const SDL_AudioSpec wanted = {SDL_AUDIO_S16, 1, kVoiceRate};
    SDL_AudioSpec format;
    Uint8 *file = nullptr, *converted = nullptr;
    Uint32 size = 0;
    int bytes = 0;
    if (!SDL_LoadWAV(path, &format, &file, &size) ||
        !SDL_ConvertAudioSamples(&format, file, static_cast<int>(size), &wanted, &converted, &bytes))
        std::fprintf(stderr, "klx voice: %s: %s\n", path, SDL_GetError());
    // The byte count is still 0 after a failure, so nothing is copied from the null pointer, and
    // SDL_free accepts null.
    std::vector<i16> samples(bytes / sizeof(i16));
    std::copy_n(reinterpret_cast<const i16 *>(converted), samples.size(), samples.begin());
    SDL_free(file);
    SDL_free(converted);
    return samples;
}

float amplify(VoiceSamples &samples, i32 percent)
{
    float sum = 0;
    for (i16 &sample : samples) {
        // Multiplied as a 32-bit number and limited before it is narrowed, or loud samples would
        // wrap round to the other sign.
        sample = static_cast<i16>(std::clamp(sample * percent / 100, -32768, 32767));
        const float part = sample / 32768.0F;
        sum += part * part;
    }
    // The root mean square after the gain, with 1 as full level: samples that are all 16384 give
    // 0.5. A higher gain therefore also opens the gate sooner.
    return std::sqrt(sum / kVoiceSamples);
}

} // namespace

VoiceSpoken VoiceGate::judge(const VoiceOptions &options, bool isHeld, float level, u64 now)
{
    VoiceSpoken spoken = {.level = level};
    // By voice, a threshold of 15 asks for a level of 0.015. By key, even silence is sent.
    spoken.isSent = options.isByVoice ? level >= static_cast<float>(options.threshold) / 1000 : isHeld;
    if (!spoken.isSent)
        return spoken;
    if (level >= kLoud)
        loudAt_ = now;
    // The mark bridges short pauses: loud at 1000, he counts as speaking until 1159. A loudAt_ of
    // 0 means that he hasn't been loud yet.
    spoken.isSpeaking = loudAt_ && now - loudAt_ < kLoudLasts;
    return spoken;
}

void VoiceTalking::Close::operator()(OpusEncoder *encoder) const
{
    opus_encoder_destroy(encoder);
}

VoiceTalking::VoiceTalking() : recording_(loadRecording()), closedAt_(Clock_Ms()) {}

bool VoiceTalking::open(const std::string &microphone)
{
    int error = OPUS_OK;
    encoder_.reset(opus_encoder_create(kVoiceRate, 1, OPUS_APPLICATION_VOIP, &error));
    if (!encoder_)
        return false;
    opus_encoder_ctl(encoder_.get(), OPUS_SET_BITRATE(kBitsPerSecond));
    opus_encoder_ctl(encoder_.get(), OPUS_SET_COMPLEXITY(kComplexity));
    opus_encoder_ctl(encoder_.get(), OPUS_SET_PACKET_LOSS_PERC(kExpectedLoss));
    // The choice of no microphone silences the recording too. An empty one is never played, as
    // read() divides by its size.
    playsRecording_ = recording_ && !recording_->empty() && microphone != kNoMicrophoneName;
    if (!recording_)
        microphone_.open(microphone);
    return true;
}

void VoiceTalking::close()
{
    encoder_ = nullptr;
    microphone_.close();
    playsRecording_ = false;
    // The old session's loudness is forgotten, and the recording's timetable starts again.
    gate_ = {};
    closedAt_ = Clock_Ms();
}

bool VoiceTalking::hasMicrophone() const
{
    return playsRecording_ || microphone_.isOpen();
}

bool VoiceTalking::read(VoiceSamples &samples)
{
    if (!playsRecording_)
        return microphone_.isOpen() && microphone_.read(samples, !isTalking_);
    // Starts over at the recording's end.
    for (i16 &sample : samples)
        sample = (*recording_)[position_++ % recording_->size()];
    return true;
}

// A recording talks for five seconds out of seven, but not in the first two.
bool VoiceTalking::isHeld(const VoiceWishes &wishes, u64 now) const
{
    // Held from 2001 to 4999 ms after closing, then from 7000 to 11999, and so on.
    const u64 time = now - closedAt_;
    return recording_ ? time > 2000 && time % 7000 < 5000 : wishes.isKeyHeld || wishes.isButtonHeld;
}

std::string VoiceTalking::encode(const VoiceSamples &samples)
{
    std::string packet(kLongestVoicePacket, 0);
    const i32 size = opus_encode(encoder_.get(), samples.data(), kVoiceSamples, reinterpret_cast<u8 *>(packet.data()),
                                 static_cast<i32>(packet.size()));
    // Opus gives a negative number on an error, which becomes an empty packet, and VoiceSound
    // sends none of those.
    packet.resize(std::max(size, 0));
    return packet;
}

VoiceSpoken VoiceTalking::talk(const VoiceWishes &wishes, u64 now)
{
    VoiceSamples samples = {};
    const bool isHeard = read(samples); // even what isn't wanted, or it would come later
    const VoiceOptions &options = wishes.options;
    const float level = amplify(samples, options.gain);
    const bool isSilent = options.isMuted || options.gain <= 0;
    isTalking_ &= !isSilent;
    // The level is still returned when muted, so the overlay can show that the microphone works.
    if (!isHeard || isSilent)
        return {.level = level};
    VoiceSpoken spoken = gate_.judge(options, isHeld(wishes, now), level, now);
    isTalking_ = spoken.isSent;
    if (isTalking_)
        spoken.packet = encode(samples);
    return spoken;
}
