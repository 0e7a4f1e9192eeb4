/*
 * Measures how much faster than real time the mixer runs while each entry of sVoices plays the
 * same sine. An iteration mixes a sixtieth of a second into the stream and takes it out again, so
 * the stream doesn't grow.
 */
#include "audio/mixer.h"

#include "tests/disc/sound_bank.h"

#include <SDL3/SDL_audio.h>
#include <benchmark/benchmark.h>

#include <vector>

// All voices sound, one frame of the game at a time.
static void Mixer_AllVoices(benchmark::State &state)
{
    constexpr i32 frames = kMixRate / 60;
    constexpr i32 bytes = frames * 2 * sizeof(i16);

    const Bytes sound = packSound(playSine(440, 1, 22050), true);
    for (PortSeVoice &voice : sVoices) {
        voice = {};
        voice.active = 1;
        voice.owner = -1;
        voice.fighterGain = voice.release = 1;
        voice.left = voice.right = 0.02f;
        voice.data = {sound.data(), sound.size()};
        voice.step = 22050.0 / kMixRate;
    }

    const SDL_AudioSpec spec = {SDL_AUDIO_S16LE, 2, kMixRate};
    SDL_AudioStream *stream = SDL_CreateAudioStream(&spec, &spec);
    std::vector<u8> out(bytes);
    for (auto _ : state) {
        mix(nullptr, stream, bytes, bytes);
        SDL_GetAudioStreamData(stream, out.data(), bytes);
    }
    SDL_DestroyAudioStream(stream);
    // Sixty iterations make one second of sound, and kIsRate divides by the time taken: 6000
    // iterations in one second show 100.
    state.counters["times_real_time"] =
        benchmark::Counter(static_cast<double>(state.iterations()) / 60, benchmark::Counter::kIsRate);
}
BENCHMARK(Mixer_AllVoices);
