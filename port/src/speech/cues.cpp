// Short sounds that tell players what they can do. Each comes from its player's side.
#include "audio/device.h"
#include "core/settings.h"
#include "speech/speech.h"

#include <SDL3/SDL_audio.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr i32 kRate = 48000;

// speed is in radians per second. After 1 / fading seconds a partial is down to about 37 percent.
struct Partial {
    double speed, loudness, fading;
};

// Needs its samples in order from 0, because the phase is carried from call to call. The pitch
// climbs from 329.63 Hz to three times that within 11520 samples, or 0.24 seconds, and then stays.
// Adding up the phase keeps the wave unbroken while the pitch changes.
float risingTone(i32 sample)
{
    static double phase;
    constexpr double kTurn = 2 * std::numbers::pi, kPitch = 329.63, kRise = 11520;
    if (sample == 0)
        phase = 0;
    phase = std::fmod(phase + kTurn * kPitch * std::pow(3, std::min(1.0, sample / kRise)) / kRate, kTurn);
    return static_cast<float>(0.5 * (std::sin(phase) + 0.3 * std::sin(2 * phase) + 0.1 * std::sin(3 * phase)));
}

double strike(i32 age)
{
    constexpr Partial kBell[] = {{5529.203, 1, 9}, {15260.602, 0.35, 18}, {29857.697, 0.15, 30}};
    constexpr double kAttack = 240;
    // Lets doubleBell ask for its second strike before that has begun.
    if (age < 0)
        return 0;
    double sum = 0;
    const double time = static_cast<double>(age) / kRate;
    for (const Partial &partial : kBell)
        sum += partial.loudness * std::sin(partial.speed * time) * std::exp(-partial.fading * time);
    // The first 240 samples, 5 milliseconds, swell from silence, so that the strike doesn't click.
    return sum * std::min(1.0, age / kAttack);
}

float doubleBell(i32 sample)
{
    constexpr i32 kSecond = 5760;
    return static_cast<float>(0.7 * (strike(sample) + strike(sample - kSecond)));
}

struct Cue {
    i32 length;
    float (*play)(i32 sample);
};
constexpr Cue kCues[] = {{15360, risingTone}, {20160, doubleBell}};

// Null until there is a sound device. After that it is opened once.
SDL_AudioStream *openStream()
{
    static SDL_AudioStream *stream;
    static bool isTried;
    if (isTried)
        return stream;
    const SDL_AudioDeviceID device = Port_AudioDevice();
    if (!device)
        return nullptr;
    // Set only once a device exists, so earlier calls try again later, while a stream that fails
    // now isn't tried again.
    isTried = true;
    const SDL_AudioSpec format = {SDL_AUDIO_S16LE, 2, kRate};
    stream = SDL_CreateAudioStream(&format, nullptr);
    if (stream && !SDL_BindAudioStream(device, stream)) {
        SDL_DestroyAudioStream(stream);
        stream = nullptr;
    }
    return stream;
}

// Rises over 5 milliseconds and falls over the last 50; 1200 samples before the end the factor is
// 0.5.
float fade(i32 sample, i32 length)
{
    constexpr float kIn = 240, kOut = 2400;
    return std::min({1.0f, static_cast<float>(sample) / kIn, static_cast<float>(length - sample) / kOut});
}

} // namespace

void PortA11y_Cue(i32 side, u32 kind)
{
    static const i32 volume = std::clamp(Port_Setting("a11y_cue_volume", 60), 0, 100);
    constexpr float kFar = 0.2f;
    if (!PortA11y_On() || volume == 0 || kind >= std::size(kCues))
        return;
    SDL_AudioStream *stream = openStream();
    if (!stream)
        return;
    const Cue &cue = kCues[kind];
    // The peak for the near side: a volume of 60 gives 0.6 * 0.25 * 32767, about 4915, and the far
    // side gets a fifth of it, about 983.
    const float near = static_cast<float>(volume) * 0.25f / 100 * 32767;
    std::vector<i16> frames;
    for (i32 i = 0; i < cue.length; i++) {
        const float sample = std::clamp(cue.play(i) * fade(i, cue.length), -1.0f, 1.0f) * near;
        const i16 own = static_cast<i16>(sample), other = static_cast<i16>(sample * kFar);
        frames.push_back(side == 0 ? own : other);
        frames.push_back(side == 0 ? other : own);
    }
    // The stream queues what it is given, so a cue that comes during another one follows it.
    SDL_PutAudioStreamData(stream, frames.data(), static_cast<i32>(frames.size() * sizeof(i16)));
}
